import type { Milliseconds } from '@/agenda/records';
import { twoDigits } from '@/dates/rules/times';

/**
 * A timer's time, told by timestamps: the app may sleep meanwhile, and no tick is counted twice or lost. All
 * operations give a new clock.
 */
export interface TimerClock {
  /** Of a countdown; null counts up without end. */
  length: Milliseconds | null;
  /** Run before the last start. */
  before: Milliseconds;
  /** Null: it stands still. */
  startedAt: Milliseconds | null;
  /** Seconds of this run that somebody has been told of. */
  reported: number;
}

export const newClock = (length: Milliseconds | null): TimerClock => ({
  length,
  before: 0,
  startedAt: null,
  reported: 0,
});

/** Never more than a countdown's length, however long the machine slept. A clock that was put back adds nothing. */
export function elapsed({ length, before, startedAt }: TimerClock, now: Milliseconds): Milliseconds {
  const run = before + (startedAt === null ? 0 : Math.max(0, now - startedAt));
  return length === null ? run : Math.min(length, run);
}

export const isOver = (clock: TimerClock, now: Milliseconds): boolean =>
  clock.length !== null && elapsed(clock, now) >= clock.length;

export const play = (clock: TimerClock, now: Milliseconds): TimerClock =>
  clock.startedAt === null ? { ...clock, startedAt: now } : clock;

export const pause = (clock: TimerClock, now: Milliseconds): TimerClock => ({
  ...clock,
  before: elapsed(clock, now),
  startedAt: null,
});

/**
 * From the beginning, with the same length or another; it goes on running if it did. Seconds that nobody has been
 * told of are still to be told.
 */
export const restart = (clock: TimerClock, now: Milliseconds, length = clock.length): TimerClock => ({
  ...newClock(length),
  startedAt: clock.startedAt === null ? null : now,
  reported: -report(clock, now).seconds,
});

/** The whole seconds that nobody has been told of yet, and the clock that knows it. */
export function report(clock: TimerClock, now: Milliseconds): { seconds: number; clock: TimerClock } {
  const all = Math.floor(elapsed(clock, now) / 1000);
  return { seconds: all - clock.reported, clock: { ...clock, reported: all } };
}

/** "01:30". A countdown shows a second until it is over; minutes go on beyond 59. */
export function clockText(clock: TimerClock, now: Milliseconds): string {
  const run = elapsed(clock, now);
  const seconds = clock.length === null ? Math.floor(run / 1000) : Math.ceil((clock.length - run) / 1000);
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
}
