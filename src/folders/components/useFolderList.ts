import { useMemo } from 'react';
import { useGlobal } from '@/store/GlobalContext';
import { store } from '@/store/store';
import { useRecords } from '@/store/useRecords';
import { GoalModel } from '../models/GoalModel';
import { getPublicGoals } from '../models/publicFolders';
import type { GoalRecord } from '../records';
import { byRank } from '../rules/byRank';
import { isClosedToAll } from '../rules/folderView';

/**
 * The person's folders that go on, those that they or their owners have finished, what somebody shows on their profile,
 * or what everybody can join.
 */
export type FolderShelf = { kind: 'active' | 'completed' | 'public' } | { kind: 'profile'; userId: string };

interface FolderList {
  folders: readonly GoalRecord[];
  isLoading: boolean;
  hasFailed: boolean;
  load: () => Promise<void>;
  loadMore?: () => Promise<void>;
}

const NONE: readonly GoalRecord[] = [];

const completed = () => ({
  kind: 'goal' as const,
  read: () => GoalModel.getMyGoalsFromCloudSvc({ isCompletedOnly: true }),
  // Lists name the person's own entry, pages what they are to the folder.
  belongs: ({ myGoalData, timelineData }: GoalRecord) => !!(myGoalData ?? timelineData)?.isCompleted,
});

const shownBy = (uid: string) => ({
  kind: 'goal' as const,
  read: () => GoalModel.getUserProfilePublicGoals(uid),
  belongs: ({ access_level, userId }: GoalRecord) => access_level === 'PUBLIC' && userId === uid,
});

const openToAll = () => ({
  kind: 'goal' as const,
  read: getPublicGoals,
  belongs: ({ access_level, isMarkedCompletedByOwner }: GoalRecord) =>
    access_level === 'PUBLIC' && !isMarkedCompletedByOwner,
});

/** The client store has those that go on. */
export function useFolderList(shelf: FolderShelf): FolderList {
  const { kind } = shelf;
  const userId = shelf.kind === 'profile' ? shelf.userId : '';
  const own = useGlobal(({ goals }) => goals);
  const isDataReady = useGlobal(({ isDataReady }) => isDataReady);
  const isOffline = useGlobal(({ isOffline }) => isOffline);
  const active = useMemo(() => byRank(own.filter((folder) => !isClosedToAll(folder))), [own]);
  const closed = useMemo(() => own.filter(isClosedToAll), [own]);
  const wanted = useMemo(() => {
    if (kind === 'active') return null;
    if (kind === 'public') return openToAll();
    return kind === 'completed' ? completed() : shownBy(userId);
  }, [kind, userId]);
  const { items, isLoading, hasFailed, isPart, again, loadMore } = useRecords(wanted);
  if (kind === 'active')
    return { folders: active, isLoading: !isDataReady && !isOffline, hasFailed: false, load: () => store.reload() };
  // The person's own stand among those of others: alone they would move away under a finger.
  const shown = kind === 'public' && (isLoading || isPart || hasFailed) ? NONE : items;
  const folders = kind === 'completed' && closed.length ? [...closed, ...shown] : shown;
  return { folders, isLoading, hasFailed, load: again, loadMore };
}
