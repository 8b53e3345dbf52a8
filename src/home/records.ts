import type {
  AppleReminderItem,
  CalendarEventItem,
  Day,
  DurationItem,
  EmptySlot,
  Milliseconds,
} from '@/agenda/records';
import type { RoutineRecord } from '@/habits/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';

export const TIMELINE_ITEM_TYPE = Object.freeze({
  Routine: 1,
  Event: 2,
  Task: 3,
  /** Stands in a day without items. */
  Empty: 4,
  /** Carries a ready-made drawing. */
  Control: 6,
  Note: 7,
} as const);
export type TimelineItemType = (typeof TIMELINE_ITEM_TYPE)[keyof typeof TIMELINE_ITEM_TYPE];

/** What the day view adds to a record. */
interface OnTimeline {
  type: TimelineItemType;
  /** "hh:mm a"; missing without a time. */
  time?: string | null;
  selectedTime?: string | null;
  isAllDay?: boolean;
  allDay?: boolean;
  /** The start. */
  timestamp?: Milliseconds;
  endTime?: Milliseconds;
  durationInMinutes?: number | null;
  /** Minutes; of tasks hours and minutes. */
  duration?: number | DurationItem | null;
  /** Pixels. */
  height?: number;
}

type Placed<T> = Omit<T, keyof OnTimeline> & OnTimeline;

/** A habit, event, task or note on the day view. */
export type TimelineItem = { id: string; title?: string; text?: string; userId?: string | null; dailyGoal?: number } & (
  | Placed<RoutineRecord>
  | Placed<CalendarEventItem>
  | Placed<TaskRecord>
  | Placed<AppleReminderItem>
  | Placed<NoteRecord>
);

/** Items that start together. The row of untimed items has the text "All day" as `date` and no `timestamp`. */
export interface TimelineRow {
  /** The start as JavaScript writes dates, or a moment in another time zone. */
  date: string | Date;
  timestamp?: Milliseconds;
  ogItem?: boolean;
  /** The longest first. */
  data: TimelineItem[];
  longestDurationItem?: number;
  highlightHeight?: string;
  highlightTop?: number;
  isAllDay?: boolean;
  isEmpty?: boolean;
  isNow?: boolean;
}

interface OnTree {
  id: string;
  timestamp?: Milliseconds;
  endTime?: Milliseconds;
  title?: string;
  time?: string | null;
  duration: number;
  date: string | Date;
  /** Pixels. */
  height: number;
  type: TimelineItemType;
  data: TimelineItem[];
}

/** A row drawn at the top level, with the later rows that overlap it inside. */
export interface TimelineNode extends OnTree {
  intersections: TimelineChildNode[];
  /** Everything inside at any depth, by start. */
  allIntersections?: TimelineChildNode[];
}

export interface TimelineChildNode extends OnTree {
  parentHeight: number;
  intersections?: TimelineChildNode[];
}

/** One busy row of a day, as widgets and notifications take it. */
export interface BusySlot {
  id: string;
  type: TimelineItemType;
  timestamp?: Milliseconds;
  duration: number;
  time: string;
  date: string | Date;
  dailyGoal: number;
  userId?: string | null;
  title: string;
  totalItems: number;
}

/** A day of the look-ahead. */
export interface LookAheadDay {
  timestamp: Milliseconds;
  dateFormattedNorimStyle: Day;
  /** "YYYY-MM-DD" */
  date: string;
  items: TimelineRow[];
  hasEvent?: boolean;
  hasTask?: boolean;
  hasRoutine?: boolean;
  emptySlots?: EmptySlot[];
}
