import moment from 'moment';
import type { StripCalendarDay } from '../records';

const DAYS_AROUND = 7;

/** A week back, today, a week ahead. `nameOf` knows each weekday by its English name in small letters. */
export function stripDays(today: Date, nameOf: (weekday: string) => string | undefined): StripCalendarDay[] {
  return Array.from({ length: 2 * DAYS_AROUND + 1 }, (_, index) => {
    const day = moment(today).add(index - DAYS_AROUND, 'days');
    return {
      title: (nameOf(day.clone().locale('en').format('dddd').toLowerCase()) ?? '').toUpperCase(),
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
