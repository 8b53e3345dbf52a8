/** "YYYY-MM-DD" */
const dateText = (year: number, month: number, day: number): string =>
  [`${year}`, `${month + 1}`.padStart(2, '0'), `${day}`.padStart(2, '0')].join('-');

/**
 * The day that is chosen when somebody moves to a month, from 0: in the month of today's name the same day, as far as
 * that month has it, else the first.
 */
export function dayToChoose(year: number, month: number, today: Date): string {
  const length = new Date(year, month + 1, 0).getDate();
  return dateText(year, month, month === today.getMonth() ? Math.min(today.getDate(), length) : 1);
}

/** Weeks as rows. Places before the first day and after the last one are null. */
export function weeksOf<T>(days: readonly T[], firstDayOfMonth: Date, firstWeekday: number): (T | null)[][] {
  const before = (firstDayOfMonth.getDay() - firstWeekday + 7) % 7;
  const places: (T | null)[] = [...Array<null>(before).fill(null), ...days];
  while (places.length % 7) places.push(null);
  return Array.from({ length: places.length / 7 }, (_, week) => places.slice(week * 7, week * 7 + 7));
}
