import { mergeTexts } from '@/data/rules/mergeWords';
import { type DayNumber, dayNumber, dayText, toDayNumber, type When } from '@/dates/rules/days';
import { goalOn, type Repeating } from '@/dates/rules/schedule';
import type { CheckinRecord, RoutineCheckinCacheItem } from '../records';

/** Check-ins by habit and day. */
export type KnownCheckins = Record<string, RoutineCheckinCacheItem>;

export const checkinKey = (routineId: string, when: When): string => `${routineId}_${dayText(toDayNumber(when))}`;

export const checkinOf = (known: KnownCheckins, routineId: string, when: When): RoutineCheckinCacheItem | undefined =>
  known[checkinKey(routineId, when)];

export const latestCheckins = (known: KnownCheckins, first: DayNumber): KnownCheckins =>
  Object.fromEntries(
    Object.entries(known).filter(([, { dateRestrictedTo }]) => (dayNumber(dateRestrictedTo) ?? first) >= first),
  );

/** How many check-ins make that day complete. */
export const goalOf = (habit: Repeating, when: When): number => goalOn(habit, toDayNumber(when)) || 1;

export interface Counted {
  item: Partial<RoutineCheckinCacheItem>;
  /** The day as this device knew it. */
  opened?: CheckinRecord | null;
}

/**
 * A day as it stands, with what somebody has counted or written for it. A tap adds one, whatever other devices have
 * counted; a count that was set holds, and what was tapped after it adds to that.
 */
export function countedOn(stored: CheckinRecord | null | undefined, { item, opened }: Counted): CheckinRecord {
  const { countsUp, timestamp: _, total, isFrozen, note, lastUpdated = 0, ...day } = item;
  const isLate = Number(stored?.lastUpdated) > Number(lastUpdated);
  // Older apps don't say what they knew. Of what they set late nothing can be told.
  const known = opened === undefined && !countsUp ? total : opened?.total;
  const added = (Number(total) || 0) - (Number(known) || 0);
  const sum = countsUp || isLate ? Math.max(0, (Number(stored?.total) || 0) + added) : Number(total);
  const moment = Math.max(Number(lastUpdated), Number(stored?.lastUpdated ?? 0) + 1);
  return {
    ...stored,
    ...day,
    // A note alone says nothing of the count.
    ...(total !== undefined && (added || !countsUp) && { total: sum }),
    ...(isFrozen !== undefined &&
      (stored?.isFrozen === undefined || !!isFrozen !== !!opened?.isFrozen) && { isFrozen }),
    ...(note !== undefined && note !== opened?.note && { note: noteOf(note, { opened, stored }) }),
    dateUpdated: moment,
    lastUpdated: moment,
  };
}

/** What another device has written for the day meanwhile stays. Older apps don't say what they knew. */
function noteOf(mine: string, { opened, stored }: Pick<Counted, 'opened'> & { stored?: CheckinRecord | null }): string {
  if (opened === undefined) return mine;
  return mergeTexts({ base: opened?.note ?? '', mine, theirs: stored?.note ?? '' });
}
