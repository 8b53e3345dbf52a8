import { recordNews } from '@/store/recordNews';
import { LocalStore } from '../LocalStore';
import type { BundleRecord, RecordChange } from '../records';
import type { OnGone, OnStored, OnSyncing, QueuedChange, WaitingJob } from '../rules/offlineJobs';
import { unsentChanges } from '../unsentChanges';
import { REFUSED_CHANGES, refusedChanges } from './refusedChanges';

/**
 * A browser has no queue: its page stays open, and asks before it closes while something is under way. What an earlier
 * page has left comes before all else.
 */
export class OfflineJobExecutor {
  static add = async (_: RecordChange): Promise<void> => {};
  static addAwaited = async (_: RecordChange): Promise<QueuedChange | null> => null;
  static getOfflineJobs = async (): Promise<WaitingJob[]> => [];
  static isWaiting = async (_: unknown): Promise<boolean> => false;
  static getWaitingBundles = async (): Promise<BundleRecord[]> =>
    recordNews.underWay().flatMap((news) => (news.kind === 'bundle' && news.how === 'made' ? news.item : []));
  static async forgetPerson(uid: string): Promise<void> {
    unsentChanges.forgetPerson(uid);
    await refusedChanges.forgetPerson(uid);
  }
  static clearDevice = (...kept: string[]): Promise<void> =>
    LocalStore.clear(REFUSED_CHANGES, ...unsentChanges.keys(), ...kept);
  static syncOfflineItems = async (_?: OnSyncing, __?: OnStored, ___?: OnGone): Promise<boolean> => {
    await unsentChanges.send();
    return true;
  };
}
