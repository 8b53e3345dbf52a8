import moment, { type Moment } from 'moment';

export type PickerMode = 'date' | 'time' | 'datetime';

export interface TimeOfDay {
  /** 0 to 23. */
  hours: number;
  minutes: number;
}

/** Phones answer with a moment, browsers with local midnight of a day or with a time of day alone. */
export type PickedDate = Date | Moment | TimeOfDay;

const isTimeOfDay = (picked: PickedDate): picked is TimeOfDay => 'hours' in picked && typeof picked.hours === 'number';

/** A day as calendars name it, "YYYY-MM-DD": its local midnight. Read as a date alone it would be midnight in London. */
export function startOfNamedDay(day: string): Moment {
  return moment(day, 'YYYY-MM-DD', true);
}

/** The picked moment; a time of day alone stands for that time on `day`. */
export function pickedMoment(picked: PickedDate, day: moment.MomentInput): Moment {
  if (!isTimeOfDay(picked)) return moment(picked);
  return moment(day).set({ hour: picked.hours, minute: picked.minutes, second: 0, millisecond: 0 });
}

/** The picked day at the time that `value` has. */
export function changeDay(value: moment.MomentInput, picked: PickedDate): Moment {
  const time = moment(value);
  return pickedMoment({ hours: time.hours(), minutes: time.minutes() }, pickedMoment(picked, value));
}

/** The picked time on the day that `value` has. */
export function changeTime(value: moment.MomentInput, picked: PickedDate): Moment {
  const time = pickedMoment(picked, value);
  return pickedMoment({ hours: time.hours(), minutes: time.minutes() }, value);
}

interface Limits {
  isBrowser: boolean;
  mode: PickerMode;
  /** Browsers test it here; phones don't offer earlier days. */
  minDate?: moment.MomentInput;
  /** Of "datetime" only: what is picked must be later. */
  minValue?: moment.MomentInput;
  now: Date;
}

export type Answer = { value: PickedDate } | { refused: 'tooEarly' | 'past' };

/** What a picker hands back for what was picked, or why it doesn't. */
export function answerFor(picked: PickedDate, { isBrowser, mode, minDate, minValue, now }: Limits): Answer {
  let value = picked;
  // A spinner that has not been turned can hand back anything that the caller put in.
  if (!isBrowser && !isTimeOfDay(value) && !moment(value).isValid()) value = now;
  if (minValue && mode === 'datetime') {
    value = pickedMoment(value, now);
    if (value.diff(minValue) <= 0) return { refused: 'tooEarly' };
  }
  if (isBrowser && minDate && pickedMoment(value, now).diff(minDate, 'days') < 0) return { refused: 'past' };
  return { value };
}
