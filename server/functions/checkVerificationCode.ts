import { plainAddress } from '../store/address';
import { checkCode } from '../store/codes';
import { forEverybody } from './BackendFunction';

export const checkVerificationCode = forEverybody(async ({ email, code }, { data, now }) => {
  const address = plainAddress(email);
  return { isValid: !!address && (await checkCode(data, address, code, now())) };
});
