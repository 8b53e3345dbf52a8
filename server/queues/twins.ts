import { groupsOf } from '@/data/rules/lists';
import { isFolderPath, isItemPath } from '@/data/rules/toldChanges';
import { copyOf } from '@/data/rules/withoutRoom';
import type { Backend } from '../Backend';
import { digestOf } from '../store/tokens';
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

/**
 * The same each time: phones of early versions go on sending theirs under the id that it had, and would else make one more of it by
 * each change, away from its cards.
 */
const idApart = (id: string, turn: number) => Buffer.from(digestOf(`${id} ${turn}`), 'base64url').readUIntBE(0, 6);

/** Null: each has an id of its own. */
function withoutTwins(before: unknown, after: unknown): unknown[] | null {
  const list = listIn(after);
  const places = groupsOf(list.keys(), (at) => idOf(list[at]));
  if ([...places.values()].every(({ length }) => length === 1)) return null;
  // Early apps show new ones first: of two that an earlier version has stored, too, the last one was there before.
  const names = new Map(listIn(before).map((each) => [idOf(each), nameOf(each)]));
  const withId = (id: number) => places.get(`${id}`) ?? [];
  const apart = new Map<number, unknown>(list.entries());
  for (const [id, twins] of places) {
    // It may have been given another name at once.
    const oldest = names.has(id) ? twins.at(-1) : twins[0];
    const former = twins.find((at) => nameOf(list[at]) === names.get(id)) ?? oldest;
    let turn = 0;
    for (const at of twins) {
      if (at === former) continue;
      const each = copyOf(list[at] as Listed);
      let own = idApart(id, turn++);
      while (withId(own).some((known) => nameOf(list[known]) !== nameOf(each))) own = idApart(id, turn++);
      for (const known of withId(own)) apart.delete(known);
      apart.set(at, Object.assign(each, { id: typeof each.id === 'string' ? `${own}` : own }));
    }
  }
  return [...apart.values()];
}

/**
 * Of two columns with the same id both show the same cards, and neither goes without the other: whoever deleted one that a guest
 * had put beside theirs lost all that was in theirs, and where there were no others both stayed. So the one that was there before
 * keeps it, wherever the new one stands.
 */
export function tellTwinsApart(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }) => {
    if (!after) return null;
    const lists = listsAt(path).flatMap((name) => {
      const apart = withoutTwins(before?.plain[name], after.plain[name]);
      return apart ? [[name, apart]] : [];
    });
    return lists.length ? mergeOf(path, Object.fromEntries(lists)) : null;
  });
}
