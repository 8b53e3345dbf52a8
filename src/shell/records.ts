import type { CalendarEventItem, Day } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';

/** The client's copy of what a person has. */
export interface UserLists {
  goals: GoalRecord[];
  routines: RoutineRecord[];
  /** Without one-off tasks that are done. */
  tasks: TaskRecord[];
  notes: NoteRecord[];
  /** Those around today. */
  events: CalendarEventItem[];
}

/** A day of the calendar strip. */
export interface StripCalendarDay {
  /** Of the weekday: "MO" on phones, "MONDAY" in browsers. */
  title: string;
  dateFormatted: Day;
  date: Date;
  /** Of the month. */
  day: number;
  month: string;
  year: string;
  color: string;
  isToday: boolean;

  /** Added by the home screen. */
  hasEvent?: boolean;
  events?: CalendarEventItem[];
  totalEvents?: number;
  didGetEvents?: boolean;
}
