import moment from 'moment';
import type { Milliseconds, NotificationTrigger, ReminderRecord } from '../records';

export type ReminderInterval = 'HOUR' | 'DAY' | 'WEEK' | 'MONTH' | 'HOUR_CUSTOM';

/** What stands in the editor of a folder's reminder. */
export interface ReminderForm {
  text: string;
  isRecurrent: boolean;
  interval: ReminderInterval;
  /** Of "HOUR_CUSTOM". */
  hours: number;
  time: Milliseconds;
  /** 1 Sunday … 7 Saturday. */
  weekday: number;
  monthDay: number;
}

/** By the number of the day. */
export const reminderWeekdayLabels = [' ', 'Sun', 'Mon', 'Tues', 'Wed', 'Thurs', 'Fri', 'Sat'] as const;

const TWO_MINUTES = 2 * 60_000;

export const newReminderForm = (now: Milliseconds): ReminderForm => ({
  text: '',
  isRecurrent: false,
  interval: 'DAY',
  hours: 1,
  time: now + TWO_MINUTES,
  weekday: 1,
  monthDay: 1,
});

/** A time that has gone by means the same time on the next day. What lies further back stays in the past. */
const nextTime = (time: Milliseconds, now: Milliseconds): Milliseconds =>
  time < now ? moment(time).add(1, 'day').valueOf() : time;

const hoursOf = ({ interval, hours }: ReminderForm) => (interval === 'HOUR_CUSTOM' ? hours : 1);

export function triggerOf(form: ReminderForm, now: Milliseconds): NotificationTrigger {
  if (!form.isRecurrent) return { repeats: false, date: nextTime(form.time, now) };
  const at = { repeats: true as const, hour: moment(form.time).hour(), minute: moment(form.time).minute() };
  if (form.interval === 'DAY') return at;
  if (form.interval === 'WEEK') return { ...at, weekday: form.weekday };
  if (form.interval === 'MONTH') return { ...at, day: form.monthDay };
  return { repeats: true, seconds: 3600 * hoursOf(form) };
}

interface Words {
  every: string;
  onceAt: string;
}

/** When it rings, as the folder's list says it. */
export function scheduleInWords(form: ReminderForm, { every, onceAt }: Words, now: Milliseconds): string {
  if (!form.isRecurrent) return `${onceAt} : ${moment(nextTime(form.time, now)).format('MMMM Do YYYY, h:mm a')}`;
  if (form.interval === 'DAY') return `${every} day at ${moment(form.time).format('H:mm')}`;
  if (form.interval === 'WEEK') return `${every} week on ${reminderWeekdayLabels[form.weekday]}`;
  if (form.interval === 'MONTH') return `${every} month on the ${form.monthDay} day`;
  return `${every} ${hoursOf(form)} hour(s)`;
}

export const recordOfReminder = (
  form: ReminderForm,
  words: Words,
  now: Milliseconds,
): Omit<ReminderRecord, 'id' | 'localNotificationId'> => ({
  hasReminder: true,
  Interval: form.interval === 'HOUR_CUSTOM' ? 'hour' : form.interval,
  reminderTime: nextTime(form.time, now),
  reminderText: form.text,
  displayText: scheduleInWords(form, words, now),
  isRecurrent: form.isRecurrent,
  isRoutine: false,
});
