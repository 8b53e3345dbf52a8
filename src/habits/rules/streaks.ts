import { type Day, WEEK_DAYS } from '@/agenda/records';
import {
  type DayNumber,
  type DayOf,
  dayNumber,
  dayText,
  LONGEST_LIFE,
  localDay,
  toDayNumber,
  type When,
} from '@/dates/rules/days';
import { enoughOn, formerScheduleOf, type Repeating, scheduleOf } from '@/dates/rules/schedule';
import type { CheckinRecord } from '../records';

/** Counted in days on which the habit is due. */
export interface Streaks {
  currentStreak: number;
  longestStreak: number;
}

const EVERY_DAY = WEEK_DAYS.map(({ title }) => title);

/** A day counts when its goal was reached or it was frozen; of a habit to quit, while the limit was kept. */
export function doesCheckinCount(habit: Repeating, day: Day, { total = 0, isFrozen }: CheckinRecord): boolean {
  if (!(total > 0)) return false;
  return enoughOn(habit, dayNumber(day) ?? Number.NaN).some(({ dailyGoal, isStartHabit }) => {
    const goal = dailyGoal ?? 0;
    return isStartHabit ? total >= goal || !!isFrozen : total <= goal;
  });
}

/** The days from start to end, both included, that are among the weekdays or days of the month given. */
export function getDaysBetweenDates(
  start: When,
  end: When,
  days: readonly (string | number)[] = [],
  isMonthDays = false,
  dayOf: DayOf = localDay,
): Day[] {
  return dueDays(toDayNumber(start, dayOf), toDayNumber(end, dayOf), days, isMonthDays).map(dayText);
}

function dueDays(start: DayNumber, end: DayNumber, days: readonly (string | number)[], isMonthDays: boolean) {
  const isDue = scheduleOf(
    isMonthDays
      ? { chosenDays: [], recurrenceInterval: 'MONTHLY', requiredDaysOfMonth: days.map(Number) }
      : { chosenDays: days.map(String) },
  );
  const found: DayNumber[] = [];
  for (let day = Math.max(start, end - LONGEST_LIFE); day <= end; day++) if (isDue(day)) found.push(day);
  return found;
}

interface StreakQuestion {
  /** The days whose check-ins count, in any order. */
  checkedDays: readonly Day[];
  /** Weekdays, or days of the month when `isMonthly`. None: every day. */
  requiredDays?: readonly (string | number)[];
  start: When;
  today: When;
  isMonthly?: boolean;
  interval?: number;
  habit?: Repeating;
  /** What was counted up to the day before the start. */
  before?: Streaks;
}

/** Whoever has made a habit may say that this was today, and others have counted their days for years. */
function firstOf(start: DayNumber, checked: ReadonlySet<DayNumber | null>): DayNumber {
  let first = start;
  for (const day of checked) if (day !== null && !(first <= day)) first = day;
  return first;
}

/** Today breaks no streak before it is over. A single day ever counts, whenever it was. */
export function calculateStreaks(question: StreakQuestion, dayOf: DayOf = localDay): Streaks {
  const { checkedDays, requiredDays = [], isMonthly = false, interval = 1, habit = {}, before } = question;
  const checked = new Set(checkedDays.map(dayNumber));
  if (!before && checked.size < 2) return { currentStreak: checked.size, longestStreak: checked.size };

  const today = toDayNumber(question.today, dayOf);
  // The days given are those of now.
  const hadOthers = !!habit.formerRhythms;
  const start = toDayNumber(question.start, dayOf);
  const days = dueDays(
    before ? start : firstOf(start, checked),
    checked.has(today) ? today : today - 1,
    requiredDays.length && !hadOthers ? requiredDays : EVERY_DAY,
    isMonthly && !hadOthers,
  );
  const isEachDue = interval <= 1 && !hadOthers;
  const [isDue, wasDue] = [scheduleOf(habit), formerScheduleOf(habit)];
  /** On the day of an edit nobody misses what was only asked for before or after it. */
  const counts = (day: DayNumber) => (checked.has(day) ? isDue(day) || wasDue(day) : isDue(day) && wasDue(day));

  let { currentStreak: run, longestStreak } = before ?? { currentStreak: 0, longestStreak: 0 };
  for (const day of days) {
    if (!isEachDue && !counts(day)) continue;
    run = checked.has(day) ? run + 1 : 0;
    longestStreak = Math.max(longestStreak, run);
  }
  return { currentStreak: run, longestStreak };
}
