import type { Global, GlobalOperations, GlobalState, GlobalStore } from '@/store/GlobalContext';
import type { UserLists } from '@/store/records';

export const NO_LISTS: UserLists = { goals: [], routines: [], tasks: [], notes: [], events: [] };

/** What ends with the person who is signed in. */
const personal = (): Partial<GlobalState> => ({
  ...NO_LISTS,
  currentUser: { id: '', name: 'User' },
  isDataReady: false,
  isLoading: false,
  isSyncingOfflineJobs: false,
  todaysProgress: {},
  routineCheckins: {},
  routineInitFuncs: {},
  initialEventsForLookAhead: null,
  calendarMarkedDates: [],
  totalEventsCreatedWithNorim: 0,
  pointsCount: 0,
  notificationCount: 0,
  notificationTotal: 0,
  profilePic: null,
  categories: undefined,
});

const initialState = (): GlobalState =>
  ({
    ...personal(),
    isOfflineMode: false,
    stripCalendarDays: [],
    isCalendarPermissionsGranted: false,
    showPointsOnStatsTab: true,
    showNewHabitWelcome: false,
    showReleaseNotesBadge: false,
    showReleaseNotesModal: false,
    isOnBoarding: false,
    activeScreen: 'home',
  }) as GlobalState;

export type State = ReturnType<typeof makeState>;

/** Holds the store's values and tells views of each change. */
export function makeState() {
  let value = initialState() as Global;
  const listeners = new Set<() => void>();

  const set = (changes: Partial<GlobalState>): void => {
    value = { ...value, ...changes };
    for (const listener of [...listeners]) listener();
  };
  const onChange: GlobalStore['onChange'] = (listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
  return {
    get: (): Global => value,
    set,
    onChange,
    offer: (operations: GlobalOperations) => {
      value = { ...value, ...operations };
    },
    forgetPerson: () => set(personal()),
  };
}
