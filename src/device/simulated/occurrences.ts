import { DAY, dayInZone, localDay, monthAndDay } from '@/dates/rules/days';
import type { NewPhoneEvent, PhoneEventRepeat } from '../types';

const dayNumber = (date: Date) => Math.round(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY);
/** Weeks begin on Monday; 1 January 1970 was a Thursday. */
const weekNumber = (date: Date) => Math.floor((dayNumber(date) + 3) / 7);

function repeatsOn(
  day: Date,
  start: Date,
  { frequency, interval, weekdays, monthDays }: PhoneEventRepeat,
  timeZone?: string,
): boolean {
  const isOn = (days: number[], value: number, otherwise: number) =>
    days.length ? days.includes(value) : value === otherwise;
  switch (frequency) {
    case 'daily':
      return (dayNumber(day) - dayNumber(start)) % interval === 0;
    case 'weekly':
      return (
        (weekNumber(day) - weekNumber(start)) % interval === 0 && isOn(weekdays, day.getDay() + 1, start.getDay() + 1)
      );
    case 'monthly': {
      const dateOf = (date: Date) => monthAndDay((timeZone ? dayInZone(timeZone) : localDay)(date.getTime()));
      const [begun, now] = [dateOf(start), dateOf(day)];
      return (now.month - begun.month) % interval === 0 && isOn(monthDays, now.dayOfMonth, begun.dayOfMonth);
    }
    case 'yearly':
      return (
        (day.getFullYear() - start.getFullYear()) % interval === 0 &&
        day.getMonth() === start.getMonth() &&
        day.getDate() === start.getDate()
      );
  }
}

/** The starts of an event's occurrences that overlap the period. The event's own start always counts. */
export function occurrences(
  { start, minutes, repeat, timeZone }: Pick<NewPhoneEvent, 'start' | 'minutes' | 'repeat' | 'timeZone'>,
  from: Date,
  to: Date,
): Date[] {
  const overlaps = (each: Date) => each < to && each.getTime() + minutes * 60_000 > from.getTime();
  const found = overlaps(start) ? [start] : [];
  if (!repeat) return found;

  const earliest = Math.floor((from.getTime() - start.getTime()) / DAY - minutes / (24 * 60)) - 1;
  for (let days = Math.max(1, earliest); ; days++) {
    const day = new Date(start);
    day.setDate(start.getDate() + days);
    if (day >= to || day > repeat.until) return found;
    if (overlaps(day) && repeatsOn(day, start, repeat, timeZone)) found.push(day);
  }
}
