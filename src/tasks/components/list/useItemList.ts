import { useCallback, useDeferredValue, useEffect, useMemo, useState } from 'react';
import { backendClock } from '@/data/backendClock';
import { dayText, localDay } from '@/dates/rules/days';
import { useChangesBelow } from '@/store/changedElsewhere';
import { useGlobal } from '@/store/GlobalContext';
import { store } from '@/store/store';
import { useIsCutOff } from '@/store/useIsCutOff';
import { useRecords } from '@/store/useRecords';
import { UserModel } from '@/users/models/UserModel';
import { TaskModel } from '../../models/TaskModel';
import type { TaskPriorityItem, TaskRankingRecord, TaskRecord } from '../../records';
import {
  filterItems,
  type Item,
  type ItemFilter,
  inManualOrder,
  isDoneWith,
  narrowItems,
  ownItems,
} from '../../rules/itemLists';
import { arranged } from '../../rules/manualOrder';
import type { ItemKind } from '../openItem';

/** The person's own tasks or notes of all folders, as the chips, the search and the hand have them. */
export function useItemList(kind: ItemKind) {
  const items: readonly Item[] = useGlobal(({ tasks, notes }) => (kind === 'task' ? tasks : notes));
  const folders = useGlobal(({ goals }) => goals);
  const userId = useGlobal(({ currentUser }) => currentUser.id);
  const isReady = useGlobal(({ isDataReady }) => isDataReady);
  // Made anew at midnight.
  const days = useGlobal(({ stripCalendarDays }) => stripCalendarDays);
  const [filter, setFilter] = useState<ItemFilter>('ALL');
  const [typed, setQuery] = useState('');
  // Letters first, then the list.
  const query = useDeferredValue(typed);
  const [priority, setPriority] = useState<TaskPriorityItem['id']>();
  const [categoryId, setCategoryId] = useState<string | number>();
  const { rankings, saveOrder } = useManualOrder(kind, userId);
  const done = useRecords(filter === 'COMPLETED' ? DONE : null);
  const isCutOff = useIsCutOff();
  const whole = useMemo(() => inManualOrder(ownItems(items, userId), rankings), [items, userId, rankings]);

  const isSearching = query.trim() !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new day has its own tasks
  const chosen = useMemo(() => {
    if (filter === 'COMPLETED') {
      const finished = done.items.filter((task) => isDoneWith(task, userId));
      return finished.sort((a, b) => (b.lastUpdate ?? 0) - (a.lastUpdate ?? 0));
    }
    const today = dayText(localDay(Date.now()));
    const viewer = { userId, folderIds: folders.map(({ id }) => id), today };
    // A search looks into everything, whatever chip is chosen.
    return filterItems(whole, isSearching && filter !== 'DUE' ? 'ALL' : filter, viewer);
  }, [whole, folders, userId, filter, isSearching, done.items, days]);
  const shown = useMemo(
    () => narrowItems(chosen, { query, priority, categoryId }),
    [chosen, query, priority, categoryId],
  );

  const choose = useCallback((next: ItemFilter) => {
    setFilter(next);
    setQuery('');
    setPriority(undefined);
    setCategoryId(undefined);
  }, []);

  return {
    /** In the person's own order, whatever is shown of it. */
    whole,
    shown,
    filter,
    query: typed,
    isNarrowed: isSearching || !!priority || !!categoryId,
    topic: [filter, query, priority, categoryId, rankings[0]?.id].join(),
    priority,
    isLoading: filter === 'COMPLETED' ? done.isLoading : !isReady,
    hasFailed: done.hasFailed,
    /** Of the finished ones the device has only today's. */
    isOnlyToday: done.isPart || (done.isLoading && isCutOff),
    choose,
    setQuery,
    setPriority,
    setCategoryId,
    async saveOrder(order: readonly Pick<Item, 'id'>[]): Promise<boolean> {
      const isSaved = await saveOrder(order, whole);
      if (isSaved) choose('ALL');
      return isSaved;
    },
  };
}

/** Always the same, or the list would be sorted again for nothing. */
const UNRANKED: readonly TaskRankingRecord[] = [];

function useManualOrder(kind: ItemKind, userId: string) {
  const [rankings, setRankings] = useState(UNRANKED);
  const [changes, setChanges] = useState(0);
  useChangesBelow(`${kind}_rankings/`, () => setChanges(changes + 1));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another device may have changed it
  useEffect(() => {
    if (!userId) return;
    let isCurrent = true;
    const show = (stored: readonly TaskRankingRecord[]) => isCurrent && setRankings(stored.length ? stored : UNRANKED);
    void TaskModel.onGetTaskRankings(kind, show).then(show);
    return () => {
      isCurrent = false;
    };
  }, [kind, userId, changes]);

  const saveOrder = useCallback(
    async (items: readonly Pick<Item, 'id'>[], shown: readonly Item[]): Promise<boolean> => {
      const [before = [], ids = []] = [shown, items].map((list) => list.map(({ id }) => id));
      const order = arranged({ before, ids, known: rankings, now: backendClock.now() });
      const isSaved = order.length > 0 && (await TaskModel.onSaveTaskRankings(kind, order));
      if (isSaved) setRankings(order);
      return isSaved;
    },
    [kind, rankings],
  );
  return { rankings, saveOrder };
}

/** All that the person has to do with and somebody has finished, and what they have finished themselves. */
const DONE = {
  kind: 'task',
  async read() {
    const found = await UserModel.getAllUserTasksOrNotes({ isCompleted: true });
    return ((found ?? []) as TaskRecord[]).filter(isOver);
  },
  belongs: (task: TaskRecord) =>
    isOver(task) && isDoneWith(task, store.userId ?? '') && store.get().goals.some(({ id }) => id === task.goalId),
} as const;

const isOver = ({ isCompleted, isRecurrent }: TaskRecord) => !!isCompleted && !isRecurrent;
