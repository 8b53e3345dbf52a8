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

const MORE = ['userId', 'usersArray', 'isAlertMe', 'alertedUsers', 'chosenTaskPriority', 'columnId'] as const;

/** Letters, as JSON: what people write at once, and what else says as much as a usual field. */
const LONGEST = new Map([
  ['text', 3000],
  ['title', 300],
  ['details', 1000],
]);
const LONGEST_OF_OTHERS = 300;

/**
 * What a day shows of an item in which somebody has hidden more than there is room for. Of each field all or nothing: early apps write
 * back what they have read, and a part would take the place of the whole. `own`: the field that holds the days which this person has
 * ticked off. `room`: bytes for all others. Its words come first, then the shortest fields: what is long may be hidden there, too.
 */
export function inShort(document: Candidate, own: string | null, room: number): Plain {
  const part = document.part([...LONGEST.keys(), ...WHEN_DUE, ...MORE, ...(own ? [own] : [])]);
  const sizes = new Map(Object.entries(part).map(([field, value]) => [field, bytesOf(value)]));
  const sizeOf = (field: string) => sizes.get(field) ?? 0;
  const orderOf = (field: string) => (field === 'text' && sizeOf(field) <= room / 2 ? 0 : sizeOf(field));
  let rest = room;
  const isShort = ([field, value]: [string, unknown]) => {
    if (value === undefined || field === own) return value !== undefined;
    if (JSON.stringify(value).length > (LONGEST.get(field) ?? LONGEST_OF_OTHERS) || sizeOf(field) > rest) return false;
    rest -= sizeOf(field);
    return true;
  };
  return Object.fromEntries(
    Object.entries(part)
      .sort(([a], [b]) => orderOf(a) - orderOf(b))
      .filter(isShort),
  );
}
