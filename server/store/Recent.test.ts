/*
 * Measures what caches hold on to: thousands of entries under long names, then caches that nobody
 * refers to any more. In the first two tests the limit is twice the number of entries: with sizes
 * of 1 the young ones just fill their half, so nothing is dropped and an early name must still be
 * found.
 */
import { expect, test } from 'vitest';
import { inMemory, memoryTaken } from '../testing/inMemory';
import { Recent } from './Recent';
import { nextRound } from './slices';

test('the longest names take no more memory than others', async () => {
  const recent = new Recent<number>(20_000, () => 1);
  // As it comes from somebody: else the engine keeps only how it was put together.
  const nameOf = (n: number) => Buffer.from(`goals/ж${'g'.repeat(3000)}${n}/task`).toString();
  // The ж makes every letter of a name take two bytes: as keys, 10,000 names of some 3,000 letters
  // would need about 60 MB.
  const taken = await memoryTaken(() => {
    for (let n = 0; n < 10_000; n++) recent.set(nameOf(n), n);
  });
  expect(taken).toBeLessThan(10_000_000);
  expect([recent.get(nameOf(7)), recent.get(nameOf(10_000))]).toEqual([7, undefined]);
});

test('names of what stays in any case take little', async () => {
  // 200 letters aren't more than `LONG`, so by default these names would be keys as they are, at
  // 400 bytes each. What isn't found anew is digested from 61 letters on.
  const recent = new Recent<number>(40_000, () => 1, { isFoundAnew: false });
  const nameOf = (n: number) => Buffer.from(`${n}`.padEnd(200, 'ж')).toString();
  const taken = await memoryTaken(() => {
    for (let n = 0; n < 20_000; n++) recent.set(nameOf(n), n);
  });
  expect(taken / 20_000).toBeLessThan(250);
  expect([recent.get(nameOf(7)), recent.get(nameOf(20_000))]).toEqual([7, undefined]);
});

test('nothing stays in memory of those that nobody has any more', async () => {
  const count = 100_000;
  const taken = await memoryTaken(async () => {
    for (let n = 0; n < count; n++) {
      new Recent(1, () => 1);
      if (n % 1000 === 0) await nextRound();
    }
    // What was noted of them goes after they have.
    await inMemory();
  });
  expect(taken / count).toBeLessThan(40);
});
