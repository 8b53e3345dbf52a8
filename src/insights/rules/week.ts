import type { Milliseconds } from '@/agenda/records';
import { DAY } from '@/dates/rules/days';
import { getLastWeeksPerformanceChart, type ToldDay } from '@/users/rules/statistics';

/** How somebody did in the last week. */
export type WeekLevel = 'new' | 'no data' | 'weak' | 'better' | 'good' | 'great';

/** Below these averages, in percent. */
const LEVELS: [number, WeekLevel][] = [
  [1, 'no data'],
  [10, 'weak'],
  [50, 'better'],
  [70, 'good'],
];

/** Whoever joined in the last days has no week yet, and of others only the days since then count. */
export function levelOfWeek(
  history: readonly ToldDay[],
  joined: Milliseconds | undefined,
  now: Milliseconds,
): WeekLevel {
  const days = Math.floor(Math.abs(now - (joined ?? now)) / DAY);
  if (days <= 4) return 'new';
  const { data } = getLastWeeksPerformanceChart(history, days, now);
  const average = data.reduce((sum, percent) => sum + percent, 0) / Math.max(1, data.length);
  return LEVELS.find(([limit]) => average < limit)?.[1] ?? 'great';
}
