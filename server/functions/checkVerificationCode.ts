import { askAboutOnlookers } from '../onlookers';
import { plainAddress } from '../store/address';
import { checkCode, VISITOR } from '../store/codes';
import { ticketCookie } from '../ticketCookie';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code, purpose }, call) => {
  const { accounts, caller, data, now } = call;
  const address = plainAddress(email);
  const asker = purpose === 'BOOK_TIME' ? VISITOR : (caller?.uid ?? null);
  const checked = address ? await checkCode(data, { address, code, asker, now: now() }) : { isValid: false };
  // Who types it here has shown that the account and the mailbox are in one hand.
  const isOwn = checked.isValid && asker === caller?.uid && caller.email === address;
  if (isOwn && !caller.isVerified) {
    await askAboutOnlookers(data, caller.uid, { hasNewPassword: false });
    accounts.change(caller.uid, { isVerified: true });
  }
  if (checked.ticket && asker === null) call.setCookie(ticketCookie(checked.ticket));
  return checked;
});
