import { isSameValue } from '@/data/rules/mergeRecord';
import { dayNumber } from '@/dates/rules/days';
import type { CheckinRecord } from '@/habits/records';
import { isId } from '../../access/people';
import { checkinPath } from '../personalDay';
import { edited, type Work } from './Job';

export const syncCheckin: Work = async (job, { stored, uid }) => {
  const { item } = job;
  // What it follows may come from a device whose clock is fast.
  const timestamp = Math.max(job.timestamp, Number(item.lastUpdated) || 0);
  const { routineId, goalId, dateRestrictedTo: day, total, isFrozen, note } = item;
  if (!isId(routineId) || !isId(goalId) || typeof day !== 'string' || dayNumber(day) === null) return 'invalid';
  if (total !== undefined && !(Number(total) >= 0)) return 'invalid';
  if (!(await stored.read(`goals/${goalId}/routine/${routineId}`))) return null;

  // The day's note may have been changed elsewhere while this device only counted.
  const isMyNote = !job.opened || !isSameValue(job.opened.note, note);
  const checkin: CheckinRecord = {
    // A note alone says nothing of the count.
    ...(total !== undefined && { total: Number(total) }),
    ...(typeof isFrozen === 'boolean' && { isFrozen }),
    ...(typeof note === 'string' && isMyNote && { note }),
    formatedDate: day,
    monthYear: `${day.slice(0, 2)}-${day.slice(6)}`,
    dateRestrictedTo: day,
    dateUpdated: timestamp,
    lastUpdated: timestamp,
    userId: uid,
    routineId,
    goalId,
  };
  const change = await edited(stored, checkinPath({ goalId, id: routineId }, uid, day), (before) => {
    const isOutdated = Number(before.lastUpdated) > timestamp;
    if (!item.countsUp) return isOutdated ? {} : { ...checkin };
    const highest = Math.max(Number(before.total) || 0, Number(total) || 0);
    // What another device has written since stands, but neither its count nor this one's is lost.
    return { ...checkin, ...(isOutdated && before), ...(highest > 0 && { total: highest }) };
  });
  return { changes: [change] };
};
