import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { report } from '@/report';
import { useGlobal } from '@/store/GlobalContext';
import { store } from '@/store/store';
import { GoalModel } from '../models/GoalModel';
import type { GoalRecord } from '../records';
import { byRank } from '../rules/byRank';

/** The person's folders that go on, those they have finished, or what somebody shows on their profile. */
export type FolderShelf = { kind: 'active' } | { kind: 'completed' } | { kind: 'profile'; userId: string };

interface FolderList {
  folders: readonly GoalRecord[];
  isLoading: boolean;
  hasFailed: boolean;
  load: () => Promise<void>;
}

const NONE: GoalRecord[] = [];

export function useFolderList(shelf: FolderShelf): FolderList {
  const { kind } = shelf;
  const userId = shelf.kind === 'profile' ? shelf.userId : '';
  const own = useGlobal(({ goals }) => goals);
  const isDataReady = useGlobal(({ isDataReady }) => isDataReady);
  const isOffline = useGlobal(({ isOffline }) => isOffline);
  const active = useMemo(() => byRank(own), [own]);
  const [read, setRead] = useState<{ folders: GoalRecord[] | null; hasFailed: boolean }>({
    folders: null,
    hasFailed: false,
  });
  const latest = useRef(0);

  const load = useCallback(async () => {
    if (kind === 'active') return store.reload();
    const mine = ++latest.current;
    try {
      const folders = await (kind === 'completed'
        ? GoalModel.getMyGoalsFromCloudSvc({ isCompletedOnly: true })
        : GoalModel.getUserProfilePublicGoals(userId));
      if (mine === latest.current) setRead({ folders, hasFailed: false });
    } catch (error) {
      report(error, 'reading folders');
      if (mine === latest.current) setRead(({ folders }) => ({ folders, hasFailed: true }));
    }
  }, [kind, userId]);

  // A folder that is finished or reopened elsewhere changes one's own ones as well.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lists belong together
  useEffect(() => {
    if (kind !== 'active') void load();
  }, [kind, load, own.length]);

  if (kind === 'active') return { folders: active, isLoading: !isDataReady && !isOffline, hasFailed: false, load };
  return { ...read, folders: read.folders ?? NONE, isLoading: !read.folders && !read.hasFailed, load };
}
