import { KINDS } from '@/data/records';
import { dayText } from '@/dates/rules/days';
import { getRecurrentTaskCompletionsFieldName } from '@/tasks/rules/dayTasks';
import type { Plain } from '../../access/caller';
import { isId } from '../../access/people';
import { type Circumstances, type Effect, edited, type Job, raised, type Work } from './Job';

/** Habits, tasks, notes and whatever else lies in folders. */
export const syncItem: Work = async (job, circumstances) => {
  const { id, goalId } = job.item;
  const place = KINDS[job.kind];
  if (!('collection' in place) || !isId(id) || !isId(goalId)) return 'invalid';
  const path = `goals/${goalId}/${place.collection}/${id}`;
  const before = await circumstances.stored.read(path);
  if (job.isDelete) return before && remove(job, path, before, place.counter, circumstances);
  if (before) return update(job, path, before, circumstances);
  // Deleted by somebody else meanwhile, alone or with its folder: it stays deleted.
  const isWelcome = job.isNew && (await circumstances.stored.read(`goals/${goalId}`));
  return isWelcome ? create(job, path, place.counter, circumstances) : null;
};

async function create(job: Job, path: string, counter: string, { stored, uid, now }: Circumstances): Promise<Effect> {
  const after = { ...storable(job, uid), userId: uid, lastUpdated: now };
  const folder = await edited(stored, `goals/${job.item.goalId}`, (before) => ({
    [counter]: raised(before[counter], 1),
    lastUpdated: now,
  }));
  const changes = [{ path, before: null, after }, folder];
  if (job.kind === 'routine')
    changes.push(await edited(stored, `users/${uid}`, (user) => ({ totalRoutines: raised(user.totalRoutines, 1) })));
  return { changes };
}

function update(job: Job, path: string, before: Plain, circumstances: Circumstances): Effect {
  const { uid, now } = circumstances;
  if (job.kind !== 'task') {
    const { userId: _, ...fields } = storable(job, uid);
    return { changes: [{ path, before, after: { ...before, ...fields, lastUpdated: now } }] };
  }
  const ticks = getRecurrentTaskCompletionsFieldName(uid);
  const ticking = { isCompleted: !!job.item.isCompleted, lastUpdate: job.timestamp, updateByUserId: uid };
  const fields = job.isComplete
    ? { ...ticking, ...(job.item[ticks] ? { [ticks]: job.item[ticks] } : {}) }
    : { ...storable(job, uid), userId: uid, lastUpdated: now };
  const after: Plain = { ...before, ...fields };
  // It is done for one person and day, never as a whole.
  if (after.isRecurrent) after.isCompleted = false;
  return { changes: [{ path, before, after }], tree: ticksOfDay(job, before, after, circumstances) };
}

/** The day's progress counts the tasks that were ticked off on it. */
function ticksOfDay(job: Job, before: Plain, after: Plain, { uid, dayOf }: Circumstances): Effect['tree'] {
  const ticks = getRecurrentTaskCompletionsFieldName(uid);
  const count = (task: Plain) => (Array.isArray(task[ticks]) ? task[ticks].length : 0);
  const change = job.isComplete && !after.isRecurrent ? (job.item.isCompleted ? 1 : -1) : count(after) - count(before);
  if (!change) return undefined;
  const path = `completed_tasks/${uid}/completed_tasks/${dayText(dayOf(job.timestamp))}/${job.item.id}`;
  return { [path]: change > 0 ? JSON.stringify({ ...after, id: job.item.id, goalId: job.item.goalId }) : null };
}

async function remove(
  job: Job,
  path: string,
  before: Plain,
  counter: string,
  { stored, uid }: Circumstances,
): Promise<Effect> {
  const isHabit = job.kind === 'routine';
  // Others keep it: it only leaves this person's lists.
  const isOfOthers =
    isHabit && (before.userId !== uid || (await stored.find({ collection: `${path}/users`, limit: 2 })).length > 1);
  if (isOfOthers) return { changes: [{ path, before, after: { ...before, [uid]: true } }] };
  const folderPath = `goals/${job.item.goalId}`;
  const folder = await edited(stored, folderPath, (goal) => ({ [counter]: raised(goal[counter], -1) }));
  return { changes: [{ path, before, after: null }, ...(folder.before ? [folder] : [])] };
}

const onScreenOnly = [
  'id',
  'user',
  'goal',
  'timestamp',
  'lastFetchedAt',
  'todaysData',
  'myGoalData',
  'timelineId',
  'timelineData',
];

/** Without what was joined on reading or belongs to the screen. */
export function withoutScreen(item: Plain, ...more: string[]): Plain {
  const left = [...onScreenOnly, ...more];
  return Object.fromEntries(Object.entries(item).filter(([field]) => !left.includes(field)));
}

function storable({ kind, item }: Job, uid: string): Plain {
  if (kind === 'routine') return withoutScreen(item, 'rank', 'total', 'isFrozen');
  // Notes keep the picture alone.
  if (kind === 'note') return { ...withoutScreen(item, 'rank'), filesArray: [] };
  const ofOthers = Object.keys(item).filter(
    (field) => field.endsWith('_completions') && field !== `${uid}_completions`,
  );
  return withoutScreen(item, 'rank', ...ofOthers);
}
