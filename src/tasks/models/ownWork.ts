import { readCollection } from '@/data/readCollection';
import type { NoteRecord, TaskRecord } from '../records';

/** All that one person has made, in whatever folder, done or not. The database can't look into texts. */
const readOwn = <Item extends NoteRecord | TaskRecord>(collection: 'task' | 'diary', userId: string): Promise<Item[]> =>
  readCollection<Item>(collection, { field: 'userId', is: userId, isAnywhere: true });

export const readOwnTasks = (userId: string): Promise<TaskRecord[]> => readOwn('task', userId);
export const readOwnNotes = (userId: string): Promise<NoteRecord[]> => readOwn('diary', userId);
