import type { Day, DurationItem, Frequency, FrequencyItem, Milliseconds, WeekDay } from '@/agenda/records';
import type { Rhythm } from '@/dates/rules/schedule';
import type { GoalRecord } from '@/folders/records';
import type { FileAttachmentItem } from '@/media/records';
import type { BoardColumnRecord } from '@/projects/records';
import type { UserRecord } from '@/users/records';

/** A label, category or choice. */
export interface LabelRecord {
  id: string | number;
  /** Lists made elsewhere may carry only `title`: show `text`, else `title`. */
  text?: string;
  title?: string;
  color?: string;
}

export interface TaskPriorityItem {
  id: 'NONE' | 'HIGH' | 'MEDIUM' | 'LOW';
  title: string;
  color: string;
}

export interface SubTaskRecord {
  id: string;
  text: string;
  isCompleted?: boolean;
}

export interface TaskDependencyRecord {
  taskId: string;
  goalId: string;
}

export type RecurrenceInterval = 'DAILY' | 'WEEKLY' | 'MONTHLY' | 'YEARLY';

/** The days on which a member ticked a repeating task off, in the field `{uid}_completions`. */
export type Completions = { [field in `${string}_completions`]?: Day[] };

/** What the editor writes of tasks and notes alike. */
interface ItemFields {
  id: string;
  goalId: string;
  userId?: string | null;
  /** "OFFLINE_…". Items edited offline carry it too: whether one is stored, its `id` tells. */
  offlineId?: string;
  text?: string;
  title?: string;
  details?: string | null;
  dateCreated?: Milliseconds;
  lastUpdated?: Milliseconds;

  hasDueDate?: boolean | null;
  /** It and `time` are what a calendar and a clock on the wall show, wherever the person is. `dueTime.ts` reads them. */
  dueDate?: Day | null;
  /** Only for others who read it: written together with those two, it decides nothing. */
  dueDateTimestamp?: Milliseconds | null;
  /** "hh:mm a" */
  time?: string | null;
  duration?: DurationItem | null;
  durationInMinutes?: number | null;
  /** Somebody is reminded of it. */
  isAlertMe?: boolean;
  /** Who. Older items don't say: then it is whoever made them. */
  alertedUsers?: string[];

  isRecurrent?: boolean;
  recurrenceInterval?: RecurrenceInterval;
  /** Each Nth week or month, counted from that of `countedFrom`. */
  interval?: number;
  countedFrom?: Day | null;
  /** Since when it repeats. No edit moves it. */
  intervalStartDate?: Day;
  /** What its days were before somebody changed them, by the first day on which that no longer held. */
  formerRhythms?: Record<Day, Rhythm>;
  /** Missing: every day. */
  chosenDays?: WeekDay[];
  requiredDaysOfMonth?: number[];
  requiredDays?: number[];
  selectedFrequency?: FrequencyItem;
  frequency?: Frequency;

  chosenTaskPriority?: TaskPriorityItem | null;
  /** In a project the column, without its cards. */
  chosenTaskStatus?: Partial<BoardColumnRecord> | null;
  columnId?: number | null;
  position?: number | null;
  index?: number | null;
  labelsArray?: LabelRecord[] | null;
  categoryId?: string | null;
  cover?: string | null;
  isPlaceholder?: boolean;
  /** By the custom field's id. */
  itemCustomValuesObject?: Record<string, string>;

  /** Assignees. On a task with a due date: missing means everybody, empty means nobody. */
  usersArray?: string[];
  subTasks?: SubTaskRecord[];
  dependenciesArray?: TaskDependencyRecord[];
  filesArray?: FileAttachmentItem[];
  imageUrl?: string | null;
  thumbnail?: string | null;
  isCompleted?: boolean;

  /** Where it lay before it came into this folder, the last one first. What was said of it there stays there. */
  formerPlaces?: Pick<TaskRecord, 'id' | 'goalId'>[];

  /** Joined on reading or belonging to the screen: never stored. */
  user?: UserRecord | null;
  goal?: GoalRecord | null;
  timestamp?: Milliseconds;
  rank?: number;
  /** Of a tick on its way to the backend: the day for which it counts. */
  dateRestrictedTo?: Day;
}

/** goals/{goalId}/task/{id} */
export interface TaskRecord extends ItemFields, Completions {
  isDemo?: boolean;
  /** The description of older tasks, shown in place of `details`. */
  body?: string | null;
  description?: string | null;
  /** When completion last changed; `lastUpdated` is the last save. */
  lastUpdate?: Milliseconds;
  updateByUserId?: string;
  dateArchived?: Milliseconds | null;
  dateArchivedFormatted?: Day | null;
  /** Set on archived tasks, which live in archived_tasks/{id}. */
  archivedByUserId?: string | null;
}

/** goals/{goalId}/diary/{id}. Its `imageUrl` is the only attachment: `filesArray` is always stored empty. */
export interface NoteRecord extends ItemFields {
  color?: string;
  /** Who has changed its words last. Missing: nobody but its author. */
  updateByUserId?: string;
}

/** task_comments/{goalId}/{taskId}/{ms}_{random} */
export interface TaskCommentRecord {
  text: string;
  userId: string;
  dateCreated: Milliseconds;
  dateCreatedFormatted: Day;
  taskId: string;
}

/** task_history/{goalId}/{taskId}/{ms}_{random} */
export interface TaskHistoryRecord extends TaskCommentRecord {
  /** What an edit changed. */
  array?: TaskChangeRecord[];
}

export interface TaskChangeRecord {
  userId: string;
  changedProp: string;
  oldValue: unknown;
  newValue: unknown;
  readableText: string;
  updatedDate: Milliseconds;
  updatedDateFormatted: Day;
}

/**
 * completed_tasks/{uid}/completed_tasks/{day}/{taskId}: JSON with `id` and `goalId`. Older ones hold the whole task as it
 * was then: read nothing else from them.
 */
export type CompletedTaskRecord = string;

/** task_rankings/{uid} and note_rankings/{uid} hold lists of these. */
export interface TaskRankingRecord {
  id: string;
  rank: number;
  /** When the person has put it there; 0 or missing: never. Early apps say it of none. */
  movedAt?: Milliseconds;
}
