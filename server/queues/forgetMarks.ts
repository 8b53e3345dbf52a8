import type { Backend } from '../Backend';
import type { Find } from '../store/Data';
import { upTo } from '../store/Room';

/** Phones send some hundred changes together, and send none anew once they have heard that they are stored. */
const MOST_KEPT = 5000;
const MOST_REMOVED = 500;
/** Of those that are read together. Earlier versions let people write marks as large as documents can be. */
const MOST_LETTERS = 4_000_000;
/** To look takes longer than to write one, so it happens after so many. */
const SELDOM = 500;

const MARK = /^(offline_sync\/[^/]+\/jobs)\/[^/]+$/;

/**
 * Each change leaves a mark, so that it isn't taken twice: over the years most of what is stored would be marks. A
 * person's oldest go, one person after the other.
 */
export function forgetMarks({ data, documents }: Pick<Backend, 'data' | 'documents'>): { close(): Promise<void> } {
  let isClosed = false;
  let work = Promise.resolve();

  async function forgetOldest(collection: string): Promise<void> {
    const find = (query: Omit<Find, 'collection'>) =>
      data.find({ ...query, collection, ...upTo({ letters: MOST_LETTERS }) });
    const newest = await find({ orderBy: ['date', 'desc'], limit: MOST_KEPT });
    const last = newest[MOST_KEPT - 1]?.data.date;
    for (let isOver = typeof last !== 'number'; !isOver && !isClosed; ) {
      const old = await find({ where: [['date', '<', last]], limit: MOST_REMOVED });
      await data.change(async (change) => {
        for (const { path } of old) change.remove(path);
      });
      isOver = old.length < MOST_REMOVED;
    }
  }

  documents.onStored((changes) => {
    for (const { path, before, after } of changes) {
      const [, collection] = MARK.exec(path) ?? [];
      if (!collection || before || !after || Math.random() * SELDOM >= 1) continue;
      work = work
        .then(() => (isClosed ? undefined : forgetOldest(collection)))
        .catch((error) => console.error('Old marks could not be removed:', error));
    }
  });
  return {
    close() {
      isClosed = true;
      return work;
    },
  };
}
