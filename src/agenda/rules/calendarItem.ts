import moment from 'moment';
import { MINUTE } from '@/dates/rules/days';
import { timeOfMinutes } from '@/dates/rules/times';
import type { CalendarEventItem, Day, EventRecord, PhoneCalendarEvent } from '../records';

type Source = Pick<PhoneCalendarEvent, 'id' | 'title' | 'startDate' | 'endDate'> & Partial<PhoneCalendarEvent>;

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** A day alone means its beginning here. */
const momentOf = (text: string): Date => new Date(text.length === 10 ? `${text}T00:00` : text);

/** What the store and the day view need of an event, wherever it came from. */
export function calendarItemOf(event: Source): CalendarEventItem {
  const start = momentOf(event.occurrenceDate ?? event.startDate);
  const minutes = Math.abs(Math.round((momentOf(event.endDate).getTime() - start.getTime()) / MINUTE));
  const isAllDay = !!event.allDay || minutes > 23 * 60 || minutes < 1;
  const color = colorOfEvent({ notes: event.notes });
  return {
    id: event.id,
    phoneEventId: event.id,
    title: event.title,
    notes: event.notes ?? '',
    startDate: event.startDate,
    realEndDate: event.endDate,
    ...clockOf(start),
    duration: minutes,
    durationInMinutes: minutes,
    durationInHours: (minutes || 1) / 60,
    isAllDay,
    allDay: isAllDay,
    isRecurrent: event.recurrenceRule?.frequency,
    frequency: event.recurrenceRule?.frequency,
    interval: event.recurrenceRule?.interval,
    endDate: event.recurrenceRule?.endDate,
    alarms: event.alarms,
    bgColors: color ? [color, color] : undefined,
    calendarId: event.calendar?.id ?? null,
    allowsModifications: event.calendar?.allowsModifications,
    categoryId: null,
  };
}

function clockOf(start: Date) {
  const time = timeOfMinutes(start.getHours() * 60 + start.getMinutes());
  return {
    date: [start.getFullYear(), start.getMonth() + 1, start.getDate()].map(twoDigits).join('-'),
    month: start.getMonth(),
    year: start.getFullYear(),
    eventDateTimeStamp: start.getTime(),
    time,
    eventTime: time,
  };
}

/** An event that was told in another zone, by the clock of this device. A whole day stays that day. */
export const byLocalClock = (event: CalendarEventItem): CalendarEventItem => ({
  ...event,
  ...clockOf(event.allDay ? momentOf(String(event.date)) : new Date(event.eventDateTimeStamp ?? event.startDate)),
});

/** With what only our own copy of it knows. */
export function withCopy(event: CalendarEventItem, copy: Partial<EventRecord>): CalendarEventItem {
  const { location, imageUrl, categoryId = null, chosenDays, requiredDays } = copy;
  return { ...event, location, imageUrl, categoryId, chosenDays, requiredDays };
}

/** On which day it stands: the one on which it begins. Of a series each event has its own. */
export function dayOfEvent({ date }: Pick<CalendarEventItem, 'date'>): Day {
  // As nearly all are written: parsing hundreds of them would be felt at each tap.
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(String(date)) ?? [];
  return year ? `${month}-${day}-${year}` : moment(date).format('MM-DD-YYYY');
}

/** People choose it in the editor, which keeps it behind the notes. */
export const colorOfEvent = ({ notes }: Pick<CalendarEventItem, 'notes'>): string | undefined =>
  /\|\|(#[\da-f]{3,8})\b/i.exec(notes ?? '')?.[1];
