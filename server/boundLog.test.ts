/*
 * Floods a log bounded by `boundLog` within one minute of a faked clock, then moves to the next
 * minute, where the tally comes out.
 */
import { expect, test, vi } from 'vitest';
import { boundLog } from './boundLog';

test('nobody fills the disk with what the log says of them, nor hides what else fails', () => {
  const [warn, error] = [vi.fn(), vi.fn()];
  const log = { warn, error };
  boundLog(log);
  const clock = vi.spyOn(performance, 'now').mockReturnValue(60_000);
  for (let n = 0; n < 5000; n++) log.warn(`Refused to write ${n}`);
  expect(warn.mock.calls.length).toBe(100);
  log.error('A mail failed');
  expect(error.mock.calls).toEqual([['A mail failed']]);
  // `told` counts refused lines too: 5000 less the 100 written gives 4900.
  clock.mockReturnValue(120_000);
  log.warn('Refused to write the last');
  expect(warn.mock.calls.slice(100)).toEqual([['Left out 4900 more lines'], ['Refused to write the last']]);
  clock.mockRestore();
});
