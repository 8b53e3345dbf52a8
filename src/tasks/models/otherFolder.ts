import type { Edit, KindRecords } from '@/data/records';
import { type Movable, WORDS, withNews } from '@/data/rules/movedRecord';
import { isOfflineId } from '@/data/rules/offlineIds';
import { store } from '@/store/store';

interface Moving<Item> {
  /** What the person wants to have in the other folder. */
  copy: Partial<Item>;
  /** The record as it is now in its old folder, as far as is known here. */
  source: Item;
}

/**
 * What goes to another folder has been changed by others since it was opened, or deleted. It gets the person's words
 * where it is, which so aren't lost either. Null: it is gone, and the person has been told.
 */
export async function prepareMove<K extends Movable>(
  kind: K,
  opened: KindRecords[K],
  written: Partial<KindRecords[K]>,
): Promise<Moving<KindRecords[K]> | null> {
  const words = Object.fromEntries(Object.entries(written).filter(([name]) => WORDS.includes(name)));
  const known = { ...opened, ...words };
  const source: KindRecords[K] | null = await store.edit({ kind, opened, item: known, how: 'edited' } as Edit<K>);
  return source && { copy: withNews(kind, { written, known, now: source }), source };
}

/** For the backend, which may know more of it by the time it hears of the move. What was made offline it never saw. */
export const knownSource = <Item extends { id: string }>(source?: Item): Item | null =>
  source && !isOfflineId(source.id) ? source : null;
