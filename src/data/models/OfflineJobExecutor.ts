import { backendUrl } from '@/configuration';
import { report } from '@/report';
import { store } from '@/store/store';
import { requestBackend } from '../backendCalls';
import { inTime } from '../inTime';
import { makeTurns } from '../inTurn';
import { LocalStore } from '../LocalStore';
import { nextMoment } from '../nextMoment';
import type { OfflineJobItem, OfflineSyncReply, RecordChange } from '../records';
import { hasLocalFile, inPieces, jobOf, keyOfJob, type QueuedJob, turnOfJob, withJob } from '../rules/offlineJobs';
import { uploadOfflineAttachments } from './offlineAttachments';
import { REFUSED_CHANGES, refusedChanges } from './refusedChanges';

const KEY = 'OFFLINE_JOBS';
const UPLOADS_MAY_TAKE = 60_000;
const REQUEST_MAY_TAKE = 30_000;

/** The parts of the client store that are cut short on the way. */
interface GlobalState {
  events?: unknown[];
  tasks?: unknown[];
  notes?: unknown[];
}

type OnSyncing = (isSyncing: boolean) => void;
/** Told the real ids of what was made offline, before anything else can be saved under the old ones. */
type OnStored = (ids: Record<string, string>) => void;

/** A change that stands in the queue while the backend is told of it directly. */
export interface ChangeUnderWay {
  /** The backend has answered: the queue forgets it. */
  end(): Promise<unknown>;
  /** Nobody knows whether the backend has heard of it: the queue sends it with the next ones. */
  leave(): void;
}

/**
 * Changes of a phone, kept on the device until the backend says that it has taken them over. Each carries its
 * person: somebody else on the same device neither sees nor sends it.
 */
export class OfflineJobExecutor {
  static async add(change: RecordChange): Promise<void> {
    const job = queuedJob(change);
    if (job) await changeQueue((queue) => withJob(queue, job));
  }

  /** Null: earlier changes of the record wait to be sent, and this one has joined them. */
  static async addUnderWay(change: RecordChange): Promise<ChangeUnderWay | null> {
    const job = queuedJob(change);
    if (!job) return null;
    const key = keyOfJob(job);
    let isAlone = true;
    await changeQueue((queue) => {
      const isWaiting = (each: QueuedJob) => isOfSameRecord(each, job) && !underWay.has(keyOfJob(each));
      isAlone = !queue.some(isWaiting);
      if (isAlone) underWay.add(key);
      return isAlone ? [...queue, { ...job, mayBeStored: true }] : withJob(queue, job);
    });
    if (!isAlone) return null;
    return {
      leave: () => void underWay.delete(key),
      end: () =>
        changeQueue((queue) => queue.filter((each) => keyOfJob(each) !== key)).finally(() => underWay.delete(key)),
    };
  }

  /** The signed-in person's that wait to be sent, oldest first. */
  static async getOfflineJobs(): Promise<OfflineJobItem[]> {
    const isWaiting = (job: QueuedJob) => isOf(store.userId)(job) && !underWay.has(keyOfJob(job));
    return (await inTurn(readQueue)).filter(isWaiting).map(asSent);
  }

  static clearAllJobs(): void {
    void inTurn(() => LocalStore.removeItem(KEY));
  }

  /** For signing out: of all that is stored on this device only unsent and refused changes stay, and what else the caller names. */
  static clearDevice(...kept: string[]): Promise<void> {
    return inTurn(async () => LocalStore.clear(KEY, REFUSED_CHANGES, ...kept));
  }

  static uploadOfflineAttachments = uploadOfflineAttachments;

  /**
   * Sends the queue, as far as it can be sent. Nobody sends it twice at once: who asks meanwhile waits, together
   * with all others who do, for one more round, which takes what was queued since.
   */
  static syncOfflineItems(
    globalState: GlobalState,
    onSyncing: OnSyncing = () => {},
    onStored: OnStored = () => {},
  ): Promise<true> {
    if (!running) {
      running = sync(globalState, onSyncing, onStored).finally(() => {
        running = null;
      });
      return running;
    }
    next ??= running.then(() => {
      next = null;
      return OfflineJobExecutor.syncOfflineItems(globalState, onSyncing, onStored);
    });
    return next;
  }
}

let running: Promise<true> | null = null;
let next: Promise<true> | null = null;

const inTurn = makeTurns();

/** The backend is told of them directly. After a restart nobody does that any more, and the queue sends them. */
const underWay = new Set<string>();

function queuedJob(change: RecordChange): QueuedJob | null {
  const userId = store.userId;
  const { item, ...how } = jobOf(change);
  // As it is now: the caller goes on changing its object.
  return userId ? JSON.parse(JSON.stringify({ item: { ...item, timestamp: nextMoment() }, ...how, userId })) : null;
}

const isOfSameRecord = (a: QueuedJob, b: QueuedJob): boolean =>
  a.userId === b.userId && (a.item.id ?? a.item.routineId) === (b.item.id ?? b.item.routineId);

async function readQueue(): Promise<QueuedJob[]> {
  try {
    const stored = JSON.parse((await LocalStore.getItem(KEY)) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch (error) {
    report(error, 'reading the offline queue');
    return [];
  }
}

const changeQueue = (change: (queue: QueuedJob[]) => QueuedJob[]): Promise<true> =>
  inTurn(async () => LocalStore.setItem(KEY, JSON.stringify(change(await readQueue()))));

const isOf =
  (uid?: string | null) =>
  ({ userId }: QueuedJob): boolean =>
    userId === uid;

const asSent = ({ userId: _, mayBeStored: __, ...job }: QueuedJob): OfflineJobItem => job;

async function sync(globalState: GlobalState, onSyncing: OnSyncing, onStored: OnStored): Promise<true> {
  const uid = store.userId;
  const isWaiting = (job: QueuedJob) => isOf(uid)(job) && !underWay.has(keyOfJob(job));
  const waiting = (await inTurn(readQueue)).filter(isWaiting);
  if (!waiting.length) return true;
  onSyncing(true);
  try {
    await uploadFiles(waiting.filter(({ item }) => hasLocalFile(item)));
    const jobs = await takeJobs((job) => isWaiting(job) && !hasLocalFile(job.item));
    for (const piece of inPieces(jobs)) {
      // All this takes long: by now it may be somebody else whom the backend would take them from.
      const isHere = uid === store.userId;
      const reply = isHere ? await inTime(send(piece, globalState, uid), REQUEST_MAY_TAKE) : null;
      // Later ones may lie in what these would have made.
      if (!reply) break;
      onStored(reply.ids ?? {});
      await settle(piece, reply);
    }
  } catch (error) {
    // Everything is still in the queue.
    report(error, 'sending the offline queue');
  } finally {
    onSyncing(false);
  }
  return true;
}

async function uploadFiles(jobs: QueuedJob[]): Promise<void> {
  if (!jobs.length) return;
  await inTime(Promise.all(jobs.map(({ item }) => uploadOfflineAttachments(item))), UPLOADS_MAY_TAKE);
  const uploaded = new Map(jobs.map((job) => [keyOfJob(job), job.item]));
  await changeQueue((queue) => queue.map((job) => ({ ...job, item: uploaded.get(keyOfJob(job)) ?? job.item })));
}

/** They stay in the queue, marked as maybe known to the backend: the app may be killed before the reply comes. */
async function takeJobs(canBeSent: (job: QueuedJob) => boolean): Promise<QueuedJob[]> {
  await changeQueue((queue) => queue.map((job) => (canBeSent(job) ? { ...job, mayBeStored: true } : job)));
  const taken = (await inTurn(readQueue)).filter((job) => job.mayBeStored && canBeSent(job));
  return taken.sort((a, b) => turnOfJob(a.type) - turnOfJob(b.type));
}

async function send(
  jobs: QueuedJob[],
  globalState: GlobalState,
  userId?: string | null,
): Promise<OfflineSyncReply | null> {
  const { tasks, notes } = globalState;
  const response = await requestBackend(`${backendUrl()}/offline-sync/?userId=${userId}`, {
    storedJobs: jobs.map(asSent),
    globalState: { ...globalState, events: [], notes: (notes ?? []).slice(0, 100), tasks: (tasks ?? []).slice(0, 100) },
    userId,
  });
  // Only a single job is ever that large. Others must not wait behind it for ever.
  if (response.status === 413)
    return { accepted: [], rejected: jobs.map((_, job) => ({ job, reason: 'invalid' })), ids: {} };
  const reply = response.ok ? await response.json() : null;
  return Array.isArray(reply?.accepted) ? reply : null;
}

/** What was refused is kept for the person before it leaves the queue. A file that couldn't be sent waits on. */
async function settle(jobs: QueuedJob[], { accepted, rejected = [] }: OfflineSyncReply): Promise<void> {
  const refused = rejected.flatMap(({ job: position, reason }) => {
    const job = jobs[position];
    return job && reason !== 'local-file' ? { job, answer: reason } : [];
  });
  await refusedChanges.keep(refused);
  const done = new Set([...accepted.map((position) => jobs[position]), ...refused.map(({ job }) => job)]);
  const keys = new Set([...done].flatMap((job) => (job ? keyOfJob(job) : [])));
  await changeQueue((queue) => queue.filter((job) => !keys.has(keyOfJob(job))));
}
