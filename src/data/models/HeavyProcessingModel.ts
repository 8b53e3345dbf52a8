import type { GoalRecord } from '@/folders/records';
import { firestore } from '../backend';
import * as snapshot from './daySnapshot';
import * as posts from './postViews';

/** Reads that gather many documents. */
export class HeavyProcessingModel {
  static getTodaysSnapshotLocal = snapshot.getTodaysSnapshotLocal;
  static getUsersReminders = snapshot.getUsersReminders;

  static updatePostViewsAndImpressions = posts.updatePostViewsAndImpressions;
  static updateImpressionsAndViewsForPost = posts.updateImpressionsAndViewsForPost;

  /** Stores the order of folders. Rejects when one can't be stored; the others may be by then. */
  static async reArrangeGoals<T extends Pick<GoalRecord, 'id' | 'rank'> & { index: number }>(
    goals: T[] = [],
  ): Promise<T[]> {
    const save = async (goal: T) => {
      if (!goal.id) return;
      goal.rank = goal.index;
      const folder = firestore().doc(`goals/${goal.id}`);
      await folder.update({ rank: goal.index }).catch((error) => {
        // Deleted meanwhile: it must not come back as a folder with nothing but a rank.
        if (error.code !== 'not-found') throw error;
      });
    };
    await Promise.all(goals.map(save));
    return goals;
  }
}
