import { randomUUID } from 'node:crypto';
import { endOnlookers as end, onlookersOf, settleOnlookers } from '../onlookers';
import { sendResetMail } from '../queues/mails';
import { forSignedIn } from './BackendFunction';

export const getOnlookers = forSignedIn((_, { caller, data }) => onlookersOf(data, caller.uid));

/** With `isKnown` all stay, and the person isn't asked again. */
export const endOnlookers = forSignedIn(async ({ isKnown }, call) => {
  const { accounts, caller, data } = call;
  const isPasswordKnown = !isKnown && (await end(data, caller.uid));
  const account = accounts.get(caller.uid);
  if (isPasswordKnown && account) {
    // The person is signed out as well, and chooses a new one by the mail.
    await accounts.setPassword(caller.uid, randomUUID());
    await sendResetMail(call, account);
  }
  await settleOnlookers(data, caller.uid);
  return { needsPassword: !!isPasswordKnown };
});
