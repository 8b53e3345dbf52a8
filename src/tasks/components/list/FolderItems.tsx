import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { GoalRecord } from '@/folders/records';
import { EmptyListContainerForFolders } from '@/kit/components/emptyViews';
import type { ScreenNavigation } from '@/navigation/go';
import { useGlobal } from '@/store/GlobalContext';
import { store } from '@/store/store';
import { DiaryModel } from '../../models/DiaryModel';
import { TaskModel } from '../../models/TaskModel';
import type { NoteRecord, TaskRecord } from '../../records';
import { withOwnChanges } from '../../rules/folderItems';
import type { Item } from '../../rules/itemLists';
import type { ItemKind } from '../openItem';
import { NoteRows } from './NoteRows';
import { TaskRows } from './TaskRows';

const MOST = 500;
const MOST_IN_TILE = 5;

interface FolderItemsProps {
  kind: ItemKind;
  folder: GoalRecord;
  navigation: ScreenNavigation;
  /** A member of the folder. */
  canAccess: boolean;
  /** What a visitor may see, where they can't read the folder themselves. */
  items?: readonly Item[];
  /** The newest few, in a tile of the folder's page. */
  isCompact?: boolean;
}

/** Everybody's open tasks, or notes, in one folder. The newest stand on top. Without `isCompact` it needs a height. */
export function FolderItems({ kind, folder, navigation, canAccess, items, isCompact = false }: FolderItemsProps) {
  const { found, isLoading, reload, forget } = useFolderItems(kind, folder.id, !items);
  const all = items ?? found;
  const shown = useMemo(() => (isCompact ? all.slice(0, MOST_IN_TILE) : all), [all, isCompact]);
  const common = {
    navigation,
    canAccess: canAccess && !items,
    isInFolder: true,
    isCompact,
    isLoading: !items && isLoading,
    onRefresh: items ? undefined : reload,
    empty: <EmptyListContainerForFolders currentGoal={folder} />,
  };
  return kind === 'task' ? (
    <TaskRows {...common} tasks={shown as TaskRecord[]} onTicked={forget} />
  ) : (
    <NoteRows {...common} notes={shown as NoteRecord[]} isSticky />
  );
}

const READ_AGAIN_MS = 800;

const itemsIn = (items: readonly Item[], goalId: string) => items.filter((item) => item.goalId === goalId);

interface Reading {
  items: readonly Item[];
  /** The client store's items at that moment. */
  before: readonly Item[];
}

function useFolderItems(kind: ItemKind, goalId: string, isWanted: boolean) {
  const own: readonly Item[] = useGlobal(({ tasks, notes }) => (kind === 'task' ? tasks : notes));
  const [reading, setReading] = useState<Reading | null>(null);
  const found = useMemo(() => {
    const now = itemsIn(own, goalId);
    return reading ? withOwnChanges(reading.items, reading.before, now) : now;
  }, [goalId, own, reading]);
  const load = useCallback(async (): Promise<Reading> => {
    const { tasks, notes } = store.get();
    const before = itemsIn(kind === 'task' ? tasks : notes, goalId);
    const read = kind === 'task' ? TaskModel.getGoalTasks : DiaryModel.getGoalDiaries;
    const { items } = await read(goalId, { pageSize: MOST });
    return { items, before };
  }, [kind, goalId]);
  const hasRead = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: of what belongs to others the client store says only that something has changed
  useEffect(() => {
    if (!isWanted) return;
    let isCurrent = true;
    const read = () => void load().then((fresh) => isCurrent && setReading(fresh));
    const timer = setTimeout(read, hasRead.current ? READ_AGAIN_MS : 0);
    hasRead.current = true;
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [own, load, isWanted]);
  /** It is done, and the store may never have known it. */
  const forget = useCallback(
    ({ id }: Item) => setReading((now) => now && { ...now, items: now.items.filter((item) => item.id !== id) }),
    [],
  );
  return { found, isLoading: !reading, reload: () => load().then(setReading), forget };
}

interface ArchivedTasksProps {
  tasks: readonly TaskRecord[];
  navigation: ScreenNavigation;
}

/** In a folder's settings. Opened, each offers its way back; then it leaves this list. */
export function ArchivedTasks({ tasks, navigation }: ArchivedTasksProps) {
  const open = useGlobal((global) => global.tasks);
  const archived = useMemo(() => {
    const back = new Set(open.map(({ id }) => id));
    return tasks.filter(({ id }) => !back.has(id));
  }, [tasks, open]);
  return (
    <TaskRows
      isCompact
      isInFolder
      canAccess={false}
      tasks={archived}
      navigation={navigation}
      empty={<EmptyListContainerForFolders />}
    />
  );
}
