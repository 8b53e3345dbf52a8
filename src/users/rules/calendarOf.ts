import type { Milliseconds } from '@/agenda/records';
import { DAY, type DayOf, dayAtOffset, dayInZone, MINUTE } from '@/dates/rules/days';

/** Whatever stands in a person's record. */
interface Person {
  timezone?: unknown;
  timezoneOffset?: unknown;
}

export function isZone(name: unknown): name is string {
  try {
    return typeof name === 'string' && name !== '' && !!new Intl.DateTimeFormat('en', { timeZone: name });
  } catch {
    return false;
  }
}

/** No clock is more than a day away from UTC. */
export const isOffset = (difference: Milliseconds): boolean => Math.abs(difference) <= DAY;

export function offsetIn(user: Person | null): Milliseconds {
  const fromUtc = -Number(user?.timezoneOffset) * MINUTE;
  return isOffset(fromUtc) ? fromUtc : 0;
}

/** The days of a person, as their own record tells them. */
export function calendarOf(user: Person | null): DayOf {
  return isZone(user?.timezone) ? dayInZone(user.timezone) : dayAtOffset(offsetIn(user));
}
