import moment from 'moment';
import type { StripCalendarDay } from '@/store/records';

const DAYS_AROUND = 7;

/**
 * A week back, today, a week ahead. Short names come from the date library: cut off names don't tell the days apart
 * in every language ("Pazar", "Pazartesi").
 */
export function stripDays(today: Date, names: 'short' | 'long'): StripCalendarDay[] {
  return Array.from({ length: 2 * DAYS_AROUND + 1 }, (_, index) => {
    const day = moment(today).add(index - DAYS_AROUND, 'days');
    return {
      title: day.format(names === 'short' ? 'dd' : 'dddd').toUpperCase(),
      dateFormatted: day.format('MM-DD-YYYY'),
      date: day.toDate(),
      day: day.date(),
      month: day.format('MMMM'),
      year: day.format('YYYY'),
      color: 'transparent',
      isToday: index === DAYS_AROUND,
    };
  });
}
