import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { dayInZone, dayNumber, dayText, localDay, momentInZone, weekdayOf } from './days';

test.each([
  ['01-01-1970', 0, 4],
  ['02-29-2028', 21243, 2],
  ['12-31-2026', 20818, 4],
])('%s is day %d and weekday %d', (text, number, weekday) => {
  expect(dayNumber(text)).toBe(number);
  expect(dayText(number)).toBe(text);
  expect(weekdayOf(number)).toBe(weekday);
});

test.each(['', '2026-03-10', '3-1-2026', 'something!', null, undefined])('%j is no day', (text) => {
  expect(dayNumber(text)).toBeNull();
});

const moments = [
  ['just before midnight', 'Europe/Berlin', '2026-03-28T22:59:59Z', '03-28-2026'],
  ['the night of the change to summer time', 'Europe/Berlin', '2026-03-28T23:00:00Z', '03-29-2026'],
  ['the end of the 23-hour day', 'Europe/Berlin', '2026-03-29T21:59:59Z', '03-29-2026'],
  ['after it', 'Europe/Berlin', '2026-03-29T22:00:00Z', '03-30-2026'],
  ['the end of the 25-hour day', 'America/New_York', '2026-11-02T04:59:59Z', '11-01-2026'],
  ['a day ahead', 'Pacific/Kiritimati', '2026-12-31T10:00:00Z', '01-01-2027'],
  ['a quarter of an hour off', 'Asia/Kathmandu', '2026-03-09T18:15:00Z', '03-10-2026'],
  ['when years had two digits', 'Europe/Berlin', '0050-06-01T12:00:00Z', '06-01-0050'],
] as const;

test.each(moments)('%s in %s', (_, zone, moment, day) => {
  expect(dayText(dayInZone(zone)(Date.parse(moment)))).toBe(day);
});

test.each([
  ['Europe/Berlin', '03-29-2026', 90, '2026-03-29T00:30Z'],
  ['Europe/Berlin', '03-29-2026', 150, '2026-03-29T01:30Z'],
  ['Europe/Berlin', '03-29-2026', 200, '2026-03-29T01:20Z'],
  ['Europe/Berlin', '10-25-2026', 150, '2026-10-25T00:30Z'],
  ['Europe/Berlin', '10-25-2026', 200, '2026-10-25T02:20Z'],
  ['Pacific/Kiritimati', '01-01-2026', 0, '2025-12-31T10:00Z'],
])('in %s, %s has its minute %d at %s', (zone, day, minutes, moment) => {
  expect(momentInZone(dayNumber(day) ?? 0, minutes, zone)).toBe(Date.parse(moment));
});

test('a moment that does not exist falls on no day', () => {
  expect(dayInZone('Europe/Berlin')(1e300)).toBeNaN();
});

test('a zone that does not exist is refused at once', () => {
  expect(() => dayInZone('Mars/Base')).toThrow(RangeError);
});

describe('the device itself stands', () => {
  const home = process.env.TZ;
  beforeEach(() => void delete process.env.TZ);
  afterEach(() => {
    process.env.TZ = home;
    if (home === undefined) delete process.env.TZ;
  });

  test.each(moments)('%s in %s', (_, zone, moment, day) => {
    process.env.TZ = zone;
    expect(dayText(localDay(Date.parse(moment)))).toBe(day);
  });

  test('west of Greenwich the first of all moments falls on a day that no date can tell', () => {
    process.env.TZ = 'America/New_York';
    expect(dayText(localDay(-8.64e15))).toBe('');
  });
});
