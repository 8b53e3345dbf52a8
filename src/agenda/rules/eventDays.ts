import { type DayNumber, dayNumber, monthAndDay, weekdayOf } from '@/dates/rules/days';
import { scheduleOf } from '@/dates/rules/schedule';
import type { EventRecord } from '../records';

type Event = Pick<EventRecord, 'startDate' | 'isRecurrent' | 'frequency' | 'interval' | 'chosenDays' | 'requiredDays'>;

/** The days from `first` to `last`, both included, on which an event takes place. */
export function eventDays(event: Event, first: DayNumber, last: DayNumber): DayNumber[] {
  const [year, month, date] = (event.startDate ?? '').split('-');
  const start = dayNumber(`${month}-${date}-${year}`);
  if (start === null) return [];
  if (!event.isRecurrent) return start >= first && start <= last ? [start] : [];
  const isOn = repeatOf(event, start);
  const days: DayNumber[] = [];
  for (let day = Math.max(first, start); day <= last; day++) if (isOn(day)) days.push(day);
  return days;
}

/** The start's own weekday or date counts where none were chosen. */
function repeatOf(event: Event, start: DayNumber): (day: DayNumber) => boolean {
  const interval = event.interval || 1;
  const begun = monthAndDay(start);
  const isNth = (count: number) => count % interval === 0;
  const months = (day: DayNumber) => monthAndDay(day).month - begun.month;
  switch (event.frequency) {
    case 'weekly': {
      const isChosen = event.chosenDays?.length
        ? scheduleOf({ chosenDays: event.chosenDays })
        : (day: DayNumber) => weekdayOf(day) === weekdayOf(start);
      const firstSunday = start - weekdayOf(start);
      return (day) => isChosen(day) && isNth(Math.floor((day - firstSunday) / 7));
    }
    case 'monthly': {
      const dates = event.requiredDays?.length ? event.requiredDays : [begun.dayOfMonth];
      return (day) => dates.includes(monthAndDay(day).dayOfMonth) && isNth(months(day));
    }
    case 'yearly':
      return (day) => monthAndDay(day).dayOfMonth === begun.dayOfMonth && months(day) % (12 * interval) === 0;
    default:
      return (day) => isNth(day - start);
  }
}
