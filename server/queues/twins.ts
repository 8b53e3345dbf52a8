import { isFolderPath, isItemPath } from '@/data/rules/toldChanges';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/** Pages know what stands there by its id. */
const listsAt = (path: string): string[] => {
  if (isFolderPath(path)) return ['columns', 'customFields', 'labelsArray'];
  return isItemPath(path) ? ['subTasks'] : [];
};

interface Listed {
  id?: string | number | null;
}

/** Null: each has an id of its own. */
function withoutTwins(list: unknown, now: number): unknown[] | null {
  if (!Array.isArray(list)) return null;
  const idOf = (each: Listed | null) => each?.id ?? null;
  const taken = new Set(list.map((each) => `${idOf(each)}`));
  const seen = new Set<string>();
  let next = now;
  const apart = list.map((each: Listed | null) => {
    const id = idOf(each);
    if (id === null || !seen.has(`${id}`)) {
      seen.add(`${id}`);
      return each;
    }
    while (taken.has(`${next}`)) next++;
    return { ...each, id: typeof id === 'string' ? `${next++}` : next++ };
  });
  return next > now ? apart : null;
}

/**
 * Of two columns with the same id both show the same cards, and neither goes without the other: whoever deleted one that a guest
 * had put beside theirs lost all that was in theirs, and where there were no others both stayed. So the second is another one.
 */
export function tellTwinsApart(backend: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites(backend, ({ path, after }) => {
    if (!after) return null;
    const lists = listsAt(path).flatMap((name) => {
      const apart = withoutTwins(after.plain[name], backend.now());
      return apart ? [[name, apart]] : [];
    });
    return lists.length ? mergeOf(path, Object.fromEntries(lists)) : null;
  });
}
