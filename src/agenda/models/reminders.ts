import { randomUuid } from '@/data/randomUuid';
import { store } from '@/store/store';
import type { ReminderRecord } from '../records';

/** For all phones of the person. False: it was refused, and they have been told. */
export const saveReminder = (reminder: Omit<ReminderRecord, 'id'>): Promise<boolean> =>
  store.save({ kind: 'reminder', item: { ...reminder, id: randomUuid() }, how: 'made' });

export const removeReminder = (item: ReminderRecord): Promise<boolean> =>
  store.save({ kind: 'reminder', item, how: 'removed' });
