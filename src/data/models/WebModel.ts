import type { UserGoalItem } from '@/folders/records';
import { store } from '@/store/store';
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
}
