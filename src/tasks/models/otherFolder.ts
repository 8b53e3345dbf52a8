import type { Edit, KindRecords } from '@/data/records';
import { mergeRecord } from '@/data/rules/mergeRecord';
import { store } from '@/store/store';

type Movable = 'task' | 'note';

const WORDS = ['text', 'title', 'details', 'subTasks'];

/**
 * What goes to another folder has been changed by others since it was opened, or deleted. Gives it as it is now, with
 * the person's words, which so aren't lost either. Null: it is gone, and the person has been told.
 */
export function wordsSaved<K extends Movable>(
  kind: K,
  opened: KindRecords[K],
  written: Partial<KindRecords[K]>,
): Promise<KindRecords[K] | null> {
  const words = Object.fromEntries(Object.entries(written).filter(([name]) => WORDS.includes(name)));
  return store.edit({ kind, opened, item: { ...opened, ...words }, how: 'edited' } as Edit<K>);
}

interface Moved<Item> {
  written: Partial<Item>;
  opened: Item;
  now: Item;
}

/** All that somebody wants to have in the other folder, with what others have changed in the meantime. */
export function withNews<K extends Movable>(
  kind: K,
  { written, opened, now }: Moved<KindRecords[K]>,
): Partial<KindRecords[K]> {
  const merged = mergeRecord(kind, { base: opened, mine: { ...opened, ...written }, theirs: now });
  const names = Object.keys(written) as (keyof KindRecords[K])[];
  return Object.fromEntries(names.map((name) => [name, merged[name]])) as Partial<KindRecords[K]>;
}
