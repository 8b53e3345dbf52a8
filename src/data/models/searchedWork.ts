import { firestore } from '../backend';
import { recordOf } from '../readable';
import type { SearchHitItem } from '../records';
import { filterByWords } from '../rules/search';

/** Among all tasks and notes that the person made. The database can't look into texts, so they are read whole. */
export async function searchUserTasksAndDiaries(userId: string, text = ''): Promise<SearchHitItem[]> {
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
    text: recordOf<{ text?: string }>(item)?.text,
    goalId: item.ref.parent.parent?.id ?? '',
  }));
}
