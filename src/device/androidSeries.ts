import { DAY, dayInZone, MINUTE, momentInZone, monthAndDay, offsetOf } from '@/dates/rules/days';
import type { NewPhoneEvent } from './types';

/** A year of months that lack the day is more than any rule can have. */
const MOST_STEPS = 100;

/**
 * Android's calendar takes no list of days, so an event on several weekdays or days of the month becomes one series
 * for each. Each begins on its first day at or after the start, in step with the others. Whole days repeat from midnight
 * to midnight: as what they are it refuses them.
 */
export function androidSeries(whole: NewPhoneEvent): NewPhoneEvent[] {
  const { repeat, start } = whole;
  if (!repeat) return [whole];
  const event = whole.allDay ? { ...whole, allDay: false, minutes: minutesOfDays(whole.minutes) } : whole;
  const { frequency, interval, weekdays, monthDays } = repeat;
  if (frequency === 'weekly' && weekdays.length && !(interval === 1 && new Set(weekdays).size === 7)) {
    return unique(weekdays).map((weekday) => {
      const first = new Date(start);
      first.setDate(start.getDate() + sinceMonday(weekday - 1) - sinceMonday(start.getDay()));
      if (first < start) first.setDate(first.getDate() + 7 * interval);
      return { ...event, start: first, repeat: { ...repeat, weekdays: [weekday] } };
    });
  }
  if (frequency === 'monthly' && monthDays.length) {
    return unique(monthDays).flatMap((day) => {
      const first = firstOfMonths(event, day, interval);
      return first ? [{ ...event, start: first, repeat: { ...repeat, monthDays: [day] } }] : [];
    });
  }
  return [event];
}

/** How long whole days last that were planned as so many minutes. */
export const minutesOfDays = (minutes: number): number =>
  (Math.max(1, Math.ceil((minutes * MINUTE) / DAY)) * DAY) / MINUTE;

/** Weeks begin on Monday, so that Saturday and Sunday stay together. */
const sinceMonday = (weekday: number): number => (weekday + 6) % 7;

const unique = (days: number[]): number[] => [...new Set(days)].sort((one, other) => one - other);

function firstOfMonths({ start, timeZone }: NewPhoneEvent, day: number, interval: number): Date | null {
  const zone = timeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
  const begun = dayInZone(zone)(start.getTime());
  const minutes = ((start.getTime() + offsetOf(zone, start.getTime())) % DAY) / MINUTE;
  const { month } = monthAndDay(begun);
  for (let step = 0; step < MOST_STEPS; step++) {
    const months = month + step * interval;
    const first = Date.UTC(Math.floor(months / 12), months % 12, day) / DAY;
    // A month that lacks the day hands on to the next one.
    if (first >= begun && monthAndDay(first).dayOfMonth === day) return new Date(momentInZone(first, minutes, zone));
  }
  return null;
}
