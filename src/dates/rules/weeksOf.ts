/** What stands for the days from Sunday on, in the order of a week that begins on another one. */
export const inWeekOrder = <T>(days: readonly T[], firstWeekday: number): T[] => [
  ...days.slice(firstWeekday),
  ...days.slice(0, firstWeekday),
];

/** Weeks as rows. Places before the first day and after the last one are null. */
export function weeksOf<T>(days: readonly T[], firstDayOfMonth: Date, firstWeekday: number): (T | null)[][] {
  const before = (firstDayOfMonth.getDay() - firstWeekday + 7) % 7;
  const places: (T | null)[] = [...Array<null>(before).fill(null), ...days];
  while (places.length % 7) places.push(null);
  return Array.from({ length: places.length / 7 }, (_, week) => places.slice(week * 7, week * 7 + 7));
}
