import moment from 'moment';
import { MINUTE } from './days';
import { readMoment } from './readMoment';

// It would hand to the engine whatever it can't read itself.
Object.assign(moment, {
  createFromInputFallback: (wanted: { _i: string; _d?: Date }) => {
    wanted._d = new Date(readMoment(wanted._i));
  },
});

/** Of stored dates; never changes. */
export const STORED_DAY = 'MM-DD-YYYY';

/** What each language calls the halves of a day is "A", while "a" is "am" or "pm" everywhere, as stored. */
const TWELVE_HOURS: Record<string, string | undefined> = {
  en: 'hh:mm a',
  ja: 'Ah:mm',
  tr: 'A h:mm',
  'zh-cn': 'Ah:mm',
};

/** A time of day, as the person reads it. */
export const timeFormat = ({ is24Hours }: { is24Hours: boolean }): string =>
  is24Hours ? 'H:mm' : (TWELVE_HOURS[moment.locale()] ?? 'h:mm A');

/** The same where its half stands elsewhere, or can't be mistaken. */
export const timeWithoutHalf = (clock: { is24Hours: boolean }): string => timeFormat(clock).replace(/ ?a ?/i, '');

/** What people call the morning and the afternoon. */
export const halvesOfDay = (): string[] => {
  const half = /a/i.exec(timeFormat({ is24Hours: false }))?.[0];
  return [0, 12].map((hours) => moment({ hours }).format(half));
};

/** What a clock on the wall shows these minutes after midnight, also on a day on which it is put forward. */
export const wallTime = (minutes: number, clock: { is24Hours: boolean }): string =>
  moment.utc(minutes * MINUTE).format(timeFormat(clock));
