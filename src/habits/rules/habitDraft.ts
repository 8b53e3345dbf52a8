import {
  CALENDAR_EVENT_FREQUENCY,
  type FrequencyItem,
  type HabitAlert,
  WEEK_DAYS,
  type WeekDay,
} from '@/agenda/records';
import { minutesOfTime, timeOfMinutes } from '@/dates/rules/times';
import type { RoutineDraftItem, RoutineRecord } from '../records';
import { type HabitSettings, oneLine } from './habitRecord';

/** A habit while it is being written. */
export interface HabitDraft {
  title: string;
  bgColors: string[];
  icon: string | null;
  categoryId: string | null;
  isAllDay: boolean;
  /** Since midnight. It is kept while the habit is for all day. */
  minutes: number;
  dailyGoal: number;
  isTimelyRoutine: boolean;
  countDuration: number;
  frequency: FrequencyItem;
  interval: number;
  chosenDays: WeekDay[];
  requiredDaysOfMonth: number[];
  isStartHabit: boolean;
  unit: string | null;
  description: string | null;
  isAlertOn: boolean;
  alert: HabitAlert;
}

const frequencyOf = (id?: string): FrequencyItem =>
  CALENDAR_EVENT_FREQUENCY.find((frequency) => frequency.id === id) ?? (CALENDAR_EVENT_FREQUENCY[0] as FrequencyItem);

export function newDraft(now: Date, bgColors: string[]): HabitDraft {
  const minutes = now.getHours() * 60 + now.getMinutes();
  return {
    title: '',
    bgColors,
    icon: null,
    categoryId: null,
    isAllDay: false,
    minutes,
    dailyGoal: 1,
    isTimelyRoutine: false,
    countDuration: 1,
    frequency: frequencyOf(),
    interval: 1,
    chosenDays: [...WEEK_DAYS],
    requiredDaysOfMonth: [now.getDate()],
    isStartHabit: true,
    unit: '',
    description: null,
    isAlertOn: false,
    alert: { minutesBefore: 5, time: timeOfMinutes(minutes) },
  };
}

/** Of a stored habit, or of a template's. */
export function draftOf(habit: Partial<RoutineRecord>, now: Date, colors: string[]): HabitDraft {
  const fresh = newDraft(now, colors);
  const chosenDays = WEEK_DAYS.filter(({ title }) => habit.chosenDays?.includes(title));
  const isOnSomeDays = chosenDays.length > 0 && chosenDays.length < WEEK_DAYS.length;
  const frequency = frequencyOf(habit.recurrenceInterval);
  const minutes = minutesOfTime(habit.selectedTime);
  return {
    ...fresh,
    title: habit.title ?? '',
    bgColors: habit.bgColors?.length ? habit.bgColors : colors,
    icon: habit.icon ?? null,
    categoryId: habit.categoryId ?? null,
    isAllDay: minutes === null,
    minutes: minutes ?? fresh.minutes,
    dailyGoal: habit.dailyGoal ?? 1,
    isTimelyRoutine: !!habit.isTimelyRoutine,
    countDuration: habit.countDuration || 1,
    frequency: frequency.id === 'DAILY' && isOnSomeDays ? frequencyOf('WEEKLY') : frequency,
    interval: habit.interval ?? 1,
    chosenDays: chosenDays.length ? chosenDays : fresh.chosenDays,
    requiredDaysOfMonth: habit.requiredDaysOfMonth?.length ? habit.requiredDaysOfMonth : fresh.requiredDaysOfMonth,
    isStartHabit: habit.isStartHabit ?? true,
    unit: habit.unit ?? '',
    description: habit.description ?? null,
  };
}

export function withFrequency(draft: HabitDraft, frequency: FrequencyItem): HabitDraft {
  return frequency.id === 'DAILY'
    ? { ...draft, frequency, interval: 1, chosenDays: [...WEEK_DAYS] }
    : { ...draft, frequency };
}

export function settingsOf(draft: HabitDraft): HabitSettings {
  const { id } = draft.frequency;
  return {
    title: oneLine(draft.title),
    bgColors: draft.bgColors,
    icon: draft.icon,
    categoryId: draft.categoryId,
    isStartHabit: draft.isStartHabit,
    dailyGoal: draft.dailyGoal,
    unit: draft.unit,
    reminderEvery: 'HOUR',
    chosenDays: draft.chosenDays.map(({ title }) => title),
    recurrenceInterval: id === 'YEARLY' ? 'DAILY' : id,
    requiredDaysOfMonth: draft.requiredDaysOfMonth,
    interval: draft.interval,
    selectedTime: draft.isAllDay ? null : timeOfMinutes(draft.minutes),
    isTimelyRoutine: draft.isTimelyRoutine,
    countDuration: draft.countDuration,
  };
}

/** For hosts that save it themselves, or as a template. */
export function draftItemOf(draft: HabitDraft, userId: string, now: number): RoutineDraftItem {
  const { categoryId: _, reminderEvery: __, ...settings } = settingsOf(draft);
  const { isAlertOn, alert } = draft;
  const isMonthly = settings.recurrenceInterval === 'MONTHLY';
  const time = draft.isAllDay ? (minutesOfTime(alert.time) ?? 0) : Math.max(0, draft.minutes - alert.minutesBefore);
  const days = isMonthly ? draft.requiredDaysOfMonth : draft.chosenDays.map(({ value }) => value);
  return {
    routine: {
      ...settings,
      userId,
      dateCreated: now,
      isNewStyleOfRoutines: true,
      hasReminders: isAlertOn,
      description: draft.description,
    },
    reminders: isAlertOn
      ? days.map((selectedDay) => ({
          selectedHour: Math.floor(time / 60),
          selectedMinute: time % 60,
          selectedDay,
          isMonthly,
        }))
      : [],
  };
}
