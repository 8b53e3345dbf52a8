import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { type KnownRecords, type ListedKind, makeRecordList, type WantedRecords } from './recordList';
import type { NewsRecords } from './recordNews';
import { useComingBack } from './useComingBack';

interface Records<Item> extends KnownRecords<Item> {
  /** Reads them anew. */
  again: () => Promise<void>;
}

/**
 * Records as they are: at once those of the client store, then all, and each as it changes here, whoever changes it.
 * What was changed elsewhere comes when the view, the person or the network comes back. Keep `wanted` the same object
 * for the same records.
 */
export function useRecords<Kind extends ListedKind>(wanted: WantedRecords<Kind>): Records<NewsRecords[Kind]> {
  const list = useMemo(() => makeRecordList(wanted), [wanted]);
  const known = useSyncExternalStore(list.subscribe, list.get, list.get);
  useEffect(() => void list.again(), [list]);
  useComingBack(list.again);
  return { ...known, again: list.again };
}
