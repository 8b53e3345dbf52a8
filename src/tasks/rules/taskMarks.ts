import { localDay, localMinutes } from '@/dates/rules/days';
import type { LabelRecord, TaskRecord } from '../records';
import { dueTimeOf } from './dueTime';

export interface DueMark {
  /** Due earlier today, a task is only "now": people still mean to do it today. */
  state: 'late' | 'now' | 'ahead';
  /** From today; negative when it is over. */
  days: number;
}

/** Null: nothing is due, or it is done. Without a time a task is due from midnight on. */
export function dueMark(task: Partial<TaskRecord>, now: number): DueMark | null {
  const { day, minutes } = dueTimeOf(task);
  if (!task.hasDueDate || day === null || task.isCompleted) return null;
  const days = day - localDay(now);
  const isNow = days === 0 && (minutes ?? 0) <= localMinutes(now);
  return { state: days < 0 ? 'late' : isNow ? 'now' : 'ahead', days };
}

/**
 * Far more than anybody gives to a task. Of ten thousand, whose numbers a member may have chosen so that all belong in one
 * place of a set, each card would take an eighth of a second.
 */
const MOST_LABELS = 300;

/** What the folder calls them now. A visitor doesn't know the folder, but the task has copies. */
export function labelsOnCard(
  { labelsArray }: Pick<TaskRecord, 'labelsArray'>,
  ofFolder: readonly LabelRecord[] | null | undefined,
): readonly LabelRecord[] {
  if (!labelsArray?.length) return [];
  const labels = labelsArray.slice(0, MOST_LABELS);
  if (!ofFolder) return labels;
  const chosen = new Set(labels.map(({ id }) => id));
  return ofFolder.filter(({ id }) => chosen.has(id));
}

/** The more there are, the shorter each. */
export const labelLetters = (count: number): number => (count > 4 ? 5 : count === 4 ? 6 : 12);
