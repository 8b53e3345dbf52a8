import { setTimeout as pause } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** Bytes that are held by now. */
export async function inMemory(): Promise<number> {
  setFlagsFromString('--expose_gc');
  await pause(10);
  runInNewContext('gc')();
  return process.memoryUsage().heapUsed;
}

/** Bytes that are still kept after a work. */
export async function memoryTaken(work: () => unknown): Promise<number> {
  const before = await inMemory();
  await work();
  return (await inMemory()) - before;
}
