import { isFolderPath } from '@/data/rules/toldChanges';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/** Pages of a folder know what stands there by its id. */
const LISTS = ['columns', 'customFields', 'labelsArray'] as const;

interface Listed {
  id?: string | number | null;
}

/** Null: each has an id of its own. */
function withoutTwins(list: unknown, now: number): unknown[] | null {
  if (!Array.isArray(list)) return null;
  const known = new Set<string>();
  let [next, hasTwins] = [now, false];
  const apart = list.map((each: Listed | null) => {
    const id = each?.id ?? null;
    const isTwin = id !== null && known.has(`${id}`);
    while (isTwin && known.has(`${next}`)) next++;
    hasTwins ||= isTwin;
    const own = isTwin ? next : id;
    if (own !== null) known.add(`${own}`);
    return isTwin ? { ...each, id: typeof id === 'string' ? `${own}` : own } : each;
  });
  return hasTwins ? apart : null;
}

/**
 * Of two columns with the same id both show the same cards, and neither goes without the other: whoever deleted one that a guest
 * had put beside theirs lost all that was in theirs, and where there were no others both stayed. So the second is another one.
 */
export function tellTwinsApart(backend: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites(backend, ({ path, after }) => {
    if (!after || !isFolderPath(path)) return null;
    const lists = LISTS.flatMap((name) => {
      const apart = withoutTwins(after.plain[name], backend.now());
      return apart ? [[name, apart]] : [];
    });
    return lists.length ? mergeOf(path, Object.fromEntries(lists)) : null;
  });
}
