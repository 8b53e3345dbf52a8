/*
 * Turns a person's open tasks into busy spans for a stretch of time. Tasks without a time of day
 * drop out first; then the day rules pick which of the others fall on each day, and each yields a
 * span in the person's zone. Spans that don't touch the stretch are removed last.
 */
import { dayInZone, dayText, MINUTE, momentInZone } from '@/dates/rules/days';
import { minutesOfTime } from '@/dates/rules/times';
import type { TaskRecord } from '@/tasks/records';
import { tasksByDay } from '@/tasks/rules/dayTasks';
import type { Reads } from '../store/Data';
import { letOthersIn } from '../store/slices';
import type { BusyTime } from './busyTimes';
import { foldersOf, openTasksIn } from './folderItems';

const MOST_MINUTES = 23 * 60;
/** Of a year; far more than anybody has. */
const MOST_TIMES = 20_000;

/** When a person's tasks keep them busy: those that their day view shows at a time of day. */
export async function taskTimes(
  data: Reads,
  uid: string,
  zone: string,
  { start, end }: BusyTime,
  now: number,
): Promise<BusyTime[]> {
  const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
  const tasks = (await openTasksIn(data, folders)).filter(({ time }) => minutesOfTime(time) !== null);
  const dayOf = dayInZone(zone);
  const folderIds = folders.map(({ id }) => id);
  const tasksDue = tasksByDay(tasks, { folderIds, userId: uid, today: now, dayOf });
  const times: BusyTime[] = [];
  const lastDay = dayOf(end);
  // Starts one day early, as a task from the evening before can reach past midnight. No task lasts
  // over 23 hours, so one day is enough.
  for (let day = dayOf(start) - 1; day <= lastDay && times.length < MOST_TIMES; day++) {
    await letOthersIn();
    for (const task of tasksDue(dayText(day))) {
      const begin = momentInZone(day, minutesOfTime(task.time) ?? 0, zone);
      times.push({ start: begin, end: begin + minutesFor(task) * MINUTE });
    }
  }
  return times.filter((time) => time.end > start && time.start < end);
}

function minutesFor({ duration, durationInMinutes }: TaskRecord): number {
  // Total minutes win; 0 or nonsense falls through to the parts: 1 hour 30 gives 90, nothing gives
  // 60.
  const told = Number(durationInMinutes) || Number(duration?.hours ?? 0) * 60 + Number(duration?.minutes ?? 0);
  return told > 0 ? Math.min(told, MOST_MINUTES) : 60;
}
