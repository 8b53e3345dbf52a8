import type { Day } from '@/agenda/records';
import { dayText } from '@/dates/rules/days';

export interface FocusDay {
  day: Day;
  seconds: number;
}

const DAYS = 5;

/** Whole minutes of the last five days, today last. */
export function minutesOfLastDays(history: readonly FocusDay[], today: number): { day: Day; minutes: number }[] {
  const seconds = new Map(history.map((each) => [each.day, each.seconds]));
  return Array.from({ length: DAYS }, (_, index) => {
    const day = dayText(today - DAYS + 1 + index);
    return { day, minutes: Math.round((seconds.get(day) ?? 0) / 60) };
  });
}
