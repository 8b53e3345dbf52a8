import { invalid } from './DocumentError';
import { allIn, NOBODYS, networkOfAsker } from './FairLine';
import { noteGrowth } from './memory';
import { noteTurn } from './standstills';

/** Every machine takes about as many of its own steps for it: a millisecond on a quick one. */
const MEASURE = `[${'{"name":"a","n":1},'.repeat(5000)}0]`;
/** Milliseconds there. Nothing that the app sends takes as long, however large it is. */
const LONG = 300;
/** So many times as long as they have kept all others waiting people wait themselves. */
const TIMES = 20;
/** Milliseconds. A single pause may be the engine's own doing, as when it tidies its memory. */
const FREE = 1000;
/** Of all in one network: else somebody with hundreds of accounts would have as much for each. */
const FREE_TOGETHER = 30_000;
export const LARGE = 64 * 1024;
/** Milliseconds, after which half of it is forgotten. */
const LATELY = 5 * 60_000;
/** Milliseconds. Who has sent something gives up after five minutes. */
const LONGEST = 4 * 60_000;
const MOST_KNOWN = 10_000;

/** For how many milliseconds somebody has lately kept all others waiting, as it was then. */
const held = new Map<string, { time: number; at: number }>();
/**
 * Milliseconds there. What others ask for takes several turns, a file half a dozen, and each may have to wait for one that is so
 * long. A second of these is free as well, as the largest whiteboards take some. From then on each leaves others so many times
 * as much.
 */
const HEAVY = 75;
const PAUSES = 4;

/** Until when all in a network pause who take heavy turns. */
const pausing = new Map<string, number>();

/**
 * Milliseconds that may have been waited for each 512 bytes from the disk: slow ones take five for a page. What is written there
 * counts for nobody, as on some the smallest change takes long.
 */
const READING = 5 / 8;
/** Milliseconds more than `FREE`, of what was waited for it: after a start half a dozen whiteboards take seconds on a slow one. */
const FREE_READING = 5000;

export function thisMoment() {
  const { userCPUTime, systemCPUTime, fsRead } = process.resourceUsage();
  return { time: performance.now(), processor: (userCPUTime + systemCPUTime) / 1000, read: fsRead };
}

let served = NOBODYS;
/** Nothing else has come in between since then. */
let since = thisMoment();

/** For whom this process works at the moment, as far as that is known. */
export const nowServed = (): string => served;

/**
 * Counts how long this process works for somebody, until what it gives is called. However well requests are bounded, somebody
 * finds one that takes seconds, in which nobody else is served. They shall not send it again and again. What is counted for
 * others meanwhile is theirs.
 */
export function countTime(asker: string): () => number {
  const [start, before] = [performance.now(), served];
  turnTo(asker);
  return () => {
    turnTo(before);
    return performance.now() - start;
  };
}

function turnTo(asker: string): void {
  noteGrowth(served);
  if (performance.now() - since.time > HEAVY) noteLong(served, workedSince(since, READING), workedSince(since));
  served = asker;
  noteTurn(asker);
  since = thisMoment();
}

/** Milliseconds. On a busy machine this process may only have waited for its own turn. */
export function workedSince({ time, processor, read }: ReturnType<typeof thisMoment>, reading = 0): number {
  const now = thisMoment();
  return Math.min(now.time - time, now.processor - processor + reading * (now.read - read));
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Lets a work of theirs go on alone until it waits for something. Ends with how many milliseconds that took. Many may go on at
 * the same moment, and what one of them does would count for another.
 */
export function goOnFor(asker: string, goOn: () => void): Promise<number> {
  const gone = last.then(async () => {
    const stop = countTime(asker);
    goOn();
    await new Promise<void>((done) => process.nextTick(done));
    return stop();
  });
  last = gone;
  return gone;
}

/** Ends when they go on alone. */
export const aloneFor = (asker: string): Promise<void> => new Promise((goOn) => void goOnFor(asker, goOn));

/** Milliseconds there. Until all rights are known and all documents stored, nothing that the app writes takes a quarter of it. */
const LONGEST_WRITE = 800;
let isBounded = false;

/** Processor's milliseconds of this machine, after which a work that nobody can interrupt isn't worth it. */
export const longestWork = (): number => LONGEST_WRITE * measure();
export const takesTooLong = () => invalid('It takes too long to do all of this at once');

/** For what can't let others in: nothing else may be written in between. */
export function boundTime<T>(work: () => T): T {
  isBounded = true;
  try {
    return work();
  } finally {
    isBounded = false;
  }
}

/**
 * Throws when that takes too long. Asked with each thing that is looked at or stored: however well writes are bounded by what they
 * hold, somebody finds few words for which thousands of things have to be looked at. The disk's time doesn't count: on a slow one
 * also what honest people write would be undone.
 */
export function demandTime(): void {
  if (!isBounded || performance.now() - since.time < LONGEST_WRITE) return;
  if (workedSince(since) > longestWork()) throw takesTooLong();
}

function noteLong(asker: string, time: number, worked: number): void {
  if (asker === NOBODYS) return;
  if (time < HEAVY * measure()) return;
  addTime(heavyOf(asker), time);
  keepLatest(pausing, networkOfAsker(asker), performance.now() + PAUSES * time);
  if (time < LONG * measure()) return;
  addTime(readingOf(asker), time - worked);
  for (const who of new Set([asker, togetherWith(asker)])) addTime(who, time);
}

const heavyOf = (asker: string) => `heavy of ${asker}`;
const readingOf = (asker: string) => `reading of ${asker}`;
const togetherWith = (asker: string) => allIn(networkOfAsker(asker));

let measured: number | undefined;
/** Of this machine: it may be a small one. */
function measure(): number {
  measured ??= Math.min(
    ...Array.from({ length: 5 }, () => {
      const start = thisMoment();
      JSON.parse(MEASURE);
      return Math.max(1, workedSince(start));
    }),
  );
  return measured;
}

function addTime(who: string, time: number): void {
  keepLatest(held, who, { time: time + heldLately(who), at: performance.now() });
}

function heldLately(who: string): number {
  const { time, at } = held.get(who) ?? { time: 0, at: 0 };
  return time / 2 ** ((performance.now() - at) / LATELY);
}

/** Whoever comes last is known longest. */
function keepLatest<T>(known: Map<string, T>, who: string, what: T): void {
  known.delete(who);
  known.set(who, what);
  const [oldest = ''] = known.keys();
  if (known.size > MOST_KNOWN) known.delete(oldest);
}

/**
 * Milliseconds until something is begun for them again. Large things wait for all in their network, and so does whoever had a
 * part in it.
 */
export function restOf(asker: string, letters = 0): number {
  const all = togetherWith(asker);
  if (asker === all) return 0;
  const isPartOfIt = letters > LARGE || heldLately(asker) > HEAVY;
  const own = restAfter(asker, FREE * measure() + Math.min(FREE_READING, heldLately(readingOf(asker))));
  return Math.max(pauseOf(asker), own, isPartOfIt ? restAfter(all, FREE_TOGETHER * measure()) : 0);
}

/** Milliseconds until what has begun for them may go on. Colleagues without such turns don't pause with them. */
export function pauseOf(asker: string): number {
  return heldLately(heavyOf(asker)) > FREE
    ? Math.max(0, (pausing.get(networkOfAsker(asker)) ?? 0) - performance.now())
    : 0;
}

function restAfter(who: string, free: number): number {
  const known = held.get(who);
  if (!known || known.time < free) return 0;
  return Math.max(0, known.at + Math.min(LONGEST, TIMES * known.time) - performance.now());
}
