import type { Day } from '@/agenda/records';
import { filterByWords } from '@/data/rules/search';
import { dayNumber } from '@/dates/rules/days';
import type { NoteRecord, TaskRankingRecord, TaskRecord } from '../records';
import { getValidTasksForSelectedDate, isTaskCompletedForSelectedDate } from './dayTasks';
import { dueTimeOf } from './dueTime';

export type Item = TaskRecord | NoteRecord;

export const ITEM_FILTERS = [
  'ALL',
  'INBOX',
  'TODAY',
  'UPCOMING',
  'CATEGORY',
  'REPEATING',
  'COMPLETED',
  'TEAM',
  'DUE',
  'PRIORITY',
] as const;
export type ItemFilter = (typeof ITEM_FILTERS)[number];

interface Viewer {
  userId: string;
  folderIds: readonly string[];
  today: Day;
}

/** A task that names people is on the lists of these only. */
export const isVisibleTo = ({ usersArray }: Item, userId: string): boolean =>
  !usersArray || usersArray.includes(userId);

/** Among what is done they also find what they have ticked off for others, to take back a slip. */
export const isDoneWith = (task: TaskRecord, userId: string): boolean =>
  isVisibleTo(task, userId) || task.updateByUserId === userId;

const daysAhead = (item: Item, today: Day): number | null => {
  const due = item.hasDueDate ? dueTimeOf(item).day : null;
  return due === null ? null : due - (dayNumber(today) ?? 0);
};

/** Whether an item stands under a chip. TODAY has a rule of its own, and COMPLETED comes from the backend. */
function belongsTo(item: Item, filter: ItemFilter, { userId, today }: Viewer): boolean {
  const ahead = daysAhead(item, today);
  switch (filter) {
    case 'INBOX':
      return !item.hasDueDate;
    case 'UPCOMING':
      return !item.isRecurrent && ahead !== null && ahead > 0;
    case 'REPEATING':
      return !!item.isRecurrent;
    case 'TEAM':
      return (item.usersArray?.length ?? 0) > 1;
    case 'DUE':
      return !item.isRecurrent && ahead !== null && ahead <= 0;
    default:
      return !item.isRecurrent || !isTaskCompletedForSelectedDate(item as TaskRecord, today, userId);
  }
}

export function filterItems<T extends Item>(items: readonly T[], filter: ItemFilter, viewer: Viewer): T[] {
  const { userId, folderIds, today } = viewer;
  if (filter !== 'TODAY') return items.filter((item) => belongsTo(item, filter, viewer));
  return getValidTasksForSelectedDate(
    items as unknown as TaskRecord[],
    folderIds,
    today,
    userId,
    today,
  ) as Item[] as T[];
}

/** All that the person arranges; chips only narrow it. */
export function ownItems<T extends Item>(items: readonly T[], userId: string): T[] {
  const seen = new Set<string>();
  return items.filter((item) => isVisibleTo(item, userId) && !seen.has(item.id) && seen.add(item.id));
}

const newestFirst = (a: Item, b: Item): number => (b.dateCreated ?? 0) - (a.dateCreated ?? 0);

/** What has come since the person last arranged the list stands above it, the newest on top. */
export function inManualOrder<T extends Item>(items: readonly T[], rankings: readonly TaskRankingRecord[]): T[] {
  const places = new Map(rankings.map(({ id }, place) => [id, place]));
  const place = (item: T) => places.get(item.id) ?? -1;
  return [...items].sort((a, b) => place(a) - place(b) || newestFirst(a, b));
}

/** Undefined stands for all. */
interface Narrowing {
  query?: string;
  priority?: string;
  categoryId?: string | number;
}

export function narrowItems<T extends Item>(items: readonly T[], { query, priority, categoryId }: Narrowing): T[] {
  const found = query?.trim() ? filterByWords(items, query, ({ text }) => text) : [...items];
  return found.filter(
    (item) =>
      (!priority || item.chosenTaskPriority?.id === priority) && (!categoryId || item.categoryId === categoryId),
  );
}
