import moment from 'moment';
import type { Day, Milliseconds } from '@/agenda/records';
import { type DayNumber, dayNumber, dayText, toDayNumber, type When, weekdayOf } from '@/dates/rules/days';
import type { DayProgressItem } from '@/folders/records';

/** A day of a chart. */
export interface CheckinDay {
  /** 0 to 1. */
  progress: number;
  formattedDate: Day;
  date: Date;
  color: string;
}

export function checkinDays(
  history: readonly DayProgressItem[],
  colors: { complete: string; partial: string },
): CheckinDay[] {
  return history.map(({ date, routineAndTasksProgress, isComplete, isPartial }) => ({
    progress: routineAndTasksProgress || 0,
    formattedDate: date,
    date: new Date(Number(date.slice(6)), Number(date.slice(0, 2)) - 1, Number(date.slice(3, 5))),
    color: isComplete ? colors.complete : isPartial ? colors.partial : 'gray',
  }));
}

interface PerformanceChart {
  /** Percent. */
  data: number[];
  routinePerformanceArray: { labels: string[]; datasets: { data: number[] }[] } | [];
}

/** Older backends don't say how much was due. */
export type ToldDay = Pick<DayProgressItem, 'date' | 'routineAndTasksProgress'> &
  Partial<Pick<DayProgressItem, 'totalRoutines' | 'totalTasks'>>;

/** Today and the six days before it, oldest first, at most `count`. Who had a day off didn't fail on it. */
export function getLastWeeksPerformanceChart(
  history: readonly ToldDay[] | null = [],
  count = 8,
  now: When = Date.now(),
): PerformanceChart {
  const today = toDayNumber(now);
  const days = new Map<DayNumber, number>();
  for (const { date, routineAndTasksProgress, totalRoutines, totalTasks } of history ?? []) {
    if (totalRoutines === 0 && totalTasks === 0) continue;
    const day = dayNumber(date);
    if (day === null || day > today || day <= today - 7 || days.has(day)) continue;
    days.set(day, (routineAndTasksProgress || 0) * 100);
  }
  if (!days.size) return { data: [], routinePerformanceArray: [] };
  const shown = [...days].sort(([one], [other]) => one - other).slice(-count);
  const data = shown.map(([, percent]) => percent);
  const labels = shown.map(([day]) => moment.weekdaysShort(weekdayOf(day)));
  return { data, routinePerformanceArray: { labels, datasets: [{ data }] } };
}

/** The days between the two, then these and today, each once. */
export function getDatesBetweenTwoDates(start: When, end: When, now: Milliseconds = Date.now()): Day[] {
  const [first, last] = [toDayNumber(start), toDayNumber(end)];
  const between = Array.from({ length: Math.max(0, last - first - 1) }, (_, index) => first + 1 + index);
  return [...new Set([...between, first, last, toDayNumber(now)])].map(dayText);
}
