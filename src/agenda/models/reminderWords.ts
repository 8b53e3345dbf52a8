import moment from 'moment';
import { timeFormat } from '@/dates/rules/formats';
import { settings } from '@/store/settings';
import { fill } from '@/translations/fill';
import { Ntrans } from '@/translations/Ntrans';
import type { Milliseconds } from '../records';
import { hoursOf, nextTime, type ReminderForm } from '../rules/folderReminder';

/** When it rings, as the folder's list says it: "Every 3 hours". */
export function scheduleInWords(form: ReminderForm, now: Milliseconds): string {
  const t = Ntrans.getAll();
  const clock = timeFormat(settings.get());
  if (!form.isRecurrent) {
    const when = moment(nextTime(form.time, now)).format(`${settings.get().dateFormat} ${clock}`);
    return fill(t.once_at, when);
  }
  if (form.interval === 'DAY') return fill(t.remind_daily, moment(form.time).format(clock));
  if (form.interval === 'WEEK') return fill(t.remind_weekly, moment.weekdays()[form.weekday - 1] ?? '');
  if (form.interval === 'MONTH') return fill(t.remind_monthly, form.monthDay);
  const hours = hoursOf(form);
  return hours === 1 ? Ntrans.getT(t.remind_hourly) : fill(Ntrans.getCounted('remind_hours', hours), hours);
}
