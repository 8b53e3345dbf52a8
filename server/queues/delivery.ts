import { setTimeout as sleep } from 'node:timers/promises';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import type { Found } from '../store/Data';
import { eachOf } from '../store/slices';
import { mailPost } from './mailPost';
import { pushPost } from './pushPost';
import { type Waiting, WaitingLine } from './WaitingLine';

const FIRST_PAUSE = 15_000;
/** Of one receiver. */
const LONGEST_PAUSE = 15 * 60_000;
/** Of a whole service: once it answers again, newcomers wait for their codes. */
const LONGEST_PAUSE_OF_ALL = 30_000;
/** Parcels, and none got through. With fewer it may be what is in them. */
const MOST_FAILING = 3;
const MOST_TO_CLOSE = 1000;

type Stored = Pick<Found, 'path' | 'data'>;

/** Mails may be large, and thousands wait when no server has taken them for hours. */
const waitingIn = ({ askedBy, to }: Plain): Omit<Waiting, 'path'> => ({
  askedBy: String(askedBy ?? to),
  receivers: Array.isArray(to) ? to.length : 1,
});

/** What to note down, null to drop the record, or "later" to try this one again. */
export type Outcome = Plain | null | 'later';

export interface Post {
  collection: string;
  /** For the log: whoever runs Norim knows no collections. */
  name: string;
  /** So many parcels are on their way at the same time, */
  lanes: number;
  /** each for so many receivers. */
  mostTogether: number;
  /** Tells of each what came of it. Fails when nothing can be sent at the moment. */
  send(waiting: Found[]): Promise<Outcome[]>;
  close?(): void;
}

export interface Delivery {
  /** These were stored just now. */
  add(records: Stored[]): void;
  close(): Promise<void>;
}

export function startDelivery(backend: Backend): Delivery {
  const { settings } = backend;
  const posts = [settings.smtpUrl && mailPost(backend), settings.push.url && pushPost(backend)]
    .filter((post) => !!post)
    .map((post) => startPost(backend, post));
  return {
    add: (records) => {
      for (const post of posts) post.add(records);
    },
    close: async () => void (await Promise.all(posts.map((post) => post.close()))),
  };
}

function startPost({ data }: Backend, { collection, name, lanes, mostTogether, send, close }: Post): Delivery {
  let isClosed = false;
  /** Then the stores may be closed, too. */
  let isOver = false;
  const line = new WaitingLine();
  /** Those in the line, on their way, or at rest. */
  const known = new Set<string>();
  /** Others may wait that an earlier run left. */
  let hasLeftovers = true;
  const running = new Set<Promise<void>>();
  /** Parcels since something got through, each by its first record. */
  const failing = new Set<string>();
  let pause = FIRST_PAUSE;
  let timer: NodeJS.Timeout | undefined;
  /** Told once, and not at each try. */
  let trouble = '';
  /** Receivers who ask for patience, and how long each waits for its next try. They hold up nobody else. */
  const resting = new Map<string, { pause: number; timer: NodeJS.Timeout }>();
  /** What has gone, and couldn't be noted down: on a full disk it would go again and again. */
  const unnoted = new Map<string, Plain | null>();

  const add = (all: Waiting[]) => {
    for (const waiting of all) {
      if (!waiting.path.startsWith(`${collection}/`) || known.has(waiting.path)) continue;
      known.add(waiting.path);
      line.add(waiting);
    }
    wake();
  };
  const findLeftovers = async () => {
    const found = await data.find({
      collection,
      where: [['isWaiting', '==', true]],
      pick: (record) => ({ ...waitingIn(record) }),
    });
    hasLeftovers = false;
    add(found.map(({ path, data }) => ({ path, ...(data as unknown as Omit<Waiting, 'path'>) })));
  };
  const rest = (waiting: Waiting, longest: number) => {
    if (isClosed) return;
    const next = Math.min((resting.get(waiting.path)?.pause ?? FIRST_PAUSE / 2) * 2, longest);
    const tryAgain = () => {
      line.add(waiting);
      wake();
    };
    resting.set(waiting.path, { pause: next, timer: setTimeout(tryAgain, next) });
  };

  const deliver = async (parcel: Waiting[]) => {
    const stored = await eachOf(parcel, async ({ path }) => ({ path, data: await data.read(path) }));
    // Many may have stood before it, and it can go meanwhile with the person whom it is for.
    const unsent = stored.flatMap(({ path, data }) =>
      data?.isWaiting && !unnoted.has(path) ? { id: path.slice(collection.length + 1), path, data } : [],
    );
    const outcomes = unsent.length ? await send(unsent) : [];
    if (isOver) return;
    const later = new Set<string>();
    for (const [at, { path }] of unsent.entries()) {
      const outcome = outcomes[at] ?? null;
      if (outcome === 'later') later.add(path);
      else unnoted.set(path, outcome);
      if (outcome !== 'later' && outcome?.failure)
        console.error(`One of the ${name} is given up for good: ${outcome.failure}`);
    }
    await data.change(async (change) => {
      for (const { path } of parcel) {
        const outcome = unnoted.get(path);
        if (outcome === null) change.remove(path);
        else if (outcome && (await change.read(path))) change.merge(path, { ...outcome, isWaiting: false });
      }
    });
    for (const waiting of parcel) {
      if (later.has(waiting.path)) rest(waiting, LONGEST_PAUSE);
      else for (const each of [known, unnoted, resting]) each.delete(waiting.path);
    }
    if (unsent.length) noteSuccess();
  };
  const noteSuccess = () => {
    failing.clear();
    clearTimeout(timer);
    timer = undefined;
    pause = FIRST_PAUSE;
    if (trouble) console.log(`Sending ${name} works again`);
    trouble = '';
  };
  const noteFailure = (parcel: Waiting[], error: Error) => {
    if (isClosed) return;
    if (error.message !== trouble) console.error(`Sending ${name} fails for now: ${error.message}`);
    trouble = error.message;
    for (const waiting of parcel) rest(waiting, LONGEST_PAUSE_OF_ALL);
    failing.add(parcel[0]?.path ?? '');
    if (timer || (parcel.length && failing.size < MOST_FAILING)) return;
    timer = setTimeout(() => {
      timer = undefined;
      wake();
    }, pause);
    pause = Math.min(pause * 2, LONGEST_PAUSE_OF_ALL);
  };
  const wake = () => {
    while (!isClosed && !timer && running.size < lanes) {
      const parcel = line.take(mostTogether);
      if (!parcel.length && (!hasLeftovers || running.size)) return;
      const work = (parcel.length ? deliver(parcel) : findLeftovers())
        .catch((error: Error) => noteFailure(parcel, error))
        .finally(() => {
          running.delete(work);
          wake();
        });
      running.add(work);
    }
  };

  wake();
  return {
    add: (records) => add(records.map(({ path, data }) => ({ path, ...waitingIn(data) }))),
    /** What is being sent may take a minute. If it arrives nevertheless, it is sent once more at the next start. */
    async close() {
      isClosed = true;
      clearTimeout(timer);
      for (const { timer } of resting.values()) clearTimeout(timer);
      await Promise.race([Promise.all(running), sleep(MOST_TO_CLOSE, null, { ref: false })]);
      isOver = true;
      close?.();
    },
  };
}
