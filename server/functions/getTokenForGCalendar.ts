import { redeemGoogleCode } from '../outside/google';
import { forSignedIn } from './BackendFunction';

/** Ends the sign-in with Google: from here on the person's events are read with the stored grant. */
export const getTokenForGCalendar = forSignedIn(
  async ({ code }, call) => (await redeemGoogleCode(call, call.caller.uid, String(code))) ?? {},
  { isGet: true },
);
