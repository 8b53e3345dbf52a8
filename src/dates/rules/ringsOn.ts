import type { Milliseconds, NotificationTrigger } from '@/agenda/records';
import { type DayNumber, localDay, localMoment, weekdayOf } from './days';

const MINUTES_A_DAY = 24 * 60;
const WEEKS_SEEN = 4;
/** Whoever has an irregular rhythm hears so many of its days, even if the app isn't opened before. */
const NEXT_ONES = 6;
const FURTHEST = 366;

/**
 * How a phone rings at one time of all days on which something is due. A weekday on which it always is repeats by
 * itself, for ever; other days get a date. `minutes` count from the midnight with which the day begins: below 0 it rings
 * on the evening before.
 */
export function ringsOn(isDue: (day: DayNumber) => boolean, minutes: number, now: Milliseconds): NotificationTrigger[] {
  const shift = Math.floor(minutes / MINUTES_A_DAY);
  const time = minutes - shift * MINUTES_A_DAY;
  const momentOf = (day: DayNumber) => localMoment(day + shift, time);
  const today = localDay(now) - shift;
  const first = momentOf(today) > now ? today : today + 1;

  const isRegular = Array.from({ length: 7 }, (_, ahead) =>
    Array.from({ length: WEEKS_SEEN }, (_, week) => first + ahead + 7 * week).every(isDue),
  );
  const at = { repeats: true as const, hour: Math.floor(time / 60), minute: time % 60 };
  if (isRegular.every(Boolean)) return [at];
  const rings: NotificationTrigger[] = isRegular.flatMap((isWeekly, ahead) =>
    isWeekly ? { ...at, weekday: weekdayOf(first + ahead + shift) + 1 } : [],
  );
  const most = rings.length + NEXT_ONES;
  for (let ahead = 0; ahead < FURTHEST && (rings.length < most || ahead < 7 * WEEKS_SEEN); ahead++) {
    if (!isRegular[ahead % 7] && isDue(first + ahead)) rings.push({ repeats: false, date: momentOf(first + ahead) });
  }
  return rings;
}
