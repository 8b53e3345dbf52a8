import { dayText, localDay } from '@/dates/rules/days';
import { checkinOf } from '@/habits/rules/checkins';
import { progressOfDay } from '@/home/rules/dayProgress';
import { report } from '@/report';
import { state } from '@/store/state';
import { store } from '@/store/store';
import { getValidTasksForSelectedDate, repeatsDoneOn } from '@/tasks/rules/dayTasks';
import { UserModel } from '@/users/models/UserModel';
import { stripDays } from '../rules/stripDays';

/** How much of a day is done, for the home screen's bar. */
export async function getTodaysProgress(date = new Date()): Promise<void> {
  const isToday = localDay(date.getTime()) === localDay(Date.now());
  if (store.isOffline && isToday) {
    const { progress } = progressFromLists(date);
    state.set({ todaysProgress: { ...state.get().todaysProgress, progress } });
    return;
  }
  const uid = store.userId;
  try {
    const todaysProgress = await UserModel.getRoutinesProgress(date.getTime());
    if (uid === store.userId) state.set({ todaysProgress: todaysProgress ?? {} });
  } catch (error) {
    report(error, "reading the day's progress");
  }
}

/** By the backend's own rule, so that the bar stands still when the connection goes. */
function progressFromLists(date: Date): { progress: number } {
  const { goals, routines, tasks, doneTasks, routineCheckins, currentUser } = state.get();
  const repeats = repeatsDoneOn(dayText(localDay(date.getTime())), tasks, currentUser.id);
  const folderIds = goals.map(({ id }) => id);
  const work = {
    routines,
    tasksDue: getValidTasksForSelectedDate(tasks, folderIds, date, currentUser.id, date),
    tasksTickedOff: doneTasks.length + repeats.length,
    checkinsOf: ({ id }: { id: string }) => checkinOf(routineCheckins, id, date)?.total ?? 0,
  };
  return progressOfDay(work, date);
}

/** `isWatched`: at midnight the days stay where somebody has them before their eyes, while there is a tomorrow. */
export function makeStripDays({ isWatched = false } = {}): void {
  const today = localDay(Date.now());
  const held = state.get().stripCalendarDays;
  const [now, tomorrow] = [dayText(today), dayText(today + 1)];
  const keeps = isWatched && held.some(({ dateFormatted }) => dateFormatted === tomorrow);
  const days = keeps ? held.map((day) => ({ ...day, isToday: day.dateFormatted === now })) : stripDays(today);
  if (JSON.stringify(days) !== JSON.stringify(held)) state.set({ stripCalendarDays: days });
}
