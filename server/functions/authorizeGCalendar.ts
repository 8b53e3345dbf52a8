import { googleConsentAddress } from '../outside/google';
import { forSignedIn } from './BackendFunction';

/** The address where the person allows Norim to read their Google Calendar. */
export const authorizeGCalendar = forSignedIn(
  ({ returnTo }, call) => googleConsentAddress(call, call.caller.uid, typeof returnTo === 'string' ? returnTo : null),
  {
    isGet: true,
    isText: true,
  },
);
