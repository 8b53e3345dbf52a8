import type { NewPhoneEvent } from './types';

/** A year of months that lack the day is more than any rule can have. */
const MOST_STEPS = 100;

/**
 * Android's calendar takes no list of days, so an event on several weekdays or days of the month becomes one series
 * for each. Each begins on its first day at or after the start, in step with the others.
 */
export function androidSeries(event: NewPhoneEvent): NewPhoneEvent[] {
  const { repeat, start } = event;
  if (!repeat) return [event];
  const { frequency, interval, weekdays, monthDays } = repeat;
  if (frequency === 'weekly' && weekdays.length && !(interval === 1 && new Set(weekdays).size === 7)) {
    return unique(weekdays).map((weekday) => {
      const first = new Date(start);
      first.setDate(start.getDate() + weekday - 1 - start.getDay());
      if (first < start) first.setDate(first.getDate() + 7 * interval);
      return { ...event, start: first, repeat: { ...repeat, weekdays: [weekday] } };
    });
  }
  if (frequency === 'monthly' && monthDays.length) {
    return unique(monthDays).flatMap((day) => {
      const first = firstOfMonths(start, day, interval);
      return first ? [{ ...event, start: first, repeat: { ...repeat, monthDays: [day] } }] : [];
    });
  }
  return [event];
}

const unique = (days: number[]): number[] => [...new Set(days)].sort((one, other) => one - other);

function firstOfMonths(start: Date, day: number, interval: number): Date | null {
  for (let step = 0; step < MOST_STEPS; step++) {
    const date = new Date(start);
    date.setDate(1);
    date.setMonth(start.getMonth() + step * interval);
    date.setDate(day);
    // A month that lacks the day hands on to the next one.
    if (date.getDate() === day && date >= start) return date;
  }
  return null;
}
