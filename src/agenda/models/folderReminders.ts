import { isExpired, type ReminderForm, recordOfReminder } from '../rules/folderReminder';
import { saveReminder } from './reminders';
import { scheduleInWords } from './reminderWords';

/** All phones of the person remind them of the folder. False: it was refused, or lies behind and won't ring. */
export async function createReminderGlobal(goalId: string, form: ReminderForm): Promise<boolean> {
  const now = Date.now();
  const reminder = { ...recordOfReminder(form, scheduleInWords(form, now), now), goalId };
  return !isExpired(reminder, now) && saveReminder(reminder);
}
