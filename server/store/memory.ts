import { constants, type NodeGCPerformanceDetail, PerformanceObserver } from 'node:perf_hooks';
import { getHeapStatistics } from 'node:v8';
import { groupsOf } from '@/data/rules/lists';
import { Refusal } from '../Refusal';
import { isAskedFor, networkOfAsker } from './FairLine';

/** Bytes of the memory that only new things may take. */
const NEW = 48 * 1024 * 1024;
/** What is still needed once the rest was cleared away. With little more, this process would do nothing but that, and then end. */
const FULL = 0.7 * (getHeapStatistics().heap_size_limit - NEW);
/** Bytes that anything takes at least, for all that is known. */
const LITTLE = 64 * 1024;
/** What is known to be kept counts so many times as much as what has only been made: most of that has gone since. */
const KNOWN = 10;
/** Milliseconds, after which half of it is forgotten. */
const LATELY = 10_000;

type GiveWay = (reason: Refusal) => void;
/** Bytes of it that are known. */
type SizeOf = () => number;

interface Keeping {
  asker: string;
  size: number;
}

/** By whom it is kept for: what ends that. */
const kept = new Map<string, Map<GiveWay, SizeOf>>();

/** Bytes by which the memory has lately grown while this process worked for somebody. */
const grown = new Map<string, number>();
let used = 0;

/** Called whenever this process turns to somebody else. */
export function noteGrowth(asker: string): void {
  const before = used;
  used = getHeapStatistics().used_heap_size;
  if (isAskedFor(asker) && used > before) grown.set(asker, (grown.get(asker) ?? 0) + used - before);
}

/**
 * However well all that is kept for people is bounded and counted, somebody finds a way to have the same kept thousands of times, or
 * what takes many times the room of its text. So `giveWay` is called once the memory is full and they have taken most of it.
 * Gives what is to be called when nothing is kept any more.
 */
export function keepFor(asker: string, giveWay: GiveWay, sizeOf: SizeOf = () => 0): () => void {
  if (!isAskedFor(asker)) return () => {};
  const all = kept.get(asker) ?? new Map();
  kept.set(asker, all.set(giveWay, sizeOf));
  return () => {
    all.delete(giveWay);
    if (!all.size && kept.get(asker) === all) kept.delete(asker);
  };
}

/** Whoever waits keeps what they have found or sent until then. */
export const waitFor = (asker: string, begin: (goOn: () => void) => void): Promise<void> =>
  new Promise((done, fail) => {
    const stop = keepFor(asker, fail);
    begin(() => {
      stop();
      done();
    });
  });

/** Kept to be quick, and found anew by whoever needs it. */
const caches = new Set<WeakRef<{ forget(): void }>>();
/** Each page that listens has one for as long as it does. */
const unused = new FinalizationRegistry<WeakRef<{ forget(): void }>>((cache) => caches.delete(cache));

export function noteCache(cache: { forget(): void }): void {
  const known = new WeakRef(cache);
  caches.add(known);
  unused.register(cache, known);
}

function forgetAll(): void {
  for (const cache of caches) cache.deref()?.forget();
}

/** Many who take little each, as in a company, count for less than a few who take much. */
const weightOf = (people: Keeping[]) => people.reduce((sum, { size }) => sum + size ** 2, 0);

/** What somebody leaves unread for hours has grown long ago. */
const sizeFor = (asker: string, own: Map<GiveWay, SizeOf>) =>
  [...own.values()].reduce((sum, sizeOf) => sum + LITTLE + KNOWN * sizeOf(), grown.get(asker) ?? 0);

function makeRoom(): void {
  const all = [...kept].map(([asker, own]) => ({ asker, own, size: sizeFor(asker, own) }));
  const networks = [...groupsOf(all, ({ asker }) => networkOfAsker(asker)).values()];
  const [heaviest = []] = networks.sort((one, other) => weightOf(other) - weightOf(one));
  const reason = new Refusal(503, 'There is too much to remember at the moment');
  let left = heaviest.reduce((sum, { size }) => sum + size, 0) / 2;
  for (const { asker, own, size } of heaviest.sort((one, other) => other.size - one.size)) {
    if (left <= 0) break;
    left -= size;
    // Whoever begins anew keeps little, and would be refused again in place of those who still have much.
    grown.delete(asker);
    for (const giveWay of own.keys()) giveWay(reason);
  }
}

const isMajor = (entry: PerformanceEntry) =>
  (entry as { detail?: NodeGCPerformanceDetail }).detail?.kind === constants.NODE_PERFORMANCE_GC_MAJOR;

/** How often in a row it was full, and with how much at first. */
let [timesFull, fullWith] = [0, 0];
/** Bytes. With so much more there is no time to wait. */
const MORE = FULL / 50;

new PerformanceObserver((list) => {
  if (!list.getEntries().some(isMajor)) return;
  const { used_heap_size: used } = getHeapStatistics();
  timesFull = used > FULL ? timesFull + 1 : 0;
  if (timesFull === 1) fullWith = used;
  // It may be enough to forget: hundreds of colleagues for whom all ends come back at once, and fill it by reading everything anew.
  // What was forgotten while the engine looked for what is still needed it keeps once more.
  if (timesFull > 2 || (timesFull > 1 && used > fullWith + MORE)) makeRoom();
  if (timesFull) forgetAll();
}).observe({ entryTypes: ['gc'] });

setInterval(() => {
  for (const [asker, size] of grown)
    if (size > LITTLE) grown.set(asker, size / 2);
    else grown.delete(asker);
}, LATELY).unref();
