import { afterEach, expect, test, vi } from 'vitest';
import { byLocalClock, calendarItemOf, eventsOn, minutesOnClock, wholeEvent } from './calendarItem';

afterEach(() => vi.unstubAllEnvs());

test('a browser in another country tells the time by its own clock, and a whole day as the same day', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const dinner = { id: 'dinner', title: 'Dinner', startDate: '2026-03-12T23:30:00Z', endDate: '2026-03-13T00:30:00Z' };
  const fair = { id: 'fair', title: 'Fair', startDate: '2026-03-13', endDate: '2026-03-14', allDay: true };
  const events = [dinner, fair].map(calendarItemOf);
  vi.stubEnv('TZ', 'America/New_York');
  expect(events.map(byLocalClock)).toMatchObject([
    { date: '2026-03-12', time: '07:30 pm' },
    { date: '2026-03-13', isAllDay: true, eventDateTimeStamp: new Date(2026, 2, 13).getTime() },
  ]);
});

// On 29 March the clocks are put forward.
test.each([
  ['a day', '2026-03-29', '2026-03-30', ['29']],
  ['a holiday', '2026-03-28', '2026-03-31', ['28', '29', '30']],
  ['a journey', '2026-03-27T20:00', '2026-03-29T10:00', ['27', '28', '29']],
  ['a night out', '2026-03-27T22:00', '2026-03-28T04:00', ['27', '28']],
  ['a shift of a day', '2026-03-27T08:00', '2026-03-28T08:00', ['27', '28']],
  ['an evening', '2026-03-27T22:00', '2026-03-28T00:00', ['27']],
])('%s stands on each of its days', (title, startDate, endDate, days) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const on = eventsOn([calendarItemOf({ id: title, title, startDate, endDate, allDay: startDate.length === 10 })]);
  expect(['26', '27', '28', '29', '30', '31'].filter((day) => on(`03-${day}-2026`).length)).toEqual(days);
});

// In the first night the clocks are put forward, in the second back.
test.each([
  ['2026-03-28', '2026-03-29', 210],
  ['2026-10-24', '2026-10-25', 330],
  ['2026-03-10', '2026-03-11', 270],
])('the next day shows what is left of a night, and leads to all of it: %s', (first, second, length) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const night = { id: 'night', title: 'Night shift', startDate: `${first}T22:00`, endDate: `${second}T04:30` };
  const events = [calendarItemOf(night)];
  const [rest] = eventsOn(events)(`${second.slice(5)}-2026`);
  expect(rest).toMatchObject({ time: '12:00 am', durationInMinutes: length });
  // By the clock it ends at half past four.
  expect([events[0]!, rest!].map(minutesOnClock)).toEqual([390, 270]);
  expect(wholeEvent(events, rest!)).toBe(events[0]);
});
