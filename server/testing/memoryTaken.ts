import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** Bytes that are still kept after a work. */
export function memoryTaken(work: () => void): number {
  setFlagsFromString('--expose-gc');
  const tidyUp = runInNewContext('gc');
  const heapNow = () => {
    tidyUp();
    return process.memoryUsage().heapUsed;
  };
  const before = heapNow();
  work();
  return heapNow() - before;
}
