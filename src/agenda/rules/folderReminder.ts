import moment from 'moment';
import { dueAtMoment, dueMoment } from '@/tasks/rules/dueTime';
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
export function nextTime(time: Milliseconds, now: Milliseconds): Milliseconds {
  const minute = moment(time).startOf('minute');
  return (minute.valueOf() < now ? minute.add(1, 'day') : minute).valueOf();
}

export const hoursOf = ({ interval, hours }: ReminderForm) => (interval === 'HOUR_CUSTOM' ? hours : 1);

export function triggerOf(form: ReminderForm, now: Milliseconds): NotificationTrigger {
  if (!form.isRecurrent) return { repeats: false, date: nextTime(form.time, now) };
  const at = { repeats: true as const, hour: moment(form.time).hour(), minute: moment(form.time).minute() };
  if (form.interval === 'DAY') return at;
  if (form.interval === 'WEEK') return { ...at, weekday: form.weekday };
  if (form.interval === 'MONTH') return { ...at, day: form.monthDay };
  return { repeats: true, seconds: 3600 * hoursOf(form) };
}

const EARLY_WEEKDAYS = ['Sun', 'Mon', 'Tues', 'Wed', 'Thurs', 'Fri', 'Sat'];

/**
 * Early versions kept it in words alone, which end in English whatever the language: "Every 3 hour(s)", "Every day at
 * 8:5", "Every week on Mon", "Every month on the 15 day". Null: nobody knows when it rings.
 */
export function earlyTrigger({
  isRecurrent,
  Interval,
  reminderTime,
  displayText,
}: Partial<ReminderRecord>): NotificationTrigger | null {
  if (!reminderTime) return null;
  if (!isRecurrent) return { repeats: false, date: reminderTime };
  const words = displayText ?? '';
  const number = Number(/\d+/.exec(words)?.[0] ?? 1);
  const [, hour = moment(reminderTime).hour(), minute = moment(reminderTime).minute()] =
    /(\d+):(\d+)$/.exec(words) ?? [];
  const at = { repeats: true as const, hour: Number(hour), minute: Number(minute) };
  const weekday = EARLY_WEEKDAYS.indexOf(words.split(' ').at(-1) ?? '') + 1;
  switch (Interval?.toUpperCase()) {
    case 'HOUR':
      return { repeats: true, seconds: 3600 * number };
    case 'DAY':
      return at;
    case 'WEEK':
      return weekday ? { ...at, weekday } : null;
    case 'MONTH':
      return { ...at, day: number };
    default:
      return null;
  }
}

const TEXTS = ['reminderText', 'displayText', 'Interval', 'dueDate', 'time'] as const;
const NUMBERS = ['reminderTime', 'minutesBefore'] as const;

const HOUR = 3600;
/** From where to where phones take each part of a trigger, and how often apps let one ring. */
const PARTS = new Map([
  ['date', [0, 8.64e15]],
  ['seconds', [HOUR, 10_000 * HOUR]],
  ['hour', [0, 23]],
  ['minute', [0, 59]],
  ['weekday', [1, 7]],
  ['day', [1, 31]],
  ['month', [0, 11]],
]);

function isTaken([name, value]: [string, unknown]): boolean {
  const [from = 0, to = 0] = PARTS.get(name) ?? [];
  // Only these may be texts, such as "08".
  const part = typeof value === 'string' && ['hour', 'minute'].includes(name) ? Number(value) : value;
  return !PARTS.has(name) || (Number.isInteger(part) && Number(part) >= from && Number(part) <= to);
}

/**
 * Whether phones can ring for it. Whoever had signed up with somebody's address may have left any, and one that a phone refuses keeps it
 * from planning all others.
 */
export function isRingable(reminder: Partial<ReminderRecord>): boolean {
  const isNumber = (value: unknown) => typeof value !== 'object' && Number.isInteger(Number(value));
  if (!TEXTS.every((name) => typeof (reminder[name] ?? '') === 'string')) return false;
  if (!NUMBERS.every((name) => isNumber(reminder[name] ?? 0))) return false;
  const trigger = reminder.trigger ?? earlyTrigger(reminder);
  if (!trigger || typeof trigger !== 'object') return !trigger;
  const isWhole = !trigger.repeats || 'seconds' in trigger || ['hour', 'minute'].every((name) => name in trigger);
  return isWhole && Object.entries(trigger).every(isTaken);
}

export function recordOfReminder(
  form: ReminderForm,
  displayText: string,
  now: Milliseconds,
): Omit<ReminderRecord, 'id' | 'goalId'> {
  const reminderTime = nextTime(form.time, now);
  const { dueDate, time } = dueAtMoment(reminderTime);
  return {
    hasReminder: true,
    Interval: form.interval === 'HOUR_CUSTOM' ? 'hour' : form.interval,
    reminderTime,
    ...(!form.isRecurrent && { dueDate, time }),
    reminderText: form.text,
    displayText,
    isRecurrent: form.isRecurrent,
    isRoutine: false,
    trigger: triggerOf(form, now),
    dateCreated: now,
  };
}

/** It has rung, and won't again. */
export const isExpired = (
  reminder: Pick<ReminderRecord, 'isRecurrent' | 'dueDate' | 'time' | 'reminderTime'>,
  now: Milliseconds,
): boolean => !reminder.isRecurrent && (dueMoment(reminder) ?? reminder.reminderTime ?? now) < now;
