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

/**
 * What an edit writes over the stored task. The days that members ticked off are written only by ticking: the editor
 * may have been open for an hour.
 */
export const editToStore = (task: Partial<TaskRecord>): Fields => ({
  ...GONE_UNLESS_GIVEN,
  ...withoutFields(itemToStore(task), isCompletions),
});

/** The ticked-off days of all members. */
export const completionsIn = (item: object): Completions =>
  withoutFields(item, (field) => !isCompletions(field)) as Completions;
