import { dayNumber, dayText, localDay } from '@/dates/rules/days';
import { timeOfMinutes } from '@/dates/rules/times';
import type { AppleReminderItem, Day } from '../records';

type PhoneReminder = Pick<AppleReminderItem, 'id' | 'title' | 'listId'> & {
  dueDate: string | null;
  isComplete: boolean;
};

const MINUTES = 30;
/** A task of the day view. */
const TASK = 3;

/** What is due that day, as tasks. Today's also hold what is late. No chosen lists mean all. */
export function remindersOfDay(
  reminders: readonly PhoneReminder[],
  { day, today, lists }: { day: Day; today: Day; lists: readonly string[] },
): AppleReminderItem[] {
  const shown = dayNumber(day) ?? 0;
  return reminders.flatMap(({ id, title, listId, dueDate, isComplete }) => {
    const due = new Date(dueDate ?? '');
    const on = localDay(due.getTime());
    const isDue = on === shown || (day === today && on < shown);
    if (isComplete || !isDue || (lists.length && !lists.includes(listId))) return [];
    const time = timeOfMinutes(due.getHours() * 60 + due.getMinutes());
    return {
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
      type: TASK,
    };
  });
}
