import type { Day } from '@/agenda/records';
import { dayNumber, localDay, toDayNumber, type When } from '@/dates/rules/days';
import type { GoalRecord } from '@/folders/records';
import { models, registry } from '@/registry';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import { firestore } from '../backend';
import type { SearchHitItem } from '../records';
import { filterByWords } from '../rules/search';

/** Among all tasks and notes that the person made. The database can't look into texts, so they are read whole. */
export async function SearchUserTasksAndDiaries(userId: string, text = ''): Promise<SearchHitItem[]> {
  if (!text.trim()) return [];
  const hits = await Promise.all([hitsIn('task', 'TASK', userId), hitsIn('diary', 'NOTE', userId)]);
  return filterByWords(hits.flat(), text, (hit) => hit.text);
}

async function hitsIn(
  collection: string,
  attachmentType: SearchHitItem['attachmentType'],
  userId: string,
): Promise<SearchHitItem[]> {
  const { docs } = await firestore().collectionGroup(collection).where('userId', '==', userId).get();
  return docs.map((item) => ({
    attachmentId: item.id,
    attachmentType,
    text: item.get('text'),
    goalId: item.ref.parent.parent?.id ?? '',
  }));
}

/** Whether a day has come, by default until today. False for what is no day. */
export function checkIfDateIsDueOrPastDue(date?: Day | null, refDate?: Day | null): boolean {
  const day = dayNumber(date);
  return day !== null && day <= ((refDate && dayNumber(refDate)) || localDay(Date.now()));
}

export async function getMyDueTasksForToday(
  day: When = Date.now(),
  goals: readonly Pick<GoalRecord, 'id'>[] = [],
): Promise<TaskRecord[]> {
  const folderIds = new Set(goals.map(({ id }) => id));
  const uid = registry.getCurrentUserId() ?? '';
  const until = toDayNumber(day);
  const isDue = ({ hasDueDate, dueDate, isCompleted, goalId, usersArray }: TaskRecord) =>
    hasDueDate &&
    (dayNumber(dueDate) ?? Number.NaN) <= until &&
    !isCompleted &&
    folderIds.has(goalId) &&
    (!usersArray || usersArray.includes(uid));
  const due = new Map<string, TaskRecord>();
  for (const task of await models.UserModel.getMyOverDueTasks())
    if (isDue(task) && !due.has(task.id)) due.set(task.id, task);
  return [...due.values()];
}

export async function getAllMyTasksNotes(
  _ignored?: unknown,
  isTasks?: boolean,
  completedOnly = false,
): Promise<(TaskRecord | NoteRecord)[]> {
  return (await models.UserModel.getAllUserTasksOrNotes(isTasks, completedOnly)) ?? [];
}
export const getAllMyTasks = (): Promise<(TaskRecord | NoteRecord)[]> => getAllMyTasksNotes(null, true);
export const getAllMyNotes = (): Promise<(TaskRecord | NoteRecord)[]> => getAllMyTasksNotes(null, false);
