import type { BoardColumnRecord } from '@/projects/records';
import { namedColumn } from '@/projects/rules/boardColumns';
import type { LabelRecord } from '@/tasks/records';

/** What somebody has made of the usual columns, numbered as they stand. */
export const columnsOf = (edited: readonly LabelRecord[]): BoardColumnRecord[] =>
  edited.map(({ title, text, color }, at) => ({ id: at + 1, ...namedColumn(title || text || '', color), tasks: [] }));
