import { type DayNumber, localDay, localMinutes, localMoment, MINUTE } from '@/dates/rules/days';
import type { CalendarEventItem, EventRecord } from '../records';
import { calendarItemOf, withCopy } from './calendarItem';
import { eventDays } from './eventDays';

const MOST_MINUTES = 366 * 24 * 60;

/** A stranger who had signed up with the address may have stored anything, and no event at all would be shown. */
function minutesOf({ duration }: EventRecord): number {
  const minutes = Number(duration ?? 1);
  return Number.isNaN(minutes) ? 1 : Math.min(Math.max(minutes, 0), MOST_MINUTES);
}

/** An event as our own copy tells it, on each of its days from `first` to `last`. */
export function itemsOfRecord(record: EventRecord, first: DayNumber, last: DayNumber): CalendarEventItem[] {
  const begun = record.eventDateTimeStamp;
  if (!begun) return [];
  // Its day is told by the clock of the phone on which it was made, which may show another one than this device.
  const [stored] = eventDays({ ...record, isRecurrent: false }, Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER);
  const ahead = record.allDay || stored === undefined ? 0 : localDay(begun) - stored;
  const id = String(record.phoneEventId ?? record.id);
  const color = record.bgColors?.[0];
  return eventDays(record, first - ahead, last - ahead).map((day) => {
    const start = record.allDay ? localMoment(day) : localMoment(day + ahead, localMinutes(begun));
    const startDate = new Date(start).toISOString();
    const item = calendarItemOf({
      id,
      title: record.title,
      notes: `${record.notes ?? ''}${color ? `\n\n||${color}` : ''}`,
      allDay: !!record.allDay,
      startDate,
      endDate: new Date(start + minutesOf(record) * MINUTE).toISOString(),
      ...(record.isRecurrent && {
        recurrenceRule: { frequency: record.frequency ?? 'daily', interval: record.interval ?? 1 },
      }),
    });
    return withCopy(item, record);
  });
}
