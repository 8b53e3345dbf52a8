import moment from 'moment';
import { DAY, localDay, localMoment, MINUTE, toDayNumber } from '@/dates/rules/days';
import { readDate } from '@/dates/rules/readMoment';
import { minutesOfTime, timeOfMinutes, twoDigits } from '@/dates/rules/times';
import type { CalendarEventItem, Day, EventRecord, PhoneCalendarEvent } from '../records';

type Source = Pick<PhoneCalendarEvent, 'id' | 'title' | 'startDate' | 'endDate'> & Partial<PhoneCalendarEvent>;

const MINUTES_A_DAY = 24 * 60;
/** A day on which the clocks are changed is an hour shorter or longer. */
const CLOCK_CHANGE = 60;

/** A day alone means its beginning here. */
const momentOf = (text: string): Date => readDate(text.length === 10 ? `${text}T00:00` : text);

/** What the store and the day view need of an event, wherever it came from. */
export function calendarItemOf(event: Source): CalendarEventItem {
  const start = momentOf(event.occurrenceDate ?? event.startDate);
  const minutes = Math.abs(Math.round((momentOf(event.endDate).getTime() - start.getTime()) / MINUTE));
  const isAllDay = !!event.allDay || minutes < 1 || isOfDays(start, minutes, !!event.recurrenceRule);
  const color = colorOfEvent({ notes: event.notes });
  return {
    id: event.id,
    phoneEventId: event.id,
    title: event.title,
    notes: event.notes ?? '',
    location: event.location,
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

/**
 * Without being marked as all-day. A shift from 8 to 8 has hours, but several days are shown as such, and Android keeps a
 * series of whole days from midnight to midnight.
 */
function isOfDays(start: Date, minutes: number, isSeries: boolean): boolean {
  if (minutes > MINUTES_A_DAY + CLOCK_CHANGE) return true;
  return isSeries && minutes >= MINUTES_A_DAY - CLOCK_CHANGE && start.getHours() + start.getMinutes() === 0;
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
  ...clockOf(event.allDay ? momentOf(String(event.date)) : readDate(event.eventDateTimeStamp ?? event.startDate)),
});

/** With what only our own copy of it knows. */
export function withCopy(event: CalendarEventItem, copy: Partial<EventRecord>): CalendarEventItem {
  const { imageUrl, categoryId = null, chosenDays, requiredDays } = copy;
  // Earlier versions kept the place from the calendar.
  const location = event.location || copy.location;
  return {
    ...(copy.allDay && event.isRecurrent ? onItsDay(event) : event),
    location,
    imageUrl,
    categoryId,
    chosenDays,
    requiredDays,
  };
}

/** Its midnights are those of where it was made. */
function onItsDay(event: CalendarEventItem): CalendarEventItem {
  const { eventDateTimeStamp: start, durationInMinutes = 0 } = event;
  if (!start || durationInMinutes < MINUTES_A_DAY - CLOCK_CHANGE) return event;
  return { ...event, isAllDay: true, allDay: true, ...clockOf(new Date(localMoment(localDay(start + DAY / 2)))) };
}

/** What stands on a day: an event of several days on each of them, a night's one also after midnight. */
export function eventsOn(events: readonly CalendarEventItem[]): (day: Day) => CalendarEventItem[] {
  const known = events.map((event) => ({
    event,
    first: dayOfEvent(event),
    more: moreDays(event),
    rest: afterMidnight(event),
  }));
  return (day) =>
    known.flatMap(({ event, first, more, rest }) => {
      if (first === day) return event;
      if (!more && !rest) return [];
      const days = toDayNumber(day) - toDayNumber(first);
      if (rest && days === 1) return rest;
      return isWithin(days, more) ? event : [];
    });
}

const AFTER_MIDNIGHT = ' after midnight';
const restIdOf = ({ id }: CalendarEventItem) => id + AFTER_MIDNIGHT;
/** It has begun on the day before. */
export const isAfterMidnight = ({ id }: { id: string }): boolean => id.endsWith(AFTER_MIDNIGHT);

/** How much further the clock on the wall is at its end: not as long as it lasts in the night of a clock change. */
export function minutesOnClock(event: CalendarEventItem): number {
  const { eventDateTimeStamp, durationInMinutes = 0 } = event;
  if (!eventDateTimeStamp) return durationInMinutes;
  const start = isAfterMidnight(event) ? localMoment(localDay(eventDateTimeStamp) + 1) : eventDateTimeStamp;
  const behind = (moment: number) => new Date(moment).getTimezoneOffset();
  return durationInMinutes + behind(start) - behind(start + durationInMinutes * MINUTE);
}

/** What the next day has of it, as a card of its own: the same event may begin there once more. */
function afterMidnight(event: CalendarEventItem): CalendarEventItem | null {
  const { isAllDay, allDay, time, durationInMinutes = 0 } = event;
  // As long as it lasts, as all cards are: clocks are changed after midnight.
  const rest = (minutesOfTime(time) ?? 0) + durationInMinutes - MINUTES_A_DAY;
  if (isAllDay || allDay || rest <= 0) return null;
  const midnight = timeOfMinutes(0);
  const length = { duration: rest, durationInMinutes: rest, durationInHours: rest / 60 };
  return { ...event, ...length, id: restIdOf(event), time: midnight, eventTime: midnight };
}

/** The event itself, of what a day shows of it. All events of a series have one id. */
export const wholeEvent = (events: readonly CalendarEventItem[], shown: CalendarEventItem) =>
  events.find(
    (event) => [event.id, restIdOf(event)].includes(shown.id) && event.eventDateTimeStamp === shown.eventDateTimeStamp,
  );

const isWithin = (days: number, most: number): boolean => days > 0 && days <= most;

/** It says something of the day, and leaves its hours free; one of several days doesn't. */
export const isSingleDay = ({ isAllDay, allDay, durationInMinutes = 0 }: CalendarEventItem): boolean =>
  !!(isAllDay || allDay) && durationInMinutes <= MINUTES_A_DAY + CLOCK_CHANGE;

function moreDays(event: CalendarEventItem): number {
  const { isAllDay, allDay, durationInMinutes = 0, time } = event;
  if (!(isAllDay || allDay) || isSingleDay(event)) return 0;
  const end = (minutesOfTime(time) ?? 0) + durationInMinutes - CLOCK_CHANGE;
  return Math.ceil(end / MINUTES_A_DAY) - 1;
}

/** On which day it begins. Of a series each event has its own. */
function dayOfEvent({ date }: Pick<CalendarEventItem, 'date'>): Day {
  // As nearly all are written: parsing hundreds of them would be felt at each tap.
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(String(date)) ?? [];
  return year ? `${month}-${day}-${year}` : moment(date).format('MM-DD-YYYY');
}

/** People choose it in the editor, which keeps it behind the notes. */
export const colorOfEvent = ({ notes }: Pick<CalendarEventItem, 'notes'>): string | undefined =>
  /\|\|(#[\da-f]{3,8})\b/i.exec(notes ?? '')?.[1];
