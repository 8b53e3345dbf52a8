import type firebase from 'firebase/compat/app';
import type { Stop } from '@/device/types';
import { report } from '@/report';
import { store } from '@/store/store';

type Query = firebase.firestore.Query;
type Stored = firebase.firestore.QueryDocumentSnapshot;

export interface Pages<Row> {
  /** Newest first. */
  rows: readonly Row[];
  isLoading: boolean;
  canLoadMore: boolean;
  hasFailed: boolean;
  /** It failed because the person may not read it any more. */
  isClosed?: boolean;
}

interface Following<Row> {
  /** Without an order: `orderedBy`, a time, gives it. */
  query: Query;
  orderedBy: string;
  size: number;
  read: (stored: Stored) => Row;
  onChange: (pages: Pages<Row>) => void;
}

export interface FollowedPages {
  loadMore(): Promise<void>;
  /** Begins anew after a failure. */
  retry(): void;
  stop: Stop;
}

/**
 * Where the backend has answered whom. What the client remembers of any other place somebody else may have read who had this
 * phone before, and a link or a late notice of theirs may lead there.
 */
const answered = new Set<string>();

/**
 * A list that goes on at its newest end while further pages are read at the other. The whole newest page is listened
 * to: of one document alone, what comes at the same time or from a clock that is slow would be missed.
 */
export function followPages<Row>({ query, orderedBy, size, read, onChange }: Following<Row>): FollowedPages {
  const known = new Map<string, { at: number; row: Row }>();
  const reader = store.userId;
  const newest = query.orderBy(orderedBy, 'desc').limit(size);
  const timeOf = (stored: Stored) => Number(stored.get(orderedBy)) || 0;
  let oldest: Stored | undefined;
  const state = { isLoading: true, canLoadMore: false, hasFailed: false, isClosed: false };
  let isOpen = false;
  let isStopped = false;

  const show = (change: Partial<typeof state> = {}) => {
    Object.assign(state, change);
    const inOrder = [...known].sort(([a, { at }], [b, other]) => other.at - at || (a < b ? 1 : -1));
    if (!isStopped) onChange({ ...state, rows: inOrder.map(([, { row }]) => row) });
  };
  const put = (stored: Stored) => known.set(stored.id, { at: timeOf(stored), row: read(stored) });

  const take = (page: firebase.firestore.QuerySnapshot) => {
    const place = `${store.userId} ${page.docs[0]?.ref.parent.path}`;
    if (!isOpen && page.metadata.fromCache && !answered.has(place)) return;
    // Also once something is said where nothing was.
    if (!page.metadata.fromCache && store.userId === reader) answered.add(place);
    const isFull = page.size === size;
    const last = page.docs.at(-1);
    const begins = !isOpen && !page.metadata.fromCache;
    // So much has come since that more may lie between, also where a known thread has moved up. Anybody may write thousands of
    // messages at once, and to read them all kept a page busy for minutes: whoever scrolls back reads on from here.
    if (isOpen && isFull && !page.docs.some((stored) => known.get(stored.id)?.at === timeOf(stored))) {
      known.clear();
      page.docs.forEach(put);
      oldest = last;
      state.canLoadMore = true;
    }
    // That something has been stored by now is news, too.
    for (const { type, doc } of page.docChanges({ includeMetadataChanges: true })) {
      // A new document pushes the last one out of the page, and only then it is older than all others.
      const isPushedOut = type === 'removed' && isFull && last && timeOf(doc) <= timeOf(last);
      if (type !== 'removed') put(doc);
      else if (!isPushedOut) known.delete(doc.id);
    }
    if (!begins) return show();
    // What was passed over before isn't told again as a change.
    page.docs.forEach(put);
    isOpen = true;
    oldest = last;
    show({ isLoading: false, canLoadMore: isFull, hasFailed: false });
  };

  const listen = () =>
    newest.onSnapshot({ includeMetadataChanges: true }, take, (error) => {
      const isClosed = error.code === 'permission-denied';
      if (!isClosed) report(error, 'following messages');
      show({ isLoading: false, hasFailed: true, isClosed });
    });
  let stopListening = listen();

  return {
    async loadMore() {
      if (state.isLoading || !state.canLoadMore || !oldest) return;
      show({ isLoading: true, hasFailed: false });
      const from = oldest;
      try {
        const earlier = query.orderBy(orderedBy, 'desc').startAfter(from).limit(size);
        const page = await earlier.get({ source: 'server' });
        if (oldest !== from) return show({ isLoading: false });
        for (const stored of page.docs) if (!known.has(stored.id)) put(stored);
        oldest = page.docs.at(-1) ?? oldest;
        show({ isLoading: false, canLoadMore: page.size === size });
      } catch (error) {
        report(error, 'reading earlier messages');
        show({ isLoading: false, hasFailed: true });
      }
    },
    retry() {
      stopListening();
      isOpen = false;
      show({ isLoading: true, hasFailed: false });
      stopListening = listen();
    },
    stop() {
      isStopped = true;
      stopListening();
    },
  };
}
