import { signedInHere } from '@/data/signedIn';
import type { Stop } from '@/device/types';
import { unfinishedAccount } from './unfinishedAccount';

/**
 * Browser only. Told when another tab has signed somebody in, and has made all that belongs to a new account. What this
 * tab itself keeps is news to the others alone.
 */
export function whenSignedInElsewhere(tell: () => void): Stop {
  const before = signedInHere();
  const look = ({ key }: StorageEvent) => {
    const isOfAccount = /(SIGNED_IN|ACCOUNT_UNFINISHED)$/.test(key ?? '');
    const uid = signedInHere();
    if (isOfAccount && uid && uid !== before && !unfinishedAccount.isAny()) tell();
  };
  window.addEventListener('storage', look);
  return () => window.removeEventListener('storage', look);
}
