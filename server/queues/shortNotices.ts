import { truncateString } from '@/kit/rules/truncateString';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { toFields } from '../store/values';

/** Lines of a list: thousands of people may get one each, and apps read a hundred of them when they start. */
const MOST_OF_TEXT = 1000;
/** Ids, names, kinds and days. */
const MOST_OF_OTHERS = 200;

/** All that stands in one. Apps show whatever else they find under other names as if they said it themselves. */
const FIELDS = new Set([
  ...['text', 'userId', 'inviter_name', 'type', 'isRead', 'dateCreated', 'eventDate', 'allDay'],
  ...['goalId', 'attachmentId', 'postId', 'messageThreadId', 'challengeId'],
]);

export const shortened = (notice: Plain): Plain =>
  Object.fromEntries(
    Object.entries(notice).flatMap(([field, value]) => {
      if (!FIELDS.has(field) || (value && typeof value === 'object')) return [];
      if (typeof value !== 'string') return [[field, value]];
      if (field === 'text') return [[field, truncateString(value, MOST_OF_TEXT)]];
      return value.length <= MOST_OF_OTHERS ? [[field, value]] : [];
    }),
  );

/** Apps also write some of them by themselves into other people's lists. */
export function keepNoticesShort({ documents }: Pick<Backend, 'documents'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const writes = changes.flatMap(({ path, before, after }) => {
      const [, reader] = /^users\/([^/]+)\/notifications\/[^/]+$/.exec(path) ?? [];
      if (!reader || reader === writer || before || !after) return [];
      const fields = toFields(shortened(after.plain));
      return JSON.stringify(fields) === after.text ? [] : [{ kind: 'set' as const, path, fields }];
    });
    if (writes.length) documents.commit(writes, { writer });
  });
}

/** Nobody turns so many pages. With what reaches thousands of people, one of them could else fill the disk. */
const MOST_KEPT = 1000;
const MOST_REMOVED = 500;
/** To look takes longer than to write one, so it happens after so many. */
const SELDOM = 500;

/** Lets the oldest notices go where there are many, in one list after the other. */
export function forgetOldNotices({ data, documents }: Pick<Backend, 'data' | 'documents'>): { close(): Promise<void> } {
  let isClosed = false;
  let work = Promise.resolve();

  async function forgetOldest(collection: string): Promise<void> {
    const newest = await data.find({ collection, orderBy: ['dateCreated', 'desc'], limit: MOST_KEPT });
    const last = newest[MOST_KEPT - 1]?.data.dateCreated;
    for (let isOver = typeof last !== 'number'; !isOver && !isClosed; ) {
      const old = await data.find({ collection, where: [['dateCreated', '<', last]], limit: MOST_REMOVED });
      await data.change(async (change) => {
        for (const { path } of old) change.remove(path);
      });
      isOver = old.length < MOST_REMOVED;
    }
  }

  documents.onStored((changes) => {
    for (const { path, before, after } of changes) {
      const [, list] = /^(users\/[^/]+\/notifications)\/[^/]+$/.exec(path) ?? [];
      if (!list || before || !after || Math.random() * SELDOM >= 1) continue;
      work = work
        .then(() => (isClosed ? undefined : forgetOldest(list)))
        .catch((error) => console.error('Old notices could not be removed:', error));
    }
  });
  return {
    close() {
      isClosed = true;
      return work;
    },
  };
}
