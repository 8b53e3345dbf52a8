import type { Day, Milliseconds, WeekDayName } from '@/agenda/records';
import type { Rhythm } from '@/dates/rules/schedule';
import type { GoalRecord } from '@/folders/records';
import type { UserRecord } from '@/users/records';

/** goals/{goalId}/routine/{id}: a habit. A member's own uid as a field, set to true, hides it for them. */
export interface RoutineRecord {
  id: string;
  goalId: string;
  /** "OFFLINE_…". Habits edited offline carry it too: whether one is stored, its `id` tells. */
  offlineId?: string;
  userId?: string;
  title?: string;
  bgColors?: string[];
  icon?: string | null;
  /** False: a habit to quit, whose `dailyGoal` is the most that's allowed. */
  isStartHabit?: boolean;
  dailyGoal?: number;
  unit?: string | null;
  reminderEvery?: string | null;
  /** Missing: every day. Empty: none. */
  chosenDays?: WeekDayName[];
  recurrenceInterval?: 'DAILY' | 'WEEKLY' | 'MONTHLY';
  requiredDaysOfMonth?: number[];
  /** Each Nth week or month, counted from that of `countedFrom`. */
  interval?: number;
  countedFrom?: Day | null;
  /** The first day. Habits of earlier versions have the day of an edit here, and the first one where they were made. */
  intervalStartDate?: Day;
  /** What its days were before somebody changed them, by the first day on which that no longer held. */
  formerRhythms?: Record<Day, Rhythm>;
  /** "hh:mm a"; null: at any time of the day. */
  selectedTime?: string | null;
  /** Checking in starts a timer of `countDuration` minutes. */
  isTimelyRoutine?: boolean;
  countDuration?: number | null;
  categoryId?: string | null;
  dateCreated?: Milliseconds;
  dateCreatedFormatted?: Day;
  isCreatedDuringInitialSetup?: boolean;
  description?: string | null;
  lastUpdatedByAI?: Day;
  nextCheckUpDayByAI?: Day;

  /** Joined on reading or belonging to the screen: never stored. */
  goal?: GoalRecord | null;
  user?: UserRecord | null;
  rank?: number;
  lastFetchedAt?: Milliseconds;
  todaysData?: Partial<CheckinRecord> | null;
  total?: number;
  isFrozen?: boolean;
  timestamp?: Milliseconds;
}

/** goals/{goalId}/routine/{routineId}/users/{uid} */
export interface RoutineUserRecord {
  id: string;
  currentStreak?: number;
  longestStreak?: number;
  lastUpdated?: Milliseconds;
}

/** goals/{goalId}/routine/{routineId}/users/{uid}/checkins/{day}. One with only a note has no `total`. */
export interface CheckinRecord {
  total?: number;
  isFrozen?: boolean;
  note?: string;
  /** The day, spelled with one "t". */
  formatedDate?: Day;
  /** "MM-YYYY" */
  monthYear?: string;
  userId?: string;
  routineId?: string;
  goalId?: string;
  dateRestrictedTo?: Day;
  dateUpdated?: Milliseconds;
  lastUpdated?: Milliseconds;
}

/** What the client remembers of a habit's day, under "{routineId}_{day}". */
export interface RoutineCheckinCacheItem extends CheckinRecord {
  routineId: string;
  goalId: string;
  dateRestrictedTo: Day;
  timestamp?: Milliseconds;
  /** Counted tap by tap, and not set. */
  countsUp?: boolean;
}

/** What the habit editor hands back when it saves nothing itself. */
export interface RoutineDraftItem {
  routine: Partial<RoutineRecord> & { isNewStyleOfRoutines?: boolean; hasReminders?: boolean };
  reminders: RoutineReminderDraftItem[];
}

export interface RoutineReminderDraftItem {
  selectedHour: number;
  selectedMinute: number;
  /** 1 Sunday … 7 Saturday, or the day of the month. */
  selectedDay: number;
  isMonthly: boolean;
}

/** routine_templates/{id} */
export interface RoutineTemplateRecord extends RoutineDraftItem {
  id: string;
  categoryIds?: string[];
  isPublished?: boolean;
  totalUsage?: number;
}

/** routine_categories/{id} */
export interface RoutineCategoryRecord {
  id: string;
  title: string;
  description?: string;
  imageUrl?: string;
  isPublished?: boolean;
  isForOnBoarding?: boolean;
}
