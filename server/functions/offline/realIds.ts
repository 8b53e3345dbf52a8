import { copyOf } from '@/data/rules/withoutRoom';
import type { Plain } from '../../access/caller';
import type { Data, Reads } from '../../store/Data';
import { newDocumentId } from '../../store/documents';
import { eachOf } from '../../store/slices';
import { isName } from './Job';

const namingFields = ['id', 'goalId', 'routineId', 'taskId'];

/** No phone makes half a letter. Others may have put some into a record, which its whole queue would fail on. */
export const isOfflineId = (id: unknown): id is string =>
  typeof id === 'string' && id.length <= 100 && id.includes('OFFLINE') && id.isWellFormed();

/** What a person's offline id stands for. It is kept for good: phones may ask again much later. */
export interface RealId {
  id: string;
  /** Made once: if it is gone now, somebody has deleted it. */
  isCreated?: boolean;
}

export async function readRealId(stored: Reads, uid: string, offlineId: string): Promise<RealId | null> {
  return (await stored.read(realIdPath(uid, offlineId))) as RealId | null;
}

export const realIdPath = (uid: string, offlineId: string): string =>
  `offline_sync/${uid}/ids/${encodeURIComponent(offlineId)}`;

/** What a phone has made is named there. */
const NAMING_OTHERS = [...namingFields, 'dependenciesArray', 'documents', 'entries'];
/**
 * In one record: far more than phones name. Others may have filled it with tens of thousands, and whoever ticks it off would wait
 * until each is drawn.
 */
const MOST_NAMED = 1000;

/** Also of what is only named, as items made offline may depend on each other. */
export async function drawRealIds(data: Data, uid: string, items: readonly unknown[]): Promise<Map<string, string>> {
  const offlineIds = new Set<string>();
  for (const item of items) {
    const most = offlineIds.size + MOST_NAMED;
    const note = (offlineId: string) => {
      if (offlineIds.size < most) offlineIds.add(offlineId);
      return offlineId;
    };
    const record = (item ?? {}) as Plain;
    replaceIds(Object.fromEntries(NAMING_OTHERS.map((field) => [field, record[field]])), note);
    replaceIds(item, note);
  }
  const ids = new Map<string, string>();
  await eachOf([...offlineIds], async (offlineId) => ids.set(offlineId, await drawRealId(data, uid, offlineId)));
  return ids;
}

function drawRealId(data: Data, uid: string, offlineId: string): Promise<string> {
  return data.change(async (change) => {
    const known = await readRealId(change, uid, offlineId);
    const id = known?.id ?? newDocumentId();
    if (!known) change.set(realIdPath(uid, offlineId), { id });
    return id;
  });
}

/** A copy in which all offline ids are replaced. */
export function replaceIds<T>(value: T, realId: (offlineId: string) => string): T {
  if (Array.isArray(value)) return value.map((each) => replaceIds(each, realId)) as T;
  // Stored records also hold times.
  if (!value || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const real = (id: unknown) => (isOfflineId(id) ? realId(id) : id);
  const copy = copyOf(value as Plain);
  for (const [field, each] of Object.entries(copy)) {
    if (field === 'path' && isName(each)) copy[field] = each.split('/').map(real).join('/');
    else copy[field] = namingFields.includes(field) && isOfflineId(each) ? realId(each) : replaceIds(each, realId);
  }
  return copy as T;
}
