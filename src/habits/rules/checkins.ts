import { dayText, toDayNumber, type When } from '@/dates/rules/days';
import type { RoutineCheckinCacheItem } from '../records';

/** Check-ins by habit and day. */
export type KnownCheckins = Record<string, RoutineCheckinCacheItem>;

export const checkinKey = (routineId: string, when: When): string => `${routineId}_${dayText(toDayNumber(when))}`;

export const checkinOf = (known: KnownCheckins, routineId: string, when: When): RoutineCheckinCacheItem | undefined =>
  known[checkinKey(routineId, when)];
