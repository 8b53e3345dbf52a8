import type { GoalRecord } from '@/folders/records';
import type { LabelRecord } from '@/tasks/records';
import type { BoardColumnRecord } from '../records';

/** A task keeps a copy of its column. */
export function columnWithoutCards(
  { columns }: Pick<GoalRecord, 'columns'>,
  columnId: number,
): Partial<BoardColumnRecord> {
  const column = columns?.find(({ id }) => id === columnId);
  return column ? { ...column, tasks: null, cards: null } : {};
}

/** What somebody has made of the columns in an editor of labels. Those that they left alone stay as they were. */
export function editedColumns(
  opened: readonly BoardColumnRecord[],
  edited: readonly LabelRecord[],
): BoardColumnRecord[] {
  return edited.map((column) => {
    const before = opened.find(({ id }) => id === column.id);
    const title = column.title ?? column.text ?? '';
    const isSame = before?.title === title && before.color === column.color;
    return isSame ? before : { id: Number(column.id), ...before, ...namedColumn(title, column.color) };
  });
}

/** Its name stands in three fields, and all of them are read. */
export const namedColumn = (title: string, color?: string) => ({ title, name: title, text: title, color });
