import { channel } from './channel';
import { warnOfLoss } from './lossWarning';

const writes = new Set<Promise<unknown>>();
const changes = channel();

/** For what somebody has saved: until the backend has it, a browser knows it only as long as the page is open. */
export function underWay<T>(write: Promise<T>): Promise<T> {
  const stopWarning = warnOfLoss(() => true);
  const ending = write.finally(() => {
    stopWarning();
    writes.delete(ending);
    changes.tell();
  });
  writes.add(ending);
  changes.tell();
  return ending;
}

export const isAnythingUnderWay = (): boolean => writes.size > 0;

export const followUnderWay = changes.on;

/** Once nothing that was saved until now is under way any more. */
export const untilAllStored = (): Promise<unknown> => Promise.allSettled(writes);
