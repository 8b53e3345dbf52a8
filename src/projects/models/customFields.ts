import { randomUuid } from '@/data/randomUuid';
import type { GoalRecord } from '@/folders/records';
import type { CustomFieldRecord } from '../records';
import { type FieldChange, inOrder, withChangedField } from '../rules/customFields';
import { changeFolderList } from './folderLists';

// Tasks keep their values, whatever becomes of the field.

/** False: there is none, and the person has been told. */
export function addCustomField(
  folder: GoalRecord,
  { title, type }: Pick<CustomFieldRecord, 'title' | 'type'>,
): Promise<boolean> {
  const field: CustomFieldRecord = { id: randomUuid(), title, type, selections: [] };
  return changeFolderList(folder, 'customFields', (fields) => [...fields, field]);
}

export const changeCustomField = (folder: GoalRecord, change: FieldChange): Promise<boolean> =>
  changeFolderList(folder, 'customFields', (fields) => withChangedField(fields, change));

export const deleteCustomField = (folder: GoalRecord, fieldId: string): Promise<boolean> =>
  changeFolderList(folder, 'customFields', (fields) => fields.filter(({ id }) => id !== fieldId));

export const arrangeCustomFields = (folder: GoalRecord, ids: readonly string[]): Promise<boolean> =>
  changeFolderList(folder, 'customFields', (fields) => inOrder(fields, ids));
