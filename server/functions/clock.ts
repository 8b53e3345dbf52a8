import type { Day, Milliseconds } from '@/agenda/records';
import { type DayOf, dayAtOffset, dayInZone, dayNumber, dayText, offsetOf } from '@/dates/rules/days';
import { isOffset, isZone, offsetIn } from '@/users/rules/calendarOf';
import type { Plain } from '../access/caller';
import { momentIn } from './requests';

/** The person's own calendar. The server's zone says nothing about it. */
export interface Clock {
  today: Day;
  dayOf: DayOf;
}

/**
 * Requests tell the moment and how the person's clock shows it. The zone their account names is better still,
 * as it knows about summer time, but only while it agrees with that clock: people travel. Asked about another
 * day, phones still send today's distance from UTC.
 */
export function clockOf(request: Plain, user: Plain | null, now: Milliseconds): Clock {
  const moment = momentIn(request.userLocalTimestamp) || now;
  const told = momentIn(request.timestamp) - moment;
  const fromUtc = isOffset(told) ? told : offsetIn(user);
  const zone = [request.timezone, user?.timezone].find(
    (name) => isZone(name) && (!isOffset(told) || [moment, now].some((at) => offsetOf(name, at) === told)),
  );
  const dayOf = zone ? dayInZone(String(zone)) : dayAtOffset(fromUtc);
  const day = request.currentDayFormatted;
  const isDay = typeof day === 'string' && dayNumber(day) !== null;
  return { today: isDay ? day : dayText(dayOf(moment)), dayOf };
}
