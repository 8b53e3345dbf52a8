import { isSameList } from '@/data/rules/lists';
import { isOfflineId } from '@/data/rules/offlineIds';

export interface AnyRecord {
  id: string;
  offlineId?: string | null;
}

/** Joined on reading: not every source has them. */
const JOINED = ['user', 'goal', 'timestamp', 'rank'];

/** Edits needn't name them. */
const LASTING = ['dateCreated', 'goalId', 'userId', ...JOINED];

type Fields = Record<string, unknown>;

function isAlike(one: unknown, other: unknown): boolean {
  if ((one ?? null) === (other ?? null)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const [a, b] = [one as Fields, other as Fields];
  return (
    Object.keys(a).every((key) => isAlike(a[key], b[key])) && Object.keys(b).every((key) => key in a || b[key] == null)
  );
}

const isSameField = (one: unknown, other: unknown, field: string): boolean =>
  isAlike(one, other) || (JOINED.includes(field) && (one == null || other == null));

/** By content; missing is the same as null. */
function isSameRecord(one: Fields, other: Fields): boolean {
  for (const field in one) if (!isSameField(one[field], other[field], field)) return false;
  for (const field in other) if (!(field in one) && !isSameField(null, other[field], field)) return false;
  return true;
}

/** Read anew, records that are as before stay the same objects, and so does the list: nothing draws them again. */
export function keepKnown<Item extends AnyRecord>(known: readonly Item[], read: readonly Item[]): readonly Item[] {
  // Mostly they stand where they stood.
  let byId: Map<string, Item> | undefined;
  const find = (id: string) => {
    byId ??= new Map(known.map((item) => [item.id, item]));
    return byId.get(id);
  };
  const items = read.map((item, at) => {
    if (item === known[at]) return item;
    const same = known[at]?.id === item.id ? known[at] : find(item.id);
    return same && (same === item || isSameRecord(same as unknown as Fields, item as unknown as Fields)) ? same : item;
  });
  return isSameList(known, items) ? known : items;
}

/** What was made offline keeps its first id in `offlineId` when the backend has taken it over. */
const isSameId = (one: AnyRecord, other: AnyRecord): boolean =>
  one.id === other.id || (isOfflineId(other.id) && one.offlineId === other.id);

/** The list with a record as it is by now: in its old place, as the first, or not at all. */
export function withRecord<Item extends AnyRecord>(
  items: readonly Item[],
  now: Item,
  belongs: (item: Item) => boolean,
): readonly Item[] {
  const at = items.findIndex((item) => isSameId(item, now));
  const before = items[at];
  if (!before) return belongs(now) ? [now, ...items] : items;
  const lasting = Object.fromEntries(Object.entries(before).filter(([field]) => LASTING.includes(field)));
  const changed = { ...lasting, ...now, id: before.id };
  return belongs(changed) ? items.with(at, changed) : items.toSpliced(at, 1);
}
