import { afterEach, expect, test, vi } from 'vitest';
import { byLocalClock, calendarItemOf } from './calendarItem';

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
