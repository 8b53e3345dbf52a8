import { groupsOf } from '@/data/rules/lists';
import { dayInZone, dayText, MINUTE } from '@/dates/rules/days';
import type { TaskRecord } from '@/tasks/records';
import { tasksByDay } from '@/tasks/rules/dayTasks';
import { dueTimeOf } from '@/tasks/rules/dueTime';
import { taskTimes } from '@/tasks/rules/taskTimes';
import type { Data } from '../store/Data';
import { inTurns, letOthersIn } from '../store/slices';
import type { BusyTime } from './busyTimes';
import { foldersOf, openTasksIn, writerOf } from './folderItems';
import { boundEach } from './roomInDay';

/** Of a year; far more than anybody has. */
const MOST_TIMES = 20_000;
/**
 * Minutes of a day, for what others have written in folders that are open to all, but for their owners and whom these have asked in:
 * anybody joins them by a single request, and would close the booking pages of all who are there.
 */
const MOST_FOR_OTHERS = 4 * 60;
/** For so many each counts at least: of shorter ones a year's would leave no room for the person's own. */
const LEAST_FOR_OTHERS = 30;

/** When a person's tasks keep them busy: those that their day view shows at a time of day. */
export async function busyWithTasks(
  data: Data,
  uid: string,
  zone: string,
  { start, end }: BusyTime,
  now: number,
): Promise<BusyTime[]> {
  const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
  const read = () => openTasksIn(data, uid, folders);
  const all = await data.ifItFits(read);
  if (!all) boundEach(folders);
  const tasks = all ?? (await read());
  const dayOf = dayInZone(zone);
  const viewer = { folderIds: folders.map(({ id }) => id), userId: uid, today: now, dayOf, withoutCopies: true };
  const open = folders.filter(({ access_level }) => access_level === 'PUBLIC');
  const owners = new Map(open.map(({ id, userId }) => [id, userId]));
  const guests = new Map<string, boolean>();
  const keyOf = (task: TaskRecord) => `${task.goalId} ${writerOf(task)}`;
  const lookWhoWrote = async (task: TaskRecord) => {
    const [owner, writer] = [owners.get(task.goalId), writerOf(task)];
    if (!owner || guests.has(keyOf(task))) return;
    const isKnown = [null, uid, owner].includes(writer);
    const member = isKnown ? null : await data.look(`goals/${task.goalId}/users/${writer}`);
    guests.set(keyOf(task), !isKnown && member?.invitedBy !== owner);
  };
  const groups: { tasksDue: ReturnType<typeof tasksByDay<TaskRecord>>; isOfOthers: boolean }[] = [];
  // Anybody may ask, also for a day on which somebody has put a hundred thousand.
  for await (const some of inTurns(tasks, data.asker)) {
    const timed = some.filter((task) => dueTimeOf(task).minutes !== null);
    for (const task of timed) await lookWhoWrote(task);
    for (const [isOfOthers, tasks] of groupsOf(timed, (task) => !!guests.get(keyOf(task))))
      groups.push({ tasksDue: tasksByDay(tasks, viewer), isOfOthers });
  }
  const times: BusyTime[] = [];
  const lastDay = dayOf(end);
  for (let day = dayOf(start) - 1; day <= lastDay && times.length < MOST_TIMES; day++) {
    let room = MOST_FOR_OTHERS;
    for (const { tasksDue, isOfOthers } of groups) {
      await letOthersIn(data.asker);
      for (const { start, minutes } of taskTimes(tasksDue(dayText(day)), day, zone)) {
        if (isOfOthers && minutes > room) continue;
        if (isOfOthers) room -= Math.max(minutes, LEAST_FOR_OTHERS);
        times.push({ start, end: start + minutes * MINUTE });
      }
      if (times.length >= MOST_TIMES) break;
    }
  }
  return times.filter((time) => time.end > start && time.start < end);
}
