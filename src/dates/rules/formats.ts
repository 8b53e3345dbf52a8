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

/** A time of day, as the person reads it. */
export const timeFormat = ({ is24Hours }: { is24Hours: boolean }): string => (is24Hours ? 'H:mm' : 'hh:mm a');

/** What a clock on the wall shows these minutes after midnight, also on a day on which it is put forward. */
export const wallTime = (minutes: number, clock: { is24Hours: boolean }): string =>
  moment.utc(minutes * MINUTE).format(timeFormat(clock));
