import type { Milliseconds } from '@/agenda/records';
import { localDay } from '@/dates/rules/days';
import type { GoalRecord } from '@/folders/records';
import { getGoalDeadlineDetails } from '@/folders/rules/deadline';

export interface FolderHealth {
  folder: GoalRecord;
  state: 'good' | 'waiting' | 'bad';
  /** After its deadline. */
  daysOverdue: number;
}

const FRESH_DAYS = 2;
const WAITING_DAYS = 4;

function healthOf(folder: GoalRecord, now: Milliseconds): FolderHealth {
  const { isOverdue, daysLeft } = getGoalDeadlineDetails(folder, now);
  const idle = localDay(now) - localDay(folder.lastUpdated ?? now);
  const state = isOverdue || idle >= WAITING_DAYS ? 'bad' : idle >= FRESH_DAYS ? 'waiting' : 'good';
  return { folder, state, daysOverdue: isOverdue ? -daysLeft : 0 };
}

const ORDER = ['bad', 'waiting', 'good'];

/** How folders are looked after: by their deadlines, and by how long nobody has touched them. The worst come first. */
export const folderHealth = (folders: readonly GoalRecord[], now: Milliseconds): FolderHealth[] =>
  folders
    .map((folder) => healthOf(folder, now))
    .sort(
      (one, other) =>
        ORDER.indexOf(one.state) - ORDER.indexOf(other.state) ||
        other.daysOverdue - one.daysOverdue ||
        (one.folder.lastUpdated ?? now) - (other.folder.lastUpdated ?? now),
    );
