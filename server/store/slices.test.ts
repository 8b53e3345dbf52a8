/*
 * Checks that whoever asks for much keeps nobody else waiting long, and that sliced works yield
 * and let go of what they hold. Several tests start a crowd without awaiting it, let somebody else
 * take turns, and then count how much of the crowd's work came in between. The lines are state of
 * the slices module and shared by all tests here, so loops without end stop by a flag, and what
 * was started is awaited before a test is over.
 */
import { expect, test, vi } from 'vitest';
import * as memory from './memory';
import { begin, doneBy, inSlices, lookingSoon, nextTurn, shortTurn, sorted } from './slices';

/**
 * Blocks the thread until the clock says so: nothing else in this process runs meanwhile.
 */
const workFor = (milliseconds: number) => {
  for (const end = performance.now() + milliseconds; performance.now() < end; );
};

test.each([
  ['long', nextTurn],
  ['short', shortTurn],
])('hundreds of %s works from one network delay nobody elsewhere', async (_, takeTurn) => {
  const [steps, done] = [10, [] as string[]];
  const work = async (network: string) => {
    for (let step = 0; step < steps; step++) await takeTurn(network);
    done.push(network);
  };
  // Begun first and not awaited: 3,000 turns in one network's name, against ten for each of the
  // other two.
  const crowd = Array.from({ length: 300 }, () => work('crowd'));
  await Promise.all([work('home'), work('office')]);
  expect(done.sort()).toEqual(['home', 'office']);
  await Promise.all(crowd);
});

/**
 * `begin` compares the letters with LARGE to choose the line, and hands them on to `rest`.
 */
const sendLarge = (asker: string) => begin(asker, 1_000_000);

test.each([
  ['asks at once for', shortTurn],
  ['sends at once', sendLarge],
])('whoever %s twenty things that take long keeps no colleague waiting for all of them', async (_, takeTurn) => {
  let done = 0;
  const work = async () => {
    await takeTurn('eve@office');
    workFor(20);
    done += 1;
  };
  // Together 400 milliseconds of work, begun before Ann asks. Fewer than ten done means that less
  // than 200 of them came before her.
  const all = Array.from({ length: 20 }, work);
  await takeTurn('ann@office');
  expect(done).toBeLessThan(10);
  await Promise.all(all);
});

test('whoever changes what thousands depend on waits for no look at it, however little each takes', async () => {
  const looked: string[] = [];
  const lookSoon = lookingSoon(function* (place) {
    yield;
    looked.push(place);
  });
  // The second 'a' comes before the turn that the first look waits for, so it joins the entry
  // already there, and one look serves both.
  for (const place of ['a', 'b', 'a']) lookSoon(place);
  expect(looked).toEqual([]);
  await expect.poll(() => looked).toEqual(['a', 'b']);
});

test('a work that is given up lets go of what it holds, be it that it takes too long or that the memory is full', async () => {
  let holds = false;
  const work = function* () {
    holds = true;
    try {
      for (;;) yield;
    } finally {
      holds = false;
    }
  };
  // The time is checked only after a step, so the work takes hold, yields and is then ended.
  // `holds` is read after that, as an array is filled from left to right.
  expect([doneBy(performance.now(), work()), holds]).toEqual([null, false]);
  const full = new Error('There is too much to remember');
  // The work has no end of its own, so `inSlices` asks for another turn after a slice. Only that
  // one wait fails, and its error must come out unchanged.
  vi.spyOn(memory, 'waitFor').mockRejectedValueOnce(full);
  await expect(inSlices(work(), 'ann@home')).rejects.toBe(full);
  expect(holds).toBe(false);
});

test('others come in between while things are sorted that take long to compare', () => {
  // 7919 shares no factor with 1000, so each number from 0 to 999 comes exactly once, out of
  // order.
  const items = Array.from({ length: 1000 }, (_, n) => (n * 7919) % 1000);
  let [compared, most] = [0, 0];
  const sorting = sorted(items, (a, b) => {
    compared += 1;
    return a - b;
  });
  let step = sorting.next();
  for (; !step.done; step = sorting.next()) {
    // Counts from one yield to the next. A run of 200 is sorted in one go, with roughly 1,500
    // comparisons at most, and a merge yields after every 200 items.
    most = Math.max(most, compared);
    compared = 0;
  }
  expect(step.value).toEqual(items.toSorted((a, b) => a - b));
  expect(most).toBeLessThan(3000);
});

test('whoever takes one heavy turn after the other pauses between them, and no colleague with them', async () => {
  let [heavy, isOver] = [0, false];
  const takeTurn = async (asker: string, milliseconds: number) => {
    await shortTurn(asker);
    // Of the processor, as others may be at work on it.
    for (const start = process.cpuUsage(), used = () => process.cpuUsage(start); ; )
      if (used().user + used().system > 1000 * milliseconds) return;
  };
  const eves = [1, 2].map(async () => {
    for (; !isOver; heavy++) await takeTurn('eve@shop', 500);
  });
  for (let turn = 0; turn < 100; turn++) await takeTurn('bob@shop', 1);
  // Of both loops together, while Bob takes a hundred turns.
  expect(heavy).toBeLessThan(10);
  isOver = true;
  await Promise.all(eves);
});

test('whoever comes while colleagues wait stands behind them, and nobody elsewhere does', async () => {
  const done: string[] = [];
  const note = (name: string) => () => done.push(name);
  const waiting = shortTurn('ann@office').then(note('ann'));
  // Ann stands in the short line, so Bob, of the same office, has to join it behind her. Nobody
  // waits at Cat's, so she needs no turn there.
  await Promise.all([waiting, begin('bob@office', 1).then(note('bob')), begin('cat@home', 1).then(note('cat'))]);
  expect(done).toEqual(['cat', 'ann', 'bob']);
});

test.each([
  ['company elsewhere waiting at each of its steps', 100, shortTurn, 20],
  ['search elsewhere waiting for all of them at each of its turns', 1, takeLongTurns, 30],
])('whoever sends much without end, from several networks, keeps no %s', async (_, people, work, most) => {
  let taken = 0;
  let isOver = false;
  const sendMuch = async (asker: string) => {
    while (!isOver) {
      await sendLarge(asker);
      taken += 1;
      workFor(20);
    }
  };
  // One name in three networks: a limit for each network alone would let through three times as
  // much.
  const all = ['sender@shop', 'sender@station', 'sender@harbour'].map(sendMuch);
  await Promise.all(Array.from({ length: people }, (_, n) => work(`colleague${n}@office`)));
  isOver = true;
  expect(taken).toBeLessThan(most);
  await Promise.all(all);
});

test('a company that saves a hundred whiteboards at once waits for few turns of a search', async () => {
  let [turns, isOver] = [0, false];
  const search = async () => {
    for (; !isOver; turns++) {
      await nextTurn('ann@home');
      workFor(10);
    }
  };
  const searching = search();
  await Promise.all(Array.from({ length: 100 }, (_, n) => sendLarge(`colleague${n}@office`)));
  isOver = true;
  // More than two saves for each turn of the search: large ones are given out for up to a whole
  // slice in every round.
  expect(turns).toBeLessThan(50);
  await searching;
});

/**
 * Has to be a declaration, as the table of cases above uses it before this line is reached.
 */
async function takeLongTurns(asker: string): Promise<void> {
  for (let turn = 0; turn < 20; turn++) await nextTurn(asker);
}
