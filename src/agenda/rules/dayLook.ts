import type { DayNumber } from '@/dates/rules/days';
import { enoughOn, firstDayOf, formerScheduleOf, type Repeating, scheduleOf } from '@/dates/rules/schedule';

/** What is known of a day on which something repeats. */
export interface DayRecord {
  total?: number;
  isFrozen?: boolean;
  note?: string | null;
}

export interface DayLook {
  /** Null: nothing to say, as of days to come. */
  state: 'done' | 'some' | 'over' | 'frozen' | 'missed' | 'off' | null;
  hasNote: boolean;
  /** The person did or wrote something. */
  isTouched: boolean;
  /** Before the item was made. */
  isClosed: boolean;
}

/**
 * Reads an item once and tells how any day stands in its calendar. A day that was set back to 0 counts as untouched,
 * one with a note alone doesn't: the person has said why.
 */
export function dayLooks(item: Repeating, today: DayNumber): (day: DayNumber, record?: DayRecord) => DayLook {
  const [isDue, wasDue] = [scheduleOf(item), formerScheduleOf(item)];
  const first = firstDayOf(item) ?? Number.NEGATIVE_INFINITY;

  const stateOf = (day: DayNumber, { total = 0, isFrozen }: DayRecord, isTouched: boolean): DayLook['state'] => {
    if (isFrozen) return 'frozen';
    if (total > 0) {
      const looks = enoughOn(item, day).map(({ dailyGoal, isStartHabit }) => {
        const goal = dailyGoal || 1;
        if (isStartHabit === false) return total > goal ? 'over' : 'done';
        return total >= goal ? 'done' : 'some';
      });
      return looks.includes('done') ? 'done' : (looks[0] ?? null);
    }
    if (isTouched) return null;
    if (!isDue(day)) return 'off';
    if (day >= today) return null;
    return wasDue(day) ? 'missed' : 'off';
  };
  return (day, record) => {
    if (day < first) return { state: null, hasNote: false, isTouched: false, isClosed: true };
    const isTouched = !!record && record.total !== 0;
    return { state: stateOf(day, record ?? {}, isTouched), hasNote: !!record?.note, isTouched, isClosed: false };
  };
}
