import { askAboutOnlookers } from '../onlookers';
import { plainAddress } from '../store/address';
import { checkCode, VISITOR } from '../store/codes';
import { ticketCookie } from '../ticketCookie';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code, purpose }, call) => {
  const { accounts, caller, data, limits, network, now } = call;
  const address = plainAddress(email);
  const asker = purpose === 'BOOK_TIME' ? VISITOR : (caller?.uid ?? null);
  const mayTry = limits.take('triedCode', `${network} ${address}`) && limits.take('triedCodeOfAll', address ?? '');
  if (!address || !mayTry) return { isValid: false };
  const checked = await checkCode(data, { address, network, code, asker, now: now() });
  // Who types it here has shown that the account and the mailbox are in one hand.
  const isOwn = checked.isValid && asker === caller?.uid && caller.email === address;
  if (isOwn && !caller.isVerified) {
    await askAboutOnlookers(data, caller.uid, { hasNewPassword: false });
    accounts.change(caller.uid, { isVerified: true });
  }
  if (checked.ticket && asker === null) call.setCookie(ticketCookie(checked.ticket));
  return checked;
});
