import type { Frequency } from '@/agenda/records';
import type { NewPhoneEvent } from './types';

/**
 * Android's calendar takes from us only how often an event repeats, no list of days, and whole days only once: it can't
 * read the length that the calendar package makes of them. Null: this repeat needs such. `androidSeries` ends both.
 */
export function androidRepeat({
  start,
  allDay,
  repeat,
}: Pick<NewPhoneEvent, 'start' | 'allDay' | 'repeat'>): { frequency: Frequency; interval: number } | null {
  if (!repeat || allDay) return null;
  const { frequency, interval } = repeat;
  const isOnly = (days: number[], day: number) => days.every((each) => each === day);

  if (frequency === 'weekly') {
    if (interval === 1 && new Set(repeat.weekdays).size === 7) return { frequency: 'daily', interval };
    return isOnly(repeat.weekdays, start.getDay() + 1) ? { frequency, interval } : null;
  }
  if (frequency === 'monthly' && !isOnly(repeat.monthDays, start.getDate())) return null;
  return { frequency, interval };
}
