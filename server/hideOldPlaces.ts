import { setTimeout as pause } from 'node:timers/promises';
import type { Backend } from './Backend';
import { noteFailure } from './noteFailure';

/** By another name whenever places are found that were left there before. */
const MARK = 'backend_state/places_and_ways_in_files';
/** Nobody waits for it, and others need the disk. */
const PAUSE = 200;

/**
 * Files of earlier versions still tell where they were taken. There may be very many, so people work meanwhile, and a stop waits
 * for none of them.
 */
export function hideOldPlaces({ data, objects }: Pick<Backend, 'data' | 'objects'>): { close(): void } {
  let isClosed = false;
  const work = async () => {
    const state = await data.read(MARK);
    if (state?.isDone) return;
    let last: string | null = typeof state?.last === 'string' ? state.last : '';
    while (last !== null) {
      last = await objects.hidePlaces(last);
      if (isClosed) return;
      await data.change(async (change) => change.set(MARK, { last, isDone: last === null }));
      if (last !== null) await pause(PAUSE);
    }
  };
  work().catch((error) => {
    if (!isClosed) noteFailure('Hiding where old pictures were taken', error);
  });
  return {
    close() {
      isClosed = true;
    },
  };
}
