import { expect, test } from 'vitest';
import { memoryTaken } from '../testing/inMemory';
import { Recent } from './Recent';

test('the longest names take no more memory than others', async () => {
  const recent = new Recent<number>(20_000, () => 1);
  // As it comes from somebody: else the engine keeps only how it was put together.
  const nameOf = (n: number) => Buffer.from(`goals/ж${'g'.repeat(3000)}${n}/task`).toString();
  const taken = await memoryTaken(() => {
    for (let n = 0; n < 10_000; n++) recent.set(nameOf(n), n);
  });
  expect(taken).toBeLessThan(10_000_000);
  expect([recent.get(nameOf(7)), recent.get(nameOf(10_000))]).toEqual([7, undefined]);
});
