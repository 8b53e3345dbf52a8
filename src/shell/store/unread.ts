import { auth, firestore } from '@/data/backend';
import { connection } from '@/data/connection';
import { followWhenHere } from '@/data/followWhenHere';
import type { Stop } from '@/device/types';
import { reported } from '@/report';
import { MOST_TOLD } from '@/social/rules/notices';
import { state } from '@/store/state';

/** The marks of new notices come and go by themselves, also when another device has read them. */
export function followUnread(): Stop {
  let stop: Stop = () => {};
  const follow = (user: { uid: string } | null) => {
    stop();
    stop = () => {};
    if (!user) return;
    stop = firestore()
      .collection(`users/${user.uid}/notifications`)
      .where('isRead', '==', false)
      .orderBy('dateCreated', 'desc')
      .limit(MOST_TOLD + 1)
      .onSnapshot(
        { includeMetadataChanges: true },
        ({ size, metadata }) => {
          state.set({ notificationCount: size });
          // The client has lost its line, or not found it yet.
          if (metadata.fromCache) void connection.doubt();
        },
        reported('following new notices'),
      );
  };
  const stopAccount = followWhenHere(() => auth().onAuthStateChanged(follow));
  return () => {
    stopAccount();
    stop();
  };
}
