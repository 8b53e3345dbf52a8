/*
 * Checks that news told by `tellInTurn` reach everybody within few turns, counted by searches that
 * take turns through `nextTurn` at the same time.
 */
import { expect, test } from 'vitest';
import { nextTurn } from './slices';
import { tellInTurn } from './tellInTurn';

test('hundreds of colleagues hear soon what has waited for each, however much somebody elsewhere is told without end', async () => {
  let told = 0;
  let isOver = false;
  const tellSlowly = function* () {
    while (!isOver) {
      // Three slices long, so every step of this one overruns its turn.
      for (const end = performance.now() + 30; performance.now() < end; );
      yield;
    }
  };
  const tell = function* () {
    yield;
    told += 1;
  };
  tellInTurn('slow', tellSlowly());
  for (let n = 0; n < 200; n++) tellInTurn('company', tell());
  let turns = 0;
  // The limit of 100 ends the test with a failure where it would otherwise run on.
  for (; told < 200 && turns < 100; turns++) await nextTurn('office');
  isOver = true;
  expect(turns).toBeLessThan(20);
});

test('news wait for few turns of what is searched for in a hundred other networks', async () => {
  let [told, turns] = [0, 0];
  const work = () => {
    for (const end = performance.now() + 1; performance.now() < end; );
  };
  const tell = function* () {
    yield;
    work();
    told += 1;
  };
  const search = async (network: string) => {
    while (told < 200 && turns < 1000) {
      await nextTurn(network);
      work();
      turns += 1;
    }
  };
  for (let n = 0; n < 200; n++) tellInTurn(`home${n}`, tell());
  await Promise.all(Array.from({ length: 100 }, (_, n) => search(`office${n}`)));
  // Less than four turns for each of the hundred searches, while 200 networks are told.
  expect(turns).toBeLessThan(400);
});
