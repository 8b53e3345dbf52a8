import { KINDS, type KindRecords, type RefusalReason } from '@/data/records';
import { isSameValue } from '@/data/rules/mergeRecord';
import { archivePathOf, storedFields } from '@/data/rules/storedFields';
import { folderIdIn } from '@/data/rules/toldChanges';
import { isWrittenSince } from '@/data/rules/writtenSince';
import { type DayNumber, dayNumber, dayText } from '@/dates/rules/days';
import { isClosedToAll } from '@/folders/rules/folderView';
import { isPostOf, newsOfPost } from '@/social/rules/itemOfPost';
import type { TaskRecord } from '@/tasks/records';
import { ticksOfOthers } from '@/tasks/rules/completions';
import { changedCompletions, getRecurrentTaskCompletionsFieldName } from '@/tasks/rules/dayTasks';
import { askData } from '../../access/askData';
import type { Look, Plain } from '../../access/caller';
import type { DocumentChange } from '../../access/documents';
import { isId, isMember, isOwner } from '../../access/people';
import type { Reads } from '../../store/Data';
import { clockOf } from '../clock';
import { listIn, momentIn } from '../requests';
import { type Circumstances, type Effect, edited, isLegibleEdit, type Job, mayRead, raised, type Work } from './Job';
import { withNews, withQueuedEdit } from './merges';
import { withNewsOfOthers } from './wholeRecord';

/** Habits, tasks, notes and whatever else lies in folders. */
export const syncItem: Work = async (job, circumstances) => {
  const { id, goalId } = job.item;
  const place = KINDS[job.kind];
  if (!('collection' in place) || !isId(id) || !isId(goalId)) return 'invalid';
  const path = `goals/${goalId}/${place.collection}/${id}`;
  const { stored } = circumstances;
  const before = await stored.read(path);
  const archived = !before && (job.isDelete || isEdit(job)) && (await readArchived(job, job.item, stored));
  const known = before || archived || null;
  // Older apps don't tell all that they delete, and expect that it goes.
  if (job.isDelete && job.opened === null && known) {
    if (!(await mayRead(before ? path : archivePathOf(id), known, circumstances))) return 'not-allowed';
    if (isUsed(job, known, circumstances)) return 'used';
  }
  if (before && job.isDelete) return remove(job, path, before, place.counter, circumstances);
  if (before) return update(job, path, before, circumstances);
  if (job.isDelete) {
    // Older apps archive a task by writing it there, and then delete what is in the folder.
    const isOver = !archived || job.item.dateArchived;
    return isOver ? null : { changes: [{ path: archivePathOf(id), before: archived, after: null }] };
  }
  if (archived) return update(job, archivePathOf(id), archived, circumstances);
  // Deleted by somebody else meanwhile, alone or with its folder: it stays deleted.
  const folderPath = `goals/${goalId}`;
  const folder = job.isNew && (await stored.read(folderPath));
  if (folder && !(await mayRead(folderPath, folder, circumstances))) return 'not-allowed';
  // Its owner has finished it meanwhile: whoever has put something to do there would never see it again.
  const isToDo = job.kind === 'task' || job.kind === 'routine';
  if (folder && isToDo && job.opened === null && folder.userId !== circumstances.uid && isClosedToAll(folder))
    return 'not-allowed';
  if (folder) return create(job, path, place.counter, circumstances);
  // Older apps expect that it is accepted.
  return job.opened === undefined ? null : 'gone';
};

/** A phone whose clock is fast says that it was just now, however long it was away. */
const isUsed = ({ kind, item }: Job, stored: Plain, { now }: Circumstances): boolean =>
  isWrittenSince(kind, { seen: item, stored, waited: Math.abs(now - (momentIn(item.timestamp) || now)) });

/** Somebody has archived the task, and it goes on there. */
async function readArchived({ kind }: Job, { id, goalId }: Plain, stored: Reads): Promise<Plain | null> {
  const archived = kind === 'task' ? await stored.read(archivePathOf(id)) : null;
  return archived?.goalId === goalId ? archived : null;
}

async function create(job: Job, path: string, counter: string, circumstances: Circumstances): ReturnType<Work> {
  const { stored, uid, now } = circumstances;
  const left = job.movedFrom ? await leave(job, job.movedFrom, circumstances) : null;
  if (typeof left === 'string') return left;
  const fields = left ? left.fields : storable(job, uid);
  // A note that comes from another folder keeps its author.
  const userId = (job.kind === 'note' && fields.userId) || uid;
  const after = await onBoard(job, { ...fields, userId, lastUpdated: now }, stored);
  const folder = await edited(stored, `goals/${job.item.goalId}`, (before) => ({
    [counter]: raised(before[counter], 1),
    lastUpdated: now,
  }));
  const changes = [{ path, before: null, after }, folder, ...(left?.changes ?? [])];
  if (job.kind === 'routine')
    changes.push(await edited(stored, `users/${uid}`, (user) => ({ totalRoutines: raised(user.totalRoutines, 1) })));
  return { changes };
}

interface Left {
  /** What comes into the new folder. Others may have gone on in the old one, until this heard of the move. */
  fields: Plain;
  changes: DocumentChange[];
}

/** What goes to another folder leaves its old one, or it would be there twice. */
async function leave(job: Job, known: Plain, circumstances: Circumstances): Promise<Left | RefusalReason> {
  const { stored, uid } = circumstances;
  const { kind, item } = job;
  if ((kind !== 'task' && kind !== 'note') || !isId(known.id) || !isId(known.goalId)) return 'invalid';
  if (known.goalId === item.goalId) return 'invalid';
  const { collection, counter } = KINDS[kind];
  const path = `goals/${known.goalId}/${collection}/${known.id}`;
  const inFolder = await stored.read(path);
  const now = inFolder ?? (await readArchived(job, known, stored));
  if (!now) return 'gone';
  const place = inFolder ? path : archivePathOf(known.id);
  if (!(await mayRead(place, now, circumstances))) return 'not-allowed';
  if (!isLegibleEdit({ ...job, opened: known }, now)) return 'invalid';
  const versions = { written: storable(job, uid), known, now };
  const fields = withNews(kind, versions as unknown as Record<keyof typeof versions, KindRecords[typeof kind]>);
  // Archived ones aren't counted.
  if (!inFolder) return { fields: fields as Plain, changes: [{ path: place, before: now, after: null }] };
  const { changes } = await remove({ ...job, item: known }, path, now, counter, circumstances);
  return { fields: fields as Plain, changes };
}

async function update(job: Job, path: string, before: Plain, circumstances: Circumstances): ReturnType<Work> {
  // Made by a phone that lost the connection before it heard that this had arrived.
  if (job.opened === null && !isEdit(job)) return null;
  if (!(await mayRead(path, before, circumstances))) return 'not-allowed';
  if (!isLegibleEdit(job, before)) return 'invalid';
  const changed = job.opened
    ? withQueuedEdit(job.kind, job, before)
    : withNewsOfOthers(job, replaced(job, circumstances), { path, before }, circumstances);
  const isMoved = 'columnId' in changed && changed.columnId !== before.columnId;
  const after = { ...before, ...(isMoved ? await onBoard(job, changed, circumstances.stored) : changed) };
  // It is done for one person and day, never as a whole.
  if (after.isRecurrent && job.kind === 'task') {
    // Somebody has let it repeat since this person saw it.
    if (job.isComplete && !job.item.isRecurrent) {
      const { uid } = circumstances;
      const day = dayText(await dayOf(job, circumstances));
      const ticks = changedCompletions(after as Partial<TaskRecord>, uid, day, !!job.item.isCompleted);
      Object.assign(after, { [getRecurrentTaskCompletionsFieldName(uid)]: ticks });
    }
    after.isCompleted = false;
  }
  const tree = job.kind === 'task' ? await ticksOfDay(job, before, after, circumstances) : undefined;
  const post = isSameValue(after.text, job.item.text) ? [] : await ownWordsInPost(job, path, circumstances);
  return { changes: [{ path, before, after }, ...post], tree };
}

/**
 * What is in a public folder everybody reads as its author's post, too. Where others have worded the note anew since it was
 * opened, that says what its author has written, and nothing of theirs: they haven't even seen it.
 */
async function ownWordsInPost(
  { kind, item, opened }: Job,
  path: string,
  { stored, uid, knownOf }: Circumstances,
): Promise<DocumentChange[]> {
  const place = `posts/${item.id}`;
  const known = kind === 'note' ? (opened ?? knownOf(path)) : null;
  const post = known && (await stored.read(place));
  if (!known || post?.userId !== uid || !isPostOf(post, path)) return [];
  const news = newsOfPost(known, { ...known, ...item });
  const isPublic = (await stored.look(`goals/${item.goalId}`))?.access_level === 'PUBLIC';
  return isPublic && Object.keys(news).length ? [{ path: place, before: post, after: { ...post, ...news } }] : [];
}

/** A card whose column somebody has deleted meanwhile comes into the first one, or no board would show it. */
async function onBoard({ item }: Job, task: Plain, stored: Reads): Promise<Plain> {
  if (task.columnId == null) return task;
  const columns = listIn((await stored.read(`goals/${item.goalId}`))?.columns);
  const [first] = columns;
  if (!first || columns.some(({ id }) => id === task.columnId)) return task;
  return { ...task, columnId: first.id, chosenTaskStatus: { ...first, tasks: null } };
}

const isEdit = ({ isUpdate, isComplete }: Job) => isUpdate || isComplete;

/** What older apps say of a record: all of it. */
function replaced(job: Job, { uid, now }: Circumstances): Plain {
  const { userId, ...fields } = storable(job, uid);
  if (job.kind !== 'task') return { ...fields, lastUpdated: now };
  const ticks = getRecurrentTaskCompletionsFieldName(uid);
  const ticking = { isCompleted: !!job.item.isCompleted, lastUpdate: job.timestamp, updateByUserId: uid };
  return job.isComplete
    ? { ...ticking, ...(job.item[ticks] ? { [ticks]: job.item[ticks] } : {}) }
    : { ...fields, userId: uid, lastUpdated: now };
}

/** For which a task was ticked off. Phones of earlier versions don't say. */
const dayOf = async ({ item, timestamp }: Job, { stored, uid, now }: Circumstances): Promise<DayNumber> =>
  dayNumber(String(item.dateRestrictedTo)) ?? clockOf({}, await stored.read(`users/${uid}`), now).dayOf(timestamp);

/** The day's progress counts the tasks that were ticked off on it. */
async function ticksOfDay(
  job: Job,
  before: Plain,
  after: Plain,
  circumstances: Circumstances,
): Promise<Effect['tree']> {
  const { uid } = circumstances;
  const ticks = getRecurrentTaskCompletionsFieldName(uid);
  const count = (task: Plain) => (Array.isArray(task[ticks]) ? task[ticks].length : 0);
  // On the days before it stopped, a task is ticked off as one that repeats.
  const isForDay = after.isRecurrent || job.item.isRecurrent;
  const change = job.isComplete && !isForDay ? (job.item.isCompleted ? 1 : -1) : count(after) - count(before);
  if (!change) return undefined;
  const day = dayText(await dayOf(job, circumstances));
  const path = `completed_tasks/${uid}/completed_tasks/${day}/${job.item.id}`;
  return { [path]: change > 0 ? JSON.stringify({ id: job.item.id, goalId: job.item.goalId }) : null };
}

async function remove(
  job: Job,
  path: string,
  before: Plain,
  counter: string,
  circumstances: Circumstances,
): Promise<Effect> {
  const { stored, uid } = circumstances;
  // Others keep it: it only leaves this person's lists.
  if (job.kind === 'routine' && (await isKeptByOthers(path, before, circumstances)))
    return { changes: [{ path, before, after: { ...before, [uid]: true } }] };
  const folder = await edited(stored, `goals/${job.item.goalId}`, (goal) => ({ [counter]: raised(goal[counter], -1) }));
  return { changes: [{ path, before, after: null }, ...(folder.before ? [folder] : [])] };
}

async function isKeptByOthers(path: string, { userId }: Plain, circumstances: Circumstances): Promise<boolean> {
  const { stored, uid } = circumstances;
  const folder = folderIdIn(path);
  // Whoever came by its link may have made hundreds: only hidden for its owner, all others would see them for good.
  const isLeftToOwner = (look: Look) => isOwner(look, folder, uid) && !isMember(look, folder, String(userId));
  const isTheirs = userId === uid || (await askData(stored, isLeftToOwner));
  return !isTheirs || isCountedByOthers(path, circumstances);
}

/** What those have counted who are out of the folder by now stays there. */
async function isCountedByOthers(path: string, { stored, uid }: Circumstances): Promise<boolean> {
  for (const { id } of await stored.find({ collection: `${path}/users` }))
    if (id !== uid && (await askData(stored, (look) => isMember(look, folderIdIn(path), id)))) return true;
  return false;
}

function storable({ kind, item }: Job, uid: string): Plain {
  const fields = storedFields(kind, item);
  // Notes keep the picture alone.
  if (kind === 'note') return { ...fields, filesArray: [] };
  const isOfOthers = ticksOfOthers(uid);
  return Object.fromEntries(Object.entries(fields).filter(([field]) => !isOfOthers(field)));
}
