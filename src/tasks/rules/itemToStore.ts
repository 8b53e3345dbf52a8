import type { Completions, NoteRecord, TaskRecord } from '../records';

/** Joined on reading or belonging to the screen; the id is the document's own. */
const ON_SCREEN_ONLY = ['id', 'user', 'goal', 'timestamp', 'rank'];

const isCompletions = (field: string): boolean => field.endsWith('_completions');

type Fields = Record<string, unknown>;

const withoutFields = (item: object, isLeftOut: (field: string) => boolean): Fields =>
  Object.fromEntries(Object.entries(item).filter(([field, value]) => value !== undefined && !isLeftOut(field)));

/** An item as it is stored. */
export const itemToStore = (item: Partial<TaskRecord | NoteRecord>): Fields =>
  withoutFields(item, (field) => ON_SCREEN_ONLY.includes(field));

/** Editors leave these out where there is nothing left of them. */
const GONE_UNLESS_GIVEN = { body: null, description: null, imageUrl: null };

/** By content; missing is the same as null. */
export const isSameValue = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

/**
 * What an edit writes over the stored item: only what differs from the item as it was opened. The editor may have been
 * open for an hour, and others have changed the rest. The days that members ticked off are written only by ticking.
 */
export function editToStore(item: Partial<TaskRecord | NoteRecord>, opened: object): Fields {
  const before = opened as Fields;
  const edited: Fields = { ...GONE_UNLESS_GIVEN, ...withoutFields(itemToStore(item), isCompletions) };
  const changed = Object.entries(edited).filter(([field, value]) => !isSameValue(value, before[field]));
  // Every edit opens the task.
  return { ...Object.fromEntries(changed), isCompleted: false };
}

/** The ticked-off days of all members. */
export const completionsIn = (item: object): Completions =>
  withoutFields(item, (field) => !isCompletions(field)) as Completions;
