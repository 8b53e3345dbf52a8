import { store } from '@/store/store';

/**
 * For what somebody saves as soon as something else has ended, such as an upload. A phone's app goes on when they sign out, and
 * it would be saved in the name of whoever is here by then: so this never ends once they have gone.
 */
export function forOnePerson<T>(work: Promise<T>): Promise<T> {
  const uid = store.userId;
  return work.finally(() => (uid === store.userId ? undefined : new Promise<never>(() => {})));
}
