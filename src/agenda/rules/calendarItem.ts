import moment from 'moment';
import type { CalendarEventItem, Day, EventRecord, PhoneCalendarEvent } from '../records';

type Source = Pick<PhoneCalendarEvent, 'id' | 'title' | 'startDate' | 'endDate'> & Partial<PhoneCalendarEvent>;

/** What the store and the day view need of an event, wherever it came from. */
export function calendarItemOf(event: Source): CalendarEventItem {
  const start = moment(event.occurrenceDate ?? event.startDate);
  const minutes = Math.abs(Math.round(moment(event.endDate).diff(start, 'minutes', true)));
  const isAllDay = !!event.allDay || minutes > 23 * 60 || minutes < 1;
  const time = start.format('hh:mm a');
  const color = colorOfEvent({ notes: event.notes });
  return {
    id: event.id,
    phoneEventId: event.id,
    title: event.title,
    notes: event.notes ?? '',
    startDate: event.startDate,
    realEndDate: event.endDate,
    date: start.format('YYYY-MM-DD'),
    month: start.month(),
    year: start.year(),
    eventDateTimeStamp: start.valueOf(),
    time,
    eventTime: time,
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

/** With what only our own copy of it knows. */
export function withCopy(event: CalendarEventItem, copy: Partial<EventRecord>): CalendarEventItem {
  const { location, imageUrl, categoryId = null, chosenDays, requiredDays } = copy;
  return { ...event, location, imageUrl, categoryId, chosenDays, requiredDays };
}

/** On which day it stands: the one on which it begins. Of a series each event has its own. */
export const dayOfEvent = ({ date }: Pick<CalendarEventItem, 'date'>): Day => moment(date).format('MM-DD-YYYY');

/** People choose it in the editor, which keeps it behind the notes. */
export const colorOfEvent = ({ notes }: Pick<CalendarEventItem, 'notes'>): string | undefined =>
  /\|\|(#[\da-f]{3,8})\b/i.exec(notes ?? '')?.[1];
