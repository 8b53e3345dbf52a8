import { useCallback, useEffect, useRef, useState } from 'react';
import { isSameValue } from '@/data/rules/mergeRecord';
import { painted } from '@/kit/models/painted';
import { report } from '@/report';
import { useChangesBelow } from '@/store/changedElsewhere';
import { useGlobal } from '@/store/GlobalContext';
import { recordNews } from '@/store/recordNews';
import { store } from '@/store/store';
import { useComingBack } from '@/store/useComingBack';
import type { FolderVisit, GuestContents } from '../../models/folderVisit';
import { GoalModel } from '../../models/GoalModel';
import type { GoalRecord } from '../../records';

export type VisitState = 'loading' | 'failed' | FolderVisit['state'];

export interface OpenFolder {
  state: VisitState;
  /** Null until something is known of it. Without `myGoalData` it isn't known who the person is to it. */
  folder: GoalRecord | null;
  guestContents?: GuestContents;
  /** Takes over what has been stored already. */
  show: (fields: Partial<GoalRecord>) => void;
  /** Shows a change while it is being stored, and the old state again when it couldn't be. */
  save: (fields: Partial<GoalRecord>, saving: Promise<boolean>) => Promise<boolean>;
  read: () => Promise<void>;
}

/** One folder: at once as the client store has it, then as the backend has it, and as it changes here. */
export function useFolder(goalId: string): OpenFolder {
  const listed = useGlobal(({ goals }) => goals.find(({ id }) => id === goalId));
  const me = useGlobal(({ currentUser }) => currentUser.id);
  const [folder, setFolder] = useState<GoalRecord | null>(listed ?? null);
  const [state, setState] = useState<VisitState>('loading');
  const [guestContents, setGuestContents] = useState<GuestContents>();
  const latest = useRef(0);
  const known = useRef(listed);

  const show = useCallback((fields: Partial<GoalRecord>) => {
    setFolder((now) => now && { ...now, ...fields });
  }, []);

  // Lists, cards and other pages change it as well.
  useEffect(() => {
    const before = known.current;
    if (!listed || listed === before) return;
    known.current = listed;
    const isAnswered = state !== 'loading' && state !== 'failed';
    setFolder((now) => (now ? { ...now, ...newsOf(before, listed) } : isAnswered ? null : listed));
  }, [listed, state]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else may see something else
  const read = useCallback(async () => {
    const mine = ++latest.current;
    try {
      const visit = await GoalModel.visitFolder(goalId);
      if (mine !== latest.current) return;
      setState(visit.state);
      const isOut = visit.state !== 'open' || visit.folder.isShut;
      // Somebody else has deleted it, or taken the person out: the lists still name it, with all that is in it.
      if (isOut && store.get().goals.some(({ id }) => id === goalId)) void store.reload();
      if (visit.state !== 'open') return setFolder(null);
      setFolder((now) => keepKnown(now, visit.folder));
      setGuestContents(visit.guestContents);
      refreshCard(visit.folder);
    } catch (error) {
      report(error, 'opening a folder');
      if (mine === latest.current) setState('failed');
    }
  }, [goalId, me]);
  // What the lists know of it is shown first.
  useEffect(() => void (known.current ? painted().then(read) : read()), [read]);
  useComingBack(read);
  useEffect(() => guestContents && GoalModel.followAsGuest(goalId, guestContents, read), [goalId, guestContents, read]);
  // How far the person has come is known to no list.
  useChangesBelow(`goals/${goalId}/users/${me}`, read);
  useEffect(() => {
    store.set({ visitedFolders: [...store.get().visitedFolders, goalId] });
    return () => {
      const open = [...store.get().visitedFolders];
      open.splice(open.indexOf(goalId), 1);
      store.set({ visitedFolders: open });
    };
  }, [goalId]);
  useEffect(
    () =>
      recordNews.subscribe(({ kind, item, how }, newsState) => {
        // The lists tell of those that they have.
        if (kind === 'goal' && how === 'edited' && item.id === goalId && !known.current) show(item);
        // Somebody else may have taken away what it needs, such as a column.
        if (newsState === 'refused' && 'goalId' in item && item.goalId === goalId) void read();
      }),
    [goalId, show, read],
  );

  const newest = useRef(folder);
  newest.current = folder;
  const save = useCallback(
    async (fields: Partial<GoalRecord>, saving: Promise<boolean>) => {
      const before = newest.current;
      show(fields);
      const isSaved = await saving;
      if (isSaved || !before) return isSaved;
      const names = Object.keys(fields) as (keyof GoalRecord)[];
      show(Object.fromEntries(names.map((name) => [name, before[name]])));
      // Maybe somebody else has deleted it, or it is closed to this person by now.
      void read();
      return false;
    },
    [show, read],
  );
  return { state, folder, guestContents, show, save, read };
}

/**
 * What is as before stays the same object: a project's columns and cards would all be drawn again. What is nothing now
 * was maybe only unknown: whether the person is a member, for one.
 */
function keepKnown(known: GoalRecord | null, read: GoalRecord): GoalRecord {
  if (!known) return read;
  const fields = Object.entries(read).map(([name, value]) => {
    const before = known[name as keyof GoalRecord];
    return [name, value && isSameValue(before, value) ? before : value];
  });
  return Object.fromEntries(fields);
}

/** What has changed in the list. The rest of it may be older than what the page has read. */
function newsOf(before: GoalRecord | undefined, listed: GoalRecord): Partial<GoalRecord> {
  if (!before) return {};
  const names = Object.keys(listed) as (keyof GoalRecord)[];
  const changed = names.filter((name) => JSON.stringify(listed[name]) !== JSON.stringify(before[name]));
  const news: Partial<GoalRecord> = Object.fromEntries(changed.map((name) => [name, listed[name]]));
  // Lists needn't know who the person is to the folder.
  if (!news.myGoalData) delete news.myGoalData;
  return news;
}

/** What the lists show of a folder may have been changed by somebody else. */
function refreshCard(folder: GoalRecord): void {
  const card = store.get().goals.find(({ id }) => id === folder.id);
  if (!card) return;
  const shown = ['title', 'fixedGoalBackground', 'totalUsers', 'totalInvited', 'typeCode', 'labelsArray'] as const;
  const isNews = shown.some((field) => JSON.stringify(card[field]) !== JSON.stringify(folder[field]));
  if (isNews)
    store.changed(
      { kind: 'goal', opened: card, item: { ...card, ...folder }, how: 'edited' },
      { updateTimeline: false },
    );
}
