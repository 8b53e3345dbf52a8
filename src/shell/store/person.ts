import { OfflineJobExecutor } from '@/data/models/OfflineJobExecutor';
import { withOwnChanges } from '@/data/rules/offlineJobs';
import { report } from '@/report';
import { state } from '@/store/state';
import { type StoreWork, store } from '@/store/store';
import { UserModel } from '@/users/models/UserModel';
import type { CurrentUser } from '@/users/records';
import type { SavedCopy } from './savedCopy';

/** From here on the day's points are celebrated elsewhere. */
const POINTS_SHOWN_BELOW = 100;

/** What is read for the person who is here now; null when it can't be read, or they have gone meanwhile. */
async function readMine<T>(read: () => Promise<T>): Promise<{ found: T } | null> {
  const uid = store.userId;
  if (!uid || store.isOffline) return null;
  try {
    const found = await read();
    return uid === store.userId ? { found } : null;
  } catch (error) {
    if (uid === store.userId) report(error, 'reading what belongs to the person');
    return null;
  }
}

export function makePerson(copy: SavedCopy) {
  const setUser = (currentUser: CurrentUser): void => {
    state.set({ currentUser });
    copy.persistState();
  };

  const refreshUserInfo = async (): Promise<void> => {
    const user = await readMine(() => UserModel.getUserDetails());
    if (user?.found) setUser(withOwnChanges(user.found, await OfflineJobExecutor.getOfflineJobs()));
  };

  return {
    refreshUserInfo,

    async updatePoints() {
      const today = await readMine(() => UserModel.getTodaysPoints());
      const pointsCount = today?.found?.todaysTotalPoints ?? 0;
      if (!today || pointsCount >= POINTS_SHOWN_BELOW) return;
      state.set({ pointsCount, showPointsOnStatsTab: true });
      await refreshUserInfo();
    },

    updateProfilePic(profilePic) {
      if (profilePic) setUser({ ...store.currentUser, profilePic });
    },

    async updateUserCategories(categories) {
      return UserModel.updateProfile({ categories });
    },
  } satisfies Partial<StoreWork>;
}
