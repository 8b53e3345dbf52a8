import { randomUUID } from 'node:crypto';
import {
  endOnlookers as end,
  keepOnlookers,
  mayOthersSignIn,
  onlookersOf,
  removeEntries,
  settleOnlookers,
} from '../onlookers';
import { sendResetMail } from '../queues/mails';
import { forSignedIn } from './BackendFunction';

/** All folders that they have are listed for it. */
export const getOnlookers = forSignedIn((_, { caller, data }) => onlookersOf(data, caller.uid), { isInTurn: true });

/** With `isKnown` all stay, and the person isn't asked again. */
export const endOnlookers = forSignedIn(
  async ({ isKnown }, call) => {
    const { accounts, caller, data } = call;
    const { demandSession } = accounts.writerOf(caller.uid);
    // Whoever had the account before may say so while its owner gets it back.
    if (isKnown) {
      await keepOnlookers(data, caller.uid, { demandSession });
      return { needsPassword: false };
    }
    const isPasswordKnown = await mayOthersSignIn(data, caller.uid);
    const account = accounts.get(caller.uid);
    // First, or who is signed in as well lets others in again meanwhile. The person chooses a new one by the mail.
    if (isPasswordKnown) await accounts.change(caller.uid, { password: randomUUID() }, {}, demandSession);
    const [own, ...readers] = await end(data, caller.uid);
    if (isPasswordKnown && account) await sendResetMail(call, account);
    // As long as they are asked it can be repeated. Else a folder that is open to all might stay in their list, with its readers.
    if (own) await removeEntries(data, ...own);
    await settleOnlookers(data, caller.uid, isPasswordKnown ? undefined : { demandSession });
    for (const reader of readers) await removeEntries(data, ...reader);
    return { needsPassword: isPasswordKnown };
  },
  { endsSession: true, isInTurn: true },
);
