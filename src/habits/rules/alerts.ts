import type { HabitAlert, Milliseconds, NotificationTrigger, ReminderRecord } from '@/agenda/records';
import { localDay } from '@/dates/rules/days';
import { ringsOn } from '@/dates/rules/ringsOn';
import { scheduleOf } from '@/dates/rules/schedule';
import { minutesOfTime, timeOfMinutes } from '@/dates/rules/times';
import type { RoutineRecord, RoutineReminderDraftItem } from '../records';

interface Today {
  now: Milliseconds;
  isDoneToday: boolean;
}

/** When it rings. What is done today rings again tomorrow. */
export function alertTriggers(
  habit: RoutineRecord,
  alert: HabitAlert,
  { now, isDoneToday }: Today,
): NotificationTrigger[] {
  const own = minutesOfTime(habit.selectedTime);
  const minutes = own === null ? minutesOfTime(alert.time) : own - alert.minutesBefore;
  if (minutes === null) return [];
  const isDue = scheduleOf(habit);
  const today = localDay(now);
  return ringsOn((day) => isDue(day) && !(isDoneToday && day === today), minutes, now);
}

/** A template's reminders all ring at one time of the day. */
export function alertOfReminders(
  { selectedTime }: Pick<RoutineRecord, 'selectedTime'>,
  [first]: readonly RoutineReminderDraftItem[] = [],
): HabitAlert | null {
  return first ? alertAt(selectedTime, first.selectedHour * 60 + first.selectedMinute) : null;
}

const alertAt = (selectedTime: string | null | undefined, minutes: number): HabitAlert => ({
  minutesBefore: (minutesOfTime(selectedTime) ?? minutes) - minutes,
  time: timeOfMinutes(minutes),
});

type Placed = Pick<RoutineRecord, 'id' | 'goalId'>;

/** Somebody may have given theirs in another folder the same id, and the person remove that one. */
export const remindersOf = ({ id, goalId }: Placed, reminders: readonly ReminderRecord[]): ReminderRecord[] =>
  reminders.filter((each) => each.routineId === id && each.goalId === goalId);

/** As it was last set, on whichever phone. Null: the person isn't reminded of this habit. */
export function alertOf(
  habit: Placed & Pick<RoutineRecord, 'selectedTime'>,
  reminders: readonly ReminderRecord[],
): HabitAlert | null {
  const { selectedTime } = habit;
  const own = remindersOf(habit, reminders);
  const last = own.reduce<ReminderRecord | null>(
    (newest, each) => (newest && (newest.dateCreated ?? 0) > (each.dateCreated ?? 0) ? newest : each),
    null,
  );
  if (last?.time) return { minutesBefore: last.minutesBefore ?? 0, time: last.time };
  // Without a zero before a single digit.
  const [, hour, minute] = /(\d+):(\d+)$/.exec(last?.reminderTextSuffix ?? '') ?? [];
  return hour && minute ? alertAt(selectedTime, Number(hour) * 60 + Number(minute)) : null;
}
