import { DAY } from '@/dates/rules/days';
import type { CalendarEventItem, Milliseconds, PhoneCalendar } from '../records';

const WEEK = 7 * DAY;
/** A tablet may lie in a drawer for so long. Nobody tells when a device has gone for good. */
const WEEKS_KEPT = 3;

/** Early versions didn't say who had left an event. */
export type LeftEvent = CalendarEventItem & {
  /** `calendar`: its name, if other devices may have it, too. */
  left?: { by: string; week: number; calendar?: string };
};

export interface Leaving {
  /** The device. */
  by: string;
  /** The model, if the device may have left events under another mark. Earlier versions named the model alone. */
  formerly?: string;
  calendars: readonly PhoneCalendar[];
  now: Milliseconds;
}

export const markedDevice = (model: string, mark: string): string => `${model}~${mark}`;
const modelOf = (by: string): string => by.split('~')[0] ?? '';

const weekOf = (now: Milliseconds) => Math.floor(now / WEEK);

/** What is left says each week anew that the device is still there. */
export function signed(events: readonly CalendarEventItem[], { by, calendars, now }: Leaving): LeftEvent[] {
  const names = new Map(calendars.map(({ id, title, isLocal }) => [id, isLocal ? undefined : title]));
  const week = weekOf(now);
  return events.map((event) => ({
    ...event,
    // Android phones number their events, and a day shows each id once.
    id: `${by} ${event.id}`,
    left: { by, week, calendar: names.get(event.calendarId ?? '') },
  }));
}

const whatAndWhen = ({ title, eventDateTimeStamp, durationInMinutes }: CalendarEventItem): string =>
  `${eventDateTimeStamp} ${durationInMinutes} ${title}`;

/**
 * What only the person's other devices know of a month. Of a calendar that they share, whoever looks last knows best: what
 * isn't there any more was moved or deleted.
 */
export function leftByOthers(
  stored: readonly LeftEvent[],
  own: readonly LeftEvent[],
  { by, formerly, calendars, now }: Leaving,
): LeftEvent[] {
  const shared = new Set(calendars.flatMap(({ title, isLocal }) => (isLocal ? [] : title)));
  const known = new Set(own.map(whatAndWhen));
  return stored.filter((event) => {
    const { left } = event;
    if (!left || left.by === by || modelOf(left.by) === formerly || shared.has(left.calendar ?? '')) return false;
    const weeks = weekOf(now) - left.week;
    return weeks >= 0 && weeks < WEEKS_KEPT && !known.has(whatAndWhen(event));
  });
}
