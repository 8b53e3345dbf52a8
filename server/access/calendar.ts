import { DAY, type DayOf, dayAtOffset, dayInZone, MINUTE } from '@/dates/rules/days';
import type { Plain } from './caller';

export function isZone(name: unknown): name is string {
  try {
    return typeof name === 'string' && name !== '' && !!new Intl.DateTimeFormat('en', { timeZone: name });
  } catch {
    return false;
  }
}

/** The days of a person, as their own record tells them. */
export function calendarOf(user: Plain | null): DayOf {
  if (isZone(user?.timezone)) return dayInZone(user.timezone);
  const fromUtc = -(Number(user?.timezoneOffset) || 0) * MINUTE;
  return dayAtOffset(Math.abs(fromUtc) <= DAY ? fromUtc : 0);
}
