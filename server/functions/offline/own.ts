import type { EditedKind } from '@/data/records';
import { mergeRecord } from '@/data/rules/mergeRecord';
import type { Versions } from '@/data/rules/mergeWords';
import { pathOf } from '@/data/rules/storedFields';
import type { GoalRecord } from '@/folders/records';
import type { Plain } from '../../access/caller';
import { isId } from '../../access/people';
import type { Work } from './Job';

/** What somebody keeps about themself, and what they are to a folder. */
export const syncOwn: Work = async ({ kind, item, opened }, { stored, uid }) => {
  if (item.id !== uid || !opened || (kind === 'member' && !isId(item.goalId))) return 'invalid';
  const path = pathOf(kind as EditedKind, { id: uid, goalId: String(item.goalId) });
  const before = await stored.read(path);
  if (!before) return 'gone';
  const versions = { base: opened, mine: item, theirs: before } as unknown as Versions<GoalRecord>;
  const after = mergeRecord(kind as 'goal', versions) as unknown as Plain;
  return { changes: [{ path, before, after }] };
};
