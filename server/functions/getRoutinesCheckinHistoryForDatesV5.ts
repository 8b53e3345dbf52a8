import { dayNumber, dayText } from '@/dates/rules/days';
import type { DayProgressItem } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import { areLinked, askData } from '../access/askData';
import type { Plain } from '../access/caller';
import { isId, isMember } from '../access/people';
import { Refusal } from '../Refusal';
import type { Data, Reads } from '../store/Data';
import { eachOf, letOthersIn } from '../store/slices';
import { forSignedIn } from './BackendFunction';
import { clockOf } from './clock';
import { readFolder } from './folderItems';
import { type DayItems, dayItemsOf, progressByDay } from './personalDay';
import { isWaking, listIn, momentIn } from './requests';

/** More than two years in one reply is nobody's calendar. */
const MOST_DAYS = 800;
const DAYS_AT_ONCE = 31;

/** How much of each day a person has done. Linked people may see that of what they share, or of the whole day. */
export const getRoutinesCheckinHistoryForDatesV5 = forSignedIn(
  async (request, { asker, caller, data, now }) => {
    if (isWaking(request)) return [];
    const uid = String(request.userId);
    const routines = listIn(request.routines);
    const goalIds = new Set(Array.isArray(request.goalIds) ? request.goalIds.filter(isId) : []);
    if (uid !== caller.uid)
      await demandShared(data, caller.uid, uid, [...goalIds, ...routines.map((each) => each.goalId)]);

    const clock = clockOf(request, await data.read(`users/${caller.uid}`), now());
    const today = dayNumber(clock.today) ?? Number.NaN;
    const first = clock.dayOf(momentIn(request.start));
    const last = clock.dayOf(momentIn(request.end));
    if (!(last - first < MOST_DAYS)) throw new Refusal(400, 'These are no dates, or too many');

    const asked = await narrowed(data, { uid, isOwn: uid === caller.uid }, routines, goalIds);
    const work = { ...asked, isHistory: true };
    const onToday = progressByDay(data, uid, work, clock);
    // What is overdue weighs on today alone: seen from a day that lies far back, no task is late.
    const onOtherDay = progressByDay(data, uid, work, { ...clock, today: '01-01-1970' });
    const days = Array.from({ length: Math.max(0, last - first + 1) }, (_, at) => first + at);
    const itemOf = async (day: number): Promise<DayProgressItem> => {
      // Each may be made of thousands of habits.
      await letOthersIn(asker);
      const date = dayText(day);
      const { progress, totalRoutines, totalTasks } = await (day === today ? onToday : onOtherDay)(date);
      return {
        date,
        routineAndTasksProgress: progress,
        isComplete: progress >= 1,
        isPartial: progress > 0 && progress < 1,
        totalRoutines,
        totalTasks,
      };
    };
    const items: DayProgressItem[] = [];
    while (days.length) items.push(...(await Promise.all(days.splice(0, DAYS_AT_ONCE).map(itemOf))));
    return items;
  },
  { isRead: true, isAboutOthers: true },
);

const NOTHING: DayItems = { folders: [], habits: [], tasks: [] };

/** Habits without folders mean no tasks, folders without habits no habits, and neither everything. */
async function narrowed(
  data: Data,
  { uid, isOwn }: { uid: string; isOwn: boolean },
  routines: Plain[],
  goalIds: ReadonlySet<string>,
): Promise<DayItems> {
  const isWholeDay = !routines.length && !goalIds.size;
  // All that somebody has takes seconds where they have much, and the chart of a habit asks this of each member.
  const all = isWholeDay || goalIds.size ? await dayItemsOf(data, uid) : NOTHING;
  if (isWholeDay) return all;
  // Each day is made of all of them: nobody names the same one thousands of times.
  const named = new Map(routines.map((each) => [JSON.stringify([each.goalId, each.id]), each]));
  // Thousands of folders may be copies of the same one, and each would bring its habit once more.
  const paths = new Set(await eachOf([...named.values()], (each) => pathOfHabit(data, each, { uid, isOwn })));
  const habits = await eachOf([...paths], async (path) => path && readHabit(data, path));
  return {
    folders: all.folders.filter(({ id }) => goalIds.has(id)),
    habits: habits.filter((habit) => !!habit),
    tasks: all.tasks.filter(({ goalId }) => goalIds.has(goalId)),
    tickedOffIn: goalIds,
  };
}

async function pathOfHabit(
  data: Reads,
  { id, goalId }: Plain,
  { uid, isOwn }: { uid: string; isOwn: boolean },
): Promise<string | null> {
  const folder = isId(id) && (await readFolder(data, goalId, uid));
  // Anybody may call a folder that both share a copy of one where only the other one is.
  return folder && (folder.id === goalId || isOwn) ? `goals/${folder.id}/routine/${id}` : null;
}

/** As it is stored, whatever the request says of it. */
async function readHabit(data: Reads, path: string): Promise<RoutineRecord | null> {
  const habit = await data.read(path);
  const [, goalId, , id] = path.split('/');
  return habit && (Object.assign(habit, { id, goalId }) as unknown as RoutineRecord);
}

async function demandShared(data: Reads, me: string, other: string, folderIds: unknown[]): Promise<void> {
  const isShared = (id: string) => askData(data, (look) => isMember(look, id, me) && isMember(look, id, other));
  // No set is made of numbers: it takes seconds where somebody has chosen them so that all belong in one place there.
  const ids = folderIds.filter(isId);
  let mayAsk = ids.length === folderIds.length && (await areLinked(data, me, other));
  for (const id of new Set(ids)) mayAsk &&= await isShared(id);
  if (!mayAsk) throw new Refusal(403, 'You do not share this with the person');
}
