/*
 * Works out what a queued change of a folder comes to, and returns it as document changes or a
 * reason for refusal; nothing is written here. A folder is spread over its own document, a
 * membership under it for each person, and entries in each person's timeline, so most paths change
 * several of these together. syncFolder reads the folder first and picks the path by whether it
 * exists, who owns it and what the job says. Edits are merged into what is stored now, while
 * finishing, reopening and leaving mainly concern the caller's own membership and entries.
 */
import type { RefusalReason } from '@/data/records';
import { storedFields } from '@/data/rules/storedFields';
import { isUnseenWork, type ToldChange } from '@/data/rules/toldChanges';
import type { Plain } from '../../access/caller';
import type { DocumentChange } from '../../access/documents';
import { isId } from '../../access/people';
import type { Find } from '../../store/Data';
import { newDocumentId } from '../../store/documents';
import {
  asCopies,
  type Circumstances,
  type Effect,
  edited,
  isLegibleEdit,
  type Job,
  mayRead,
  raised,
  type Work,
} from './Job';
import { withQueuedEdit } from './merges';
import { withNewsOfOthers } from './wholeRecord';

export const syncFolder: Work = async (job, circumstances) => {
  const { item, opened, isUpdate, isDelete, isNew } = job;
  const { id } = item;
  if (!isId(id)) return 'invalid';
  const path = `goals/${id}`;
  const before = await circumstances.stored.read(path);
  if (isDelete) {
    // The folder has gone already, but the person's list may still point to it.
    if (!before) return { changes: await listEntries(id, circumstances, () => null) };
    // A deletion whose myGoalData says that it is completed means finishing, so it must be told
    // apart before anything is removed.
    if ((item.myGoalData as Plain | null)?.isCompleted === true) return complete(id, before, circumstances);
    return before.userId === circumstances.uid ? remove(job, before, circumstances) : leave(id, before, circumstances);
  }
  const fields = storedFields('goal', item);
  if (before) {
    // Opened as null and no update: the phone sends it as a new record, yet it is there. This must
    // come before the edits, as null would otherwise pass for an older app's full replacement.
    if (opened === null && !isUpdate) return reopen(item, before, circumstances);
    if (!(await mayRead(path, before, circumstances))) return 'not-allowed';
    if (opened) {
      // Has to come before the merge, which takes time for each letter and entry.
      if (!isLegibleEdit(job, before)) return 'invalid';
      const after = withQueuedEdit('goal', { opened, item }, before);
      return { changes: [{ path, before, after: { ...after, lastUpdated: circumstances.now } }] };
    }
    // Older apps send the whole record, without what they had opened. Counts, news and claims that
    // the folder is open are dropped, so that an old reading doesn't undo what has happened since.
    const told = Object.fromEntries(
      Object.entries(fields).filter(([field, value]) => !isKeptByOthers(field) && !isOpening(field, value)),
    );
    const changed = withNewsOfOthers(job, told, { path, before }, circumstances);
    const after = { ...before, ...changed, lastUpdated: circumstances.now };
    return { changes: [{ path, before, after }] };
  }
  // Only what was never stored before may be made here; anything else was deleted meanwhile and
  // stays so.
  if (isNew) return create(item, fields, circumstances);
  // Older apps expect that it is accepted.
  return opened === undefined ? null : 'gone';
};

/** Counts and news have gone on while the phone was away. */
const isKeptByOthers = (field: string): boolean =>
  /^total[A-Z]/.test(field) || /^(hasComments|latestComment|lastUpdatedBy|lastUpdateDesc|lastUpdateType)$/.test(field);

/** Early apps say it of each folder that was open when they last read it. Its owner may have closed it since. */
const isOpening = (field: string, value: unknown): boolean =>
  (field === 'access_level' && value === 'PUBLIC') || (field === 'isSharedByLink' && value === true);

/**
 * Folder, owner's membership and list entry are made together. A valid timelineId from the phone
 * is kept for the entry; otherwise it gets a new id. Without an access level the entry is PRIVATE.
 */
function create({ id, timelineId }: Plain, fields: Plain, { uid, now }: Circumstances): Effect {
  const type = fields.access_level ?? 'PRIVATE';
  const entry = { goalId: id, userId: uid, type, isPrivate: type === 'PRIVATE', isCompleted: false, dateCreated: now };
  return {
    changes: [
      { path: `goals/${id}`, before: null, after: { ...fields, userId: fields.userId ?? uid, lastUpdated: now } },
      {
        path: `goals/${id}/users/${uid}`,
        before: null,
        after: { status: 'OWNER', isCompleted: false, currentProgress: 0, dateCreated: now, lastUpdated: now },
      },
      { path: `users/${uid}/timeline/${isId(timelineId) ? timelineId : newDocumentId()}`, before: null, after: entry },
    ],
  };
}

/** For the person alone; only an owner closes the folder for everybody. */
async function complete(id: string, before: Plain, circumstances: Circumstances): Promise<Effect> {
  const { stored, uid, now } = circumstances;
  const completion = { isCompleted: true, dateCompleted: now, lastUpdated: now };
  // Where there is no membership, before is null and the change is dropped; otherwise finishing
  // would create a membership with nothing but these fields.
  const changes = [await edited(stored, `goals/${id}/users/${uid}`, () => completion)].filter((each) => each.before);
  if (before.userId === uid) {
    const after = { ...before, isMarkedCompletedByOwner: true, lastUpdated: now };
    changes.push({ path: `goals/${id}`, before, after });
  }
  return { changes: [...changes, ...(await listEntries(id, circumstances, (entry) => ({ ...entry, ...completion })))] };
}

/** A finished folder is back in the person's list, or it was made while the connection went and had arrived. */
async function reopen(item: Plain, before: Plain, circumstances: Circumstances): Promise<Effect> {
  const { stored, uid, now } = circumstances;
  const id = item.id as string;
  // True only for an owner who had closed the folder for everybody. In all other cases the
  // folder's own document stays as it is.
  const isOwner = before.userId === uid && !!before.isMarkedCompletedByOwner;
  // A goal begins anew, with time to go.
  const { dateCreated, deadLineDate, hasDeadLine } = item;
  const restart = isOwner && deadLineDate ? { dateCreated, deadLineDate, hasDeadLine } : {};
  // The restart comes last and goes into membership, entries and folder alike, so all three agree
  // on the new dates.
  const opening = { isCompleted: false, dateCompleted: null, lastUpdated: now, ...restart };
  const changes = [await edited(stored, `goals/${id}/users/${uid}`, () => opening)].filter((each) => each.before);
  if (isOwner)
    changes.push({ path: `goals/${id}`, before, after: { ...before, ...opening, isMarkedCompletedByOwner: false } });
  return { changes: [...changes, ...(await listEntries(id, circumstances, (entry) => ({ ...entry, ...opening })))] };
}

/** It takes what its owner had seen: it stays if others have gone on in it, unless they want that gone, too. */
async function remove(
  { item, timestamp }: Job,
  before: Plain,
  circumstances: Circumstances,
): Promise<Effect | RefusalReason> {
  const { stored, uid } = circumstances;
  const id = item.id as string;
  // Changes after this moment count as possibly unseen. A shownAt that is no finite number, even
  // one sent as text, gives way to the time of queueing.
  const shownAt = Number.isFinite(item.shownAt) ? Number(item.shownAt) : timestamp;
  const shown = Array.isArray(item.shown) ? item.shown : [];
  const since: Find = { collection: `goals/${id}/changes`, where: [['at', '>', shownAt]] };
  // Only an exact true skips the look at what others have done.
  const told = item.isAllToGo === true ? [] : await stored.find(since);
  const isNews = ({ id, data }: (typeof told)[number]) => isUnseenWork(id, data as unknown as ToldChange, uid, shown);
  if (told.some(isNews)) return 'used';
  // The copy goes into the same effect as the deletion and carries the id, which otherwise stands
  // only in the path.
  const copy = await edited(circumstances.stored, `deleted_goals/${id}`, () => ({ ...before, id }));
  const entries = await listEntries(id, circumstances, () => null);
  return { changes: [copy, { path: `goals/${id}`, before, after: null }, ...entries] };
}

async function leave(id: string, before: Plain, circumstances: Circumstances): Promise<Effect> {
  const { stored, uid } = circumstances;
  const changes = await listEntries(id, circumstances, () => null);
  const path = `goals/${id}/users/${uid}`;
  const membership = await stored.read(path);
  // Without a membership only the list entries go. The count stays, so leaving a second time
  // doesn't lower it again.
  if (!membership) return { changes };
  // Never falls below zero: 3 becomes 2, while 0 or a missing count gives 0.
  const fewer = { ...before, totalUsers: raised(before.totalUsers, -1) };
  return {
    changes: [{ path, before: membership, after: null }, { path: `goals/${id}`, before, after: fewer }, ...changes],
  };
}

/** The folder's entries in the person's own list. */
async function listEntries(
  id: string,
  { stored, uid }: Circumstances,
  change: (entry: Plain) => Plain | null,
): Promise<DocumentChange[]> {
  // Finds by goalId, not by entry id, so duplicates are changed along with the first, up to the
  // limit of asCopies. If change returns null, the entry is deleted.
  const found = await stored.find({
    collection: `users/${uid}/timeline`,
    where: [['goalId', '==', id]],
    ...asCopies(),
  });
  return found.map(({ path, data }) => ({ path, before: data, after: change(data) }));
}
