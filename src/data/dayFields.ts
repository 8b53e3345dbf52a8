import type { Day, Milliseconds } from '@/agenda/records';
import { dayText, localDay, MINUTE } from '@/dates/rules/days';

/** How the backend learns which day it is here. */
export function dayFields(when: Milliseconds = Date.now()): {
  timestamp: Milliseconds;
  userLocalTimestamp: Milliseconds;
  currentDayFormatted: Day;
} {
  return {
    timestamp: when - new Date(when).getTimezoneOffset() * MINUTE,
    userLocalTimestamp: when,
    currentDayFormatted: dayText(localDay(when)),
  };
}
