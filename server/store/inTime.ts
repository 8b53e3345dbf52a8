import { closeSync, openSync } from 'node:fs';
import { devNull } from 'node:os';
import { createContext, Script } from 'node:vm';
import { Refusal } from '../Refusal';
import { longestWork, takesTooLong, thisMoment, workedSince } from './rests';

/** Only what a script does can be ended by the clock. */
const room = createContext({ work: () => {} });
const script = new Script('work()');

/**
 * To watch the clock takes four files, and Node ends the process where it may open no more, as while somebody has hundreds of films
 * sent and reads none of them. So some are kept for it: in the moment between, others may open one.
 */
const FILES = 16;
const kept: number[] = [];

function keepFiles(): void {
  try {
    while (kept.length < FILES) kept.push(openSync(devNull, 'r'));
  } catch {
    // There is room again when some of the others are closed.
  }
}

function giveFiles(): void {
  keepFiles();
  if (kept.length < FILES) throw new Refusal(503, 'Too much is open at once. Please try again');
  for (const file of kept.splice(0)) closeSync(file);
}

keepFiles();

/** Letters. Nothing takes long with less, so that nearly all that people write needs no clock. */
const LONG = 20_000;

function areLong(values: unknown[]): boolean {
  let left = LONG;
  const look = (value: unknown): boolean => {
    left -= typeof value === 'string' ? value.length : 1;
    if (value && typeof value === 'object')
      for (const name in value) if (left < 0 || look(value[name as keyof typeof value])) return true;
    return left < 0;
  };
  return values.some(look);
}

/**
 * For the app's own rules, which compare what several people have written: `values`. However well texts and lists are bounded,
 * somebody finds a few words that would take minutes, in which nobody else is served. It ends wherever it is, so it may change
 * nothing but what it gives. Throws then.
 */
export function inTime<T>(work: () => T, values: unknown[]): T {
  if (!areLong(values)) return work();
  const start = thisMoment();
  const most = longestWork();
  for (;;) {
    giveFiles();
    try {
      const done: T[] = [];
      room.work = () => done.push(work());
      script.runInContext(room, { timeout: Math.ceil(most) });
      return done[0] as T;
    } catch (error) {
      if ((error as NodeJS.ErrnoException | null)?.code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
      // On a busy machine this process may only have waited for its own turn.
      if (workedSince(start) > most / 2) throw takesTooLong();
    } finally {
      keepFiles();
    }
  }
}
