import type { CalendarEventItem, Milliseconds, ReminderRecord } from '@/agenda/records';
import type { GoalMemberRecord, GoalRecord } from '@/folders/records';
import type { RoutineCheckinCacheItem, RoutineRecord } from '@/habits/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import type { UserRecord } from '@/users/records';

interface KindRow {
  /** Its `type` in the offline queue. */
  jobType: number;
  /** The client store's list of it, under the same name in the saved copy and in the backend's replies. */
  list?: string;
  /** Where its documents lie inside of a folder, and the folder's field that counts them. */
  collection?: string;
  counter?: string;
}

/**
 * What a person's work is made of. Lists, saved copy, offline queue and the backend's sync all read this table: a new
 * kind is a new row, with its record in `KindRecords`. What lies in something else stands below it.
 */
export const KINDS = Object.freeze({
  goal: { jobType: 6, list: 'goals' },
  routine: { jobType: 1, list: 'routines', collection: 'routine', counter: 'totalRoutines' },
  task: { jobType: 2, list: 'tasks', collection: 'task', counter: 'totalTasks' },
  note: { jobType: 3, list: 'notes', collection: 'diary', counter: 'totalNotes' },
  /** Calendars keep them. */
  event: { jobType: 4 },
  checkin: { jobType: 5 },
  /** What a person keeps about themself, and what they are to a folder. */
  person: { jobType: 7 },
  member: { jobType: 8 },
  /** All else that is written together: what people say to each other, pictures on a vision board. */
  bundle: { jobType: 9 },
  /** Of a folder or habit. All phones of the person ring by them. */
  reminder: { jobType: 10, list: 'reminders' },
} as const satisfies Record<string, KindRow>);

export interface KindRecords {
  goal: GoalRecord;
  routine: RoutineRecord;
  task: TaskRecord;
  note: NoteRecord;
  event: Partial<CalendarEventItem>;
  checkin: RoutineCheckinCacheItem;
  person: Partial<UserRecord> & { id: string };
  member: Partial<GoalMemberRecord> & { id: string; goalId: string };
  bundle: BundleRecord;
  reminder: ReminderRecord;
}

export interface DocumentWrite {
  path: string;
  /** Those that change; null deletes it. */
  fields: Record<string, unknown> | null;
  /** What stood there when the person began: of `fields` only what differs is theirs. It isn't made anew if it is gone. */
  opened?: Record<string, unknown>;
  /** Counters, and by how much. */
  raise?: Record<string, number>;
}

/** Several writes, all or none: a message with all that follows from it. */
export interface BundleRecord {
  id: string;
  /** What somebody has written in it. */
  text?: string;
  goalId?: string;
  taskId?: string;
  /** The first one holds the words, if any document does. */
  documents: DocumentWrite[];
  /** Entries of the realtime tree. */
  entries?: { path: string; value: unknown }[];
  /** What tells others. Whom it may not reach, it doesn't. */
  news?: DocumentWrite[];
}

export type Kind = keyof typeof KINDS;
export type OfflineJobType = (typeof KINDS)[Kind]['jobType'];
type ListedKind = { [K in Kind]: (typeof KINDS)[K] extends { list: string } ? K : never }[Kind];

/** Of a person's work what the backend keeps; their events lie in calendars. */
export type StoredLists = { [K in ListedKind as (typeof KINDS)[K]['list']]: KindRecords[K][] };

export const LIST_NAMES = Object.values(KINDS).flatMap((row) => ('list' in row ? row.list : []));

export type How = 'made' | 'edited' | 'removed' | 'done' | 'reopened';

/** Calendars keep events, a check-in takes the place of the day's last one, what was said stays, and a reminder is made anew. */
export type EditedKind = Exclude<Kind, 'event' | 'checkin' | 'bundle' | 'reminder'>;

/** A person and their memberships come and go in other ways. */
type MadeKind = Exclude<Kind, 'person' | 'member' | 'checkin'>;

/** What somebody has made of a record. */
export interface Edit<K extends EditedKind = EditedKind> {
  kind: K;
  /** As they saw it before: only what differs from it is theirs, all else may have been changed by others since. */
  opened: KindRecords[K];
  item: KindRecords[K];
  how: K extends 'task' ? 'edited' | 'done' | 'reopened' : 'edited';
}

/** A record takes the place of one in another folder: both happens, or none. */
export type Move<K extends 'task' | 'note' = 'task' | 'note'> = {
  [Each in K]: {
    kind: Each;
    item: KindRecords[Each];
    how: 'made';
    /** As the person saw it there. */
    movedFrom: KindRecords[Each];
  };
}[K];

/** What has happened to a record. */
export type RecordChange =
  | { [K in EditedKind]: Edit<K> }[EditedKind]
  | { [K in MadeKind]: { kind: K; item: KindRecords[K]; how: 'made' | 'removed' } }[MadeKind]
  | Move
  /** Without `opened` all of it is new: the day's count, and what else is known of the day. */
  | { kind: 'checkin'; item: RoutineCheckinCacheItem; opened?: RoutineCheckinCacheItem | null; how: 'made' }
  | { kind: 'goal'; item: Pick<GoalRecord, 'id'> & Partial<Seen>; how: 'removed' };

/** What somebody had seen of others' work in a folder: all until `shownAt`, and later changes by their names. */
export interface Seen {
  shownAt: Milliseconds;
  shown: string[];
  /** They have said that the rest shall go as well. */
  isAllToGo?: true;
}

/** A change made offline. */
export interface OfflineJobItem {
  /** The changed record as the store holds it, with the moment it was queued. */
  item: { id?: string; timestamp?: Milliseconds; [field: string]: unknown };
  type: OfflineJobType;
  /** The record before the change; null where there was none. Missing in jobs of older apps, which replace all of it. */
  opened?: object | null;
  /** Of a new record that takes the place of one in another folder: that one, as it was known here. */
  movedFrom?: { id: string };
  isUpdate?: boolean;
  isDelete?: boolean;
  isComplete?: boolean;
}

/**
 * "gone": somebody has deleted the record. "used": others have gone on in what was to be deleted. "full": the folder.
 */
export type RefusalReason = 'not-allowed' | 'invalid' | 'local-file' | 'gone' | 'used' | 'full' | 'too-many';

/** What the backend answers to a queue: all that it names under `accepted` may be dropped. */
export interface OfflineSyncReply {
  /** Positions in `storedJobs`, as `job` is. */
  accepted: number[];
  rejected: { job: number; reason: RefusalReason }[];
  /** What others have changed, too, as it is stored now. */
  merged?: { job: number; record: object }[];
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
