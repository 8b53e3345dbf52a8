import { forSignedIn } from './BackendFunction';

/** Signs the person in once more, in the page that a phone opens. */
export const onNewWebSession = forSignedIn(async (_, { accounts, caller, limits }) => {
  limits.demand('webSession', caller.uid);
  return { customToken: await accounts.sessions.createTicket('session', caller) };
});
