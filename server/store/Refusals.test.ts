import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { Refusals } from './Refusals';

test('of thousands of the longest places where somebody was refused next to nothing is kept', () => {
  setFlagsFromString('--expose-gc');
  const tidyUp = runInNewContext('gc');
  const heapNow = () => {
    tidyUp();
    return process.memoryUsage().heapUsed;
  };
  const refusals = new Refusals();
  // One such letter, and each of the others takes two bytes.
  const place = (n: number) => `Ā${n}/${'x'.repeat(9000)}/notes`;
  const before = heapNow();
  for (let n = 0; n < 5000; n++) refusals.note(place(n), n + 1);
  expect(heapNow() - before).toBeLessThan(10_000_000);
  expect([refusals.latest(place(5)), refusals.latest(place(5000))]).toEqual([6, 0]);
});
