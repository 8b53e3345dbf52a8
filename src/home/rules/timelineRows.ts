import type { Milliseconds } from '@/agenda/records';
import { MINUTE } from '@/dates/rules/days';
import { minutesOfTime, timeOfMinutes } from '@/dates/rules/times';
import type { RoutineRecord } from '@/habits/records';
import { heightOfMinutes } from '@/tasks/rules/cardLook';
import {
  type BusySlot,
  type LookAheadDay,
  TIMELINE_ITEM_TYPE,
  type TimelineItem,
  type TimelineItemType,
  type TimelineRow,
} from '../records';

/** Items without a time, and cards of whole days. */
export const UNTIMED_HEIGHT = 85;
/** A habit has no length of its own. */
const HABIT_MINUTES = 14;

const JOINS_WITHIN = 12 * MINUTE;
const DEFAULT_SLOT_MINUTES = 60;

type Source = { id: string };

/** The records of a day, in the order in which they open rows. */
export interface DayRecords {
  events?: readonly Source[];
  routines?: readonly Source[];
  tasks?: readonly Source[];
  notes?: readonly Source[];
}

/** Copies: nothing that the day view writes onto its items reaches the store. */
export function timelineItems({ events = [], routines = [], tasks = [], notes = [] }: DayRecords): TimelineItem[] {
  const as = (type: TimelineItemType, records: readonly Source[]) =>
    records.map((record) => ({ ...record, type }) as TimelineItem);
  const { Event, Routine, Task, Note } = TIMELINE_ITEM_TYPE;
  return [...as(Event, events), ...as(Routine, routines), ...as(Task, tasks), ...as(Note, notes)];
}

/** On the home page habits take a little time, so that what follows stands below them. */
export const withLength = <T extends RoutineRecord>(habit: T) => ({
  ...habit,
  duration: HABIT_MINUTES,
  durationInMinutes: HABIT_MINUTES,
});

/** Of items made by `timelineItems`, which are changed. Each row holds what begins at about the same time. */
export function rowsOfDay(
  items: readonly TimelineItem[],
  day: Date,
  { allDay = 'All day', joinsWithin = JOINS_WITHIN } = {},
): TimelineRow[] {
  const rows: TimelineRow[] = [];
  /** By when their items begin. Somebody may have filled one minute with thousands. */
  const rowsOfStarts = new Map<Milliseconds, TimelineRow>();
  let untimed: TimelineRow | undefined;
  for (const item of items) {
    const minutes = item.isAllDay ? null : minutesOfTime(item.time || item.selectedTime);
    if (minutes === null) {
      item.height = UNTIMED_HEIGHT;
      if (untimed) {
        untimed.data.push(item);
        untimed.isAllDay = true;
      } else {
        untimed = { date: allDay, data: [item] };
        rows.push(untimed);
      }
      continue;
    }
    item.timestamp = atMinute(day, minutes);
    item.endTime = item.timestamp + lengthOf(item) * MINUTE;
    item.height = heightOfMinutes(item.durationInMinutes === undefined ? 10 : (item.durationInMinutes ?? 0));

    const start = item.timestamp;
    let row =
      rowsOfStarts.get(start) ??
      rows.find(({ timestamp }) => timestamp !== undefined && Math.abs(timestamp - start) <= joinsWithin);
    if (!row) {
      row = { date: rowDate(start), timestamp: start, ogItem: true, data: [] };
      rows.push(row);
    }
    rowsOfStarts.set(start, row);
    row.data.push(item);
  }
  for (const row of rows) {
    if (row === untimed) continue;
    row.data.sort((a, b) => minutesFor(b) - minutesFor(a));
    Object.assign(row, highlightOf(row.data));
  }
  return rows;
}

const atMinute = (day: Date, minutes: number): Milliseconds =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutes).getTime();

/** "Thu Dec 17 2026 09:00:00 GMT+0100" */
const rowDate = (start: Milliseconds): string => String(new Date(start)).replace(/ \(.*$/, '');

const lengthOf = ({ durationInMinutes, duration }: TimelineItem): number =>
  durationInMinutes || (typeof duration === 'number' ? duration : 0);

/** Those without a length come first. */
const minutesFor = ({ durationInMinutes }: TimelineItem) => durationInMinutes ?? Number.MAX_VALUE;

function highlightOf(data: readonly TimelineItem[]): Partial<TimelineRow> {
  const [first] = data;
  const isFull =
    first?.type === TIMELINE_ITEM_TYPE.Event || (data.length === 1 && first?.type === TIMELINE_ITEM_TYPE.Routine);
  return {
    longestDurationItem: data.reduce((longest, { durationInMinutes }) => Math.max(longest, durationInMinutes || 5), 0),
    highlightHeight: isFull ? '100%' : '108%',
    highlightTop: -31.5,
  };
}

/** By start; the untimed row last. */
export const byStart = (a: { timestamp?: Milliseconds }, b: { timestamp?: Milliseconds }): number =>
  (a.timestamp ?? Number.MAX_VALUE) - (b.timestamp ?? Number.MAX_VALUE);

/** What a day has no time for any more. Untimed items leave it free. */
export function busySlotsOf({ items = [] }: Partial<Pick<LookAheadDay, 'items'>>): BusySlot[] {
  return items
    .filter(({ timestamp }) => timestamp !== undefined)
    .sort(byStart)
    .flatMap(({ date, timestamp, data }) => {
      const [first] = data;
      if (!first) return [];
      return {
        id: first.id,
        type: first.type,
        timestamp,
        duration: first.durationInMinutes || DEFAULT_SLOT_MINUTES,
        time: timeOfRow(date, first),
        date,
        dailyGoal: first.dailyGoal ?? 0,
        userId: first.userId,
        title: data.map(({ title }) => title ?? '').join(','),
        totalItems: data.length,
      };
    });
}

/** As it was written down: a row may tell the clock of another zone. */
function timeOfRow(date: TimelineRow['date'], first: TimelineItem): string {
  const [, hour, minute] = typeof date === 'string' ? (/ (\d{2}):(\d{2}):\d{2} GMT/.exec(date) ?? []) : [];
  return hour && minute ? timeOfMinutes(Number(hour) * 60 + Number(minute)) : (first.time ?? '');
}

/** Whether some minutes from `selected` on overlap a busy slot. Touching it is no conflict. */
export function isConflictWithSelectedTime(
  slot: { time?: string | null; duration?: number },
  selected: Date,
  minutes = 0,
): boolean {
  const startMinute = minutesOfTime(slot.time);
  if (startMinute === null) return false;
  const start = atMinute(selected, startMinute);
  const end = start + (slot.duration || DEFAULT_SLOT_MINUTES) * MINUTE;
  const from = selected.getTime();
  return from < end && start < from + Math.max(1, minutes) * MINUTE;
}
