import { sendCodeMail } from '../queues/mails';
import { Refusal } from '../Refusal';
import { plainAddress } from '../store/address';
import { demandPerson, forEverybody } from './BackendFunction';
import { isHuman } from './isHuman';

const purposes: unknown[] = ['SIGN_UP', 'CHANGE_EMAIL', 'PROVE_EMAIL'];

export const sendVerificationCode = forEverybody(async ({ email, purpose, botToken }, call) => {
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'This is no e-mail address');
  if (!purposes.includes(purpose)) throw new Refusal(400, 'Unknown purpose');
  const person = purpose === 'SIGN_UP' ? null : demandPerson(call.caller);
  if (purpose === 'PROVE_EMAIL' && person?.email !== address) throw new Refusal(403, 'This is not your address');
  // Phones have no bot check; the limits below hold for them too.
  if (call.isPage && !(await isHuman(call.settings, botToken))) throw new Refusal(403, 'The bot check failed');
  call.limits.demand('codeForCaller', call.who);
  call.limits.demand('codeForAddress', address);
  await sendCodeMail(call, address, person?.uid ?? null);
  return { isSent: true };
});
