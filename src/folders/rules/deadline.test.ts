import { afterEach, expect, test, vi } from 'vitest';
import { DAY, dayNumber, localDay } from '@/dates/rules/days';
import { readMoment } from '@/dates/rules/readMoment';
import { deadlineOn, getGoalDeadlineDetails, isGoalExpired } from './deadline';

afterEach(() => vi.unstubAllEnvs());

const now = new Date('2026-03-20T12:00').getTime();
const at = (days: number) => now + days * DAY;

test.each([
  ['half way', -30, 30, { daysLeft: 30, totalDays: 60, progressPercentage: 0.5 }],
  ['just begun', 0, 10, { daysLeft: 10, totalDays: 10, progressPercentage: 0.005 }],
  ['a day in all', 0, 1, { daysLeft: 1, progressPercentage: 1 }],
  ['two days in all', 0, 2, { daysLeft: 2, progressPercentage: 0.001 }],
  ['half a day late', -10.5, -0.5, { daysLeft: 0, isOverdue: false, progressPercentage: 1 }],
  ['late', -13, -3, { daysLeft: -3, isOverdue: true, progressPercentage: 1 }],
  ['still to begin', 5, 35, { daysLeft: 35, totalDays: 30, progressPercentage: 0.001 }],
])('a goal that is %s', (_, start, end, figures) => {
  const goal = { hasDeadLine: true, dateCreated: at(start), deadLineDate: deadlineOn(localDay(at(end))) };
  expect(getGoalDeadlineDetails(goal, now)).toMatchObject(figures);
});

const christmas = dayNumber('12-25-2026') ?? 0;

test.each([
  ['today', deadlineOn(christmas)],
  ['by an earlier version in Tokyo', readMoment('2026-12-25T00:00+09:00')],
  ['by an earlier version in New York', readMoment('2026-12-25T00:00-05:00')],
  ['by an earlier version in Auckland', readMoment('2026-12-25T00:00+13:00')],
  ['by an earlier version in Honolulu', readMoment('2026-12-25T00:00-10:00')],
])('a deadline stored %s holds until the end of its day, wherever one is', (_, deadLineDate) => {
  for (const [zone, offset] of [
    ['Asia/Tokyo', '+09:00'],
    ['America/New_York', '-05:00'],
  ] as const) {
    vi.stubEnv('TZ', zone);
    const isExpired = (when: string) => isGoalExpired({ hasDeadLine: true, deadLineDate }, readMoment(when + offset));
    expect([isExpired('2026-12-25T23:59'), isExpired('2026-12-26T00:00')]).toEqual([false, true]);
  }
});

test('without a deadline the days since the last change count, and none is no share', () => {
  expect(getGoalDeadlineDetails({ lastUpdated: at(-4) }, now)).toMatchObject({
    daysLeft: 4,
    progressPercentage: 0.005,
  });
  expect(getGoalDeadlineDetails({ lastUpdated: now }, now).progressPercentage).toBeNaN();
});
