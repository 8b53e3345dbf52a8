import { appendFileSync, statSync, truncateSync, writeSync } from 'node:fs';
import { parentPort } from 'node:worker_threads';

/** Milliseconds. */
const LOOK = 250;
/** Processor's milliseconds, after which it is noted for whom: the process may die of it at any moment. */
const LONG = 1000;

parentPort.on('message', ({ shared, file, longest }) => {
  const [turns, length] = [new Int32Array(shared, 0, 1), new Int32Array(shared, 4, 1)];
  const letters = new Uint8Array(shared, 8);
  let last = { turn: -1, time: 0, processor: 0 };
  /** How long the file was without the note. */
  let before = null;

  const note = () => {
    before = statSync(file).size;
    try {
      appendFileSync(file, `${Date.now()} ${Buffer.from(letters.slice(0, length[0]))}\n`);
    } catch {
      // The disk may be full. It ends all the same.
    }
  };
  const takeBack = () => {
    if (before !== null) truncateSync(file, before);
    before = null;
  };

  setInterval(() => {
    const { userCPUTime, systemCPUTime } = process.resourceUsage();
    const [turn, time, processor] = [Atomics.load(turns, 0), performance.now(), (userCPUTime + systemCPUTime) / 1000];
    if (turn !== last.turn || !length[0]) {
      last = { turn, time, processor };
      return takeBack();
    }
    // On a busy machine it may only have waited for its own turn, and on a slow disk for that.
    const worked = Math.min(time - last.time, processor - last.processor);
    if (worked < LONG) return;
    if (before === null) note();
    if (worked < longest) return;
    writeSync(2, `${new Date().toISOString()} Norim stands still for a single request, and ends\n`);
    process.kill(process.pid, 'SIGKILL');
  }, LOOK);
});
