/*
 * Notes refusals at thousands of very long places, and checks both the memory they take and the
 * versions that come back.
 */
import { expect, test } from 'vitest';
import { memoryTaken } from '../testing/inMemory';
import { Refusals } from './Refusals';

test('of thousands of the longest places where somebody was refused next to nothing is kept', async () => {
  const refusals = new Refusals();
  // One such letter, and each of the others takes two bytes.
  const place = (n: number) => `Ā${n}/${'x'.repeat(9000)}/notes`;
  const taken = await memoryTaken(() => {
    for (let n = 0; n < 5000; n++) refusals.note(place(n), n + 1);
  });
  expect(taken).toBeLessThan(10_000_000);
  // 5000 places are fewer than `MOST_PLACES`, so nothing was cleared, and one that was never noted
  // still gives 0.
  expect([refusals.latest(place(5)), refusals.latest(place(5000))]).toEqual([6, 0]);
});
