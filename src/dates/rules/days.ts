import type { Day, Milliseconds } from '@/agenda/records';

/**
 * Days since 1 January 1970. Rules that run over many items and days count in these: neither texts nor
 * clock changes get in their way.
 */
export type DayNumber = number;

/** Nobody has kept anything up for more than a hundred years. Whoever looks at each day would take minutes for others. */
export const LONGEST_LIFE: DayNumber = 36_525;

/** Tells on which day a moment falls, by some clock. */
export type DayOf = (moment: Milliseconds) => DayNumber;

/** How callers name a day: as text, or by a moment (a date, also the date library's, or milliseconds). */
export type When = Day | Date | Milliseconds | { valueOf(): number };

export const MINUTE: Milliseconds = 60 * 1000;
export const DAY: Milliseconds = 24 * 60 * MINUTE;

/** By the clock of the device. */
export const localDay: DayOf = (moment) => Math.floor((moment - new Date(moment).getTimezoneOffset() * MINUTE) / DAY);

/** When the device's clock shows a time of a day, in minutes since midnight. */
export function localMoment(day: DayNumber, minutes = 0): Milliseconds {
  const utc = new Date(day * DAY);
  return new Date(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate(), 0, minutes).getTime();
}

/** Minutes since midnight, as the device's clock shows them. */
export function localMinutes(moment: Milliseconds): number {
  const date = new Date(moment);
  return date.getHours() * 60 + date.getMinutes();
}

/** By the clock of a time zone such as "Europe/Berlin". Throws on a zone that doesn't exist. */
export function dayInZone(timeZone: string): DayOf {
  clockOf(timeZone);
  return (moment) => Math.floor((moment + offsetOf(timeZone, moment)) / DAY);
}

/**
 * When a zone's clocks show a time of a day, in minutes since midnight. A time that the change to summer time
 * leaves out is taken an hour later, one that comes twice the first time.
 */
export function momentInZone(day: DayNumber, minutes: number, timeZone: string): Milliseconds {
  const wall = day * DAY + minutes * MINUTE;
  // Zones lie less than a day from UTC, and no clock changes twice within two days.
  const [before, after] = [offsetOf(timeZone, wall - DAY), offsetOf(timeZone, wall + DAY)];
  const early = wall - before;
  const late = wall - after;
  return offsetOf(timeZone, early) !== before && offsetOf(timeZone, late) === after ? late : early;
}

/** The furthest that a date can be from 1970. */
const FURTHEST: Milliseconds = 8.64e15;

/** No clock was ever changed before 1800, and years before 100 aren't written as they are counted. */
const EARLIEST: Milliseconds = Date.UTC(1800, 0);

/** From UTC to the zone's time at a moment; NaN for one that doesn't exist, as a broken record may name it. */
export function offsetOf(timeZone: string, when: Milliseconds): Milliseconds {
  if (!(Math.abs(when) <= FURTHEST)) return Number.NaN;
  const moment = Math.max(when, EARLIEST);
  const parts = clockOf(timeZone).formatToParts(moment);
  const [month, day, year, hour, minute] = parts.filter(({ type }) => type !== 'literal').map(({ value }) => +value);
  const wall = Date.UTC(year ?? 0, (month ?? 1) - 1, day, hour, minute);
  return wall - Math.floor(moment / MINUTE) * MINUTE;
}

const clocks = new Map<string, Intl.DateTimeFormat>();
/** More than there are zones. But requests name them in any letter case, and each clock takes room. */
const MOST_CLOCKS = 1000;

/** Making one takes a hundred times as long as asking it. */
function clockOf(timeZone: string): Intl.DateTimeFormat {
  const known = clocks.get(timeZone);
  if (known) return known;
  const digits = '2-digit' as const;
  const parts = {
    year: 'numeric',
    month: digits,
    day: digits,
    hour: digits,
    minute: digits,
    hourCycle: 'h23',
  } as const;
  const clock = new Intl.DateTimeFormat('en-US', { timeZone, ...parts });
  if (clocks.size >= MOST_CLOCKS) clocks.clear();
  clocks.set(timeZone, clock);
  return clock;
}

/** By a clock that stays the same all year. */
export const dayAtOffset =
  (fromUtc: Milliseconds): DayOf =>
  (moment) =>
    Math.floor((moment + fromUtc) / DAY);

/** Reads "MM-DD-YYYY"; null for anything else. */
export function dayNumber(text: string | null | undefined): DayNumber | null {
  if (text?.length !== 10) return null;
  const day = Date.UTC(Number(text.slice(6)), Number(text.slice(0, 2)) - 1, Number(text.slice(3, 5))) / DAY;
  return Number.isNaN(day) ? null : day;
}

/** Empty for what is no day, or lies beyond all that dates can tell: there a record may have a moment. */
export function dayText(day: DayNumber): Day {
  const date = new Date(day * DAY);
  if (Number.isNaN(date.getTime())) return '';
  const iso = date.toISOString();
  return `${iso.slice(5, 10)}-${iso.slice(0, 4)}`;
}

/** NaN for a text that is no day: no item is due then. */
export function toDayNumber(when: When, dayOf: DayOf = localDay): DayNumber {
  return typeof when === 'string' ? (dayNumber(when) ?? Number.NaN) : dayOf(when.valueOf());
}

/** 0 Sunday … 6 Saturday. The first day of all was a Thursday. */
export const weekdayOf = (day: DayNumber): number => (((day + 4) % 7) + 7) % 7;

/** Lists ask of each of their items how it stands to one day. */
let lastAsked = { day: Number.NaN, month: Number.NaN, dayOfMonth: Number.NaN };

export function monthAndDay(day: DayNumber): { month: number; dayOfMonth: number } {
  if (day !== lastAsked.day) {
    const date = new Date(day * DAY);
    lastAsked = { day, month: date.getUTCFullYear() * 12 + date.getUTCMonth(), dayOfMonth: date.getUTCDate() };
  }
  return lastAsked;
}
