import { dayNumber, dayText, localDay, localMinutes } from '@/dates/rules/days';
import { readMoment } from '@/dates/rules/readMoment';
import { timeOfMinutes } from '@/dates/rules/times';
import { TIMELINE_ITEM_TYPE } from '@/home/records';
import type { AppleReminderItem, Day, PhoneReminder } from '../records';

const MINUTES = 30;

interface Choice {
  today: Day;
  /** Null: all lists. */
  listIds: readonly string[] | null;
}

/** The open reminders of a day, as tasks of it. */
export type RemindersOn = (day: Day) => AppleReminderItem[];

/** The same wherever there are none: views needn't be drawn again. */
export const noReminders: RemindersOn = () => [];

/** Reads them once for any number of days. Today also has those that are overdue. */
export function remindersByDay(reminders: readonly PhoneReminder[], { today, listIds }: Choice): RemindersOn {
  const open = reminders.flatMap(({ id, title, listId, dueDate, isComplete }) => {
    if (isComplete || !dueDate || (listIds && !listIds.includes(listId))) return [];
    const due = readMoment(dueDate);
    const minutes = localMinutes(due);
    // Phones tell a day without a time by its midnight.
    const time = minutes ? timeOfMinutes(minutes) : null;
    const on = localDay(due);
    const item: AppleReminderItem = {
      id,
      title,
      listId,
      text: title,
      selectedTime: time,
      time,
      dueDate: dayText(on),
      hasDueDate: true,
      isCompleted: false,
      isAppleReminder: true,
      durationInMinutes: MINUTES,
      type: TIMELINE_ITEM_TYPE.Task,
    };
    return { on, item };
  });
  return (day) => {
    const wanted = dayNumber(day) ?? Number.NaN;
    return open.filter(({ on }) => on === wanted || (day === today && on < wanted)).map(({ item }) => item);
  };
}
