import type { Frequency } from '@/agenda/records';
import type { NewPhoneEvent } from './types';

/**
 * Android's calendar takes from us only how often an event repeats, no list of days. Null: this repeat needs one.
 */
export function androidRepeat({
  start,
  repeat,
}: Pick<NewPhoneEvent, 'start' | 'repeat'>): { frequency: Frequency; interval: number } | null {
  if (!repeat) return null;
  const { frequency, interval } = repeat;
  const isOnly = (days: number[], day: number) => days.every((each) => each === day);

  if (frequency === 'weekly') {
    if (interval === 1 && new Set(repeat.weekdays).size === 7) return { frequency: 'daily', interval };
    return isOnly(repeat.weekdays, start.getDay() + 1) ? { frequency, interval } : null;
  }
  if (frequency === 'monthly' && !isOnly(repeat.monthDays, start.getDate())) return null;
  return { frequency, interval };
}
