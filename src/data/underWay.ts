import { warnOfLoss } from './lossWarning';

const writes = new Set<Promise<unknown>>();

/** For what somebody has saved: until the backend has it, a browser knows it only as long as the page is open. */
export function underWay<T>(write: Promise<T>): Promise<T> {
  const stopWarning = warnOfLoss(() => true);
  const ending = write.finally(() => {
    stopWarning();
    writes.delete(ending);
  });
  writes.add(ending);
  return ending;
}

/** Once nothing that was saved until now is under way any more. */
export const untilAllStored = (): Promise<unknown> => Promise.allSettled(writes);
