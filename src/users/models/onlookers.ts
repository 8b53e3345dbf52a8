import { auth } from '@/data/backend';
import { callFunction } from '@/data/backendCalls';
import { store } from '@/store/store';
import type { Onlookers } from '../records';
import { patiently } from './accounts';
import { registerForPushNotificationsAsync } from './pushRegistration';

/** Null: they have answered, on another device. */
export const getOnlookers = (): Promise<Onlookers | null> => callFunction('getOnlookers');

/** The person isn't asked again. Rejects when it wasn't stored. */
export async function keepOnlookers(): Promise<void> {
  await callFunction('endOnlookers', { isKnown: true });
  await store.refreshUserInfo();
}

/**
 * All leave the person's folders and teams, and they leave those of others. True: the person is signed out, too, and
 * has a mail to choose a new password with. Rejects when only a part of it may have happened.
 */
export async function endOnlookers(): Promise<boolean> {
  const { needsPassword } = await callFunction<{ needsPassword: boolean }>('endOnlookers');
  if (needsPassword) return true;
  await store.reload();
  // All phones have gone from the person's record, this one too.
  await patiently(registerForPushNotificationsAsync(store.userId));
  return false;
}

/** The client finds out that nobody is signed in any more, and the app leads to where one signs in. */
export const leaveEndedSession = async (): Promise<void> =>
  void (await auth()
    .currentUser?.getIdToken(true)
    .catch(() => {}));
