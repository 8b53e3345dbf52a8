import type { GoalRecord } from '@/folders/records';
import type { BoardColumnRecord } from '../records';

/** A task keeps a copy of its column. */
export function columnWithoutCards(
  { columns }: Pick<GoalRecord, 'columns'>,
  columnId: number,
): Partial<BoardColumnRecord> {
  const column = columns?.find(({ id }) => id === columnId);
  return column ? { ...column, tasks: null, cards: null } : {};
}

interface ColumnEdit {
  opened: readonly BoardColumnRecord[];
  edited: readonly BoardColumnRecord[];
  stored: readonly BoardColumnRecord[];
  now: number;
}

/**
 * What somebody has made of the columns, applied to those that are stored by now: others may have added, renamed or
 * deleted some since the editor was opened.
 */
export function mergeColumns({ opened, edited, stored, now }: ColumnEdit): BoardColumnRecord[] {
  const find = (columns: readonly BoardColumnRecord[], id: number) => columns.find((column) => column.id === id);
  const own = edited.flatMap((column, index) => {
    const before = find(opened, column.id);
    // Counted, two people's new columns would be one and the same.
    if (!before) return { ...column, id: now + index };
    const known = find(stored, column.id);
    const isChanged = column.title !== before.title || column.color !== before.color;
    return known ? { ...known, ...(isChanged && namedColumn(column.title, column.color)) } : [];
  });
  return [...own, ...stored.filter(({ id }) => !find(opened, id))];
}

/** Its name stands in three fields, and all of them are read. */
export const namedColumn = (title: string, color?: string) => ({ title, name: title, text: title, color });
