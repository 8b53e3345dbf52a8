import { type Milliseconds, type NotificationTrigger, WEEK_DAYS } from '@/agenda/records';
import { localDay, localMoment } from '@/dates/rules/days';
import { scheduleOf } from '@/dates/rules/schedule';
import { minutesOfTime, timeOfMinutes } from '@/dates/rules/times';
import type { RoutineRecord, RoutineReminderDraftItem } from '../records';

/** How this device reminds of a habit. */
export interface HabitAlert {
  minutesBefore: number;
  /** "hh:mm a", for a habit without a time of its own. */
  time: string;
}

/** iPhones keep only the 64 soonest notifications of the whole app. */
const DATED_AHEAD = 6;
const DAYS_AHEAD = 366;
const MINUTES_A_DAY = 24 * 60;

/**
 * When the alert rings. Rhythms that phones know repeat by themselves; of the others only the next days are dated,
 * and somebody has to come back for more.
 */
export function alertTriggers(habit: RoutineRecord, alert: HabitAlert, now: Milliseconds): NotificationTrigger[] {
  const own = minutesOfTime(habit.selectedTime);
  const wanted = own === null ? minutesOfTime(alert.time) : own - alert.minutesBefore;
  if (wanted === null) return [];
  // Half past eleven in the evening reminds of a habit at midnight.
  const daysEarlier = wanted < 0 ? 1 : 0;
  const minutes = wanted + daysEarlier * MINUTES_A_DAY;
  const at = { repeats: true as const, hour: Math.floor(minutes / 60), minute: minutes % 60 };

  const isMonthly = habit.recurrenceInterval === 'MONTHLY';
  const isRegular = !((habit.interval ?? 1) > 1) || (!isMonthly && habit.recurrenceInterval !== 'WEEKLY');
  if (isRegular && isMonthly && !daysEarlier) return (habit.requiredDaysOfMonth ?? []).map((day) => ({ ...at, day }));
  if (isRegular && !isMonthly) {
    const { chosenDays } = habit;
    const days = WEEK_DAYS.filter(({ title }) => !chosenDays || chosenDays.includes(title));
    if (days.length === WEEK_DAYS.length) return [at];
    return days.map(({ value }) => ({ ...at, weekday: ((value - 1 - daysEarlier + 7) % 7) + 1 }));
  }

  const isDue = scheduleOf(habit);
  const found: NotificationTrigger[] = [];
  const today = localDay(now);
  for (let day = today; day < today + DAYS_AHEAD && found.length < DATED_AHEAD; day++) {
    const date = isDue(day) ? localMoment(day - daysEarlier, minutes) : 0;
    if (date > now) found.push({ repeats: false, date });
  }
  return found;
}

/** A template's reminders all ring at one time of the day. */
export function alertOfReminders(
  { selectedTime }: Pick<RoutineRecord, 'selectedTime'>,
  [first]: readonly RoutineReminderDraftItem[] = [],
): HabitAlert | null {
  if (!first) return null;
  const minutes = first.selectedHour * 60 + first.selectedMinute;
  return { minutesBefore: (minutesOfTime(selectedTime) ?? minutes) - minutes, time: timeOfMinutes(minutes) };
}
