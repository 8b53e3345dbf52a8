import { isSameValue } from '@/data/rules/mergeRecord';
import { folderIdIn, isFolderPath } from '@/data/rules/toldChanges';
import { isStrangerIn } from '../access/people';
import { itemPath } from '../access/views';
import type { Backend } from '../Backend';
import type { Limited } from '../limits';
import { neighbourhoodOf } from '../networks';
import { tooManyOfThese } from '../store/DocumentError';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';

/** Ticks, places on a board and one's own alerts take nothing away; those of others stay. */
const HARMLESS =
  /^(isCompleted|lastUpdated?|updateByUserId|position|index|columnId|chosenTaskStatus|isAlertMe|alertedUsers|.*_completions)$/;
/** Whose it is, and what it says in their name, counts also where nothing stood before. */
const OF_AUTHOR = /^(userId|text|title|details|body)$/;
const OF_FOLDER = /^(columns|customFields|labelsArray|fixedGoalBackground)$/;

const sayingOf = (entry: unknown): string =>
  JSON.stringify(entry && typeof entry === 'object' ? { ...entry, isCompleted: null } : entry);

/** Who ticks off a step, takes a task on or says until when it is due leaves there what others have said. */
function isKept(was: unknown, is: unknown): boolean {
  if (!Array.isArray(was)) return !was;
  const now = new Set(Array.isArray(is) ? is.map(sayingOf) : []);
  return was.every((entry) => now.has(sayingOf(entry)));
}

function limitOf({ path, before, after }: Change): Limited | null {
  const [was, is] = [before?.plain ?? {}, after?.plain];
  if (!is) return 'othersWork';
  const counts = (field: string) => (isFolderPath(path) ? OF_FOLDER.test(field) : !HARMLESS.test(field));
  const changed = Object.keys({ ...was, ...is }).filter((field) => !isSameValue(was[field], is[field]));
  const counted = changed.filter(counts);
  if (isFolderPath(path)) return counted.length ? 'othersWork' : null;
  if (counted.some((field) => OF_AUTHOR.test(field) || !isKept(was[field], is[field]))) return 'othersWork';
  return counted.length || ['isCompleted', 'columnId'].some((field) => changed.includes(field)) ? 'othersTicks' : null;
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
    for (const change of changes) {
      const { path, before } = change;
      // Whoever has made something may delete it.
      const isOfOther = !!before && before.plain.userId !== writer && (isFolderPath(path) || itemPath.test(path));
      if (!isOfOther || !isStrangerIn(look, folderIdIn(path) || String(before.plain.goalId), writer)) continue;
      const limit = limitOf(change);
      if (limit && !limits.take(limit, neighbourhoodOf(database.network))) throw tooManyOfThese();
    }
  });
}
