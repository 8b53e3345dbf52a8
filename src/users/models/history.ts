import { callFunction } from '@/data/backendCalls';
import { dayFields } from '@/data/dayFields';
import type { When } from '@/dates/rules/days';
import { readDate } from '@/dates/rules/readMoment';
import type { DayProgressItem } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import { palette } from '@/kit/rules/palette';
import { store } from '@/store/store';
import { type CheckinDay, checkinDays } from '../rules/statistics';

interface Wanted {
  /** Both ends are included. */
  start: When;
  end: When;
  /** The signed-in person by default. */
  uid?: string | null;
  /** Without habits and folders the whole day counts. */
  routines?: Partial<RoutineRecord>[];
  goalIds?: string[];
}

/** How much was done on each day. */
export async function getRoutinesCheckinsHistory({
  start,
  end,
  uid = null,
  routines = [],
  goalIds = [],
}: Wanted): Promise<DayProgressItem[] | null> {
  const iso = (when: When) => readDate(when.valueOf()).toISOString();
  const fields = {
    userId: uid ?? store.userId,
    start: iso(start),
    end: iso(end),
    // Habits in memory carry dates and functions of their views.
    routines: JSON.parse(JSON.stringify(routines)),
    goalIds,
    ...dayFields(),
  };
  return (await callFunction<DayProgressItem[] | null>('getRoutinesCheckinHistoryForDatesV5', fields)) || null;
}

/** For charts: the check-in history with each day's colour. */
export async function getWeeklyCheckinsDataNew(wanted: Wanted): Promise<CheckinDay[]> {
  const history = await getRoutinesCheckinsHistory(wanted);
  return checkinDays(history ?? [], { complete: palette.green, partial: palette.yellow });
}
