import { recordNews } from '@/store/recordNews';
import { inTime } from '../inTime';
import { LocalStore } from '../LocalStore';
import type { BundleRecord, RecordChange } from '../records';
import type { OnGone, OnStored, OnSyncing, QueuedChange, WaitingJob } from '../rules/offlineJobs';
import { unsentChanges } from '../unsentChanges';
import { refusedChanges } from './refusedChanges';

/** The person waits for their day. */
const SENDING_MAY_TAKE_MS = 3000;

/**
 * A browser has no queue: its page stays open, and asks before it closes while something is under way. What an earlier
 * page has left comes before all else.
 */
export class OfflineJobExecutor {
  static add = async (_: RecordChange): Promise<void> => {};
  static addAwaited = async (_: RecordChange): Promise<QueuedChange | null> => null;
  /**
   * What other pages have made, moved or deleted: nobody shall go on with a task where it was. An edit may be stored by now,
   * and would say things twice.
   */
  static getOfflineJobs = async (): Promise<WaitingJob[]> =>
    unsentChanges.ofOthers().filter(({ isUpdate }) => !isUpdate);
  static isWaiting = async (_: unknown): Promise<boolean> => false;
  static getWaitingBundles = async (): Promise<BundleRecord[]> =>
    recordNews.underWay().flatMap((news) => (news.kind === 'bundle' && news.how === 'made' ? news.item : []));
  static async forgetPerson(uid: string): Promise<void> {
    unsentChanges.forgetPerson(uid);
    await refusedChanges.forgetPerson(uid);
  }
  static clearDevice = (...kept: string[]): Promise<void> =>
    LocalStore.clear(...refusedChanges.keys(), ...unsentChanges.keys(), ...kept);
  /** False: some are still on their way. */
  static syncOfflineItems = async (_?: OnSyncing, __?: OnStored, ___?: OnGone): Promise<boolean> =>
    !!(await inTime(unsentChanges.send(), SENDING_MAY_TAKE_MS));
}
