import type { Milliseconds } from '@/agenda/records';
import { dayText, localDay } from '@/dates/rules/days';
import { firstDayOf } from '@/dates/rules/schedule';
import type { RoutineRecord } from '../records';

/** What people choose of a habit. */
export type HabitSettings = Pick<
  RoutineRecord,
  | 'title'
  | 'bgColors'
  | 'icon'
  | 'isStartHabit'
  | 'dailyGoal'
  | 'unit'
  | 'reminderEvery'
  | 'chosenDays'
  | 'recurrenceInterval'
  | 'requiredDaysOfMonth'
  | 'interval'
  | 'selectedTime'
  | 'isTimelyRoutine'
  | 'countDuration'
  | 'categoryId'
  | 'isCreatedDuringInitialSetup'
>;

export const oneLine = (title = ''): string => title.replace(/[\r\n]/g, '');

interface Circumstances {
  goalId: string;
  userId: string;
  /** For a habit without colours of its own. */
  colors: string[];
  now: Milliseconds;
  /** The habit that is edited: it keeps its first day. */
  before?: RoutineRecord | null;
}

/** A habit as it is stored. */
export function habitRecord(
  settings: HabitSettings,
  { goalId, userId, colors, now, before }: Circumstances,
): Omit<RoutineRecord, 'id'> {
  const today = dayText(localDay(now));
  const midnight = new Date(now);
  // Seconds stay, so that habits of one day keep the order in which they were made.
  midnight.setHours(0, 0);
  return {
    title: oneLine(settings.title),
    bgColors: settings.bgColors?.length ? settings.bgColors : colors,
    icon: settings.icon ?? null,
    isStartHabit: settings.isStartHabit ?? true,
    dailyGoal: settings.dailyGoal ?? 1,
    unit: settings.unit ?? null,
    reminderEvery: settings.reminderEvery === undefined ? 'DAY' : settings.reminderEvery,
    chosenDays: (settings.chosenDays ?? []).filter(Boolean),
    recurrenceInterval: settings.recurrenceInterval ?? 'DAILY',
    requiredDaysOfMonth: settings.requiredDaysOfMonth ?? [],
    interval: settings.interval ?? 1,
    intervalStartDate: (before && dayText(firstDayOf(before) ?? Number.NaN)) || today,
    selectedTime: settings.selectedTime ?? null,
    isTimelyRoutine: settings.isTimelyRoutine ?? false,
    countDuration: settings.countDuration ?? null,
    categoryId: settings.categoryId ?? null,
    isCreatedDuringInitialSetup: settings.isCreatedDuringInitialSetup ?? false,
    userId,
    goalId,
    ...(!before && { dateCreated: midnight.getTime(), dateCreatedFormatted: today }),
  };
}
