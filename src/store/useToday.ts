import type { Day } from '@/agenda/records';
import { dayText, localDay } from '@/dates/rules/days';
import { useGlobal } from './GlobalContext';

/** Draws the view again after midnight. */
export function useToday(): Day {
  useGlobal(({ stripCalendarDays }) => stripCalendarDays);
  return dayText(localDay(Date.now()));
}
