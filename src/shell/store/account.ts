import { auth, signedInUser } from '@/data/backend';
import { bringClients, whenClientsAreHere } from '@/data/clientsHere';
import { isConnectedToInternet } from '@/data/connection';
import type { Stop } from '@/device/types';
import { report } from '@/report';
import { state } from '@/store/state';
import { store } from '@/store/store';
import { unfinishedAccount } from '@/users/models/unfinishedAccount';

export interface Account {
  /** Once the sign-in service has confirmed the person: only then the backend answers them. */
  isConfirmed(): boolean;
  untilConfirmed(): Promise<void>;
  /** Once it is known whose data to show, or that nobody is signed in. */
  untilKnown(): Promise<void>;
  /** The connection is back: was it right to show the saved person's data? */
  checkAgain(): void;
  /** They sign out before the service has answered. */
  leave(): Promise<void>;
  stop: Stop;
}

interface Happenings {
  /** Whose saved copy is shown; null when there is none. */
  savedUser: Promise<string | null>;
  /** The last person's data has to go, from the app and off the device. The next one's id may be empty. */
  changePerson(uid: string): Promise<void>;
  onSignedOut(): void;
}

/**
 * Keeps the store in step with the sign-in service. Who was here last sees their data at once: the service asks the
 * backend first whether they still are signed in, and that may take long or can't be done offline.
 */
export function followAccount({ savedUser, changePerson, onSignedOut }: Happenings): Account {
  let isConfirmed = false;
  let isStopped = false;
  let waiting: (() => void)[] = [];

  const enter = async (uid: string): Promise<void> => {
    isConfirmed = true;
    const isOther = !!store.userId && store.userId !== uid;
    const change = isOther ? changePerson(uid) : undefined;
    if (!store.userId) state.changePerson(uid, unfinishedAccount.of(auth().currentUser?.email)?.name);
    for (const go of waiting) go();
    waiting = [];
    await change;
  };

  const leave = async (): Promise<void> => {
    isConfirmed = false;
    await changePerson('');
    if (!isStopped) onSignedOut();
  };

  const handle = async (uid: string | undefined): Promise<void> => {
    if (uid) return enter(uid);
    if (isConfirmed) return leave();
    // Offline nobody can tell whether the saved person has really gone.
    if ((await savedUser) && (await isConnectedToInternet()) && store.userId && !isConfirmed && !isStopped)
      await leave();
  };
  const hear = (uid: string | undefined): Promise<void> =>
    handle(uid).catch((error) => report(error, 'following who is signed in'));

  let stopListening: Stop = () => {};
  const firstReport = new Promise<void>((resolve) => {
    whenClientsAreHere(() => {
      if (isStopped) return;
      // The service tells it a moment later.
      const known = auth().currentUser?.uid;
      if (known) void hear(known);
      stopListening = auth().onAuthStateChanged((user) => void hear(user?.uid).then(resolve));
    });
  });

  const untilConfirmed = (): Promise<void> =>
    isConfirmed ? Promise.resolve() : new Promise((resolve) => waiting.push(resolve));

  return {
    isConfirmed: () => isConfirmed,
    untilConfirmed,
    async untilKnown() {
      if (store.userId || (await savedUser)) return;
      await bringClients();
      await firstReport;
      // They may have signed in since.
      if (auth().currentUser) await untilConfirmed();
    },
    checkAgain: () => void signedInUser().then((user) => hear(user?.uid)),
    leave,
    stop() {
      isStopped = true;
      stopListening();
    },
  };
}
