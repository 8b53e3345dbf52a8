/*
 * Checks a queued edit, finds its path from the caller's uid, and merges it into what is stored as
 * a single change.
 */
import type { EditedKind } from '@/data/records';
import { pathOf } from '@/data/rules/storedFields';
import { isId } from '../../access/people';
import type { Work } from './Job';
import { withQueuedEdit } from './merges';

/** What somebody keeps about themself, and what they are to a folder. */
export const syncOwn: Work = async ({ kind, item, opened }, { stored, uid }) => {
  if (item.id !== uid || !opened || (kind === 'member' && !isId(item.goalId))) return 'invalid';
  // The caller's uid, equal to item.id by now, picks the document.
  const path = pathOf(kind as EditedKind, { id: uid, goalId: String(item.goalId) });
  const before = await stored.read(path);
  if (!before) return 'gone';
  return { changes: [{ path, before, after: withQueuedEdit(kind, { opened, item }, before) }] };
};
