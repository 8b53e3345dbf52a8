import type { GoalRecord, UserTimelineRecord } from '@/folders/records';
import { FieldPath, firestore } from '../backend';
import { chunkArrayIntoSmallerChunks } from '../rules/lists';
import { DataModel } from './DataModel';
import { GenericModel } from './GenericModel';

/** A person's own list of folders: joined, private and public ones, but no demos. */
export async function readFolderEntries(
  uid: string,
  pageSize: number,
  { isCompleted = false, joinAuthors = false } = {},
): Promise<UserTimelineRecord[]> {
  const query = firestore()
    .collection(`users/${uid}/timeline`)
    .where('type', '>', 'GOALMATES')
    .where('isCompleted', '==', isCompleted);
  return (await GenericModel.paginateData<UserTimelineRecord>(query, { pageSize, joinAuthors })).items;
}

/** In one request for every ten. Missing folders, and those that are closed to the person, are left out. */
export async function readFolders(entries: readonly UserTimelineRecord[]): Promise<GoalRecord[]> {
  const ids = [...new Set(entries.map(({ goalId }) => goalId).filter(Boolean))];
  const read = (some: string[]) => firestore().collection('goals').where(FieldPath.documentId(), 'in', some).get();
  const found = await Promise.all(chunkArrayIntoSmallerChunks(ids, 10).map(read));
  return found.flatMap((snapshot) => DataModel.convertSnapshotToArray<GoalRecord>(snapshot));
}
