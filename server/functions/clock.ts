import type { Day, Milliseconds } from '@/agenda/records';
import { type DayOf, dayAtOffset, dayInZone, dayNumber, dayText, offsetOf } from '@/agenda/rules/days';
import type { Plain } from '../access/caller';

/** The person's own calendar. The server's zone says nothing about it. */
export interface Clock {
  today: Day;
  dayOf: DayOf;
}

const MINUTE = 60_000;

/**
 * Requests tell the moment and how the person's clock shows it. The zone their account names is better still,
 * as it knows about summer time, but only while it agrees with that clock: people travel. Asked about another
 * day, phones still send today's distance from UTC.
 */
export function clockOf(request: Plain, user: Plain | null, now: Milliseconds): Clock {
  const moment = Number(request.userLocalTimestamp) || now;
  const told = request.timestamp ? Number(request.timestamp) - moment : Number.NaN;
  const fromUtc = Number.isFinite(told) ? told : -Number(user?.timezoneOffset ?? 0) * MINUTE;
  const zone = [request.timezone, user?.timezone].find(
    (name) => isZone(name) && (!Number.isFinite(told) || [moment, now].some((at) => offsetOf(name, at) === told)),
  );
  const dayOf = zone ? dayInZone(String(zone)) : dayAtOffset(fromUtc);
  const day = String(request.currentDayFormatted);
  return { today: dayNumber(day) === null ? dayText(dayOf(moment)) : day, dayOf };
}

export function isZone(name: unknown): name is string {
  try {
    return typeof name === 'string' && name !== '' && !!new Intl.DateTimeFormat('en', { timeZone: name });
  } catch {
    return false;
  }
}
