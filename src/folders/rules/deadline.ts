import moment from 'moment';
import type { Milliseconds } from '@/agenda/records';
import type { GoalRecord } from '../records';

type Dates = Pick<GoalRecord, 'hasDeadLine' | 'deadLineDate' | 'dateCreated' | 'lastUpdated'>;

export interface GoalDeadlineDetails {
  /** Negative after the deadline. Without one: since the last change. */
  daysLeft: number;
  totalDays: number;
  isOverdue: boolean;
  /** Of the time gone by, 0 to 1, with a little at the start for the eye. NaN where there is nothing to show. */
  progressPercentage: number;
}

/** Half a day counts as one. By the clock on the wall: a day of 23 hours is a day. */
const daysBetween = (from: Milliseconds, to: Milliseconds): number =>
  Math.round(moment(to).diff(moment(from), 'days', true)) + 0;

export function getGoalDeadlineDetails(folder: Dates, now: Milliseconds): GoalDeadlineDetails {
  const { hasDeadLine = false, deadLineDate = now, dateCreated = now, lastUpdated = now } = folder;
  const daysLeft = hasDeadLine ? daysBetween(now, deadLineDate) : daysBetween(lastUpdated, now);
  const totalDays = hasDeadLine ? daysBetween(dateCreated, deadLineDate) : daysLeft;
  const isOverdue = hasDeadLine && daysLeft < 0;
  return { daysLeft, totalDays, isOverdue, progressPercentage: shareGone(daysLeft, totalDays, isOverdue) };
}

function shareGone(daysLeft: number, totalDays: number, isOverdue: boolean): number {
  const share = 1 - daysLeft / totalDays;
  if (share === 0 && daysLeft < 2) return 1;
  if (share === 0 && daysLeft > 2) return 0.005;
  if (isOverdue) return 1;
  return share < 0.01 ? 0.001 : share;
}

/** At the very moment, not at the end of the day. */
export const isGoalExpired = ({ hasDeadLine, deadLineDate = 0 }: Dates, now: Milliseconds): boolean =>
  !!hasDeadLine && deadLineDate < now;
