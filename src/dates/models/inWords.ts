import moment from 'moment';
import type { DurationItem, FrequencyItem, Milliseconds, WeekDay } from '@/agenda/records';
import { timeFormat } from '@/dates/rules/formats';
import { settings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { localDay } from '../rules/days';

/** "Today at 09:30 am", "12-Mar-2026 at 09:30 am". Views that show it take `useSettings`, too. */
export function momentInWords(when: Milliseconds, { isTimeOnly = false, isDayOnly = false } = {}): string {
  const t = Ntrans.getAll();
  const time = moment(when).format(timeFormat(settings.get()));
  if (isTimeOnly) return time;
  const ahead = localDay(when) - localDay(Date.now());
  const name = { '-1': t.yesterday, 0: t.today, 1: t.tomorrow }[ahead];
  const day = name ? Ntrans.getT(name) : moment(when).format(settings.get().dateFormat);
  return isDayOnly ? day : `${day} ${Ntrans.getT(t.at)} ${time}`;
}

export const minutesIn = ({ hours = 0, minutes = 0 }: DurationItem): number => Number(hours) * 60 + Number(minutes);

/** "1 Hour & 15 minutes"; nothing for no time at all. */
export function durationInWords(duration: DurationItem | null | undefined): string {
  const total = Math.round(minutesIn(duration ?? {}));
  const [hours, minutes] = [Math.floor(total / 60), total % 60];
  return [
    hours && `${hours} ${Ntrans.getCounted('hours', hours)}`,
    minutes && `${minutes} ${Ntrans.getCounted('minutes', minutes)}`,
  ]
    .filter(Boolean)
    .join(' & ');
}

interface Rhythm {
  selectedFrequency?: FrequencyItem;
  interval?: number;
  chosenDays?: readonly WeekDay[];
  requiredDaysOfMonth?: readonly number[];
}

/** "Reoccurs every 2 week on SU, WE" */
export function rhythmInWords({ selectedFrequency, interval = 1, chosenDays, requiredDaysOfMonth }: Rhythm): string {
  const t = Ntrans.getAll();
  if (selectedFrequency?.value === 'daily') return Ntrans.getT(t.reoccurs_daily);
  const isMonthly = selectedFrequency?.value === 'monthly';
  const days = isMonthly ? requiredDaysOfMonth : chosenDays?.map(({ title }) => title.slice(0, 2));
  if (!days?.length) return '';
  return `${Ntrans.getT(t.reoccurs_every)} ${interval} ${Ntrans.getT(isMonthly ? t.month_on : t.week_on)} ${days.join(', ')}`;
}
