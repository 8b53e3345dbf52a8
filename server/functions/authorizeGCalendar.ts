import { googleConsentAddress } from '../outside/google';
import { forSignedIn } from './BackendFunction';

/** The address where the person allows Norim to read their Google Calendar. */
export const authorizeGCalendar = forSignedIn((_, call) => googleConsentAddress(call, call.caller.uid), {
  isGet: true,
  isText: true,
});
