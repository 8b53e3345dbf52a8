/*
 * Checks who has to wait, and how long, after keeping this process busy. Time is simulated: `work`
 * moves the clock and the processor's time together, while some tests move only the clock or the
 * pages read. What is charged to an asker stays in the maps of rests.ts from test to test, so each
 * test uses names of its own behind the @.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { mayWriteTree } from '../access/tree';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { HeldResult } from './HeldResult';
import { aloneFor, countTime, goOnFor, pauseOf, restOf } from './rests';
import { begin, nextRound, shortTurn } from './slices';

let worked = 0;
/** From the disk. */
let pagesRead = 0;
/** Milliseconds, by clocks that are the same on each machine. */
function work(milliseconds: number): void {
  worked += milliseconds;
  vi.advanceTimersByTime(milliseconds);
}

beforeAll(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const usage = process.resourceUsage();
  // Processor time is in microseconds and disk reads in blocks of 512 bytes, eight to a page; at
  // 5/8 ms a block, a page counts as 5 ms.
  vi.spyOn(process, 'resourceUsage').mockImplementation(() => ({
    ...usage,
    userCPUTime: 1000 * worked,
    fsRead: 8 * pagesRead,
  }));
  // By this it learns how quick the machine is, here while that is busy with something else.
  vi.spyOn(JSON, 'parse').mockImplementation(() => {
    // Of the 10 ms that pass only 1 is worked, and the smaller counts, so `measure` gives 1 and
    // the limits in rests.ts hold as written.
    work(1);
    vi.advanceTimersByTime(9);
  });
});
afterAll(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test.each([
  [
    'begins',
    async (asker: string, work: () => void) => {
      await begin(asker, 1);
      work();
    },
  ],
  [
    'searches',
    async (asker: string, work: () => void) => {
      await shortTurn(asker);
      await new HeldResult(asker).find(function* () {
        work();
        yield 0;
        return null;
      });
    },
  ],
])(
  'whoever keeps all others waiting while something %s rests, also with all that was asked for before',
  async (how, ask) => {
    const [eve, ann, other] = [`eve@${how}`, `ann@${how}`, `eve@home of ${how}`];
    let done = 0;
    const all = Array.from({ length: 10 }, () => ask(eve, () => work(done++ ? 0 : 1500)));
    for (let i = 0; i < 20; i++) await ask(ann, () => work(10));
    expect(done).toBe(1);
    expect(restOf(eve)).toBeGreaterThan(15_000);
    // Turns of 10 ms stay below 75 and aren't noted. Even for something large Ann doesn't wait, as
    // her network has used only 1500 of its free 30,000 ms.
    expect([restOf(ann), restOf(ann, 1e6), restOf(other)]).toEqual([0, 0, 0]);
    void all;
  },
);

test('whoever has to rest keeps nobody from reading what was changed in a folder', async () => {
  // biome-ignore lint/correctness/useYield: there is nothing
  const search = function* () {
    return null;
  };
  const read = (asker: string) => new HeldResult(asker).findInCrowd('goals/open', search);
  const eves = Array.from({ length: 4 }, (_, n) => `eve@phone${n}`);
  for (const eve of eves) {
    const stop = countTime(eve);
    work(1500);
    stop();
  }
  const answered: string[] = [];
  for (const asker of [...eves, 'ann@garden']) void read(asker).then(() => answered.push(asker));
  for (let round = 0; round < 100; round++) await nextRound();
  expect(answered).toEqual(['ann@garden']);
});

test('whoever writes something rests also for what follows it, as all that hear of it', async () => {
  const database = openDatabase(temporaryFolder());
  await database.writeSoon(() => database.afterWrite(() => work(1500)), 'eve@diner');
  database.close();
  expect(restOf('eve@diner')).toBeGreaterThan(15_000);
});

test('a single write ends before others have waited for a second, also while drawings are looked through', async () => {
  const database = openDatabase(temporaryFolder());
  const eve = { uid: 'eve', email: 'eve@norim.test', isVerified: true };
  const draw = () =>
    mayWriteTree(
      eve,
      ['plan', 'board', 'part'],
      true,
      '{}',
      () => ({ userId: 'eve' }),
      () => [],
    );
  const drawAfter = (milliseconds: number) =>
    database.writeSoon(() => {
      work(milliseconds);
      return draw();
    }, 'eve@school');
  expect(await drawAfter(400)).toBe(true);
  // Large writes leave others as much time.
  vi.advanceTimersByTime(1000);
  // 900 ms is beyond the 800 that `demandTime` allows here; at 400 it returns before it looks at
  // the processor.
  await expect(drawAfter(900)).rejects.toThrow('too long');
  database.close();
});

test('nobody rests for what somebody else does who goes on at the same moment', async () => {
  // `goOnFor` stops counting only at the next tick, behind the promise callbacks already queued,
  // so this work is still Eve's.
  const eve = aloneFor('eve@pub').then(() => work(1500));
  // As after a commit that many share.
  await null;
  await Promise.all([eve, goOnFor('ann@bar', () => {})]);
  expect(restOf('ann@bar')).toBe(0);
  expect(restOf('eve@pub')).toBeGreaterThan(15_000);
});

test('who had a part in a network keeping all others waiting for long rests as long as that, and no colleague', () => {
  for (const eve of ['eve1@cafe', 'eve2@cafe', 'eve3@cafe', 'eve4@cafe']) {
    const stop = countTime(eve);
    work(9000);
    stop();
  }
  vi.advanceTimersByTime(200_000);
  expect([restOf('ann@cafe'), restOf('eve4@elsewhere')]).toEqual([0, 0]);
  // Four times 9000 ms, less what has decayed, is still above the free 30,000. The rest is capped
  // at 240 seconds, of which 200 are over, so 40 remain. Her own 180 seconds have already passed.
  expect(restOf('eve1@cafe')).toBeGreaterThan(30_000);
});

test('whoever keeps others waiting for a tenth of a second again and again pauses, as a file takes many turns to be stored', () => {
  const takeTurns = (asker: string) => {
    for (let turn = 0; turn < 12; turn++) {
      const stop = countTime(asker);
      work(100);
      stop();
    }
  };
  takeTurns('eve@library');
  // Twelve turns of 100 ms exceed the free 1000, and the last one asks for a pause of 4 times 100.
  expect(pauseOf('eve@library')).toBeGreaterThan(300);
  expect(pauseOf('ann@library')).toBe(0);
  // The next day somebody else does so.
  vi.advanceTimersByTime(86_400_000);
  takeTurns('dan@library');
  // Dan's turns set a new pause for the network, but after 288 half-lives nothing is left of Eve's
  // own heavy time.
  expect(pauseOf('eve@library')).toBe(0);
});

test('nobody rests because the machine had something else to do', () => {
  const stop = countTime('ann@hotel');
  vi.advanceTimersByTime(60_000);
  stop();
  expect(restOf('ann@hotel')).toBe(0);
});

test('whoever makes others wait until much is read from the disk rests, and nobody because it is slow', () => {
  const waitForDisk = (asker: string, pages: number) => {
    const stop = countTime(asker);
    pagesRead += pages;
    vi.advanceTimersByTime(1500);
    stop();
  };
  for (let n = 0; n < 5; n++) waitForDisk('eve@port', 500);
  for (let n = 0; n < 5; n++) waitForDisk('ann@quay', 10);
  // Each wait counts as 1500 ms, as the clock shows less than the 2500 for 500 pages. Five make
  // about 7450, above the free 6000. Ann's 10 pages count as 50 ms, below 75.
  expect(restOf('eve@port')).toBeGreaterThan(15_000);
  expect(restOf('ann@quay')).toBe(0);
  // Who opens a few whiteboards after a start only leaves others several times as long.
  for (let n = 0; n < 3; n++) waitForDisk('bob@pier', 500);
  // About 4480 ms, all of it reading, stay within the free 5480, so only the pause remains: 4
  // times the last 1500.
  expect(restOf('bob@pier')).toBe(6000);
});
