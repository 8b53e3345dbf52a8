import { isSameValue } from '@/data/rules/mergeRecord';
import type { TaskChangeRecord, TaskRecord } from '../records';

/** What people call the fields. All others change unnamed. */
const words: Partial<Record<keyof TaskRecord, string>> = {
  title: 'Title',
  details: 'Details',
  subTasks: 'Subtasks',
  dueDate: 'Due date',
  filesArray: 'Attachments',
  labelsArray: 'Labels',
  usersArray: 'Assignees',
  itemCustomValuesObject: 'Custom Fields',
  chosenTaskPriority: 'Priority',
  columnId: 'Column',
  cover: 'Color',
  position: 'Position',
};

/** They change with every save, or have their own place in the history. */
const silent = [
  'id',
  // The title once more.
  'text',
  'dateCreated',
  'intervalStartDate',
  'countedFrom',
  'formerRhythms',
  'lastUpdated',
  'isAssigned',
  'itemCustomValuesObject',
  'userId',
  'assignedBy',
  'user',
  'goal',
];

/** They may name other folders, and strangers who read the history would open these by their ids. */
const places = ['formerPlaces', 'dependenciesArray'];
const told = (field: string, value: unknown): unknown => (places.includes(field) ? null : value || null);

/** Editors fill in what was never chosen. */
const isNothing = (value: unknown): boolean =>
  !value || (value as { id?: unknown }).id === 'NONE' || (typeof value === 'object' && !Object.keys(value).length);

export interface Changes {
  /** Such as "Modified Due date,Labels". */
  text: string;
  array: Pick<TaskChangeRecord, 'changedProp' | 'oldValue' | 'newValue' | 'readableText'>[];
}

/** What an edit changed, for the task's history. Null: nothing that is worth a line. */
export function changesOf(before: object, after: object): Changes | null {
  const old = before as Record<string, unknown>;
  const changed = Object.entries(after).filter(
    ([field, value]) =>
      !silent.includes(field) && !isSameValue(old[field], value) && !(isNothing(old[field]) && isNothing(value)),
  );
  if (!changed.length) return null;
  const word = (field: string): string => words[field as keyof TaskRecord] ?? '';
  const named = changed.map(([field]) => word(field)).filter(Boolean);
  return {
    text: `Modified ${named.join()}`.trim(),
    array: changed.map(([field, value]) => ({
      changedProp: field,
      oldValue: told(field, old[field]),
      newValue: told(field, value),
      readableText: `Modified this task's ${word(field)}`,
    })),
  };
}
