import { store } from '@/store/store';
import { inTime } from './inTime';

/**
 * An answer of the backend for the person who is here now. Null when it takes too long, or when the connection or the
 * person goes: nobody else may be told it.
 */
export async function whileHere<T>(ask: () => Promise<T>, mayTake: number): Promise<T | null> {
  const uid = store.userId;
  const isGone = () => store.isOffline || uid !== store.userId;
  if (isGone()) return null;
  let stop = () => {};
  const gone = new Promise<null>((resolve) => {
    stop = store.subscribe(() => isGone() && resolve(null));
  });
  return Promise.race([inTime(ask(), mayTake), gone]).finally(stop);
}
