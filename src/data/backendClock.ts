import type { Milliseconds } from '@/agenda/records';
import { readMoment } from '@/dates/rules/readMoment';

/** When this run of the app began. Null until the backend has answered. */
let begin: Milliseconds | null = null;

/** The backend's time, which all have in common: people's clocks may be many minutes off, and be set while one works. */
export const backendClock = {
  /** Each answer names the time at which it was given. */
  learn({ headers }: Response): void {
    const told = readMoment(headers.get('date') ?? '');
    if (told) begin = told - performance.now();
    else begin ??= Date.now() - performance.now();
  },
  isKnown: (): boolean => begin !== null,
  now: (): Milliseconds => (begin === null ? Date.now() : Math.round(begin + performance.now())),
};
