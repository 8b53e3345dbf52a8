import { isSameValue } from '@/data/rules/mergeRecord';
import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { cameByInvitation } from '../access/people';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import type { Limited } from '../limits';
import { neighbourhoodOf } from '../networks';
import { DocumentError } from '../store/DocumentError';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';

/** Ticks, places on a board and one's own alerts take nothing away. */
const HARMLESS =
  /^(isCompleted|lastUpdated?|updateByUserId|position|index|columnId|chosenTaskStatus|isAlertMe|alertedUsers|.*_completions)$/;
const OF_FOLDER = /^(columns|customFields|labelsArray|fixedGoalBackground)$/;

function limitOf({ path, before, after }: Change): Limited | null {
  const [was, is] = [before?.plain ?? {}, after?.plain];
  const counts = (field: string) => (isFolderPath(path) ? OF_FOLDER.test(field) : !HARMLESS.test(field));
  const isChanged = (field: string) => !isSameValue(was[field], is?.[field]);
  if (!is || Object.keys({ ...was, ...is }).some((field) => counts(field) && isChanged(field))) return 'othersWork';
  return !isFolderPath(path) && isChanged('isCompleted') ? 'othersTicks' : null;
}

/**
 * Anybody joins a folder that is open to all by a single request, and then works on all that is there. From one account all of these
 * could be emptied within minutes, for good. Whoever really takes part there changes some things of others a day.
 */
export function boundWorkOfOthers({
  database,
  documents,
  limits,
}: Pick<Backend, 'database' | 'documents' | 'limits'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    const { look } = evidenceIn(documents);
    const isStrangerIn = (folderId: string) =>
      look(`goals/${folderId}`)?.access_level === 'PUBLIC' && !cameByInvitation(look, folderId, writer);
    for (const change of changes) {
      const { path, before } = change;
      // Whoever has made something may delete it.
      const isOfOther = !!before && before.plain.userId !== writer && (isFolderPath(path) || itemPath.test(path));
      if (!isOfOther || !isStrangerIn(folderIdIn(path) || String(before.plain.goalId))) continue;
      const limit = limitOf(change);
      if (limit && !limits.take(limit, neighbourhoodOf(database.network)))
        throw new DocumentError('PERMISSION_DENIED', 'Too many of these. Please try again later.');
    }
  });
}
