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

/**
 * What somebody has made of the columns, applied to those that are stored by now: others may have added, renamed or
 * deleted some since the editor was opened.
 */
export function mergeColumns(
  opened: readonly BoardColumnRecord[],
  edited: readonly BoardColumnRecord[],
  stored: readonly BoardColumnRecord[],
): BoardColumnRecord[] {
  const find = (columns: readonly BoardColumnRecord[], id: number) => columns.find((column) => column.id === id);
  let highest = Math.max(0, ...stored.map(({ id }) => id));
  const own = edited.flatMap((column) => {
    const before = find(opened, column.id);
    // Somebody else may have given a new column the same id.
    if (!before) return { ...column, id: ++highest };
    const now = find(stored, column.id);
    const isChanged = column.title !== before.title || column.color !== before.color;
    return now ? { ...now, ...(isChanged && namedColumn(column.title, column.color)) } : [];
  });
  return [...own, ...stored.filter(({ id }) => !find(opened, id))];
}

/** Its name stands in three fields, and all of them are read. */
export const namedColumn = (title: string, color?: string) => ({ title, name: title, text: title, color });
