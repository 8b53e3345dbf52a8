import { auth, firestore } from '@/data/backend';
import { whenClientsAreHere } from '@/data/clientsHere';
import { connection } from '@/data/connection';
import type { Stop } from '@/device/types';
import { reported } from '@/report';
import { state } from '@/store/state';

const MOST_COUNTED = 3;

/** The marks of new notices come and go by themselves, also when another device has read them. */
export function followUnread(): Stop {
  let stop: Stop = () => {};
  let stopAccount: Stop = () => {};
  let isStopped = false;
  const follow = (user: { uid: string } | null) => {
    stop();
    stop = () => {};
    if (!user) return;
    stop = firestore()
      .collection(`users/${user.uid}/notifications`)
      .where('isRead', '==', false)
      .orderBy('dateCreated', 'desc')
      .limit(MOST_COUNTED)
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
  whenClientsAreHere(() => {
    if (!isStopped) stopAccount = auth().onAuthStateChanged(follow);
  });
  return () => {
    isStopped = true;
    stopAccount();
    stop();
  };
}
