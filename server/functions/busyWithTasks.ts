import { dayInZone, dayText, MINUTE } from '@/dates/rules/days';
import type { TaskRecord } from '@/tasks/records';
import { tasksByDay } from '@/tasks/rules/dayTasks';
import { dueTimeOf } from '@/tasks/rules/dueTime';
import { taskTimes } from '@/tasks/rules/taskTimes';
import type { Data } from '../store/Data';
import { inTurns, letOthersIn } from '../store/slices';
import type { BusyTime } from './busyTimes';
import { foldersOf, openTasksIn } from './folderItems';
import { boundEach } from './roomInDay';

/** Of a year; far more than anybody has. */
const MOST_TIMES = 20_000;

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
  const groups: ReturnType<typeof tasksByDay<TaskRecord>>[] = [];
  // Anybody may ask, also for a day on which somebody has put a hundred thousand.
  for await (const some of inTurns(tasks, data.asker)) {
    const timed = some.filter((task) => dueTimeOf(task).minutes !== null);
    if (timed.length) groups.push(tasksByDay(timed, viewer));
  }
  const times: BusyTime[] = [];
  const lastDay = dayOf(end);
  for (let day = dayOf(start) - 1; day <= lastDay && times.length < MOST_TIMES; day++)
    for (const tasksDue of groups) {
      await letOthersIn(data.asker);
      for (const time of taskTimes(tasksDue(dayText(day)), day, zone))
        times.push({ start: time.start, end: time.start + time.minutes * MINUTE });
      if (times.length >= MOST_TIMES) break;
    }
  return times.filter((time) => time.end > start && time.start < end);
}
