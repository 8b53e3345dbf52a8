import { type DayOf, localDay, toDayNumber, type When } from '@/dates/rules/days';
import { isDueOn } from '@/dates/rules/schedule';
import type { RoutineRankingItem } from '@/users/records';
import type { RoutineRecord } from '../records';

/** The habits due on a day, since the day they were made. */
export function routinesDueOn<T extends RoutineRecord>(
  routines: readonly T[],
  when: When,
  dayOf: DayOf = localDay,
): T[] {
  const day = toDayNumber(when, dayOf);
  return routines.filter((routine) => isDueOn(routine, day));
}

/** In the person's own order. Habits made since they last arranged them stand first, the newest at the top. */
export function arrangeRoutinesBasedOnRank<T extends RoutineRecord>(
  routines: readonly T[],
  rankings: readonly RoutineRankingItem[] = [],
): (T & { rank: number })[] {
  const places = new Map(rankings.map(({ id, index }) => [id, index]));
  return routines
    .map((routine) => ({ ...routine, rank: places.get(routine.id) ?? -(routine.dateCreated ?? 0) }))
    .sort((a, b) => a.rank - b.rank);
}

export const isHiddenFor = (routine: object, uid: string): boolean => !!(routine as Record<string, unknown>)[uid];
