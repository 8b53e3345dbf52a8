import { WEEK_DAYS } from '@/agenda/records';
import type { RoutineDraftItem } from '@/habits/records';

/** A first habit, ready to be taken up or given another name. */
export const starterHabit = (): RoutineDraftItem['routine'] => ({
  title: 'Journal my day',
  description: 'Jot down and reflect on the events of your day',
  icon: 'clock',
  isStartHabit: true,
  dailyGoal: 1,
  recurrenceInterval: 'DAILY',
  chosenDays: WEEK_DAYS.map(({ title }) => title),
  requiredDaysOfMonth: [10],
  selectedTime: '07:00 pm',
  isTimelyRoutine: false,
  countDuration: 1,
  isCreatedDuringInitialSetup: true,
});
