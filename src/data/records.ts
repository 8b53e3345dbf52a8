import type { Milliseconds } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';

export const OFFLINE_JOB_TYPE = Object.freeze({
  ROUTINE: 1,
  TASK: 2,
  NOTE: 3,
  EVENT: 4,
  ROUTINE_CHECKIN: 5,
  GOAL: 6,
} as const);
export type OfflineJobType = (typeof OFFLINE_JOB_TYPE)[keyof typeof OFFLINE_JOB_TYPE];

/** A change made offline. A flag that wasn't given is missing, not false. */
export interface OfflineJobItem {
  /** The changed record as the store holds it, with the moment it was queued. */
  item: { id?: string; timestamp?: Milliseconds; [field: string]: unknown };
  type: OfflineJobType;
  isUpdate?: boolean;
  isDelete?: boolean;
  isComplete?: boolean;
}

/** What the backend answers to a queue: all that it names under `accepted` may be dropped. */
export interface OfflineSyncReply {
  /** Positions in `storedJobs`, as `job` is. */
  accepted: number[];
  rejected: { job: number; reason: 'not-allowed' | 'invalid' | 'local-file' }[];
  /** The real ids of items that were made offline. */
  ids: Record<string, string>;
}

/** A folder in today's snapshot. */
export interface GoalSummaryItem
  extends Pick<GoalRecord, 'id' | 'lastUpdated' | 'dateCreated' | 'bgColors' | 'access_level' | 'totalTasks'> {
  title: string;
  isUpdatedToday: boolean;
  hasRoutines: boolean;
  totalRoutines: number;
  details: GoalRecord;
}

/** The active folders and today's habits, counted. */
export interface TodaysSnapshot {
  totalGoals: number;
  totalGoalsWithRoutines: number;
  totalRoutines: number;
  totalGoalsUpdatedToday: number;
  totalRoutinesUpdatedToday: number;
  allMyGoals: GoalSummaryItem[];
  allMyRoutines: RoutineRecord[];
}

export interface ReminderCounts {
  /** Folders with reminders, not reminders. */
  totalReminders: number;
  totalGoalsWithReminders: number;
  goalsWithReminders: string[];
  totalGoals: number;
}

/** A task or note found by its words. */
export interface SearchHitItem {
  attachmentId: string;
  attachmentType: 'TASK' | 'NOTE';
  text?: string;
  goalId: string;
}
