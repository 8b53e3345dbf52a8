import { expect, test } from 'vitest';
import { FairLine } from './FairLine';

test('whoever asks for much gets on, in their order, although there is always a colleague who asks for little', () => {
  const line = new FairLine<string>(2);
  for (const write of ['first', 'second', 'third', 'fourth']) line.add('owner@office', write);
  const served = Array.from({ length: 60 }, (_, n) => {
    line.add(`colleague${n}@office`, 'little');
    return line.next();
  });
  expect(served.slice(0, 10)).toEqual(new Array(10).fill('little'));
  expect(served.filter((what) => what !== 'little')).toEqual(['first', 'second', 'third', 'fourth']);
});
