import type { Day, Milliseconds } from '@/agenda/records';
import { dayNumber, localDay, localMinutes, localMoment } from '@/dates/rules/days';

const SOON = 30;
const MINUTES_A_DAY = 24 * 60;

/**
 * When something new stands on a day, if nobody says: in half an hour. It never leaves the day that was chosen: late
 * in the evening that is the last minute of today, and early on any other day.
 */
export function soonOn(day: Day | undefined, now: Milliseconds): Milliseconds {
  const today = localDay(now);
  const chosen = dayNumber(day) ?? today;
  const minutes = localMinutes(now) + SOON;
  if (minutes < MINUTES_A_DAY) return localMoment(chosen, minutes);
  return localMoment(chosen, chosen === today ? MINUTES_A_DAY - 1 : minutes - MINUTES_A_DAY);
}
