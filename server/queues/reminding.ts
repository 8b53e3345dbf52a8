import type { TaskRecord } from '@/tasks/records';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

export const itemPath = /^(goals\/[^/]+\/(task|diary)|archived_tasks)\/[^/]+$/;

/**
 * Early apps only say that an item reminds, and phones take that for a wish of whoever made it. When somebody else says
 * so, it is they who are reminded: nobody makes another person's phone ring.
 */
export function remindWhoAsks(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer }) => {
    if (!before || !after || !itemPath.test(path)) return null;
    const [known, item] = [before.plain, after.plain] as Partial<TaskRecord>[];
    if (!item || item.alertedUsers?.length) return null;
    const isNew = (uid: string) => uid !== writer && !alertedUsersOf(known ?? {}).includes(uid);
    return alertedUsersOf(item).some(isNew) ? mergeOf(path, { alertedUsers: [writer] }) : null;
  });
}
