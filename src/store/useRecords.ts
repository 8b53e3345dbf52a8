import { useCallback, useEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import { whenClientsAreHere } from '@/data/clientsHere';
import type { Stop } from '@/device/types';
import { type KnownRecords, type ListedKind, makeRecordList, type WantedRecords } from './recordList';
import type { NewsRecords } from './recordNews';
import { useComingBack, useShownAgain } from './useComingBack';

interface Records<Item> extends KnownRecords<Item> {
  /** Reads them anew. */
  again: () => Promise<void>;
  loadMore: () => Promise<void>;
}

const NOTHING: KnownRecords<never> = {
  items: [],
  isLoading: false,
  hasFailed: false,
  isPart: false,
  canLoadMore: false,
  isLoadingMore: false,
};
const never = (): Stop => () => {};

/**
 * Records as they are: at once those of the client store, then all, and each as it changes, whoever changes it. What
 * others do while the app is out of sight comes when the person or the network comes back. Keep `wanted` the same
 * object for the same records; null wants none. `given` has come with something else, and nothing is read.
 */
export function useRecords<Kind extends ListedKind>(
  wanted: WantedRecords<Kind> | null,
  given?: readonly NewsRecords[Kind][],
): Records<NewsRecords[Kind]> {
  const newest = useRef(given);
  newest.current = given;
  const list = useMemo(
    () =>
      wanted && makeRecordList({ ...wanted, read: async (cursor) => newest.current ?? (await wanted.read(cursor)) }),
    [wanted],
  );
  const read = (): KnownRecords<NewsRecords[Kind]> => list?.get() ?? NOTHING;
  const known = useSyncExternalStore(list?.subscribe ?? never, read, read);
  const again = useCallback(async () => list?.again(), [list]);
  const loadMore = useCallback(async () => list?.loadMore(), [list]);
  useEffect(() => whenClientsAreHere(() => void again()), [again]);
  useEffect(() => void (given && again()), [given, again]);
  useComingBack(again);
  // What lies in a person's folders tells of each change.
  const isFollowed = wanted?.kind !== 'post' && wanted?.kind !== 'goal';
  useShownAgain(() => void (isFollowed || again()));
  return { ...known, again, loadMore };
}
