import { setImmediate as nextRound } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** Bytes that are still kept after a work. */
export async function memoryTaken(work: () => unknown): Promise<number> {
  setFlagsFromString('--expose-gc');
  const tidyUp = runInNewContext('gc');
  const heapNow = async () => {
    // Until then the engine keeps what was looked at by a weak reference.
    await nextRound();
    tidyUp();
    return process.memoryUsage().heapUsed;
  };
  const before = await heapNow();
  await work();
  return (await heapNow()) - before;
}
