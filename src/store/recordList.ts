import { KINDS } from '@/data/records';
import type { Stop } from '@/device/types';
import { report } from '@/report';
import { type News, type NewsRecords, recordNews } from './recordNews';
import { keepKnown, withRecord } from './rules/knownRecords';
import { store } from './store';

export type ListedKind = 'goal' | 'routine' | 'task' | 'note' | 'post' | 'picture';

export interface WantedRecords<Kind extends ListedKind> {
  kind: Kind;
  /** All of them, as the backend has them. Has to reject when it can't: nothing read looks like nothing there. */
  read: () => Promise<readonly NewsRecords[Kind][]>;
  /** Whether a record is one of them, as it is now. */
  belongs: (item: NewsRecords[Kind]) => boolean;
}

export interface KnownRecords<Item> {
  items: readonly Item[];
  /** Nothing has been read yet. There may be items of the client store. */
  isLoading: boolean;
  /** Nothing could be read so far. */
  hasFailed: boolean;
}

interface Told {
  news: News;
  /** Infinity while the backend may not know it yet. */
  storedAt: number;
}

/** A folder that somebody is done with leaves their lists, and is still there with all that lies in it. */
const isGone = ({ kind, item, how }: News): boolean =>
  how === 'removed' && !(kind === 'goal' && 'myGoalData' in item && item.myGoalData?.isCompleted);

/**
 * The records that somebody wants to see: at once those of the client store, then all, and each as it changes. An
 * answer of the backend undoes nothing that was changed since it was asked.
 */
export function makeRecordList<Kind extends ListedKind>({ kind, read, belongs }: WantedRecords<Kind>) {
  type Item = NewsRecords[Kind];
  const row: { list?: 'goals' | 'routines' | 'tasks' | 'notes' } = kind in KINDS ? KINDS[kind as 'task'] : {};
  const inStore = () => (row.list ? store.get()[row.list] : undefined) as readonly Item[] | undefined;

  let source = inStore();
  /** As last read. */
  let known: readonly Item[] = source?.filter(belongs) ?? [];
  let told: Told[] = recordNews.underWay().map((news) => ({ news, storedAt: Number.POSITIVE_INFINITY }));
  let clock = 0;
  let shown = 0;
  const listeners = new Set<() => void>();
  let stops: Stop[] = [];

  const withNews = (items: readonly Item[], news: News): readonly Item[] => {
    if (news.kind === kind) {
      const item = news.item as Item;
      const now = !isGone(news) && belongs(item) ? item : null;
      // Lists of these are read as far as somebody scrolls: it lies further down.
      if (!row.list && news.how === 'edited' && !items.some(({ id }) => id === item.id)) return items;
      return withRecord(items, { id: item.id, now });
    }
    if (news.kind !== 'goal' || !isGone(news)) return items;
    const isInside = (item: Item) => 'goalId' in item && item.goalId === news.item.id;
    return items.some(isInside) ? items.filter((item) => !isInside(item)) : items;
  };
  const all = () => told.reduce((items, { news }) => withNews(items, news), known);

  let current: KnownRecords<Item> = { items: all(), isLoading: true, hasFailed: false };
  const show = (state: Partial<KnownRecords<Item>> = {}) => {
    const next = { ...current, items: keepKnown(current.items, all()), ...state };
    const names = Object.keys(next) as (keyof typeof next)[];
    if (names.every((name) => next[name] === current[name])) return;
    current = next;
    for (const listener of [...listeners]) listener();
  };

  const again = async (): Promise<void> => {
    // What this device has is shown already.
    if (store.isOffline) return show({ isLoading: false });
    const begun = ++clock;
    try {
      const items = await read();
      // A newer answer was faster.
      if (begun < shown) return;
      shown = begun;
      known = keepKnown(current.items, items);
      told = told.filter(({ storedAt }) => storedAt >= begun);
      show({ isLoading: false, hasFailed: false });
    } catch (error) {
      report(error, `reading records of the kind ${kind}`);
      if (!shown) show({ isLoading: false, hasFailed: true });
    }
  };

  const hear = (news: News, state: 'shown' | 'stored' | 'refused') => {
    const earlier = told.find((each) => each.news === news);
    if (state === 'refused') {
      told = told.filter((each) => each !== earlier);
      show();
      // It may have been changed elsewhere since.
      if (news.kind === kind) void again();
      return;
    }
    const storedAt = state === 'stored' ? clock : Number.POSITIVE_INFINITY;
    if (earlier) earlier.storedAt = storedAt;
    else told.push({ news, storedAt });
    show();
  };
  /** Until something has been read, the client store knows best. */
  const follow = () => {
    const now = inStore();
    if (shown || now === source) return;
    source = now;
    known = now?.filter(belongs) ?? [];
    show();
  };

  return {
    get: () => current,
    again,
    /** Follows what happens for as long as somebody listens. */
    subscribe(listener: () => void): Stop {
      if (!listeners.size) stops = [recordNews.subscribe(hear), store.subscribe(follow)];
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (!listeners.size) for (const stop of stops) stop();
      };
    },
  };
}
