import { keptUser } from '@/data/keptUser';
import type { Stop } from '@/device/types';
import { unfinishedAccount } from './unfinishedAccount';

/**
 * Browser only. Told when another tab has signed somebody in, and has made all that belongs to a new account. What this
 * tab itself keeps is news to the others alone, so it follows what only the tab of the sign-in writes first.
 */
export function whenSignedInElsewhere(tell: (uid: string) => void): Stop {
  const before = keptUser();
  const look = ({ key }: StorageEvent) => {
    const isOfAccount = /^firebase:authUser:|ACCOUNT_UNFINISHED$/.test(key ?? '');
    const uid = isOfAccount && !unfinishedAccount.isAny() && keptUser();
    if (uid && uid !== before) tell(uid);
  };
  window.addEventListener('storage', look);
  return () => window.removeEventListener('storage', look);
}
