import { twoDigits } from '@/dates/rules/times';

/** "YYYY-MM-DD" */
const dateText = (year: number, month: number, day: number): string =>
  `${year}-${twoDigits(month + 1)}-${twoDigits(day)}`;

/**
 * The day that is chosen when somebody moves to a month, from 0: in the month of today's name the same day, as far as
 * that month has it, else the first.
 */
export function dayToChoose(year: number, month: number, today: Date): string {
  const length = new Date(year, month + 1, 0).getDate();
  return dateText(year, month, month === today.getMonth() ? Math.min(today.getDate(), length) : 1);
}
