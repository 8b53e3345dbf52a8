import type { UserGoalItem } from '@/folders/records';
import { store } from '@/store/store';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import { firestore } from '../backend';
import { recordOf } from '../readable';
import { readFolderEntries, readFolders } from './activeFolders';

const me = (): string => store.userId ?? '';

/** What phones ask the backend's functions, read by the browser from the database itself. */
export class WebModel {
  static async WEB_getAllUserGoals(userId = me(), { isCompleted = false } = {}): Promise<UserGoalItem[]> {
    const entries = await readFolderEntries(userId, 200, { isCompleted, joinAuthors: true });
    const folders = await readFolders(entries);
    return folders.map((folder) => ({
      ...folder,
      details: { ...folder },
      timelineData: entries.find(({ goalId }) => goalId === folder.id) ?? null,
    }));
  }

  /** Tasks that the person made or is assigned to, or notes that they wrote; the newest first, each once. */
  static async WEB_getAllUserTasksOrNotes(
    userId = me(),
    { isTasks = true, isCompleted = false } = {},
  ): Promise<(TaskRecord | NoteRecord)[]> {
    const items = new Map<string, TaskRecord | NoteRecord>();
    const all = firestore().collectionGroup(isTasks ? 'task' : 'diary');
    const wanted = isTasks ? all.where('isCompleted', '==', isCompleted) : all;
    const found = await Promise.all([
      wanted.where('userId', '==', userId).limit(1000).get(),
      isTasks ? wanted.where('usersArray', 'array-contains', userId).get() : null,
    ]);
    for (const stored of found.flatMap((snapshot) => snapshot?.docs ?? [])) {
      const item = recordOf<TaskRecord | NoteRecord>(stored);
      if (item) items.set(stored.ref.path, { ...item, goalId: stored.ref.parent.parent?.id ?? '' });
    }
    const folders = new Set((await WebModel.WEB_getAllUserGoals(userId)).map(({ id }) => id));
    return [...items.values()]
      .filter(({ goalId }) => !folders.size || folders.has(goalId))
      .sort((a, b) => (Number(b.dateCreated) || 0) - (Number(a.dateCreated) || 0));
  }
}
