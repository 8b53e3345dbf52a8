import { afterEach, expect, test, vi } from 'vitest';
import { whenThere } from './connection';
import { isTrouble, NO_ROOM } from './rules/refusals';
import { serverRoom } from './serverRoom';

afterEach(() => void vi.useRealTimers());

test('what a full server refuses waits in a browser until there is room, and the page knows it', async () => {
  vi.useFakeTimers();
  vi.spyOn(sim.device, 'os', 'get').mockReturnValue('web');
  const full = Object.assign(new Error(NO_ROOM), { code: 'resource-exhausted' });
  let isFull = true;
  const write = vi.fn(async () => {
    if (isFull) throw full;
    return 'stored';
  });
  const written = whenThere(write, isTrouble);
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect([serverRoom.isMissing(), write.mock.calls.length > 10]).toEqual([true, true]);
  isFull = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await written, serverRoom.isMissing()]).toEqual(['stored', false]);
  vi.restoreAllMocks();
  // A phone has its queue.
  await expect(whenThere(() => Promise.reject(full), isTrouble)).rejects.toThrow(NO_ROOM);
  expect(serverRoom.isMissing()).toBe(false);
});
