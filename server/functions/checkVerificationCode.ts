import { plainAddress } from '../store/address';
import { checkCode, isProven } from '../store/codes';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code }, { accounts, caller, data, now }) => {
  const address = plainAddress(email);
  const isValid = !!address && (await checkCode(data, address, code, now()));
  // Only who asked for the code has shown that the account and the mailbox are in one hand.
  const isOwn = isValid && caller?.email === address && (await isProven(data, address, now(), caller.uid));
  if (isOwn) accounts.change(caller.uid, { isVerified: true });
  return { isValid };
});
