import type { TaskRecord } from '@/tasks/records';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';

const itemPath = /^(goals\/[^/]+\/(task|diary)|archived_tasks)\/[^/]+$/;

/**
 * Early apps only say that an item reminds, and phones take that for a wish of whoever made it. When somebody else says
 * so, it is they who are reminded: nobody makes another person's phone ring.
 */
export function remindWhoAsks({ documents }: Pick<Backend, 'documents'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const writes = changes.flatMap(({ path, before, after }) => {
      if (!before || !after || !itemPath.test(path)) return [];
      const [known, item] = [before.plain, after.plain] as Partial<TaskRecord>[];
      if (!item || item.alertedUsers?.length) return [];
      const isNew = (uid: string) => uid !== writer && !alertedUsersOf(known ?? {}).includes(uid);
      if (!alertedUsersOf(item).some(isNew)) return [];
      return [mergeOf(path, { alertedUsers: [writer] })];
    });
    if (writes.length) documents.commit(writes, { writer });
  });
}
