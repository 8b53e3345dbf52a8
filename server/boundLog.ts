import { MINUTE } from '@/dates/rules/days';

/** Of each kind, so that what strangers are refused hides no failure of ours. */
const MOST_IN_MINUTE = 100;

/** Anybody can cause thousands of lines in a second, and the log may lie on the disk that holds everything. */
export function boundLog(log: Pick<Console, 'warn' | 'error'>): void {
  for (const kind of ['warn', 'error'] as const) {
    const tell = log[kind].bind(log);
    let minute = 0;
    let told = 0;
    log[kind] = (...what: unknown[]) => {
      const now = Math.floor(performance.now() / MINUTE);
      if (now !== minute) {
        if (told > MOST_IN_MINUTE) tell(`Left out ${told - MOST_IN_MINUTE} more lines`);
        [minute, told] = [now, 0];
      }
      told += 1;
      if (told <= MOST_IN_MINUTE) tell(...what);
    };
  }
}
