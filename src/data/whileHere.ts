import { store } from '@/store/store';
import { inTime } from './inTime';

/**
 * An answer of the backend for the person who is here now. Null when it takes too long, or when the connection or the
 * person goes: nobody else may be told it. `line` ends then: on a slow one the rest would delay what is asked next.
 */
export async function whileHere<T>(ask: (line: AbortSignal) => Promise<T>, mayTake: number): Promise<T | null> {
  const uid = store.userId;
  const isGone = () => store.isOffline || uid !== store.userId;
  if (isGone()) return null;
  const line = new AbortController();
  let stop = () => {};
  const gone = new Promise<null>((resolve) => {
    stop = store.subscribe(() => isGone() && resolve(null));
  });
  return Promise.race([inTime(ask(line.signal), mayTake), gone]).finally(() => {
    stop();
    line.abort();
  });
}
