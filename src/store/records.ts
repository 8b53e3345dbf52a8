import type { CalendarEventItem, Day } from '@/agenda/records';
import type { StoredLists } from '@/data/records';

/** The client's copy of what a person has. One-off tasks that are done aren't in it. */
export interface UserLists extends StoredLists {
  /** Those around today. */
  events: CalendarEventItem[];
}

/** A day of the calendar strip. */
export interface StripCalendarDay {
  dateFormatted: Day;
  isToday: boolean;
}
