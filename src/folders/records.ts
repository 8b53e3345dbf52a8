import type { Day, Milliseconds } from '@/agenda/records';
import type { BoardColumnRecord, CustomFieldRecord } from '@/projects/records';
import type { LabelRecord } from '@/tasks/records';
import type { PointFields, UserRecord } from '@/users/records';

/** What kind of folder it is. Goal folders carry no `typeCode`: read a missing one as GOAL. */
export const BOARD_TYPE = Object.freeze({ GOAL: 1, CANVAS: 2, PROJECT: 3, FOLDER: 4 } as const);
export type BoardType = (typeof BOARD_TYPE)[keyof typeof BOARD_TYPE];

/** The `deadLineDate` of a folder without a deadline: look at `hasDeadLine` first. */
export const NO_DEADLINE = 55555555;

export const GOAL_CONTENT_TYPE = Object.freeze({
  MILESTONES: 1,
  VISION_BOARD: 2,
  ROUTINES: 3,
  TASKS: 4,
  NOTES: 5,
} as const);
export type GoalContentType = (typeof GOAL_CONTENT_TYPE)[keyof typeof GOAL_CONTENT_TYPE];

export type AccessLevel = 'PRIVATE' | 'PUBLIC' | 'DEMO';

/** goals/{goalId}: a folder of any kind. */
export interface GoalRecord {
  /** The document's id, added on reading. */
  id: string;
  title?: string;
  description?: string;
  /** The owner. */
  userId?: string;
  typeCode?: BoardType;
  /** An older copy of the kind. */
  type?: number | 'PROJECT';
  type_SPELLED_OUT?: 'CANVAS';
  isFolder?: boolean;
  isChildGoal?: boolean;
  /** Old copies of shared folders name the folder to read in their place. */
  ownerGoalId?: string;
  isFromTemplate?: boolean;
  submittedByUserId?: string;
  createdByGoalMate?: boolean;

  /** May lie ahead: the folder hasn't started yet. */
  dateCreated?: Milliseconds;
  lastUpdated?: Milliseconds;
  hasDeadLine?: boolean;
  deadLineDate?: Milliseconds;
  /** False in every living folder: completion is kept for each member. */
  isCompleted?: boolean;
  isMarkedCompletedByOwner?: boolean;
  dateCompleted?: Milliseconds | null;

  bgColors?: string[];
  fixedGoalBackground?: string | null;
  rank?: number;
  goalContentsOrder?: { id: GoalContentType; title: string; index: number }[];

  access_level?: AccessLevel;
  isSharedByLink?: boolean;
  workspaceId?: string | null;
  categoryId?: string | null;
  categoryCode?: number | string | null;
  categoryNameForSearch?: string;

  totalUsers?: number;
  /** Who was asked in and hasn't answered, but can read it. The backend counts them. */
  totalInvited?: number;
  totalTasks?: number;
  totalNotes?: number;
  totalImages?: number;
  totalRoutines?: number;
  totalReadings?: number;
  totalItems?: number;
  totalLikes?: number;
  totalImpressions?: number;
  totalComments?: number;
  hasComments?: boolean;
  latestComment?: string | null;

  lastUpdatedBy?: string;
  lastUpdateDesc?: string;
  lastUpdateType?: string;

  milestones?: string[];
  isQuantifiable?: boolean | null;
  endGoal?: number | null;
  unit?: string | null;
  /** Always 0 here: look at the member's record. */
  currentProgress?: number;
  lastProgress?: number;

  columns?: BoardColumnRecord[];
  customFields?: CustomFieldRecord[];
  labelsArray?: LabelRecord[];

  /** Joined on reading, never stored in the folder. */
  timelineId?: string;
  /** Its owner has put the person out. Who has the link may still look. */
  isShut?: boolean;
  timelineData?: UserTimelineRecord | null;
  myGoalData?: GoalMemberRecord | null;
}

export type MemberStatus = 'OWNER' | 'PENDING' | 'ACCEPTED';

/** goals/{goalId}/users/{uid} */
export interface GoalMemberRecord extends PointFields {
  id: string;
  /** Missing where only the folder's chat has made the record: no membership. */
  status?: MemberStatus;
  dateCreated?: Milliseconds;
  lastUpdated?: Milliseconds;
  invitedBy?: string;
  /** The folder was open to all then, or once had been, and nobody had asked them. Only the backend says so. */
  hasSelfJoined?: boolean | null;
  isCompleted?: boolean;
  dateCompleted?: Milliseconds | null;
  currentProgress?: number;
  lastProgressUpdate?: Milliseconds;
  completedMilestones?: string[];
  /** When `completedMilestones` last changed. */
  lastUpdate?: Milliseconds;
  deadlineReminderId?: string | null;
  deadlineEventId?: string | null;
  shouldReceivePostNotifications?: boolean;
  /** Written here, too, when a completed folder is reopened. */
  deadLineDate?: Milliseconds;
  hasDeadLine?: boolean;
  isMarkedCompletedByOwner?: boolean;
}

/** users/{uid}/timeline/{id}: the person's own list of their folders. */
export interface UserTimelineRecord {
  id: string;
  goalId: string;
  /** The folder's owner. */
  userId?: string;
  /** JOINED, or for an own folder what its `access_level` was at the start. */
  type: 'JOINED' | AccessLevel;
  isPrivate?: boolean;
  isCompleted?: boolean;
  dateCreated?: Milliseconds;
  dateJoined?: Milliseconds;
  dateCompleted?: Milliseconds | null;
  lastUpdated?: Milliseconds;
  categoryId?: string;
}

/** A folder as lists of a person's folders hold it. */
export interface UserGoalItem extends Omit<GoalRecord, 'timelineData'> {
  /** The folder alone. */
  details: GoalRecord;
  /** Null in somebody else's list. */
  timelineData: UserTimelineRecord | null;
}

/** goals/{goalId}/images/{id}: a picture, video or link of the vision board. */
export interface BoardImageRecord {
  id: string;
  /** Of a video the still picture. */
  url: string;
  backupUrl?: string;
  /** Kept by older items: show it in place of `url`. */
  firebaseUrl?: string;
  videoUrl?: string;
  linkUrl?: string;
  title?: string;
  caption?: string | null;
  type?: 'image';
  isVideo?: boolean;
  userId?: string;
  dateCreated?: Milliseconds;
  randomSelector?: number;
}

/** With its folder, and whoever added it. */
export type PictureItem = BoardImageRecord & { goalId: string; user?: Partial<UserRecord> };

/** What the check-in history tells of a day. */
export interface DayProgressItem {
  date: Day;
  /** 0 to 1 */
  routineAndTasksProgress: number;
  isComplete: boolean;
  isPartial: boolean;
  totalRoutines: number;
  totalTasks: number;
}
