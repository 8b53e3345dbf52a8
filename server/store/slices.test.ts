import { expect, test } from 'vitest';
import { doneBy, nextTurn, shortTurn, sorted } from './slices';

test.each([
  ['long', nextTurn],
  ['short', shortTurn],
])('hundreds of %s works from one network delay nobody elsewhere', async (_, takeTurn) => {
  const [steps, done] = [10, [] as string[]];
  const work = async (network: string) => {
    for (let step = 0; step < steps; step++) await takeTurn(network);
    done.push(network);
  };
  const crowd = Array.from({ length: 300 }, () => work('crowd'));
  await Promise.all([work('home'), work('office')]);
  expect(done.sort()).toEqual(['home', 'office']);
  await Promise.all(crowd);
});

test('a work that took too long and is given up lets go of what it holds', () => {
  let holds = false;
  const work = function* () {
    holds = true;
    try {
      for (;;) yield;
    } finally {
      holds = false;
    }
  };
  expect([doneBy(performance.now(), work()), holds]).toEqual([null, false]);
});

test('others come in between while things are sorted that take long to compare', () => {
  const items = Array.from({ length: 1000 }, (_, n) => (n * 7919) % 1000);
  let [compared, most] = [0, 0];
  const sorting = sorted(items, (a, b) => {
    compared += 1;
    return a - b;
  });
  let step = sorting.next();
  for (; !step.done; step = sorting.next()) {
    most = Math.max(most, compared);
    compared = 0;
  }
  expect(step.value).toEqual(items.toSorted((a, b) => a - b));
  expect(most).toBeLessThan(3000);
});
