import { type Frequency, WEEK_DAYS, type WeekDay } from '@/agenda/records';

export const MONTH_DAYS: readonly number[] = Array.from({ length: 31 }, (_, index) => index + 1);

interface Reset {
  chosenDays?: WeekDay[];
  requiredDaysOfMonth?: number[];
}

/** What else changes when a frequency is pressed. Days that the frequency before the press used are kept. */
export function resetsOf(before: Frequency | undefined, todayOfMonth: number): Reset {
  return {
    ...(before !== 'weekly' && { chosenDays: [...WEEK_DAYS] }),
    ...(before !== 'monthly' && { requiredDaysOfMonth: [todayOfMonth] }),
  };
}

/** Without the day, or with it at the end; null when it is the last one, which stays. */
export function toggled<T>(selection: readonly T[], day: T): T[] | null {
  if (!selection.includes(day)) return [...selection, day];
  return selection.length === 1 ? null : selection.filter((other) => other !== day);
}

/** No days given means all of them. Days come from stored records, so only their titles are compared. */
export function chosenWeekDays(value: readonly Pick<WeekDay, 'title'>[]): WeekDay[] {
  if (value.length === 0) return [...WEEK_DAYS];
  return value.flatMap(({ title }) => WEEK_DAYS.filter((day) => day.title === title));
}

/** The same for days of the month, among them those that a short month lacks. */
export function chosenMonthDays(value: readonly (number | string)[]): number[] {
  if (value.length === 0) return [...MONTH_DAYS];
  return value.map(Number).filter((day) => MONTH_DAYS.includes(day));
}
