import type { Milliseconds } from '@/agenda/records';
import { DAY, type DayOf, dayAtOffset, dayInZone, MINUTE } from '@/dates/rules/days';
import type { Plain } from './caller';

export function isZone(name: unknown): name is string {
  try {
    return typeof name === 'string' && name !== '' && !!new Intl.DateTimeFormat('en', { timeZone: name });
  } catch {
    return false;
  }
}

/** No clock is more than a day away from UTC. */
export const isOffset = (difference: Milliseconds): boolean => Math.abs(difference) <= DAY;

export function offsetIn(user: Plain | null): Milliseconds {
  const fromUtc = -Number(user?.timezoneOffset) * MINUTE;
  return isOffset(fromUtc) ? fromUtc : 0;
}

/** The days of a person, as their own record tells them. */
export function calendarOf(user: Plain | null): DayOf {
  return isZone(user?.timezone) ? dayInZone(user.timezone) : dayAtOffset(offsetIn(user));
}
