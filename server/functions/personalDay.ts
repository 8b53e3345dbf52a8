import type { Day } from '@/agenda/records';
import { toDayNumber } from '@/dates/rules/days';
import { isDueOn, wasDueOn } from '@/dates/rules/schedule';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import { type DayProgress, progressOfDay } from '@/home/rules/dayProgress';
import type { TaskRecord } from '@/tasks/records';
import { concerns, tasksByDay } from '@/tasks/rules/dayTasks';
import { parsedOrNull } from '../json';
import type { Data } from '../store/Data';
import { eachOf, inTurns, letOthersIn } from '../store/slices';
import { isBranch } from '../store/treeValues';
import type { Clock } from './clock';
import { foldersOf, habitsOf, latestFoldersOf, type OwnFolder, openTasksIn } from './folderItems';
import { boundEach } from './roomInDay';

/** What a person's day can be made of, read once for all days. */
export interface DayItems {
  folders: readonly GoalRecord[];
  habits: readonly RoutineRecord[];
  tasks: readonly TaskRecord[];
  /** Of what was ticked off, count only the tasks of these folders. */
  tickedOffIn?: ReadonlySet<string>;
  /** The days are looked back on. */
  isHistory?: boolean;
}

/**
 * Whoever had signed up with a person's address may have left more than one answer holds. The app begins nevertheless, with a part
 * of it: phones would forget what is missing, and ring for none of it.
 */
export async function dayItemsOf(data: Data, uid: string): Promise<DayItems> {
  const read = async (folders: readonly GoalRecord[]) => ({
    folders,
    habits: await habitsOf(data, folders, uid),
    tasks: await openTasksIn(data, uid, folders),
  });
  const readLatest = async (found: OwnFolder[]) => {
    const folders = found.map(({ folder }) => folder);
    boundEach(folders);
    return read(folders);
  };
  const readAll = async () => {
    const found = await foldersOf(data, uid);
    return (await data.ifItFits(() => read(found.map(({ folder }) => folder)))) ?? readLatest(found);
  };
  const { folders, habits, tasks } = (await data.ifItFits(readAll)) ??
    (await data.ifItFits(async () => readLatest(await latestFoldersOf(data, uid)))) ?? {
      folders: [],
      habits: [],
      tasks: [],
    };
  // Phones ring for the others that they have chosen to be reminded of.
  const isTheirs = (task: TaskRecord) => concerns(task, uid) || task.alertedUsers?.includes(uid);
  return { folders, habits, tasks: tasks.filter(isTheirs) };
}

/** Gives any day's progress, by the rule that the app follows offline. */
export function progressByDay(data: Data, uid: string, items: DayItems, { today, dayOf }: Clock) {
  const { folders, habits, tasks, tickedOffIn, isHistory } = items;
  const folderIds = folders.map(({ id }) => id);
  const viewer = { folderIds, userId: uid, today, dayOf, withoutCopies: true };
  // Anybody may have a hundred thousand of each.
  const readTasks = async () => {
    const parts: ReturnType<typeof tasksByDay<TaskRecord>>[] = [];
    for await (const some of inTurns(tasks, data.asker)) parts.push(tasksByDay(some, viewer));
    return parts;
  };
  let parts: ReturnType<typeof readTasks> | undefined;
  const tasksDueOn = async (day: Day) => {
    parts ??= readTasks();
    const due: TaskRecord[] = [];
    for (const tasksDue of await parts) {
      await letOthersIn(data.asker);
      due.push(...tasksDue(day));
    }
    return due;
  };

  return async (day: Day): Promise<DayProgress & { totalTasks: number }> => {
    const due: RoutineRecord[] = [];
    const number = toDayNumber(day, dayOf);
    const isDue = (habit: RoutineRecord) => isDueOn(habit, number) || (isHistory && wasDueOn(habit, number));
    for await (const some of inTurns(habits, data.asker)) due.push(...some.filter(isDue));
    const checkins = await eachOf(due, (habit) =>
      data.readPart(checkinPath(habit, uid, day), ({ total }) => Number(total)),
    );
    const totals = new Map(due.map(({ id }, at) => [id, checkins[at] || 0]));
    const tasksTickedOff = await countTickedOff(data, uid, day, tickedOffIn);
    const work = {
      routines: due,
      tasksDue: await tasksDueOn(day),
      tasksTickedOff,
      checkinsOf: ({ id }: RoutineRecord) => totals.get(id) ?? 0,
      isHistory,
    };
    return { ...progressOfDay(work, day, dayOf), totalTasks: work.tasksDue.length + work.tasksTickedOff };
  };
}

export function checkinPath({ goalId, id }: Pick<RoutineRecord, 'goalId' | 'id'>, uid: string, day: Day): string {
  return `goals/${goalId}/routine/${id}/users/${uid}/checkins/${day}`;
}

/**
 * Each is the JSON text of the task at that moment, unless its person has stored something else. None is held: what is made of such
 * a text may take twenty times its room.
 */
async function countTickedOff(data: Data, uid: string, day: Day, folders?: ReadonlySet<string>): Promise<number> {
  if (folders && !folders.size) return 0;
  const stored = await data.ifItFits(() => data.readTree(`completed_tasks/${uid}/completed_tasks/${day}`));
  const texts = isBranch(stored) ? Object.values(stored) : [];
  if (!folders) return texts.length;
  let count = 0;
  for (const text of texts) {
    await letOthersIn(data.asker);
    const task = typeof text === 'string' ? (parsedOrNull(text) as Partial<TaskRecord> | null) : null;
    if (folders.has(task?.goalId ?? '')) count += 1;
  }
  return count;
}
