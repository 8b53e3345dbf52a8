import { MINUTE } from '@/dates/rules/days';
import { minutesOfTime, timeOfMinutes } from '@/dates/rules/times';
import type { TimelineRow } from '@/home/records';
import type { CalendarEventItem, Milliseconds } from '../records';
import { isSingleDay } from './calendarItem';
import { findEmptySlots } from './freeSlots';

/** Something that somebody is busy with. */
export interface BusyTime {
  id: string;
  title: string;
  start: Milliseconds;
  minutes: number;
  userId: string;
}

const USUAL_MINUTES = 60;
/** Nobody plans the night, and what stands there is no reason to warn. */
const FIRST_HOUR = 6;
const MOST_BEFORE = 3;
const MOST_AFTER = 3;

const midnightOf = (moment: Milliseconds): Milliseconds => new Date(moment).setHours(0, 0, 0, 0);
/** By the clock on the wall, which may be changed on that day. */
const clockMinutes = (moment: Milliseconds): number => new Date(moment).getHours() * 60 + new Date(moment).getMinutes();
const atMinute = (day: Milliseconds, minutes: number): Milliseconds => new Date(day).setHours(0, minutes, 0, 0);

/** Of the rows of a day. What has no time leaves it free. */
export function busyTimesOf(rows: readonly TimelineRow[], day: Milliseconds, userId: string): BusyTime[] {
  return rows
    .flatMap(({ data }) => data)
    .flatMap((item) => {
      const minutes = item.isAllDay ? null : minutesOfTime(item.time || item.selectedTime);
      if (minutes === null) return [];
      const length = item.durationInMinutes || USUAL_MINUTES;
      return {
        id: item.id,
        title: item.title || item.text || '',
        start: atMinute(day, minutes),
        minutes: length,
        userId,
      };
    });
}

/** Events are moments: what began on the day before may go on. */
export function busyWithEvents(
  events: readonly CalendarEventItem[],
  [from, to]: [Milliseconds, Milliseconds],
  userId: string,
): BusyTime[] {
  return events.flatMap((event) => {
    const { id, title, eventDateTimeStamp: begun = 0, durationInMinutes } = event;
    const start = Math.max(begun, from);
    const end = Math.min(begun + (durationInMinutes || USUAL_MINUTES) * MINUTE, to);
    return end > start && !isSingleDay(event) ? { id, title, start, minutes: (end - start) / MINUTE, userId } : [];
  });
}

export interface Wanted {
  start: Milliseconds;
  minutes: number;
  /** Of the item itself: it may be moved within its own time. */
  itemId?: string;
}

export const isConflict = (busy: BusyTime, { start, minutes, itemId }: Wanted): boolean =>
  busy.id !== itemId &&
  new Date(start).getHours() >= FIRST_HOUR &&
  busy.start < start + Math.max(1, minutes) * MINUTE &&
  start < busy.start + busy.minutes * MINUTE;

/** Free times of the same day, the nearest to the wanted hour. */
export function suggestedTimes(busy: readonly BusyTime[], wanted: Wanted, now: Milliseconds): Milliseconds[] {
  const day = midnightOf(wanted.start);
  const rows = busy
    .filter(({ id }) => id !== wanted.itemId)
    .map(({ start, minutes }) => ({
      data: [{ time: timeOfMinutes(clockMinutes(start)), durationInMinutes: minutes }],
    }));
  const free = findEmptySlots(rows, wanted.minutes)
    .filter(({ showToUser }) => showToUser)
    .map(({ time }) => {
      const [hour = 0, minute = 0] = time.split(':').map(Number);
      return atMinute(day, hour * 60 + minute);
    })
    .filter((start) => start > now && !busy.some((each) => isConflict(each, { ...wanted, start })));
  const hour = new Date(wanted.start).getHours();
  const isAfter = (start: Milliseconds) => new Date(start).getHours() > hour;
  return [...free.filter((start) => !isAfter(start)).slice(-MOST_BEFORE), ...free.filter(isAfter).slice(0, MOST_AFTER)];
}
