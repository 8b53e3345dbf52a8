import moment from 'moment';
import { afterEach, expect, test, vi } from 'vitest';
import { readDate } from '@/dates/rules/readMoment';
import { calendarItemOf } from './calendarItem';
import { type BusyTime, busyWithEvents, isConflict, suggestedTimes } from './conflicts';

afterEach(() => vi.unstubAllEnvs());

const at = (time: string) => new Date(`2026-03-12T${time}`).getTime();
const busy = (id: string, time: string, minutes: number): BusyTime => ({
  id,
  title: id,
  userId: 'ann',
  start: at(time),
  minutes,
});
const lunch = busy('lunch', '12:00', 60);

test.each([
  ['before it', '11:00', 60, false],
  ['into it', '11:00', 61, true],
  ['within it', '12:10', 10, true],
  ['around it', '11:00', 180, true],
  ['after it', '13:00', 30, false],
])('a time %s', (_, time, minutes, isTaken) => {
  expect(isConflict(lunch, { start: at(time), minutes })).toBe(isTaken);
  expect(isConflict(lunch, { start: at(time), minutes, itemId: 'lunch' })).toBe(false);
});

test('what began before a day may go on, and a holiday keeps busy; a single whole day does not', () => {
  const event = (id: string, startDate: string, endDate: string, allDay = false) =>
    calendarItemOf({ id, title: id, startDate, endDate, allDay });
  const events = [
    event('train', '2026-03-11T21:00', '2026-03-12T07:00'),
    event('holiday', '2026-03-10', '2026-03-14', true),
    event('birthday', '2026-03-12', '2026-03-13', true),
    event('tomorrow', '2026-03-13T09:00', '2026-03-13T10:00'),
  ];
  const day: [number, number] = [at('00:00'), at('24:00')];
  expect(busyWithEvents(events, day, 'me').map(({ id, start, minutes }) => [id, start, minutes])).toEqual([
    ['train', at('00:00'), 7 * 60],
    ['holiday', at('00:00'), 24 * 60],
  ]);
});

test('nothing is in the way at night', () => {
  expect(isConflict(busy('call', '05:00', 60), { start: at('05:30'), minutes: 30 })).toBe(false);
});

test('suggested times lie ahead, near the wanted one, and are long enough', () => {
  const times = (items: BusyTime[], minutes: number) =>
    suggestedTimes(items, { start: at('14:30'), minutes }, at('10:00')).map((time) => moment(time).format('H:mm'));
  expect(times([], 60)).toEqual(['12:00', '13:00', '14:00', '15:00', '16:00', '17:00']);
  expect(times([lunch, busy('call', '14:30', 90)], 45)).toEqual(['11:00', '13:00', '16:00', '17:00', '18:00']);
  expect(times([busy('fair', '07:00', 1020)], 30)).toEqual([]);
});

test('on the day on which clocks change, too', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const [start, now] = ['2026-03-29T10:00', '2026-03-28T10:00'].map((time) => readDate(time).getTime()) as [
    number,
    number,
  ];
  const times = suggestedTimes([{ ...lunch, start }], { start, minutes: 60 }, now);
  expect(times.map((time) => moment(time).format('H:mm'))).toEqual(['7:00', '8:00', '9:00', '11:00', '12:00', '13:00']);
});
