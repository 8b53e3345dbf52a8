import { isSameValue } from '@/data/rules/mergeRecord';
import { folderIdIn } from '@/data/rules/toldChanges';
import type { TaskRecord } from '@/tasks/records';
import { completionsIn } from '@/tasks/rules/completions';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import type { Plain } from '../access/caller';
import { isStrangerIn } from '../access/people';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import { neighbourhoodOf } from '../networks';
import { tooManyOfThese } from '../store/DocumentError';
import { evidenceIn } from '../store/evidence';

const daysIn = (task: Plain): number =>
  Object.values(completionsIn(task)).reduce<number>((sum, days) => sum + (Array.isArray(days) ? days.length : 0), 0);

const COUNTED = ['isCompleted', 'columnId', 'chosenTaskStatus', 'usersArray', 'subTasks'];

/** Early apps leave out whom else it reminds. What the backend then puts back is no change of theirs. */
const isAlerted = (task: Plain, uid: string): boolean => alertedUsersOf(task as Partial<TaskRecord>).includes(uid);

/**
 * Anybody joins a folder that is open to all by a single request, and may tick off and move there what others have made. They find
 * it again one by one.
 */
export function boundTicksOfStrangers({
  database,
  documents,
  limits,
}: Pick<Backend, 'database' | 'documents' | 'limits'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const { look } = evidenceIn(documents);
    for (const { path, before, after } of changes) {
      if (!before || !after || before.plain.userId === writer || !itemPath.test(path)) continue;
      const isTicked =
        COUNTED.some((field) => !isSameValue(before.plain[field], after.plain[field])) ||
        isAlerted(before.plain, writer) !== isAlerted(after.plain, writer);
      const ticks = Math.max(Number(isTicked), daysIn(after.plain) - daysIn(before.plain));
      if (ticks <= 0 || !isStrangerIn(look, folderIdIn(path) || String(before.plain.goalId), writer)) continue;
      for (let counted = 0; counted < ticks; counted++)
        if (!limits.take('othersTicks', neighbourhoodOf(database.network))) throw tooManyOfThese();
    }
  });
}
