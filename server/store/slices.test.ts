import { expect, test } from 'vitest';
import { nextTurn } from './slices';

test('hundreds of long works from one network delay nobody elsewhere', async () => {
  const [steps, done] = [10, [] as string[]];
  const work = async (network: string) => {
    for (let step = 0; step < steps; step++) await nextTurn(network);
    done.push(network);
  };
  const crowd = Array.from({ length: 300 }, () => work('crowd'));
  await Promise.all([work('home'), work('office')]);
  expect(done.sort()).toEqual(['home', 'office']);
  await Promise.all(crowd);
});
