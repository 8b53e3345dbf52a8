import { type Day, type Milliseconds, WEEK_DAYS } from '@/agenda/records';
import { DAY, type DayNumber, dayAtOffset, dayNumber, localDay, MINUTE, monthAndDay, weekdayOf } from './days';
import { minutesOfTime } from './times';

/** What habits and repeating tasks say of their days. Weekdays are names, or items named by their `title`. */
export interface Repeating {
  chosenDays?: readonly (string | { title: string } | null)[] | null;
  requiredDaysOfMonth?: readonly number[] | null;
  recurrenceInterval?: string | null;
  interval?: number | null;
  /** The first day: intervals count from its week or month. */
  intervalStartDate?: Day | null;
  dateCreatedFormatted?: Day | null;
  dateCreated?: Milliseconds | null;
}

/** An older task tells only when it was made; what it says of its time gives away by which clock. */
interface Made extends Repeating {
  dueDate?: Day | null;
  time?: string | null;
  dueDateTimestamp?: Milliseconds | null;
}

/**
 * The day from which a thing repeats, the same for everybody at any time. Habits used to move `intervalStartDate`
 * with each edit, so the day of their creation holds if it is earlier. Null: it has always been there.
 */
export function firstDayOf(item: Made): DayNumber | null {
  const days = [item.intervalStartDate, item.dateCreatedFormatted].map(dayNumber).filter((day) => day !== null);
  if (days.length) return Math.min(...days);
  if (!item.dateCreated) return null;
  const fromUtc = clockOfMaker(item);
  return fromUtc === null ? localDay(item.dateCreated) : dayAtOffset(fromUtc)(item.dateCreated);
}

const FURTHEST_CLOCK = 14 * 60 * MINUTE;

/** Its distance from UTC; null where it isn't known. */
function clockOfMaker({ dueDate, time, dueDateTimestamp }: Made): Milliseconds | null {
  const [day, minutes] = [dayNumber(dueDate), minutesOfTime(time)];
  if (day === null || minutes === null || !dueDateTimestamp) return null;
  const fromUtc = day * DAY + minutes * MINUTE - Math.floor(dueDateTimestamp / MINUTE) * MINUTE;
  return Math.abs(fromUtc) <= FURTHEST_CLOCK ? fromUtc : null;
}

/**
 * Reads a habit or repeating task once and tells for any day whether it is due. Weeks begin on Monday for everybody,
 * so that Saturday and Sunday are one weekend.
 */
export function scheduleOf(item: Repeating): (day: DayNumber) => boolean {
  const first = firstDayOf(item);
  const isOnDay = dayRule(item);
  if (first === null) return isOnDay;
  const interval = item.interval ?? 1;
  const count = interval > 1 ? counts[item.recurrenceInterval ?? ''] : undefined;
  if (!count) return (day) => day >= first && isOnDay(day);
  const begun = count(first);
  return (day) => day >= first && isOnDay(day) && (count(day) - begun) % interval === 0;
}

const FIRST_MONDAY: DayNumber = 4;

/** Which week or month a day lies in. */
const counts: Record<string, (day: DayNumber) => number> = {
  WEEKLY: (day) => Math.floor((day - FIRST_MONDAY) / 7),
  MONTHLY: (day) => monthAndDay(day).month,
};

function dayRule(item: Repeating): (day: DayNumber) => boolean {
  const { chosenDays, requiredDaysOfMonth } = item;
  if (!chosenDays) return (day) => !Number.isNaN(day);
  if (item.recurrenceInterval === 'MONTHLY') {
    return (day) => !!requiredDaysOfMonth?.includes(monthAndDay(day).dayOfMonth);
  }
  const names = chosenDays.map((each) => (typeof each === 'string' ? each : each?.title));
  const isChosen = WEEK_DAYS.map(({ title }) => names.includes(title));
  return (day) => isChosen[weekdayOf(day)] === true;
}
