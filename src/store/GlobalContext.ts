import { type ComponentType, createContext, createElement, useContext, useSyncExternalStore } from 'react';
import type { CalendarEventItem } from '@/agenda/records';
import type { Stop } from '@/device/types';
import type { DayProgressItem, GoalRecord } from '@/folders/records';
import type { CheckinRecord, RoutineCheckinCacheItem } from '@/habits/records';
import type { DayProgressReply } from '@/users/models/userReads';
import type { CurrentUser, UserCategoryRecord } from '@/users/records';
import type { StripCalendarDay, UserLists } from './records';

export interface GlobalState extends UserLists {
  /** Until somebody's data is there, one with an empty `id`. */
  currentUser: CurrentUser;
  /** There is something to show: the last known data or newer. */
  isDataReady: boolean;
  isLoading: boolean;
  isOfflineMode: boolean;
  isSyncingOfflineJobs: boolean;

  todaysProgress: Partial<DayProgressReply>;
  /** By habit and day; ask `getRoutineCheckingCacheValue`. */
  routineCheckins: Record<string, RoutineCheckinCacheItem>;
  /** How a habit's cell hears of a check-in made in another: it puts its refresh function here, by the habit's id. */
  routineInitFuncs: Record<string, () => void>;
  /** Events of this month. */
  initialEventsForLookAhead: CalendarEventItem[] | null;
  /** A week back, today, a week ahead. Made anew at midnight. */
  stripCalendarDays: StripCalendarDay[];
  /** The check-in history of the days around today. */
  calendarMarkedDates: DayProgressItem[];
  totalEventsCreatedWithNorim: number;
  isCalendarPermissionsGranted: boolean;

  pointsCount: number;
  showPointsOnStatsTab: boolean;
  /** Unread ones, at most 3. Both say the same. */
  notificationCount: number;
  notificationTotal: number;
  profilePic: string | null;
  categories?: UserCategoryRecord[];

  showNewHabitWelcome: boolean;
  showReleaseNotesBadge: boolean;
  showReleaseNotesModal: boolean;
  isOnBoarding: boolean;
  activeScreen: string;
}

/** They stay the same functions for good. What has been saved is told to the store through `GlobalModel`. */
export interface GlobalOperations {
  /** Loads everything again. With `clearFirst` the lists are empty meanwhile. */
  getAllOfUserData(clearFirst?: boolean, updateTimeline?: boolean, timelineFlag?: boolean): Promise<void>;
  /** Shows the saved copy, where nothing newer is shown yet, and loads everything again. */
  getPersistedState(updateTimeline?: boolean): Promise<void>;
  getTodaysProgress(date?: Date): Promise<void>;
  getEventsForDate(date?: Date): CalendarEventItem[];
  /** Reads the month's events again; with `alsoSetEvents` they also become `events`. */
  getAndSetLookAheadItems(alsoSetEvents?: boolean, onDone?: (events: CalendarEventItem[]) => void): Promise<void>;
  setInitialEventsForLookAhead(events?: CalendarEventItem[]): void;

  setRoutineCheckinCache(routineId: string, checkin: Partial<CheckinRecord>, date: Date, goalId: string): void;
  getRoutineCheckingCacheValue(routineId: string, date: Date): RoutineCheckinCacheItem | undefined;
  /** Replaces the folders. What belongs to none of them leaves the other lists. */
  setGoals(goals?: GoalRecord[]): void;

  refreshUserInfo(): Promise<void>;
  updatePoints(): Promise<void>;
  resetPoints(): void;
  updateNotification(clear?: boolean): Promise<void>;
  updateProfilePic(url: string): void;
  /** Shows them at once; answers whether they could be stored. */
  updateUserCategories(categories?: UserCategoryRecord[]): Promise<boolean>;

  setShowPointsOnStatsTab(on: boolean): void;
  setShowReleaseNotesModal(show: boolean): void;
  setShowReleaseNotesBadge(show: boolean): void;
  showHabitWelcomeModal(show?: boolean): void;
  setIsOnBoarding(on: boolean): void;
  setCalendarMarkedDates(dates?: DayProgressItem[]): void;
  setIsCalendarPermissionsGranted(granted: boolean): void;
  setActiveScreen(name: string): void;
}

/** The client store as views see it. */
export type Global = GlobalState & GlobalOperations;

export interface GlobalStore {
  get(): Global;
  onChange(listener: () => void): Stop;
}

export const GlobalContext = createContext<GlobalStore | null>(null);

/**
 * A part of the client store. The view is drawn again only when that part changes, so choose what is there rather
 * than making something new: `useGlobal(({ tasks }) => tasks)`.
 */
export function useGlobal(): Global;
export function useGlobal<Part>(choose: (global: Global) => Part): Part;
export function useGlobal(choose: (global: Global) => unknown = (global) => global): unknown {
  const store = useContext(GlobalContext);
  if (!store) throw new Error('This view stands outside of the client store');
  const read = () => choose(store.get());
  return useSyncExternalStore(store.onChange, read, read);
}

/** Gives a screen the whole client store as `global`. It is drawn again at each change, its memoised cells are not. */
export function withGlobalContext<Props extends { global: Global }>(
  Component: ComponentType<Props>,
): ComponentType<Omit<Props, 'global'>> {
  return function WithGlobal(props) {
    return createElement(Component, { ...props, global: useGlobal() } as Props);
  };
}
