import { isOwnMatter } from '@/data/rules/shapes';
import { DAY } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { toFields } from '../store/values';

/** What others' lists are in the order of. */
const DATES = ['dateCreated', 'lastUpdated', 'lastUpdatedPoints'];

/**
 * Lists begin with the newest. Whatever says that it is of a year to come would stand at their top until then, and hide
 * all else. Phones whose clock is a little fast are believed.
 */
export function keepOrder({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const writes = changes.flatMap(({ path, after }) => {
      if (!after || isOwnMatter(path)) return [];
      const ahead = DATES.filter((name) => Number(after.plain[name]) > now() + DAY);
      const fields = toFields(Object.fromEntries(ahead.map((name) => [name, now()])));
      return ahead.length ? [{ kind: 'set' as const, path, fields, mask: ahead.map((name) => [name]) }] : [];
    });
    if (writes.length) documents.commit(writes);
  });
}
