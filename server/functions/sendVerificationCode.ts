import { LAST_CODE_COUNTS } from '@/users/rules/accountProblem';
import { nearbyKey, tooMany } from '../limits';
import { neighbourhoodOf } from '../networks';
import { sendCodeMail } from '../queues/mails';
import { Refusal } from '../Refusal';
import { mailboxOf, plainAddress } from '../store/address';
import { type CodeAsker, renewCode, VISITOR } from '../store/codes';
import { demandPerson, type FunctionCall, forEverybody } from './BackendFunction';
import { isHuman } from './isHuman';

const purposes: unknown[] = ['SIGN_UP', 'CHANGE_EMAIL', 'PROVE_EMAIL', 'BOOK_TIME'];
/** Whose code it is where nobody has to be signed in. */
const withoutAccount = new Map<unknown, CodeAsker>([
  ['SIGN_UP', null],
  ['BOOK_TIME', VISITOR],
]);

/** Whom codes count for that are mailed. Nobody's program keeps those from signing up who have passed the bot check. */
export function codesKey(call: FunctionCall, uid?: string): string {
  const isChecked = call.isPage && call.settings.botSecret;
  return isChecked ? `${neighbourhoodOf(call.network)} people` : nearbyKey(call, call.network, uid);
}

export const sendVerificationCode = forEverybody(async ({ email, purpose, botToken }, call) => {
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'This is no e-mail address');
  if (!purposes.includes(purpose)) throw new Refusal(400, 'Unknown purpose');
  const person = withoutAccount.has(purpose) ? null : demandPerson(call.caller);
  if (purpose === 'PROVE_EMAIL' && person?.email !== address) throw new Refusal(403, 'This is not your address');
  // Phones have no bot check; the limits below hold for them too.
  if (call.isPage && !(await isHuman(call.settings, botToken))) throw new Refusal(403, 'The bot check failed');
  const { data, limits, network, now } = call;
  const asker = person?.uid ?? withoutAccount.get(purpose) ?? null;
  const customer = neighbourhoodOf(network);
  const key = codesKey(call, person?.uid);
  const mailbox = mailboxOf(address);
  const isCrowded = !limits.has('codeForAddressOfAll', mailbox);
  const isLong = isCrowded || !limits.has('triedCodeOfAll', mailbox) || !limits.has('wrongCode', customer);
  const request = { address, network, asker, isLong };
  // Strangers may have used up what is mailed there. One more holds a code that counts whatever they do.
  const isLast = isCrowded && !(await renewCode(data, request, now()));
  const mayAsk =
    limits.take('codeForCaller', key) &&
    limits.take('codeForAddress', `${customer} ${mailbox}`) &&
    limits.take('untypedCodeForAddress', `${customer} ${mailbox}`) &&
    limits.take('codeForAddressOfAll', isLast ? `last ${mailbox}` : mailbox) &&
    limits.take('untypedCode', key);
  if (!mayAsk) {
    const hasCode = await renewCode(data, request, now());
    throw hasCode ? new Refusal(429, LAST_CODE_COUNTS) : tooMany();
  }
  const tries = `${customer} ${address}`;
  const isUsedUp = !limits.take('triedCode', tries);
  limits.forget('triedCode', tries);
  await sendCodeMail(call, { ...request, isUsedUp });
  return { isSent: true };
});
