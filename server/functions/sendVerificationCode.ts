import { sendCodeMail } from '../queues/mails';
import { Refusal } from '../Refusal';
import { plainAddress } from '../store/address';
import { demandPerson, forEverybody } from './BackendFunction';
import { isHuman } from './isHuman';

export const sendVerificationCode = forEverybody(async ({ email, purpose, botToken }, call) => {
  const address = plainAddress(email);
  if (!address) throw new Refusal(400, 'This is no e-mail address');
  if (purpose !== 'SIGN_UP' && purpose !== 'CHANGE_EMAIL') throw new Refusal(400, 'Unknown purpose');
  const uid = purpose === 'CHANGE_EMAIL' ? demandPerson(call.caller).uid : null;
  // Phones have no bot check; the limits below hold for them too.
  if (call.isPage && !(await isHuman(call.settings, botToken))) throw new Refusal(403, 'The bot check failed');
  call.limits.demand('codeForCaller', call.who);
  call.limits.demand('codeForAddress', address);
  await sendCodeMail(call, address, uid);
  return { isSent: true };
});
