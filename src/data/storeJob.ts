import { whenThere } from './connection';
import { inTime } from './inTime';
import { isHere, queuedJob } from './queuedJob';
import type { OfflineSyncReply, RecordChange } from './records';
import type { QueuedJob } from './rules/offlineJobs';
import { isTrouble, NO_ROOM } from './rules/refusals';
import { sendJobs } from './sendJobs';
import { serverRoom } from './serverRoom';

const REQUEST_MAY_TAKE_MS = 30_000;
/** On the slowest lines. */
const LETTERS_A_MS = 1;
/** About a minute. A busy backend may answer for all else. */
const MOST_TRIES = 10;

interface Sending {
  mayPass?: typeof isTrouble;
  /** What comes before it, also when it is sent again. */
  sendBefore?: (job: QueuedJob) => Promise<void>;
}

/**
 * For one change whose answer somebody awaits. Gives the record as it is stored now, if others have changed it, too.
 * Rejects with what the backend refuses it for. In a browser it is sent until there is an answer.
 */
export const storeJob = (
  job: QueuedJob,
  { mayPass = isTrouble, sendBefore }: Sending = {},
): Promise<object | undefined> => {
  const work = async () => {
    await sendBefore?.(job);
    return send(job);
  };
  return whenThere(work, mayPass, MOST_TRIES);
};

async function send(job: QueuedJob): Promise<object | undefined> {
  if (!isHere(job)) throw new Error('Whose change it is has signed out');
  const { jobs, reply: answer } = job.isDelete ? withOtherDeletions(job) : { jobs: [job], reply: ask([job]) };
  const reply = await answer;
  const isIt = (each: { job: number }) => jobs[each.job] === job;
  const reason = reply.rejected.find(isIt)?.reason;
  if (reason) throw Object.assign(new Error(`The backend won't store it: ${reason}`), { code: reason });
  // Of what was too much at once the first ones are done.
  if (jobs.length > 1 && !reply.accepted.some((each) => jobs[each] === job)) return send(job);
  return reply.merged?.find(isIt)?.record;
}

async function ask(jobs: QueuedJob[]): Promise<OfflineSyncReply> {
  const mayTake = REQUEST_MAY_TAKE_MS + JSON.stringify(jobs).length / LETTERS_A_MS;
  const reply = await inTime(sendJobs(jobs, jobs[0]?.userId ?? null), mayTake).catch((cause) => {
    throw Object.assign(new Error('The backend was not reached', { cause }), { code: 'unavailable' });
  });
  if (reply) return reply;
  const message = serverRoom.isMissing() ? NO_ROOM : 'The backend has not answered';
  throw Object.assign(new Error(message), { code: 'unavailable' });
}

interface Sent {
  jobs: QueuedJob[];
  reply: Promise<OfflineSyncReply>;
}

let next: Sent | null = null;

/**
 * A project's column goes with hundreds of cards: on a slow line each request takes as long as one for all of them. Whoever
 * writes something waits for that alone.
 */
function withOtherDeletions(job: QueuedJob): Sent {
  if (!next) {
    const jobs: QueuedJob[] = [];
    const moment = new Promise((later) => setTimeout(later));
    const reply = moment.then(() => {
      next = null;
      return ask(jobs);
    });
    next = { jobs, reply };
  }
  next.jobs.push(job);
  return next;
}

/** Without a word to the client store, which may not run, or may hear of it otherwise. */
export const storeChange = (change: RecordChange): Promise<object | undefined> => storeJob(queuedJob(change));
