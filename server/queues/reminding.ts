import { folderIdIn } from '@/data/rules/toldChanges';
import type { TaskRecord } from '@/tasks/records';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import type { Look, Plain } from '../access/caller';
import { formerOf } from '../access/documents';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const alertedUsersIn = (item: Plain | null | undefined) => alertedUsersOf((item ?? {}) as Partial<TaskRecord>);

/**
 * Early apps only say that an item reminds, and phones take that for a wish of whoever made it. When somebody else says
 * so, it is they who are reminded: nobody makes another person's phone ring. Nor by hundreds of copies of one for which it
 * does: only what has left its old place goes on with that, and only one item does so. And each turns off only their own alert:
 * nobody would notice that theirs has gone until they have missed what it was for.
 */
export function remindWhoAsks(backend: Pick<Backend, 'documents'>): void {
  const { look } = backend.documents;
  correctWrites(backend, ({ path, before, after }, { writer, lookBefore, isMember }) => {
    if (!after || !itemPath.test(path)) return null;
    const told = new Set(alertedUsersIn(after.plain));
    // Whoever is out of the folder reads nothing there by which their phone could ring.
    const isIn = (uid: string) => isMember(folderIdIn(path) || String(after.plain.goalId), uid);
    const stay = alertedUsersIn(before?.plain).filter((uid) => uid !== writer && (told.has(uid) || isIn(uid)));
    if (!stay.every((uid) => told.has(uid)))
      return mergeOf(path, { isAlertMe: true, alertedUsers: told.has(writer) ? [writer, ...stay] : stay });
    const others = [...told].filter((uid) => uid !== writer);
    if (!others.length) return null;
    const lookLeft: Look = (place) => (look(place) ? null : lookBefore(place));
    const former = formerOf({ path, before: before?.plain ?? null, after: after.plain }, lookLeft, look);
    const known = new Set(alertedUsersIn(former));
    return others.every((uid) => known.has(uid)) ? null : mergeOf(path, { alertedUsers: [writer] });
  });
}
