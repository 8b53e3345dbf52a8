import type { Edit, EditedKind, KindRecords, Move, RecordChange } from '@/data/records';
import type { Stop } from '@/device/types';
import type { GoalRecord } from '@/folders/records';
import type { CheckinRecord } from '@/habits/records';
import { report, reported } from '@/report';
import type { CurrentUser, UserCategoryRecord } from '@/users/records';
import { type GlobalState, state } from './state';

export interface ReloadOptions {
  /** Shows empty lists meanwhile. */
  clearFirst?: boolean;
  /** True by default: rebuilds the day on the home screen. */
  updateTimeline?: boolean;
  scrollToNow?: boolean;
}

/** Flags of views, from which nothing else follows. */
type ViewFlags = Pick<
  GlobalState,
  | 'activeScreen'
  | 'calendarMarkedDates'
  | 'explainsDurations'
  | 'isCalendarPermissionsGranted'
  | 'isOnBoarding'
  | 'isOnWhiteboard'
  | 'notificationCount'
  | 'showPointsOnStatsTab'
  | 'showReleaseNotesBadge'
  | 'visitedFolders'
>;

/** What the running app does for the store (`shell/store`). */
export interface StoreWork {
  /**
   * Something has been saved: lists, saved copy and home screen follow, and what the backend couldn't be told waits in
   * the offline queue. With `updateTimeline: false` the home screen's day stays as it is for now.
   */
  changed(change: RecordChange, options?: { updateTimeline?: boolean }): void;
  /**
   * Shows a change at once and saves it. What the backend refuses is taken back, and the person hears of it: then the
   * answer is false.
   */
  save(change: Exclude<RecordChange, { kind: 'event' }>): Promise<boolean>;
  /**
   * The same for an edit, of which only what was changed is written. `first` comes before that. Gives the record with
   * what others have changed meanwhile; null: refused.
   */
  edit<K extends EditedKind>(edit: Edit<K>, first?: () => Promise<unknown>): Promise<KindRecords[K] | null>;
  /** The same for what goes to another folder. Gives it with what others have changed until then; null: refused. */
  move<K extends Move['kind']>(move: Move<K>): Promise<KindRecords[K] | null>;
  /** The same for what was counted. Gives the day with what other devices have counted; null: refused. */
  count(change: Extract<RecordChange, { kind: 'checkin' }>): Promise<CheckinRecord | null>;

  /** Loads everything again. */
  reload(options?: ReloadOptions): Promise<void>;
  /** For an app that comes back: shows the saved copy, where nothing newer is shown, and loads everything again. */
  restore(options?: Pick<ReloadOptions, 'updateTimeline'>): Promise<void>;
  /** Reads the month's events again; with `alsoSetEvents` they also become `events`. False: the person has gone. */
  reloadEvents(options?: { alsoSetEvents?: boolean }): Promise<boolean>;
  /** Reads them into `todaysProgress`. */
  getTodaysProgress(date?: Date): Promise<void>;
  /** Replaces the folders. What belongs to none of them leaves the other lists. */
  setGoals(goals: GoalRecord[]): void;

  refreshUserInfo(): Promise<void>;
  updatePoints(): Promise<void>;
  updateProfilePic(url: string): void;
  /** Shows them at once; answers whether they could be stored. */
  updateUserCategories(categories: UserCategoryRecord[]): Promise<boolean>;

  setShowReleaseNotesModal(show: boolean): void;

  /** Shows and keeps nothing more of the person, whom the sign-in service has yet to confirm. */
  leave(): Promise<void>;
}

const nothing = () => {};
const nothingYet = async () => {};

/** Null: it isn't stored. */
async function send<Change extends RecordChange>(change: Change): Promise<Change['item'] | null> {
  try {
    // The sign-in page does without it.
    const { storeChange } = await import('@/data/storeJob');
    return { ...change.item, ...(await storeChange(change)) };
  } catch (error) {
    report(error, `saving a ${change.kind}`);
    return null;
  }
}

/** Models may save before the app runs, and on pages that show nothing of it. */
const asleep: StoreWork = {
  changed: nothing,
  save: async (change) => !!(await send(change)),
  async edit(edit, first) {
    await first?.().catch(reported('preparing an edit'));
    return send(edit as RecordChange) as Promise<typeof edit.item | null>;
  },
  move: (move) => send(move as RecordChange) as Promise<typeof move.item | null>,
  count: send,
  reload: nothingYet,
  restore: nothingYet,
  reloadEvents: async () => false,
  getTodaysProgress: nothingYet,
  setGoals: nothing,
  refreshUserInfo: nothingYet,
  updatePoints: nothingYet,
  updateProfilePic: nothing,
  updateUserCategories: async () => false,
  setShowReleaseNotesModal: nothing,
  leave: nothingYet,
};

const values = {
  get: (): GlobalState => state.get(),
  subscribe: (listener: () => void): Stop => state.subscribe(listener),
  set: (flags: Partial<ViewFlags>): void => state.set(flags),

  /** Null: nobody is signed in. */
  get userId(): string | null {
    return state.get().currentUser.id || null;
  },
  get currentUser(): CurrentUser {
    return state.get().currentUser;
  },
  get isOffline(): boolean {
    return state.get().isOffline;
  },
};

/**
 * The client's copy of the signed-in person's data. Models ask it and tell it of changes; views read it by `useGlobal`
 * and call its operations here. The work itself is put in when the app starts.
 */
export const store: typeof values & StoreWork = Object.assign(values, asleep);

export function putStoreToWork(work: StoreWork): Stop {
  Object.assign(store, work);
  return () => {
    // Another one may have taken over.
    if (store.changed === work.changed) Object.assign(store, asleep);
  };
}
