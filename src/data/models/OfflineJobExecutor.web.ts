import { recordNews } from '@/store/recordNews';
import { LocalStore } from '../LocalStore';
import type { BundleRecord, RecordChange } from '../records';
import type { OnGone, OnStored, OnSyncing, QueuedChange, WaitingJob } from '../rules/offlineJobs';
import { REFUSED_CHANGES, refusedChanges } from './refusedChanges';

/** A browser has no queue: its page stays open, and asks before it closes while something is under way. */
export class OfflineJobExecutor {
  static add = async (_: RecordChange): Promise<void> => {};
  static addAwaited = async (_: RecordChange): Promise<QueuedChange | null> => null;
  static getOfflineJobs = async (): Promise<WaitingJob[]> => [];
  static isWaiting = async (_: unknown): Promise<boolean> => false;
  static getWaitingBundles = async (): Promise<BundleRecord[]> =>
    recordNews.underWay().flatMap((news) => (news.kind === 'bundle' && news.how === 'made' ? news.item : []));
  static forgetPerson = refusedChanges.forgetPerson;
  static clearDevice = (...kept: string[]): Promise<void> => LocalStore.clear(REFUSED_CHANGES, ...kept);
  static syncOfflineItems = async (_?: OnSyncing, __?: OnStored, ___?: OnGone): Promise<boolean> => true;
}
