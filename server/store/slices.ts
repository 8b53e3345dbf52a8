import { chunkArrayIntoSmallerChunks } from '@/data/rules/lists';
import { allIn, FairLine, NOBODYS } from './FairLine';
import { waitFor } from './memory';
import { aloneFor, demandTime, goOnFor, LARGE, nowServed, pauseOf, restOf } from './rests';
import { demandNoStandstill } from './standstills';

/** How long one work may keep all others waiting. */
export const SLICE = 10;

/**
 * A work that may grow long. Wherever it yields, others can come in between. A search tells how many letters it holds
 * by then.
 */
export type Sliced<T> = Generator<number | undefined, T, undefined>;

interface Waiting {
  /** In whose place it stands. */
  asker: string;
  /** For whom it goes on. */
  served: string;
  goOn(): void;
}

const long = new FairLine<Waiting>();
/** Requests that take as long to take apart as several turns of a search, which would wait for one from each network every time. */
const large = new FairLine<Waiting>();
/** Works of many small steps, which shall not wait behind all that goes on for long. */
const short = new FairLine<Waiting>();
/** Milliseconds. So many of them go on at once as begin within it, and what they write goes to the disk together. */
const MOMENT = 2;
let isGiving = false;

/**
 * Ends when others had their chance. Of all long works one goes on at a time: else a hundred would together keep
 * everybody waiting a hundred times as long as one. `asker`: for whom it is done.
 */
export const nextTurn = (asker?: string): Promise<void> => waitIn(long, asker);

/** For a step that takes little by itself, while many come at once. `served`: who stands in line as `asker`. */
export const shortTurn = (asker?: string, served?: string): Promise<void> => waitIn(short, asker, served);

const waitIn = (line: FairLine<Waiting>, asker = NOBODYS, served = asker || nowServed()): Promise<void> =>
  waitFor(asker && served, (goOn) => join(line, { asker, served, goOn }));

function join(line: FairLine<Waiting>, waiting: Waiting): void {
  line.add(waiting.asker, waiting);
  if (!isGiving) void giveTurns();
}

let first: Promise<void> | undefined;

/** For what has to be done before anything else that waits for its turn. */
export async function beforeTurns(work: Promise<void>): Promise<void> {
  first = work;
  await work;
  first = undefined;
}

async function giveTurns(): Promise<void> {
  isGiving = true;
  let left = performance.now();
  while (!short.isEmpty || !long.isEmpty || !large.isEmpty) {
    await letOthersCome();
    await first;
    // As long as they have waited for others: else hundreds of tiny steps would wait for a long one after every few of them.
    const now = performance.now();
    for (let end = now + Math.max(SLICE, now - left), others = 0; !short.isEmpty && performance.now() < end; ) {
      // A round may be full of what is sent to hundreds.
      await giveFor(short, Math.min(Math.max(MOMENT, others), SLICE));
      const start = performance.now();
      await nextRound();
      others = performance.now() - start;
    }
    left = performance.now();
    await give(long);
    // Most take a millisecond, and a company that saves whiteboards would wait for a turn of a search before each.
    await giveFor(large, SLICE);
    await nextRound();
  }
  isGiving = false;
}

async function giveFor(line: FairLine<Waiting>, milliseconds: number): Promise<void> {
  const end = performance.now() + milliseconds;
  while (!line.isEmpty && performance.now() < end) await give(line);
}

async function give(line: FairLine<Waiting>): Promise<void> {
  const turn = line.next();
  if (!turn) return;
  const left = pauseOf(turn.asker && turn.served);
  if (left) return void setTimeout(join, left, line, turn).unref();
  const took = await goOnFor(turn.served, turn.goOn);
  if (line !== long) line.note(turn.asker, took);
}

/** Of the event loop. What goes on before it has done its part by then. */
export const nextRound = () => new Promise((begin) => setImmediate(begin));

/** Milliseconds. A round takes longer when somebody was served in it. */
const EMPTY_ROUND = 0.03;

/** Ends when there is nothing more to do, or by `end`. One round isn't enough: in each of them a single new connection is taken. */
export async function letOthersCome(end = performance.now() + SLICE): Promise<void> {
  let start: number;
  do {
    start = performance.now();
    await nextRound();
  } while (performance.now() - start > EMPTY_ROUND && performance.now() < end);
}

export function atOnce<T>(work: Sliced<T>): T {
  try {
    for (;;) {
      const { done, value } = work.next();
      if (done) return value;
      demandTime();
    }
  } finally {
    // It lets go of what it holds, if there was no time for all of it.
    work.return(null as T);
  }
}

/** Null if the work isn't done by then. It is given up, and lets go of what it holds. */
export function doneBy<T>(end: number, work: Sliced<T>): { result: T } | null {
  for (;;) {
    const { done, value } = work.next();
    if (done) return { result: value };
    if (performance.now() < end) continue;
    work.return(null as T);
    return null;
  }
}

/** `wait`: for the next slice. */
export async function inSlices<T>(work: Sliced<T>, asker = NOBODYS, wait = nextTurn): Promise<T> {
  let start = performance.now();
  try {
    for (;;) {
      const { done, value } = work.next();
      if (done) return value;
      if (performance.now() - start < SLICE) continue;
      await wait(asker);
      start = performance.now();
    }
  } finally {
    // It lets go of what it holds, if there was no room for its asker to wait.
    work.return(null as T);
  }
}

/**
 * For what thousands may depend on. Others come in between, and what changes again until its turn is looked at once, with the
 * `parts` of all its changes.
 */
export function lookingSoon(look: (place: string, parts: ReadonlySet<string>) => Sliced<void>) {
  const changed = new Map<string, Set<string>>();
  let isLooking = false;
  function* lookAtAll(): Sliced<void> {
    for (const [place, parts] of changed) {
      changed.delete(place);
      yield* look(place, parts);
    }
    isLooking = false;
  }
  return (place: string, parts: string[] = []): void => {
    const known = changed.get(place) ?? new Set();
    for (const part of parts) known.add(part);
    changed.set(place, known);
    if (isLooking) return;
    isLooking = true;
    // Not at once: one commit may change thousands, and if each took less than a slice, all would be looked at in one go.
    void nextTurn().then(() => inSlices(lookAtAll()));
  };
}

/** What is still to be cleared away, for each network. */
const leaving = new Map<string, Set<Sliced<void>>>();

/**
 * For what is left of a connection that has ended. Thousands may end at the same moment: all at once would keep everybody waiting, and
 * with a turn for each they would be told of what changes for minutes, in which thousands more come and go.
 */
export function clearSoon(network: string, work: Sliced<void>): void {
  const waiting = leaving.get(network);
  if (waiting) return void waiting.add(work);
  const all = new Set([work]);
  leaving.set(network, all);
  const asker = allIn(network);
  void nextTurn(asker).then(() => inSlices(clearAll(network, all), asker));
}

function* clearAll(network: string, all: Set<Sliced<void>>): Sliced<void> {
  for (const work of all) {
    all.delete(work);
    yield* work;
  }
  leaving.delete(network);
}

let turnStart: number | null = null;

/** Of many that were begun at once, others have worked since they all were let in. */
export const isTurnOver = (): boolean => turnStart !== null && performance.now() - turnStart > SLICE;

/**
 * For works of many small steps that wait for nothing else: without this, all of them would run in one go. What is done in
 * nobody's name stands in one line: whoever has much of it would keep all others there waiting.
 */
export async function letOthersIn(asker: string | undefined): Promise<void> {
  if (isTurnOver()) await shortTurn(asker);
  if (turnStart !== null) return;
  turnStart = performance.now();
  setImmediate(() => {
    turnStart = null;
  });
}

/** For the first step of what somebody has asked for: it holds nothing yet for which others wait. `letters`: of what they sent. */
export async function begin(asker: string, letters: number): Promise<void> {
  demandNoStandstill(asker);
  if (letters > LARGE) {
    // To take it apart may take as long as hundreds of small ones, which somebody else's network may wait for.
    await waitIn(large, asker);
  } else if (short.hasOthersOf(asker)) {
    // Whoever comes at a better moment would pass their colleagues, who then wait until nobody comes any more.
    await shortTurn(asker);
  } else {
    await aloneFor(asker);
    await letOthersIn(asker);
  }
  await rest(asker, letters);
}

/** Ends when this person has waited long enough for having kept others waiting. */
export async function rest(asker: string, letters = 0): Promise<void> {
  for (let left = restOf(asker, letters); left; left = restOf(asker, letters)) {
    await waitFor(asker, (goOn) => void setTimeout(goOn, left).unref());
    // What has waited with it may take as long.
    await shortTurn(asker);
  }
}

const MOST_TOGETHER = 100;

/** As `Promise.all`, for lists that people make as long as they like: all at once, they would hold up everybody. */
export async function eachOf<T, R>(items: readonly T[], work: (item: T) => Promise<R>): Promise<R[]> {
  const results: R[] = [];
  for (const some of chunkArrayIntoSmallerChunks(items, MOST_TOGETHER))
    results.push(...(await Promise.all(some.map(work))));
  return results;
}

/** Some at a time, for works that wait for nothing else. */
export async function* inTurns<T>(items: readonly T[], asker: string | undefined): AsyncIterable<T[]> {
  for (const some of chunkArrayIntoSmallerChunks(items, MOST_TOGETHER)) {
    await letOthersIn(asker);
    yield some;
  }
}

const RUN = 200;

/** Sorts runs by themselves, and merges two by two until one is left. */
export function* sorted<T>(items: T[], compare: (a: T, b: T) => number): Sliced<T[]> {
  let runs: T[][] = [];
  for (let start = 0; start < items.length; start += RUN) {
    runs.push(items.slice(start, start + RUN).sort(compare));
    yield;
  }
  while (runs.length > 1) {
    const longer: T[][] = [];
    for (let i = 0; i < runs.length; i += 2) longer.push(yield* merged(runs[i] ?? [], runs[i + 1] ?? [], compare));
    runs = longer;
  }
  return runs[0] ?? [];
}

/** Both are sorted. */
export function* merged<T>(first: T[], second: T[], compare: (a: T, b: T) => number): Sliced<T[]> {
  const [last, next] = [first.at(-1), second[0]];
  if (last === undefined || next === undefined || compare(last, next) <= 0) return first.concat(second);
  const all: T[] = [];
  let [i, j] = [0, 0];
  while (i < first.length && j < second.length) {
    const [a, b] = [first[i] as T, second[j] as T];
    if (compare(a, b) <= 0) {
      all.push(a);
      i += 1;
    } else {
      all.push(b);
      j += 1;
    }
    if (all.length % RUN === 0) yield;
  }
  return all.concat(first.slice(i), second.slice(j));
}
