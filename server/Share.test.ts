import { expect, test, vi } from 'vitest';
import { Share } from './Share';

test('those who send much leave room for the others, and take none with them', () => {
  const MB = 1024 * 1024;
  const greedy = Array.from({ length: 10 }, (_, i) => new Share(`${i}`));
  const heard = greedy.map((share) => share.hold(60 * MB));
  expect([heard[0], heard.at(-1)]).toEqual([true, false]);
  expect(new Share('one').hold(1000)).toBe(true);
  for (const share of greedy) share.hold(0);
  expect(new Share('one').hold(60 * MB)).toBe(true);
});

test('whoever sends much by each address of their line leaves room for what others send', () => {
  const MB = 1024 * 1024;
  const greedy = Array.from({ length: 600 }, (_, i) => new Share(`greedy ${i % 2}`));
  // What finds no room is given up.
  for (const share of greedy) if (!share.hold(MB)) share.hold(0);
  expect(new Share('other').hold(60 * MB)).toBe(true);
  for (const share of greedy) share.hold(0);
});

test('many small shares of one network leave room for all others', () => {
  const KB = 1024;
  const small = Array.from({ length: 5000 }, () => new Share('greedy'));
  const heard = small.map((share) => share.hold(200 * KB));
  expect([heard[0], heard.at(-1)]).toEqual([true, false]);
  expect(new Share('other').hold(200 * KB)).toBe(true);
  for (const share of small) share.hold(0);
  expect(new Share('greedy').hold(200 * KB)).toBe(true);
});

test('who has had much for long gives way to others, the largest first, and not to what is as old', async () => {
  const MB = 1024 * 1024;
  const ended: number[] = [];
  const shares = [1, 100, 50].map((size) => {
    const share = new Share('office', () => ended.push(size));
    share.hold(size * MB);
    return share;
  });
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 11_000);
  expect(shares[0]?.hold(60 * MB)).toBe(false);
  shares[0]?.hold(MB);
  const other = new Share('office', () => ended.push(0));
  expect(other.hold(60 * MB)).toBe(true);
  await vi.waitFor(() => expect(ended).toEqual([100]));
  clock.mockRestore();
  for (const share of [...shares, other]) share.hold(0);
});
