import { plainAddress } from '../store/address';
import { checkCode, isProven, VISITOR } from '../store/codes';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code, purpose }, { accounts, caller, data, now }) => {
  const address = plainAddress(email);
  const asker = purpose === 'BOOK_TIME' ? VISITOR : (caller?.uid ?? null);
  const isValid = !!address && (await checkCode(data, { address, code, asker, now: now() }));
  // Only who asked for the code has shown that the account and the mailbox are in one hand.
  const isOwn = isValid && caller?.email === address && (await isProven(data, address, now(), caller.uid));
  if (isOwn) accounts.change(caller.uid, { isVerified: true });
  return { isValid };
});
