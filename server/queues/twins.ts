import { groupsOf } from '@/data/rules/lists';
import { isFolderPath, isItemPath } from '@/data/rules/toldChanges';
import { copyOf } from '@/data/rules/withoutRoom';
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
  text?: unknown;
  title?: unknown;
}

const listIn = (value: unknown): (Listed | null)[] => (Array.isArray(value) ? value : []);
const idOf = (each?: Listed | null) => (each?.id == null ? null : `${each.id}`);
const nameOf = (each?: Listed | null) => each?.text ?? each?.title;

/** Null: each has an id of its own. */
function withoutTwins(before: unknown, after: unknown, now: number): unknown[] | null {
  const list = listIn(after);
  const places = groupsOf(list.keys(), (at) => idOf(list[at]));
  if ([...places.values()].every(({ length }) => length === 1)) return null;
  const names = new Map([...listIn(before)].reverse().map((each) => [idOf(each), nameOf(each)]));
  const apart: unknown[] = [...list];
  let next = now;
  for (const [id, twins] of places) {
    const former = twins.find((at) => nameOf(list[at]) === names.get(id)) ?? twins[0];
    for (const at of twins) {
      if (at === former) continue;
      while (places.has(`${next}`)) next++;
      const each = copyOf(list[at] as Listed);
      apart[at] = Object.assign(each, { id: typeof each.id === 'string' ? `${next++}` : next++ });
    }
  }
  return apart;
}

/**
 * Of two columns with the same id both show the same cards, and neither goes without the other: whoever deleted one that a guest
 * had put beside theirs lost all that was in theirs, and where there were no others both stayed. So the one that was there before
 * keeps it, wherever the new one stands.
 */
export function tellTwinsApart(backend: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites(backend, ({ path, before, after }) => {
    if (!after) return null;
    const lists = listsAt(path).flatMap((name) => {
      const apart = withoutTwins(before?.plain[name], after.plain[name], backend.now());
      return apart ? [[name, apart]] : [];
    });
    return lists.length ? mergeOf(path, Object.fromEntries(lists)) : null;
  });
}
