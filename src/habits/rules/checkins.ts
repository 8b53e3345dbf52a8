import { dayText, toDayNumber, type When } from '@/dates/rules/days';
import type { RoutineCheckinCacheItem, RoutineRecord } from '../records';

/** Check-ins by habit and day. */
export type KnownCheckins = Record<string, RoutineCheckinCacheItem>;

export const checkinKey = (routineId: string, when: When): string => `${routineId}_${dayText(toDayNumber(when))}`;

export const checkinOf = (known: KnownCheckins, routineId: string, when: When): RoutineCheckinCacheItem | undefined =>
  known[checkinKey(routineId, when)];

/** How many check-ins make a day complete. */
export const goalOf = ({ dailyGoal }: Pick<RoutineRecord, 'dailyGoal'>): number => dailyGoal || 1;
