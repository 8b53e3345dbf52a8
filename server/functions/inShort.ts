import type { RoutineRecord } from '@/habits/records';
import type { TaskRecord } from '@/tasks/records';
import type { Plain } from '../access/caller';
import { bytesOf } from '../access/conditions';
import type { Candidate } from '../store/Data';

/** All that it takes to know when a task falls due, and for how long. */
export const WHEN_DUE = [
  'isCompleted',
  'dateCreated',
  'hasDueDate',
  'dueDate',
  'dueDateTimestamp',
  'time',
  'duration',
  'durationInMinutes',
  'isRecurrent',
  'recurrenceInterval',
  'interval',
  'intervalStartDate',
  'countedFrom',
  'formerRhythms',
  'chosenDays',
  'requiredDaysOfMonth',
  'requiredDays',
  'selectedFrequency',
  'frequency',
] as const satisfies (keyof TaskRecord)[];

const MORE = [
  'text',
  'title',
  'details',
  'userId',
  'usersArray',
  'isAlertMe',
  'alertedUsers',
  'chosenTaskPriority',
  'columnId',
] as const satisfies (keyof TaskRecord)[];

/** Without these nobody knows how much of it makes a day. */
const OF_HABITS = [
  'isStartHabit',
  'dailyGoal',
  'unit',
  'selectedTime',
  'isTimelyRoutine',
  'countDuration',
  'reminderEvery',
  'dateCreatedFormatted',
  'categoryId',
  'icon',
  'bgColors',
  'description',
] as const satisfies (keyof RoutineRecord)[];

/**
 * What a day shows of an item in which somebody has hidden more than there is room for. Of each field all or nothing: early apps write
 * back what they have read, and a part would take the place of the whole. `own`: the field that holds the days which this person has
 * ticked off, or says that they hide the habit. `room`: bytes for all others. Its name comes first, then the shortest fields: what is long may be hidden there, too.
 */
export function inShort(document: Candidate, own: string | null, room: number): Plain {
  const part = Object.entries(document.part([...WHEN_DUE, ...MORE, ...OF_HABITS, ...(own ? [own] : [])]));
  const fields = part.flatMap(([field, value]) => (value === undefined ? [] : { field, value, bytes: bytesOf(value) }));
  const orderOf = ({ field, bytes }: (typeof fields)[number]) => (field === 'text' && bytes <= room / 2 ? 0 : bytes);
  let rest = room;
  const shown = fields
    .sort((a, b) => orderOf(a) - orderOf(b))
    .filter(({ field, bytes }) => {
      if (field === own) return true;
      const fits = bytes <= rest;
      if (fits) rest -= bytes;
      return fits;
    });
  return Object.fromEntries(shown.map(({ field, value }) => [field, value]));
}
