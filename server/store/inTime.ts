import { createContext, Script } from 'node:vm';
import { longestWork, takesTooLong, thisMoment, workedSince } from './rests';

/** Only what a script does can be ended by the clock. */
const room = createContext({ work: () => {} });
const script = new Script('work()');

/**
 * For the app's own rules, which compare what several people have written. However well texts and lists are bounded, somebody
 * finds a few words that would take minutes, in which nobody else is served. It ends wherever it is, so it may change nothing but
 * what it gives. Throws then.
 */
export function inTime<T>(work: () => T): T {
  const start = thisMoment();
  const most = longestWork();
  for (;;) {
    try {
      const done: T[] = [];
      room.work = () => done.push(work());
      script.runInContext(room, { timeout: Math.ceil(most) });
      return done[0] as T;
    } catch (error) {
      if ((error as NodeJS.ErrnoException | null)?.code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
      // On a busy machine this process may only have waited for its own turn.
      if (workedSince(start) > most / 2) throw takesTooLong();
    }
  }
}
