import moment from 'moment';
import type { Day } from '@/agenda/records';
import { dayNumber, weekdayOf } from '@/dates/rules/days';
import type { ChartData } from '@/kit/rules/charts';

/** Points by day, each under its weekday. */
export const pointsChart = (days: readonly { id: Day; totalPoints: number }[]): ChartData => ({
  labels: days.map(({ id }) => moment.weekdaysShort(weekdayOf(dayNumber(id) ?? 0))),
  datasets: [{ data: days.map(({ totalPoints }) => totalPoints) }],
});
