import { APP_VERSION } from '@/configuration';
import { LocalStore } from '@/data/LocalStore';
import type { GlobalOperations } from '@/store/GlobalContext';
import { Ntrans } from '@/translations/Ntrans';
import type { State } from './state';

/** What stands over the screens. */
export function makeLook(state: State) {
  /** Shows the badge until the notes of this version have been seen. */
  const checkReleaseNotes = async (markSeen = false): Promise<void> => {
    if (!Ntrans.getT(Ntrans.getAll().new_release_notes_12_7_3)) return;
    if (markSeen) await LocalStore.setValue(APP_VERSION, 'TRUE');
    else state.set({ showReleaseNotesBadge: !(await LocalStore.getValue(APP_VERSION)) });
  };

  const operations = {
    setShowReleaseNotesModal(showReleaseNotesModal) {
      state.set({ showReleaseNotesModal });
      if (!showReleaseNotesModal) void checkReleaseNotes(true);
    },
    setShowReleaseNotesBadge: (showReleaseNotesBadge) => state.set({ showReleaseNotesBadge }),
    setShowPointsOnStatsTab: (showPointsOnStatsTab) => state.set({ showPointsOnStatsTab }),
    showHabitWelcomeModal: (showNewHabitWelcome = true) => state.set({ showNewHabitWelcome }),
    setIsOnBoarding: (isOnBoarding) => state.set({ isOnBoarding }),
    setCalendarMarkedDates: (calendarMarkedDates = []) => state.set({ calendarMarkedDates }),
    setIsCalendarPermissionsGranted: (isCalendarPermissionsGranted) => state.set({ isCalendarPermissionsGranted }),
    setActiveScreen: (activeScreen) => state.set({ activeScreen }),
  } satisfies Partial<GlobalOperations>;
  return { operations, checkReleaseNotes };
}
