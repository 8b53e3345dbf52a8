import type { Day } from '@/agenda/records';
import type { ParamsOf } from '@/navigation/go';

/** The round button that adds things to a screen. */
export interface PlusButton {
  show(): void;
  hide(): void;
  isVisible(): boolean;
}

/** Called through `GlobalModel`, which tells what they do. Whatever may not be mounted is optional. */
declare module '@/registry' {
  interface GlobalRegistry {
    // Of the home screen
    calculateMissionAndTodaysPoints?: (options: { scrollToNow: boolean }) => void;
    /** What is added stands on it, unless somebody says otherwise. */
    shownDay?: Day;
    /** What the open page has lists of: its "+" makes one more. */
    shownKind?: ParamsOf<'add'>['selectedCat'];
    updateProgressBar?: () => void;

    /** Of the tasks screen. */
    mainPlusButton1?: PlusButton | null;
    /** Of the home screen. */
    mainPlusButton2?: PlusButton | null;
    /** A closing sheet doesn't bring the plus buttons back. */
    keepMainPlusHidden?: boolean;
  }
}
