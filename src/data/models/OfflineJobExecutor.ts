import { report } from '@/report';
import { store } from '@/store/store';
import { inTime } from '../inTime';
import { makeTurns } from '../inTurn';
import { LocalStore } from '../LocalStore';
import { copyOf, queuedJob } from '../queuedJob';
import {
  type BundleRecord,
  KINDS,
  type OfflineJobItem,
  type OfflineSyncReply,
  type RecordChange,
  type StoredLists,
} from '../records';
import {
  hasLocalFile,
  inPieces,
  keyOfJob,
  type OnGone,
  type OnStored,
  type OnSyncing,
  type QueuedChange,
  type QueuedJob,
  readyJobs,
  turnOfJob,
  type WaitingJob,
  withJob,
} from '../rules/offlineJobs';
import { type Answer as RefusalAnswer, wordsOf } from '../rules/refusals';
import { sendJobs } from '../sendJobs';
import { whileHere } from '../whileHere';
import { uploadOfflineAttachments } from './offlineAttachments';
import { REFUSED_CHANGES, refusedChanges } from './refusedChanges';

const KEY = 'OFFLINE_JOBS';
const UPLOADS_MAY_TAKE = 60_000;
const REQUEST_MAY_TAKE = 30_000;

/**
 * All changes of a phone, kept on the device until the backend says that it has taken them over. It takes each once,
 * however often it is sent, so that the app may end or the connection go at any moment. Each carries its person:
 * somebody else on the same device neither sees nor sends it.
 */
export class OfflineJobExecutor {
  static async add(change: RecordChange): Promise<void> {
    if (!store.userId) return;
    const job = queuedJob(change);
    await changeQueue((queue) => withJob(queue, job));
  }

  /** For a change whose answer somebody awaits. It isn't sent before they say so. Null: nobody is signed in. */
  static async addAwaited(change: RecordChange): Promise<QueuedChange | null> {
    if (!store.userId) return null;
    const job = queuedJob(change);
    const { timestamp } = job.item;
    awaited.set(timestamp, { canBeSent: false });
    // Nothing is folded into it, nor is it into another one, so that each has an answer of its own.
    await changeQueue((queue) => withJob(queue, { ...job, mayBeStored: true }));
    const isIt = ({ item }: QueuedJob) => item.timestamp === timestamp;
    return {
      async deliver(onStored) {
        const answer: Answer = { canBeSent: true };
        awaited.set(timestamp, answer);
        try {
          await sendAll(onStored);
          if (answer.isRefused) return { state: 'refused' };
          const isLeft = (await inTurn(readQueue)).some(isIt);
          return isLeft ? { state: 'waiting' } : { state: 'stored', record: answer.record };
        } finally {
          awaited.delete(timestamp);
        }
      },
      drop: () => {
        awaited.delete(timestamp);
        return changeQueue((queue) => queue.filter((each) => !isIt(each)));
      },
    };
  }

  /** The signed-in person's, oldest first. */
  static async getOfflineJobs(): Promise<WaitingJob[]> {
    return (await inTurn(readQueue)).filter(isOf(store.userId)).map(({ userId: _, ...job }) => copyOf(job));
  }

  /** Whether a change of this record still waits. */
  static async isWaiting(id: unknown): Promise<boolean> {
    return (await inTurn(readQueue)).some(({ item }) => !!id && item.id === id);
  }

  /** Messages and comments that wait to be sent, oldest first. */
  static async getWaitingBundles(): Promise<BundleRecord[]> {
    const jobs = (await inTurn(readQueue)).filter(isOf(store.userId));
    return jobs.flatMap(({ type, item, isDelete }) =>
      type === KINDS.bundle.jobType && !isDelete ? copyOf(item as unknown as BundleRecord) : [],
    );
  }

  /** For an account that is gone. Others on this device still have theirs. */
  static async forgetPerson(uid: string): Promise<void> {
    await changeQueue((queue) => queue.filter((job) => !isOf(uid)(job)));
    await refusedChanges.forgetPerson(uid);
  }

  /** For signing out: of all that is stored on this device only unsent and refused changes stay, and what else the caller names. */
  static clearDevice(...kept: string[]): Promise<void> {
    return inTurn(async () => LocalStore.clear(KEY, REFUSED_CHANGES, ...kept));
  }

  /**
   * Sends the queue with its files. `onSyncing` hears of what has waited, not of what is just being saved. False: there
   * is more to be sent.
   */
  static async syncOfflineItems(
    onSyncing: OnSyncing = () => {},
    onStored?: OnStored,
    onGone: OnGone = () => {},
  ): Promise<boolean> {
    const isEmpty = async () => {
      const waiting = (await inTurn(readQueue)).filter(isOf(store.userId));
      return waiting.every(({ item }) => awaited.has(item.timestamp));
    };
    if (await isEmpty()) return true;
    if (++syncs === 1) onSyncing(true);
    try {
      await sendAll(onStored);
      if (await uploadFiles(onGone)) await sendAll(onStored);
    } catch (error) {
      report(error, 'sending the offline queue');
    } finally {
      if (!--syncs) onSyncing(false);
    }
    return isEmpty();
  }
}

let running: Promise<void> | null = null;
let next: Promise<void> | null = null;
let syncs = 0;

/**
 * Nobody sends the queue twice at once: who asks meanwhile waits, together with all others who do, for one more round,
 * which takes what was queued since.
 */
function sendAll(onStored: OnStored = () => {}): Promise<void> {
  if (!running) {
    running = sendRound(onStored).finally(() => {
      running = null;
    });
    return running;
  }
  next ??= running.then(() => {
    next = null;
    return sendAll(onStored);
  });
  return next;
}

const inTurn = makeTurns();

interface Answer {
  canBeSent: boolean;
  isRefused?: boolean;
  record?: object;
}

/** By their moments: those that somebody is just saving, and what the backend has made of them. */
const awaited = new Map<unknown, Answer>();

/** After days without network the queue is long, and nearly all of it is as it was at the last tap. */
let known: { text: string; queue: readonly QueuedJob[] } = { text: '[]', queue: [] };
const texts = new WeakMap<QueuedJob, string>();

function textOf(job: QueuedJob): string {
  const text = texts.get(job) ?? JSON.stringify(job);
  texts.set(job, text);
  return text;
}

async function readQueue(): Promise<readonly QueuedJob[]> {
  const text = (await LocalStore.getItem(KEY)) ?? '[]';
  if (text === known.text) return known.queue;
  try {
    const stored = JSON.parse(text);
    const jobs: QueuedJob[] = Array.isArray(stored) ? stored : [];
    // Older apps forgot the queue when somebody signed out: it is of whoever is here.
    known = { text, queue: jobs.map((job) => (job.userId ? job : { ...job, userId: store.userId ?? '' })) };
    return known.queue;
  } catch (error) {
    report(error, 'reading the offline queue');
    return [];
  }
}

const changeQueue = (change: (queue: readonly QueuedJob[]) => readonly QueuedJob[]): Promise<void> =>
  inTurn(async () => {
    const before = await readQueue();
    const queue = change(before);
    if (queue === before) return;
    const text = `[${queue.map(textOf).join(',')}]`;
    await LocalStore.setItem(KEY, text);
    known = { text, queue };
  });

const isOf =
  (uid?: string | null) =>
  ({ userId }: QueuedJob): boolean =>
    userId === uid;

const asSent = ({ userId: _, mayBeStored: __, ...job }: QueuedJob): OfflineJobItem => job;

async function sendRound(onStored: OnStored): Promise<void> {
  const uid = store.userId;
  const lists = store.get();
  try {
    const pieces = inPieces(await takeJobs(uid));
    for (const [at, piece] of pieces.entries()) {
      const reply =
        uid === store.userId ? await whileHere(() => sendJobs(piece.map(asSent), uid), REQUEST_MAY_TAKE) : null;
      // Later ones may lie in what these would have made.
      if (!reply) break;
      onStored(reply.ids ?? {});
      await takeReply(piece, reply, lists);
      const answered = new Set([...reply.accepted, ...(reply.rejected ?? []).map(({ job }) => job)]);
      const rest = piece.filter((_, position) => !answered.has(position));
      if (answered.size && rest.length) pieces.splice(at + 1, 0, rest);
    }
  } catch (error) {
    // Everything is still in the queue.
    report(error, 'sending the offline queue');
  }
}

/** They stay in the queue, marked as maybe known to the backend: the app may be killed before the reply comes. */
async function takeJobs(uid: string | null): Promise<QueuedJob[]> {
  let taken: QueuedJob[] = [];
  await changeQueue((queue) => {
    const isHeld = ({ item }: OfflineJobItem) => awaited.get(item.timestamp)?.canBeSent === false;
    const ready = new Set(readyJobs(queue.filter(isOf(uid)), isHeld));
    const marked = queue.map((job) => (ready.has(job) && !job.mayBeStored ? { ...job, mayBeStored: true } : job));
    taken = marked.filter((_, at) => ready.has(queue[at] as QueuedJob));
    return ready.size ? marked : queue;
  });
  return taken.sort((a, b) => turnOfJob(a) - turnOfJob(b));
}

/** A file that couldn't be sent waits on. */
async function takeReply(
  jobs: QueuedJob[],
  { accepted, rejected = [], merged = [] }: OfflineSyncReply,
  lists: StoredLists,
): Promise<void> {
  const refused = rejected.flatMap(({ job: position, reason }) => {
    const job = jobs[position];
    return job && reason !== 'local-file' ? { job, answer: reason } : [];
  });
  const note = (job: QueuedJob | undefined, answer: Partial<Answer>) => {
    const known = awaited.get(job?.item.timestamp);
    if (known) Object.assign(known, answer);
  };
  for (const { job } of refused) note(job, { isRefused: true });
  for (const { job, record } of merged) note(jobs[job], { record });
  await takeOut(
    refused,
    accepted.flatMap((position) => jobs[position] ?? []),
    lists,
  );
}

/** False: nothing has changed by it. */
async function uploadFiles(onGone: OnGone): Promise<boolean> {
  const uid = store.userId;
  const jobs = (await inTurn(readQueue)).filter((job) => isOf(uid)(job) && hasLocalFile(job.item)).map(copyOf);
  if (!jobs.length) return false;
  const refused: QueuedJob[] = [];
  const incomplete = new Set<QueuedJob>();
  const upload = (job: QueuedJob) =>
    uploadOfflineAttachments(job.item, () => incomplete.add(job)).catch(() => refused.push(job));
  await inTime(Promise.all(jobs.map(upload)), UPLOADS_MAY_TAKE);
  // Whoever has the phone by now would read their words. They hear of it when they are back.
  const isHere = uid === store.userId;
  const told = jobs.filter((job) => isHere || !incomplete.has(job));
  const uploaded = new Map(told.map((job) => [keyOfJob(job), job.item]));
  await changeQueue((queue) =>
    queue.map((job) => {
      const item = uploaded.get(keyOfJob(job));
      return item ? { ...job, item } : job;
    }),
  );
  await takeOut(refused.map((job) => ({ job, answer: 'file' })));
  if (isHere && incomplete.size)
    onGone([...new Set([...incomplete].map(({ item }) => wordsOf(item).split('\n')[0] ?? ''))]);
  return true;
}

/** What was refused is kept for the person before it leaves the queue. */
async function takeOut(
  refused: readonly { job: QueuedJob; answer: RefusalAnswer }[],
  others: readonly QueuedJob[] = [],
  lists?: StoredLists,
) {
  await refusedChanges.keep(refused, lists);
  const keys = new Set([...refused.map(({ job }) => job), ...others].map(keyOfJob));
  if (keys.size) await changeQueue((queue) => queue.filter((job) => !keys.has(keyOfJob(job))));
}
