import { googleConsentAddress } from '../outside/google';
import { forSignedIn } from './BackendFunction';

/** The address where the person allows Norim to read their Google Calendar. */
export const authorizeGCalendar = forSignedIn(
  ({ returnTo }, call) => {
    const { caller, limits } = call;
    limits.demand('calendarSignIn', caller.uid);
    return googleConsentAddress(call, caller.uid, typeof returnTo === 'string' ? returnTo : null);
  },
  {
    isGet: true,
    isText: true,
  },
);
