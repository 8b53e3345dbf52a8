import { auth } from '@/data/backend';
import type { Stop } from '@/device/types';
import { state } from '@/store/state';

/** For tests of models without the running app: the client store knows who is signed in, and nothing else. */
export const followSignIn = (): Stop => auth().onAuthStateChanged((user) => state.changePerson(user?.uid));
