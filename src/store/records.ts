import type { CalendarEventItem, Day } from '@/agenda/records';
import type { StoredLists } from '@/data/records';

/** The client's copy of what a person has. One-off tasks that are done aren't in it. */
export interface UserLists extends StoredLists {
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
