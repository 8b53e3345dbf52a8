/*
 * Fills the room that this process keeps for its connections with mere numbers and checks who
 * gives way to whom. The room outlives a single test, so shares are gathered in one list and
 * released after each test; another list names those that were told to end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Share } from './Share';

const MB = 1024 * 1024;
const taken: Share[] = [];
const gone: string[] = [];

function take(network: string, size: number, name = network): { share: Share; hasRoom: boolean } {
  const share = new Share(network, () => {
    share.hold(0);
    gone.push(name);
  });
  taken.push(share);
  return { share, hasRoom: share.hold(size) };
}

afterEach(() => {
  vi.restoreAllMocks();
  for (const share of taken) share.hold(0);
  taken.length = 0;
  gone.length = 0;
});

/**
 * The real clock is bound before it is replaced, or the replacement would call itself. 31 seconds
 * are just beyond the 30 for which a share counts as new.
 */
const letTimePass = () => {
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
};

test.each([
  ['little in each of many connections', 0.1],
  ['much in a few', 50],
])('who keep %s, from several networks, fill no memory and take no room from others', async (_, size) => {
  const pages = Array.from({ length: 1000 }, () => take('company', 0.05 * MB));
  for (let all = 0, n = 0; all < 2000; all += size, n++) {
    const { share, hasRoom } = take(`greedy ${n % 4}`, size * MB);
    // What finds no room is given up.
    if (!hasRoom) share.hold(0);
  }
  await new Promise(setImmediate);
  const held = taken.reduce((sum, share) => sum + share.size, 0);
  expect(held).toBeLessThan(513 * MB);
  expect(take('company', 20 * MB).hasRoom).toBe(true);
  await new Promise(setImmediate);
  expect(pages.every(({ share }) => share.size > 0)).toBe(true);
  expect(gone).not.toContain('company');
});

test('in one network who has had much for long gives way, the largest first, and nobody who has just begun', async () => {
  take('office', 50 * MB, 'old');
  take('office', 300 * MB, 'oldest and largest');
  expect(take('office', 200 * MB, 'too much').hasRoom).toBe(false);
  taken.pop()?.hold(0);
  letTimePass();
  take('office', 100 * MB, 'new');
  // Of 512 MB, 50 + 300 + 100 are held, and 350 more make 800. The 300 go first, which leaves 500,
  // then the 50, which leaves 450, below the 480 that end the search.
  expect(take('office', 350 * MB, 'next').hasRoom).toBe(true);
  expect(take('office', 100 * MB, 'one more').hasRoom).toBe(false);
  expect(take('office', 1000, 'short').hasRoom).toBe(true);
  await new Promise(setImmediate);
  expect(gone).toEqual(['oldest and largest', 'old']);
});

test('who has far too much by themself gives way to their colleagues, and to nobody who has as much', async () => {
  for (let n = 0; n < 20; n++) take('ann@office', 2 * MB);
  take('visitor@office', 0).share.belongTo('eve@office');
  for (let n = 0; n < 9; n++) take('eve@office', 50 * MB);
  expect(take('eve@office', 30 * MB).hasRoom).toBe(false);
  taken.pop()?.hold(0);
  expect(take('bea@office', 30 * MB).hasRoom).toBe(true);
  await new Promise(setImmediate);
  expect(gone).toEqual(['eve@office']);
});

test('on a small machine half of the memory stays for others, also where each letter takes two bytes', async () => {
  // The limit is worked out when the module loads, so it must load anew: a quarter of 1000 MB
  // holds the first 200, but not 400.
  vi.resetModules();
  vi.doMock('node:v8', () => ({ getHeapStatistics: () => ({ heap_size_limit: 1000 * MB }) }));
  const small = await import('./Share');
  const hasRoom = ['here', 'there'].map((network) => new small.Share(network).hold(200 * MB));
  expect(hasRoom).toEqual([true, false]);
});
