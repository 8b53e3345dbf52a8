/*
 * Turns one queued check-in into a single change of the caller's own document for that habit and
 * day. Ids, day and total are checked before anything is read, then the habit must exist and be
 * readable, and countedOn joins the queued values with the stored ones.
 */
import { dayNumber } from '@/dates/rules/days';
import type { CheckinRecord } from '@/habits/records';
import { countedOn } from '@/habits/rules/checkins';
import { isId } from '../../access/people';
import { checkinPath } from '../personalDay';
import { edited, mayRead, type Work } from './Job';

export const syncCheckin: Work = async (job, circumstances) => {
  const { stored, uid } = circumstances;
  const { routineId, goalId, dateRestrictedTo: day, total, isFrozen, note, countsUp, lastUpdated } = job.item;
  if (!isId(routineId) || !isId(goalId) || typeof day !== 'string' || dayNumber(day) === null) return 'invalid';
  // Negated so that NaN fails, too: "abc" is as invalid as -1.
  if (total !== undefined && !(Number(total) >= 0)) return 'invalid';
  const path = `goals/${goalId}/routine/${routineId}`;
  const habit = await stored.read(path);
  // Older apps expect that it is accepted.
  if (!habit || !(await mayRead(path, habit, circumstances))) return job.opened === undefined ? null : 'gone';

  // A note or isFrozen of the wrong type is left out, not refused. Of the day 03-15-2024,
  // monthYear keeps 03-2024.
  const item = {
    ...(total !== undefined && { total: Number(total) }),
    ...(typeof isFrozen === 'boolean' && { isFrozen }),
    ...(typeof note === 'string' && { note }),
    countsUp: !!countsUp,
    formatedDate: day,
    monthYear: `${day.slice(0, 2)}-${day.slice(6)}`,
    dateRestrictedTo: day,
    userId: uid,
    routineId,
    goalId,
    // What it follows may come from a device whose clock is fast.
    lastUpdated: Math.max(job.timestamp, Number(lastUpdated) || 0),
  };
  const counted = (before: CheckinRecord) => ({ ...countedOn(before, { item, opened: job.opened }) });
  return { changes: [await edited(stored, checkinPath({ goalId, id: routineId }, uid, day), counted)] };
};
