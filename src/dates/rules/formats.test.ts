import { afterEach, expect, test, vi } from 'vitest';
import { wallTime } from './formats';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  [9 * 60 + 30, '09:30 am', '9:30'],
  [2 * 60 + 30, '02:30 am', '2:30'],
  [24 * 60 + 15, '12:15 am', '0:15'],
])('minute %s of a day reads %s or %s, also while the clocks are put forward', (minutes, twelve, twentyFour) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ now: new Date('2027-03-28T08:00:00Z') });
  expect(wallTime(minutes, { is24Hours: false })).toBe(twelve);
  expect(wallTime(minutes, { is24Hours: true })).toBe(twentyFour);
});
