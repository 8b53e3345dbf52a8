import { type DayNumber, dayNumber, dayText, monthAndDay, weekdayOf } from '@/dates/rules/days';
import { scheduleOf } from '@/dates/rules/schedule';
import { type EventRecord, WEEK_DAYS } from '../records';

type Event = Pick<
  EventRecord,
  'startDate' | 'isRecurrent' | 'frequency' | 'interval' | 'chosenDays' | 'requiredDays' | 'lastDate'
>;

/** Reads "YYYY-MM-DD". A stranger who had signed up with the address may have stored anything. */
function dayOf(date: unknown): DayNumber | null {
  const text = String(date);
  return dayNumber(`${text.slice(5)}-${text.slice(0, 4)}`);
}

const isFilled = (list: unknown): boolean => Array.isArray(list) && list.length > 0;

/** The days from `first` to `last`, both included, on which an event takes place. */
export function eventDays(event: Event, first: DayNumber, last: DayNumber): DayNumber[] {
  const start = dayOf(event.startDate);
  if (start === null) return [];
  if (!event.isRecurrent) return start >= first && start <= last ? [start] : [];
  const isOn = repeatOf(event, start);
  const days: DayNumber[] = [];
  const end = Math.min(last, dayOf(event.lastDate) ?? last);
  for (let day = Math.max(first, start); day <= end; day++) if (isOn(day)) days.push(day);
  return days;
}

/** The start's own weekday or date counts where none were chosen. */
function repeatOf(event: Event, start: DayNumber): (day: DayNumber) => boolean {
  // Once, and not for each day: anybody may have stored a list of a hundred thousand.
  const interval = Number(event.interval) || 1;
  const begun = monthAndDay(start);
  const series = { interval, intervalStartDate: dayText(start) };
  const months = (day: DayNumber) => monthAndDay(day).month - begun.month;
  switch (event.frequency) {
    case 'weekly': {
      const chosenDays = isFilled(event.chosenDays) ? event.chosenDays : [WEEK_DAYS[weekdayOf(start)] ?? null];
      return scheduleOf({ ...series, recurrenceInterval: 'WEEKLY', chosenDays });
    }
    case 'monthly': {
      const requiredDaysOfMonth = isFilled(event.requiredDays) ? event.requiredDays : [begun.dayOfMonth];
      return scheduleOf({ ...series, recurrenceInterval: 'MONTHLY', chosenDays: [], requiredDaysOfMonth });
    }
    case 'yearly':
      return (day) => monthAndDay(day).dayOfMonth === begun.dayOfMonth && months(day) % (12 * interval) === 0;
    default:
      return (day) => (day - start) % interval === 0;
  }
}
