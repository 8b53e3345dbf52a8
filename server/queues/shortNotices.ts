import { truncateString } from '@/kit/rules/truncateString';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { toFields } from '../store/values';
import { correctWrites } from './correctWrites';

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
export function keepNoticesShort(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer }) => {
    const [, reader] = /^users\/([^/]+)\/notifications\/[^/]+$/.exec(path) ?? [];
    if (!reader || reader === writer || before || !after) return null;
    const fields = toFields(shortened(after.plain));
    return JSON.stringify(fields) === after.text ? null : { kind: 'set', path, fields };
  });
}
