import { completionsIn } from '@/tasks/rules/completions';
import type { KindRecords } from '../records';
import { mergeRecord } from './mergeRecord';

/** What can go to another folder. */
export type Movable = 'task' | 'note';

/** Also where there was nothing yet when it was moved. */
const WRITTEN = ['text', 'title', 'details', 'subTasks', 'filesArray', 'imageUrl', 'thumbnail'];

/** Chosen for the new folder, or given by it. */
const OF_PLACE = [
  'id',
  'offlineId',
  'goalId',
  'userId',
  'index',
  'dateCreated',
  'lastUpdated',
  'columnId',
  'position',
  'chosenTaskStatus',
  'dateArchived',
  'dateArchivedFormatted',
  'archivedByUserId',
];

interface Moved<Item> {
  written: Partial<Item>;
  /** As it was known when it was moved. */
  known: Item;
  now: Item;
}

/** All that somebody wants to have in the other folder, with what others have changed in the meantime. */
export function withNews<K extends Movable>(
  kind: K,
  { written, known, now }: Moved<KindRecords[K]>,
): Partial<KindRecords[K]> {
  const merged = mergeRecord(kind, { base: known, mine: { ...known, ...written }, theirs: now });
  const names = new Set([...Object.keys(written), ...Object.keys(completionsIn(now)), ...WRITTEN]);
  const news = Object.entries(merged).filter(([name]) => names.has(name) && !OF_PLACE.includes(name));
  const place = Object.entries(written).filter(([name]) => OF_PLACE.includes(name));
  return Object.fromEntries([...place, ...news]) as Partial<KindRecords[K]>;
}
