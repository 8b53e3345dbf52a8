import { isSameValue } from '@/data/rules/mergeRecord';
import { folderIdIn } from '@/data/rules/toldChanges';
import { isStrangerIn } from '../access/people';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import { neighbourhoodOf } from '../networks';
import { tooManyOfThese } from '../store/DocumentError';
import { evidenceIn } from '../store/evidence';

const COUNTED = ['isCompleted', 'columnId', 'chosenTaskStatus', 'usersArray', 'subTasks'];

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
      const isTicked = COUNTED.some((field) => !isSameValue(before.plain[field], after.plain[field]));
      if (!isTicked || !isStrangerIn(look, folderIdIn(path) || String(before.plain.goalId), writer)) continue;
      if (!limits.take('othersTicks', neighbourhoodOf(database.network))) throw tooManyOfThese();
    }
  });
}
