import type { Database } from '../store/database';

/**
 * As on a busy backend, some work waits for its turn to write while others go on: it begins, and stops before it writes for
 * the so-manieth time. Gives what lets it come to its end.
 */
export function pausesIn(database: Database) {
  let pause: { left: number; begin(): void; end: Promise<void> } | null = null;
  for (const name of ['writeSoon', 'writeNow'] as const) {
    const write = database[name];
    database[name] = async (work, network) => {
      const mine = pause?.left === 0 ? pause : null;
      if (mine) pause = null;
      else if (pause) pause.left -= 1;
      mine?.begin();
      await mine?.end;
      return write(work, network);
    };
  }
  return async (writes: number, work: () => Promise<void>): Promise<() => Promise<void>> => {
    let goOn = () => {};
    const end = new Promise<void>((resolve) => {
      goOn = resolve;
    });
    const isThere = new Promise<void>((begin) => {
      pause = { left: writes, begin, end };
    });
    const done = work();
    await Promise.race([isThere, done]);
    pause = null;
    return () => {
      goOn();
      return done;
    };
  };
}
