import type { ScreenNavigation } from '@/navigation/navigation';
import type { UserRecord } from '@/users/records';

declare module '@/registry' {
  interface GlobalRegistry {
    // The signed-in user and the network
    currentUser?: UserRecord;
    /** The user of the persisted store, for the time before the backend knows who is signed in. */
    storedUserId?: string | null;
    getCurrentUserId(): string | null | undefined;
    isOfflineMode: boolean;
    /** Lock of the run that schedules reminders when the app is left. */
    isProcessing: boolean;

    /** Of the folders screen: loads its list again. */
    refreshGoalContainer?: () => void;

    // Navigation
    /** Of the phone's home screen, for code that is no screen. */
    navigation?: ScreenNavigation;
    /** A folder is being opened from outside the lists of folders. */
    isFromOnBoarding?: boolean;
    /** Where the browser creates things; mounted beside the side bar. */
    creationSheet?: { show(): void; hide(): void };
  }
}
