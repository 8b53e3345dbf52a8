import { expect, test, vi } from 'vitest';
import { FairLine } from './FairLine';

test.each([
  ['asks for little', 1, 10],
  ['asks for one thing that takes long', 30, 1],
])('whoever asks for much gets on, in their order, although there is always a colleague who %s', (_, takes, inARow) => {
  const line = new FairLine<string>(2);
  for (const write of ['first', 'second', 'third', 'fourth']) line.add('owner@office', write);
  const served = Array.from({ length: 60 }, (_, n) => {
    line.add(`colleague${n}@office`, 'little');
    const next = line.next();
    if (next === 'little') line.note(`colleague${n}@office`, takes);
    return next;
  });
  expect(served.indexOf('first')).toBe(inARow);
  expect(served.filter((what) => what !== 'little')).toEqual(['first', 'second', 'third', 'fourth']);
});

test('while hundreds ask for little at once, a colleague who asks for what takes long gets a small part of the turns', () => {
  const line = new FairLine<string>(2);
  for (let n = 0; n < 4; n++) line.add('eve@office', 'long');
  for (let n = 0; n < 400; n++) line.add(`colleague${n}@office`, 'little');
  const served = Array.from({ length: 300 }, () => {
    const next = line.next();
    if (next === 'long') line.note('eve@office', 300);
    return next;
  });
  expect(served.filter((what) => what === 'long')).toHaveLength(1);
});

test.each([
  // Each change of a list that somebody follows in hundreds of ways takes as long.
  [5, 1 / 10],
  [50, 1],
])('whose turn took %i ms lets tiny things from elsewhere pass for as long, and then goes on', (long, little) => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const line = new FairLine<string>();
  for (let n = 0; n < 3; n++) line.add(`eve${n}@shop`, 'long');
  for (let n = 0; n < 300; n++) line.add(`colleague${n}@office`, 'little');
  const served = Array.from({ length: 150 }, () => {
    const next = line.next();
    vi.advanceTimersByTime(next === 'long' ? long : little);
    if (next === 'long') line.note('eve0@shop', long);
    return next;
  });
  vi.useRealTimers();
  expect(served.filter((what) => what === 'long')).toHaveLength(3);
  expect(served.indexOf('long', 1)).toBeGreaterThan(45);
});
