import { forSignedIn } from './BackendFunction';

/** Signs the person in once more, in the page that a phone opens. */
export const onNewWebSession = forSignedIn(async (_, { accounts, caller }) => ({
  customToken: accounts.sessions.createTicket('session', caller.uid),
}));
