import moment from 'moment';
import { afterAll, afterEach, describe, expect, test } from 'vitest';
import { answerFor, changeDay, changeTime, pickedMoment, startOfNamedDay } from './pickedDate';

const home = process.env.TZ;
const restore = () => {
  if (home === undefined) delete process.env.TZ;
  else process.env.TZ = home;
};
afterEach(restore);
afterAll(restore);

const text = (value: moment.MomentInput) => moment(value).format('YYYY-MM-DD HH:mm:ss.SSS');

// In both places clocks change during the night of the day named last.
describe.each([
  ['America/New_York', '2026-03-08'],
  ['Europe/Berlin', '2026-10-25'],
  ['Asia/Tokyo', '2026-06-01'],
])('in %s', (zone, changeOfClocks) => {
  const start = () => {
    process.env.TZ = zone;
    return new Date(`${changeOfClocks}T09:20:30`);
  };

  test('each platform answers each mode in its own form', () => {
    const now = start();
    const minValue = moment(now).subtract(1, 'hour');
    const day = startOfNamedDay(changeOfClocks);
    const time = { hours: 17, minutes: 5 };
    const instant = new Date(`${changeOfClocks}T17:05`);
    const today = `${changeOfClocks} 17:05:00.000`;

    expect(text(day)).toBe(`${changeOfClocks} 00:00:00.000`);
    const cases = [
      [true, 'date', day, day],
      [true, 'time', time, time],
      [true, 'datetime', time, time],
      [false, 'date', instant, instant],
      [false, 'time', instant, instant],
      [false, 'datetime', instant, instant],
      [false, 'date', new Date(Number.NaN), now],
    ] as const;
    for (const [isBrowser, mode, picked, value] of cases) {
      expect(answerFor(picked, { isBrowser, mode, now })).toEqual({ value });
    }
    for (const [isBrowser, picked] of [
      [true, time],
      [false, instant],
    ] as const) {
      const answer = answerFor(picked, { isBrowser, mode: 'datetime', minValue, now });
      expect('value' in answer && text(answer.value as moment.Moment)).toBe(today);
    }
  });

  test('days before the first one are refused in browsers, also when a day has 23 or 25 hours', () => {
    const now = start();
    const day = (from: number) => startOfNamedDay(moment(now).add(from, 'days').format('YYYY-MM-DD'));
    const pick = (picked: moment.Moment, minDate: moment.MomentInput) =>
      answerFor(picked, { isBrowser: true, mode: 'date', minDate, now });
    expect(pick(day(0), now)).toHaveProperty('value');
    expect(pick(day(-1), now)).toEqual({ refused: 'past' });
    expect(pick(day(0), moment(now).add(1, 'day'))).toEqual({ refused: 'past' });
    expect(pick(day(1), moment(now).add(1, 'day'))).toHaveProperty('value');
  });

  test('a date and a time must be later than the least one', () => {
    const now = start();
    const pick = (picked: Date) => answerFor(picked, { isBrowser: false, mode: 'datetime', minValue: now, now });
    expect(pick(new Date(now))).toEqual({ refused: 'tooEarly' });
    expect(pick(new Date(now.getTime() + 1))).toHaveProperty('value');
  });

  test('a new day keeps the time, a new time keeps the day', () => {
    start();
    const value = new Date(`${changeOfClocks}T21:45`);
    const dayBefore = moment(value).subtract(1, 'day').format('YYYY-MM-DD');
    expect(text(changeDay(value, startOfNamedDay(dayBefore)))).toBe(`${dayBefore} 21:45:00.000`);
    expect(text(changeTime(value, { hours: 0, minutes: 0 }))).toBe(`${changeOfClocks} 00:00:00.000`);
    expect(text(pickedMoment({ hours: 23, minutes: 59 }, value))).toBe(`${changeOfClocks} 23:59:00.000`);
  });
});
