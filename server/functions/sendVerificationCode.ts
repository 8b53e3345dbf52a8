import { nearbyKey } from '../limits';
import { neighbourhoodOf } from '../networks';
import { sendCodeMail } from '../queues/mails';
import { Refusal } from '../Refusal';
import { mailboxOf, plainAddress } from '../store/address';
import { type CodeAsker, VISITOR } from '../store/codes';
import { demandPerson, forEverybody } from './BackendFunction';
import { isHuman } from './isHuman';

const purposes: unknown[] = ['SIGN_UP', 'CHANGE_EMAIL', 'PROVE_EMAIL', 'BOOK_TIME'];
/** Whose code it is where nobody has to be signed in. */
const withoutAccount = new Map<unknown, CodeAsker>([
  ['SIGN_UP', null],
  ['BOOK_TIME', VISITOR],
]);

export const sendVerificationCode = forEverybody(async ({ email, purpose, botToken }, call) => {
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'This is no e-mail address');
  if (!purposes.includes(purpose)) throw new Refusal(400, 'Unknown purpose');
  const person = withoutAccount.has(purpose) ? null : demandPerson(call.caller);
  if (purpose === 'PROVE_EMAIL' && person?.email !== address) throw new Refusal(403, 'This is not your address');
  // Phones have no bot check; the limits below hold for them too.
  if (call.isPage && !(await isHuman(call.settings, botToken))) throw new Refusal(403, 'The bot check failed');
  const { limits, network, settings } = call;
  const customer = neighbourhoodOf(network);
  // Nobody's program keeps those from signing up who have passed the check.
  const isChecked = call.isPage && settings.botSecret;
  limits.demand('codeForCaller', isChecked ? `${customer} people` : nearbyKey(call, network, person?.uid));
  const mailbox = mailboxOf(address);
  limits.demand('codeForAddress', `${customer} ${mailbox}`);
  limits.demand('codeForAddressOfAll', mailbox);
  limits.forget('triedCode', `${customer} ${address}`);
  await sendCodeMail(call, { address, network, asker: person?.uid ?? withoutAccount.get(purpose) ?? null });
  return { isSent: true };
});
