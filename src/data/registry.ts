import type { CalendarEventItem } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';

/** The round button that adds things to a screen. */
export interface PlusButton {
  show(): void;
  hide(): void;
  isVisible(): boolean;
}

/** Called through `GlobalModel`, which tells what they do. Whatever may not be mounted is optional. */
declare module '@/registry' {
  interface GlobalRegistry {
    // Of the client store
    refreshTasksAndNotes?: (
      item: TaskRecord | NoteRecord,
      isTask?: boolean,
      isUpdate?: boolean,
      isDelete?: boolean,
      isComplete?: boolean,
      refreshTimeline?: boolean,
    ) => void;
    refreshRoutines?: (routine: RoutineRecord, isUpdate?: boolean, isDelete?: boolean) => void;
    refreshGoals?: (goal: GoalRecord, isUpdate?: boolean, isDelete?: boolean) => void;
    /** Of a deleted event the `id` is enough. */
    refreshEvents?: (event: Partial<CalendarEventItem>, isUpdate?: boolean, isDelete?: boolean) => void;
    refreshUserDetails?: () => Promise<void>;
    getAllOfUserData?: (clearFirst?: boolean, updateTimeline?: boolean, timelineFlag?: boolean) => Promise<void>;

    // Of the home screen
    calculateMissionAndTodaysPoints?: (redraw?: boolean, timelineFlag?: boolean) => void;
    updateProgressBar?: () => void;
    /** While it is on, the home screen waits with rebuilding the day. */
    isWorkingOnTimeline?: boolean;

    /** Of the tasks screen. */
    mainPlusButton1?: PlusButton | null;
    /** Of the home screen. */
    mainPlusButton2?: PlusButton | null;
    /** A closing sheet doesn't bring the plus buttons back. */
    keepMainPlusHidden?: boolean;

    // A card that is being dragged over a project board
    currentYOffsetOfFocusedRow?: number | null;
    startYPointForVerticalScrolling?: number;
    currentScrollingColumnId?: string | number | null;
    previousY?: number;
    coeff?: number;
    scrollYOffset?: number;
    scrollInterval?: ReturnType<typeof setInterval> | null;
  }
}
