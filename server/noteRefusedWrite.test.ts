/*
 * Calls noteRefusedWrite 5000 times while the mocked clock stands still, then once more with the
 * clock a minute further on, and compares what console.warn was given.
 */
import { expect, test, vi } from 'vitest';
import { noteRefusedWrite } from './noteRefusedWrite';

test('nobody fills the disk with what the log says of their refused writes', () => {
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const clock = vi.spyOn(performance, 'now').mockReturnValue(60_000);
  for (let n = 0; n < 5000; n++) noteRefusedWrite(`goals/g/task/${n}`);
  expect(log.mock.calls.length).toBe(100);
  clock.mockReturnValue(120_000);
  noteRefusedWrite('goals/g/task/last');
  expect(log.mock.calls.slice(100)).toEqual([['Refused 4900 more writes'], ['Refused to write "goals/g/task/last"']]);
  vi.restoreAllMocks();
});
