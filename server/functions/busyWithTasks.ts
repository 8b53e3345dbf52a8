import { dayInZone, dayText, MINUTE } from '@/dates/rules/days';
import { tasksByDay } from '@/tasks/rules/dayTasks';
import { dueTimeOf } from '@/tasks/rules/dueTime';
import { taskTimes } from '@/tasks/rules/taskTimes';
import type { Reads } from '../store/Data';
import { letOthersIn } from '../store/slices';
import type { BusyTime } from './busyTimes';
import { foldersOf, openTasksIn } from './folderItems';

/** Of a year; far more than anybody has. */
const MOST_TIMES = 20_000;

/** When a person's tasks keep them busy: those that their day view shows at a time of day. */
export async function busyWithTasks(
  data: Reads,
  uid: string,
  zone: string,
  { start, end }: BusyTime,
  now: number,
): Promise<BusyTime[]> {
  const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
  const tasks = (await openTasksIn(data, folders)).filter((task) => dueTimeOf(task).minutes !== null);
  const dayOf = dayInZone(zone);
  const folderIds = folders.map(({ id }) => id);
  const tasksDue = tasksByDay(tasks, { folderIds, userId: uid, today: now, dayOf });
  const times: BusyTime[] = [];
  const lastDay = dayOf(end);
  for (let day = dayOf(start) - 1; day <= lastDay && times.length < MOST_TIMES; day++) {
    await letOthersIn();
    for (const time of taskTimes(tasksDue(dayText(day)), day, zone))
      times.push({ start: time.start, end: time.start + time.minutes * MINUTE });
  }
  return times.filter((time) => time.end > start && time.start < end);
}
