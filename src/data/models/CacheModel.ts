import { dayText, toDayNumber, type When } from '@/dates/rules/days';
import { report } from '@/report';
import { makeTurns } from '../inTurn';
import { LocalStore } from '../LocalStore';

const inTurn = makeTurns();

const getTaskCompletionKey = (date: When): string => `COMPLETED_TASKS_${dayText(toDayNumber(date))}`;

async function getTasksCompletionCache(date: When = Date.now()): Promise<string[]> {
  try {
    const ids = JSON.parse((await LocalStore.getItem(getTaskCompletionKey(date))) ?? '[]');
    return Array.isArray(ids) ? ids : [];
  } catch (error) {
    report(error, 'reading what was ticked off');
    return [];
  }
}

const updateTaskCompletionCache = (date: When, taskId: string): Promise<void> =>
  inTurn(async () => {
    const ids = await getTasksCompletionCache(date);
    const changed = ids.includes(taskId) ? ids.filter((id) => id !== taskId) : [...ids, taskId];
    await LocalStore.setItem(getTaskCompletionKey(date), JSON.stringify(changed));
  });

/** What was ticked off on this device, by day, so that the day's progress can be told offline. */
export class CacheModel {
  static Tasks = { getTaskCompletionKey, getTasksCompletionCache, updateTaskCompletionCache };
}
