import moment from 'moment';
import type { DurationItem, FrequencyItem, Milliseconds, WeekDay } from '@/agenda/records';
import { timeFormat } from '@/dates/rules/formats';
import { settings } from '@/store/settings';
import { fill } from '@/translations/fill';
import { Ntrans } from '@/translations/Ntrans';
import { upperFirst } from '@/translations/rules/upperFirst';
import { localDay } from '../rules/days';

/** Japanese and Chinese go from the year down to the day, and put no blanks between. */
const beginsWithYear = () => moment.localeData().longDateFormat('LL').startsWith('YYYY年');

/** How days are written until somebody chooses otherwise. */
export const usualDateFormat = (): string => (isEnglish() ? 'DD-MMM-YYYY' : moment.localeData().longDateFormat('ll'));

const isEnglish = () => moment.locale() === 'en';

/** The part of how the language writes a whole date: "D. MMMM", "MMMM [de] YYYY". */
const partOf = (kind: 'LL' | 'LLLL', part: RegExp): string =>
  part.exec(moment.localeData().longDateFormat(kind))?.[0] ?? '';

/** "December 2026", "Diciembre de 2026" */
export function monthInWords(date: moment.MomentInput): string {
  if (beginsWithYear()) return moment(date).format('YYYY年M月');
  return upperFirst(moment(date).format(isEnglish() ? 'MMMM YYYY' : partOf('LL', /MMMM.*YYYY/)));
}

/** "Saturday 26 December", "Samstag, 26. Dezember" */
export function dayInWords(date: moment.MomentInput): string {
  if (beginsWithYear()) return moment(date).format('M月D日dddd');
  return moment(date).format(isEnglish() ? 'dddd D MMMM' : partOf('LLLL', /dddd.*MMMM/));
}

/** "26-Dec", of what comes each year. */
export const dayOfYear = (date: moment.MomentInput): string =>
  isEnglish() ? moment(date).format('DD-MMM') : dayOfMonth(date, { isShort: true });

/** "26 - December", "26. Dezember", under the name of the weekday. */
export function dayOfMonth(date: moment.MomentInput, { isShort = false } = {}): string {
  if (beginsWithYear()) return moment(date).format('M月D日');
  const whole = isEnglish() ? 'D - MMMM' : partOf('LL', /D.*MMMM/);
  return moment(date).format(isShort ? whole.replace('MMMM', 'MMM') : whole);
}

/** "tomorrow", "in 3 days" */
export function daysAheadInWords(days: number): string {
  if (days === 1) return Ntrans.getT(Ntrans.getAll().tomorrow).toLowerCase();
  const locale = moment.localeData();
  return locale.pastFuture(days, locale.relativeTime(days, false, 'dd', true));
}

/** "Today at 09:30 am", "12-Mar-2026 at 09:30 am". Views that show it take `useSettings`, too. */
export function momentInWords(when: Milliseconds, { isTimeOnly = false, isDayOnly = false } = {}): string {
  const t = Ntrans.getAll();
  const time = moment(when).format(timeFormat(settings.get()));
  if (isTimeOnly) return time;
  const ahead = localDay(when) - localDay(Date.now());
  const name = { '-1': t.yesterday, 0: t.today, 1: t.tomorrow }[ahead];
  const day = name ? Ntrans.getT(name) : moment(when).format(settings.get().dateFormat);
  if (isDayOnly) return day;
  return beginsWithYear() ? `${day} ${time}` : fill(t.at, day, time);
}

export const minutesIn = ({ hours = 0, minutes = 0 }: DurationItem): number => Number(hours) * 60 + Number(minutes);

/** What stands between hours and minutes. Arabic's "and" is a letter of the word that follows. */
function betweenParts(): string {
  if (isEnglish()) return ' & ';
  return moment.locale().startsWith('ar') ? ' و' : Ntrans.blank();
}

/** "1 Hour & 15 minutes", "1 Stunde 15 Minuten"; nothing for no time at all. */
export function durationInWords(duration: DurationItem | null | undefined): string {
  const total = Math.round(minutesIn(duration ?? {}));
  const [hours, minutes] = [Math.floor(total / 60), total % 60];
  return [hours && Ntrans.count('hours', hours), minutes && Ntrans.count('minutes', minutes)]
    .filter(Boolean)
    .join(betweenParts());
}

interface Rhythm {
  selectedFrequency?: FrequencyItem;
  interval?: number;
  chosenDays?: readonly WeekDay[];
  requiredDaysOfMonth?: readonly number[];
  /** Whose day a yearly one repeats. */
  start?: Milliseconds;
}

/** "Reoccurs every 2 weeks on Sunday, Wednesday" */
export function rhythmInWords({ selectedFrequency, interval = 1, ...chosen }: Rhythm): string {
  const t = Ntrans.getAll();
  const { chosenDays = [], requiredDaysOfMonth = [], start } = chosen;
  const unit = selectedFrequency?.value ?? 'weekly';
  if (unit === 'daily') return Ntrans.getT(t.reoccurs_daily);
  const [each, several, days] = {
    weekly: [t.reoccurs_each_week, 'reoccurs_weeks', weekdaysInWords(chosenDays)] as const,
    monthly: [t.reoccurs_each_month, 'reoccurs_months', [...requiredDaysOfMonth].sort((a, b) => a - b)] as const,
    yearly: [t.reoccurs_each_year, 'reoccurs_years', [dayOfYear(start)]] as const,
  }[unit];
  if (!days.length) return '';
  const rhythm = interval > 1 ? fill(Ntrans.getCounted(several, interval), interval) : Ntrans.getT(each);
  return `${rhythm} ${days.join(', ')}`;
}

/** In the order of the person's week, whenever each was chosen. */
function weekdaysInWords(days: readonly WeekDay[]): string[] {
  const place = ({ value }: WeekDay) => (value - 1 - settings.get().firstDayOfWeek + 7) % 7;
  return [...days].sort((a, b) => place(a) - place(b)).map(({ title, value }) => moment.weekdays(value - 1) || title);
}
