import { forSignedIn } from './BackendFunction';

/** Signs the person in once more, in the page that a phone opens. */
export const onNewWebSession = forSignedIn(async (_, call) => {
  const { accounts, asker, caller, limits } = call;
  limits.demand('webSession', caller.uid);
  const { demandSession } = accounts.writerOf(caller.uid);
  return { customToken: await accounts.sessions.createTicket('session', caller, { asker, demandSession }) };
});
