import { type Milliseconds, WEEK_DAYS } from '@/agenda/records';
import { type DayNumber, type DayOf, localDay, monthAndDay, toDayNumber, type When, weekdayOf } from './days';

/** What habits and repeating tasks say of their days. Weekdays are names, or items named by their `title`. */
export interface Repeating {
  chosenDays?: readonly (string | { title: string } | null)[] | null;
  requiredDaysOfMonth?: readonly number[] | null;
  recurrenceInterval?: string | null;
  interval?: number | null;
  dateCreated?: Milliseconds | null;
}

/**
 * Reads a habit or repeating task once and tells for any day whether it is due. Intervals count from the
 * week or month of its creation, and weeks begin on Sunday, whatever the language.
 */
export function scheduleOf(item: Repeating, dayOf: DayOf = localDay): (day: DayNumber) => boolean {
  const isOnDay = dayRule(item);
  const interval = item.interval ?? 1;
  if (!(interval > 1) || !item.dateCreated) return isOnDay;

  const first = dayOf(item.dateCreated);
  if (item.recurrenceInterval === 'WEEKLY') {
    const firstSunday = first - weekdayOf(first);
    return (day) => isOnDay(day) && Math.trunc((day - firstSunday) / 7) % interval === 0;
  }
  if (item.recurrenceInterval === 'MONTHLY') {
    const firstMonth = monthAndDay(first).month;
    return (day) => isOnDay(day) && wholeMonths(firstMonth, day) % interval === 0;
  }
  return isOnDay;
}

function dayRule(item: Repeating): (day: DayNumber) => boolean {
  const { chosenDays, requiredDaysOfMonth } = item;
  if (!chosenDays) return (day) => !Number.isNaN(day);
  if (item.recurrenceInterval === 'MONTHLY') {
    return (day) => !!requiredDaysOfMonth?.includes(monthAndDay(day).dayOfMonth);
  }
  const names = chosenDays.map((each) => (typeof each === 'string' ? each : each?.title));
  const isChosen = WEEK_DAYS.map(({ title }) => names.includes(title));
  return (day) => isChosen[weekdayOf(day)] === true;
}

/** From the first of a month on; a month that has only begun doesn't count, before it as after it. */
function wholeMonths(since: number, day: DayNumber): number {
  const { month, dayOfMonth } = monthAndDay(day);
  const months = month - since;
  return months < 0 && dayOfMonth > 1 ? months + 1 : months;
}

/** Of one day. Who asks for many days keeps the answer of `scheduleOf`. */
export function shouldRoutineShowUpOnSelectedDate(item: Repeating, when: When, dayOf: DayOf = localDay): boolean {
  return scheduleOf(item, dayOf)(toDayNumber(when, dayOf));
}

/** An item counts from the day it was made on, whatever the hour. */
export function shouldShowRoutineBasedOnDate(
  dateCreated: Milliseconds | null | undefined,
  when: When,
  dayOf: DayOf = localDay,
): boolean {
  return !!dateCreated && dayOf(dateCreated) <= toDayNumber(when, dayOf);
}
