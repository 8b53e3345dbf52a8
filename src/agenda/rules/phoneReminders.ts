import moment from 'moment';
import { TIMELINE_ITEM_TYPE } from '@/home/records';
import type { AppleReminderItem, Day, PhoneReminder } from '../records';

const MINUTES = 30;

interface Choice {
  day: Day;
  today: Day;
  /** Null: all lists. */
  listIds: readonly string[] | null;
}

/** The open reminders of a day, as tasks of it. Today also has those that are overdue. */
export function remindersOn(reminders: readonly PhoneReminder[], { day, today, listIds }: Choice): AppleReminderItem[] {
  const end = moment(day, 'MM-DD-YYYY').endOf('day');
  return reminders.flatMap(({ id, title, listId, dueDate, isComplete }) => {
    if (isComplete || !dueDate || (listIds && !listIds.includes(listId))) return [];
    const due = moment(dueDate);
    if (due > end || (day !== today && !due.isSame(end, 'day'))) return [];
    // Phones tell a day without a time by its midnight.
    const time = due.valueOf() === due.clone().startOf('day').valueOf() ? null : due.format('hh:mm a');
    return {
      ...{ id, title, listId, text: title, selectedTime: time, time, dueDate: due.format('MM-DD-YYYY') },
      ...{ hasDueDate: true, isCompleted: false, isAppleReminder: true },
      ...{ durationInMinutes: MINUTES, type: TIMELINE_ITEM_TYPE.Task },
    };
  });
}
