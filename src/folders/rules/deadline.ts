import type { Milliseconds } from '@/agenda/records';
import { DAY, type DayNumber, localDay, MINUTE } from '@/dates/rules/days';
import type { GoalRecord } from '../records';

type Dates = Pick<GoalRecord, 'hasDeadLine' | 'deadLineDate' | 'dateCreated' | 'lastUpdated'>;

/** How a deadline is stored: its midnight in UTC, whatever the clock here says, for a day is the same one everywhere. */
export const deadlineOn = (day: DayNumber): Milliseconds => day * DAY;

const QUARTER = 15 * MINUTE;
/** New Zealand's clock in summer. So midnights as far west as Hawaii's stay on their day, too. */
const FURTHEST_EAST = 13 * 60 * MINUTE;

/**
 * On which day a deadline is. Earlier versions stored the midnight of the place where it was chosen, or the very moment
 * of choosing it.
 */
export const deadlineDay = (stored: Milliseconds): DayNumber =>
  stored % QUARTER === 0 ? Math.floor((stored + FURTHEST_EAST) / DAY) : localDay(stored);

export interface GoalDeadlineDetails {
  /** Negative after the deadline. Without one: since the last change. */
  daysLeft: number;
  totalDays: number;
  isOverdue: boolean;
  /** Of the time gone by, 0 to 1, with a little at the start for the eye. NaN where there is nothing to show. */
  progressPercentage: number;
}

export function getGoalDeadlineDetails(folder: Dates, now: Milliseconds): GoalDeadlineDetails {
  const { hasDeadLine = false, deadLineDate, dateCreated = now, lastUpdated = now } = folder;
  const today = localDay(now);
  const deadline = deadLineDate === undefined ? today : deadlineDay(deadLineDate);
  const daysLeft = hasDeadLine ? deadline - today : today - localDay(lastUpdated);
  const totalDays = hasDeadLine ? deadline - localDay(dateCreated) : daysLeft;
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

/** The day itself still counts. */
export const isGoalExpired = ({ hasDeadLine, deadLineDate = 0 }: Dates, now: Milliseconds): boolean =>
  !!hasDeadLine && deadlineDay(deadLineDate) < localDay(now);
