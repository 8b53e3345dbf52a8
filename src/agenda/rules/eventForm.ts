import { readDate } from '@/dates/rules/readMoment';
import {
  CALENDAR_EVENT_FREQUENCY,
  type CalendarEventItem,
  type DurationItem,
  type EventDraftItem,
  type EventRecord,
  type FrequencyItem,
  type Milliseconds,
  WEEK_DAYS,
  type WeekDay,
} from '../records';
import { notesToRead, ownNotes } from './eventNotes';

/** Somebody who is invited. */
export type Attendee = NonNullable<EventDraftItem['attendees']>[number];

/** What stands in the editor. */
export interface EventForm {
  title: string;
  start: Milliseconds;
  allDay: boolean;
  duration: DurationItem;
  isRecurrent: boolean;
  selectedFrequency: FrequencyItem;
  interval: number;
  chosenDays: WeekDay[];
  requiredDaysOfMonth: number[];
  /** None: the theme's. */
  color: string | null;
  categoryId: string | null;
  /** Without the person who writes it. */
  guests: Attendee[];
  location: string;
  notes: string;
  imageUrl: string | null;
  isAlertMe: boolean;
  minutesBefore: number;
}

export type ChangeEventForm = (change: Partial<EventForm>) => void;

const DAILY = CALENDAR_EVENT_FREQUENCY[0] as FrequencyItem;
const USUAL_MINUTES = 60;
const USUAL_ALERT = 5;
/** Minutes since midnight: who wants to be reminded of a whole day is, in its morning. */
export const WHOLE_DAY_RINGS_AT = 9 * 60;

export const newEventForm = (now: Milliseconds): EventForm => ({
  title: '',
  start: new Date(now).setSeconds(0, 0),
  allDay: false,
  duration: { hours: 1, minutes: 0 },
  isRecurrent: false,
  selectedFrequency: DAILY,
  interval: 1,
  chosenDays: [...WEEK_DAYS],
  requiredDaysOfMonth: [new Date(now).getDate()],
  color: null,
  categoryId: null,
  guests: [],
  location: '',
  notes: '',
  imageUrl: null,
  isAlertMe: true,
  minutesBefore: USUAL_ALERT,
});

/** What the calendar tells, with what only our own copy knows. */
export function eventFormOf(event: CalendarEventItem, copy: Partial<EventRecord> | null): EventForm {
  const start = startOf(event, copy);
  const usual = newEventForm(start);
  const allDay = !!(event.allDay ?? event.isAllDay);
  const minutes = (allDay && copy?.duration) || event.duration || USUAL_MINUTES;
  const frequency = copy?.isRecurrent ? copy.frequency : event.frequency;
  const alert = copy?.hasReminder ? copy.AlertMinutesBefore : event.alarms?.[0]?.minutesBefore;
  return {
    ...usual,
    title: event.title,
    allDay,
    duration: { hours: Math.floor(minutes / 60), minutes: minutes % 60 },
    isRecurrent: !!event.isRecurrent,
    selectedFrequency: CALENDAR_EVENT_FREQUENCY.find(({ value }) => value === frequency) ?? DAILY,
    interval: copy?.interval || event.interval || 1,
    chosenDays: copy?.chosenDays?.length ? copy.chosenDays : [weekDayOf(start)],
    requiredDaysOfMonth: copy?.requiredDays?.length ? copy.requiredDays : usual.requiredDaysOfMonth,
    color: event.bgColors?.[0] ?? copy?.bgColors?.[0] ?? null,
    categoryId: copy?.categoryId ?? event.categoryId ?? null,
    guests: (copy?.attendees ?? []).filter(({ id }) => id && id !== copy?.userId),
    location: event.location || copy?.location || '',
    notes: ownNotes(event.notes),
    imageUrl: copy?.imageUrl ?? event.imageUrl ?? null,
    isAlertMe: copy?.hasReminder ?? alert !== undefined,
    minutesBefore: allDay ? USUAL_ALERT : (alert ?? USUAL_ALERT),
  };
}

/** The calendar knows when it is: it may have been moved there. Only when a series began stands in our copy. */
function startOf(event: CalendarEventItem, copy: Partial<EventRecord> | null): Milliseconds {
  const start = readDate(event.eventDateTimeStamp ?? event.startDate);
  if (!event.isRecurrent || !copy?.eventDateTimeStamp) return start.getTime();
  return new Date(copy.eventDateTimeStamp).setHours(start.getHours(), start.getMinutes(), 0, 0);
}

/** For reading: the very day that was opened, not the one on which its series began, and who else comes. */
export const formToRead = (form: EventForm, event: CalendarEventItem): EventForm => ({
  ...form,
  start: readDate(event.eventDateTimeStamp ?? event.startDate).getTime(),
  notes: notesToRead(event.notes),
});

const weekDayOf = (moment: Milliseconds): WeekDay => WEEK_DAYS[new Date(moment).getDay()] as WeekDay;

interface Writer {
  me: Attendee;
  colors: string[];
  /** Who has made the event, if somebody else has. */
  organizer?: string;
}

export function requestOfForm(form: EventForm, { me, colors, organizer }: Writer): EventDraftItem {
  const { start, duration, color, guests, minutesBefore, ...same } = form;
  return {
    ...same,
    eventDate: new Date(start),
    duration: (duration.hours ?? 0) * 60 + (duration.minutes ?? 0),
    eventBgColor: color ? [color, color] : colors,
    totalMinutesToAlertBefore: minutesBefore,
    attendees: [me, ...guests],
    organizer: organizer || me.name,
    goalId: null,
  };
}
