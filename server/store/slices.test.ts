import { expect, test } from 'vitest';
import { doneBy, nextTurn, shortTurn } from './slices';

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
