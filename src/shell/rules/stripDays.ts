import { type DayNumber, dayText } from '@/dates/rules/days';
import type { StripCalendarDay } from '@/store/records';

const DAYS_AROUND = 7;

/** A week back, today, a week ahead. */
export const stripDays = (today: DayNumber): StripCalendarDay[] =>
  Array.from({ length: 2 * DAYS_AROUND + 1 }, (_, index) => ({
    dateFormatted: dayText(today + index - DAYS_AROUND),
    isToday: index === DAYS_AROUND,
  }));
