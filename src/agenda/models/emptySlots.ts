import { callFunction } from '@/data/backendCalls';
import { reported } from '@/report';
import { store } from '@/store/store';
import type { EmptySlot } from '../records';
import { type BusyRow, findEmptySlots } from '../rules/freeSlots';

/**
 * The free time of a day, given its rows. The backend finds it by the same rule; only there, the hours of a row can't
 * be told in another zone than its own. Never rejects.
 */
export async function findEmptySlotsOfDay({
  day = { items: [] } as { items?: readonly BusyRow[] },
  rows = [] as readonly BusyRow[],
  timezone = null as string | null,
  requiredDuration = 1,
}): Promise<EmptySlot[]> {
  if (store.isOffline || timezone) return findEmptySlots(rows, requiredDuration, timezone ?? undefined);
  const question = { day, data: rows, timezone, requiredDuration };
  const slots = callFunction<EmptySlot[] | null>('getIntelligentSlots', question);
  return (await slots.catch(reported('looking for free time', null))) ?? [];
}
