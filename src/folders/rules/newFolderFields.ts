import type { GoalRecord } from '../records';

/** What every new folder begins with. */
export function newFolderFields(uid: string, now = Date.now()): Omit<GoalRecord, 'id'> {
  return {
    userId: uid,
    dateCreated: now,
    lastUpdated: now,
    isCompleted: false,
    isMarkedCompletedByOwner: false,
    createdByGoalMate: false,
    totalUsers: 1,
    totalImages: 0,
    totalNotes: 0,
    totalReadings: 0,
    totalTasks: 0,
    rank: -1,
  };
}
