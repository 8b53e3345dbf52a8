import { expect, test } from 'vitest';
import { Share } from './Share';

test('those who send much leave room for the others, and take none with them', () => {
  const MB = 1024 * 1024;
  const greedy = Array.from({ length: 10 }, () => new Share());
  const heard = greedy.map((share) => share.hold(60 * MB));
  expect([heard[0], heard.at(-1)]).toEqual([true, false]);
  expect(new Share().hold(1000)).toBe(true);
  for (const share of greedy) share.hold(0);
  expect(new Share().hold(60 * MB)).toBe(true);
});
