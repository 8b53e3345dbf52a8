import moment from 'moment';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { readMoment } from '@/dates/rules/readMoment';
import { nextRing } from '@/device/rules/nextRing';
import { settingsFrom } from '@/store/rules/storedSettings';
import { userLists } from '@/store/rules/userLists';
import type { CalendarEventItem, ReminderRecord } from '../records';
import { byLocalClock, calendarItemOf } from './calendarItem';
import { noReminders } from './phoneReminders';
import { type Plans, whatRings } from './whatRings';

afterEach(() => void vi.unstubAllEnvs());

/** A Tuesday at noon. */
const NOON = '2026-03-10T12:00';
const WEEK = 7 * 24 * 60 * 60_000;

/** Events as they are told to a phone in this zone. */
const lists = ({ events = [], ...some }: { events?: CalendarEventItem[] }) =>
  userLists({ goals: [{ id: 'home' }], events: events.map(byLocalClock), ...some } as Partial<Plans['lists']>);
const settings = settingsFrom({}, 'ios');
const smart = { remindsOfEveryItem: true, minutesBeforeItems: 5 };

interface Given extends Partial<Omit<Plans, 'lists' | 'settings'>> {
  lists: object;
  settings?: Partial<Plans['settings']>;
}

const plansOf = ({ lists: some, settings: chosen, ...more }: Given): Plans => ({
  lists: lists(some),
  checkins: {},
  remindersOn: noReminders,
  isTodayDone: false,
  userId: 'maya',
  now: moment(NOON).valueOf(),
  settings: { ...settings, ...chosen },
  most: 64,
  words: {
    reminder: 'Reminder',
    ofHabit: 'Habit',
    upcoming: 'In 5 minutes',
    mornings: ['Morning'],
    evenings: ['Evening'],
    at: (start) => moment(start).format('H:mm'),
  },
  ...more,
});

/** What the person hears in the next seven days, in order; without the mornings and evenings. */
function heard(given: Given): string[] {
  const plans = plansOf(given);
  const rings: { at: Date; body: string }[] = [];
  for (const { trigger, body } of whatRings(plans)) {
    let at = nextRing(trigger, new Date(plans.now));
    for (; at && at.getTime() < plans.now + WEEK; at = nextRing(trigger, at)) rings.push({ at, body });
  }
  return rings
    .filter(({ body }) => !['Morning', 'Evening'].includes(body))
    .sort((one, other) => one.at.getTime() - other.at.getTime())
    .map(({ at, body }) => `${moment(at).format('dd H:mm')} ${body}`);
}

const mine = { userId: 'maya', goalId: 'home', hasDueDate: true, isAlertMe: true, dateCreated: 1 };
const rope = { ...mine, id: 'rope', text: 'Rope', dueDate: '03-12-2026', time: '09:30 am' };
const onDays = (...chosen: string[]) => ({ isRecurrent: true, chosenDays: chosen.map((title) => ({ title })) });
const read = { id: 'read', goalId: 'home', title: 'Read', selectedTime: '06:00 pm', dateCreated: 1 };
const alert = { id: 'a', goalId: 'home', routineId: 'read', reminderText: 'Read', minutesBefore: 5, time: '08:00 am' };
const onMonday = { chosenDays: ['MONDAY'], recurrenceInterval: 'WEEKLY' };
const folder = (trigger: object, more = {}): Partial<ReminderRecord> => ({
  id: 'f',
  goalId: 'home',
  hasReminder: true,
  isRecurrent: true,
  reminderText: 'Rent',
  ...more,
  trigger: { repeats: true, hour: 8, minute: 0, ...trigger } as ReminderRecord['trigger'],
});
const early = (displayText: string, Interval: string) => {
  const reminderTime = readMoment('2025-01-05T20:15+01:00');
  return { ...folder({}), trigger: undefined, displayText, Interval, reminderTime };
};
/** Made in Berlin. */
const bins = {
  ...folder({}),
  ...{ isRecurrent: false, reminderText: 'Bins', dueDate: '03-12-2026', time: '07:00 am' },
  trigger: { repeats: false, date: readMoment('2026-03-12T07:00+01:00') },
};
const dinner = (minutesBefore?: number): CalendarEventItem =>
  calendarItemOf({
    id: 'dinner',
    title: 'Dinner',
    startDate: '2026-03-12T18:00:00Z',
    endDate: '2026-03-12T19:00:00Z',
    alarms: minutesBefore === undefined ? [] : [{ minutesBefore }],
  });
const nightShift = calendarItemOf({
  id: 'shift',
  title: 'Shift',
  startDate: '2026-03-12T21:00:00Z',
  endDate: '2026-03-13T05:00:00Z',
});
const everyDay = (text: string) => ['Tu', 'We', 'Th', 'Fr', 'Sa', 'Su', 'Mo'].map((day) => `${day} ${text}`);

const cases: [string, Given, string[]][] = [
  ['a task, at its time', { lists: { tasks: [rope] } }, ['Th 9:30 Rope']],
  ['a note, too', { lists: { notes: [rope] } }, ['Th 9:30 Rope']],
  ['no task of somebody else', { lists: { tasks: [{ ...rope, userId: 'theo' }] } }, []],
  [
    'a task of somebody else who wants to be reminded as well',
    { lists: { tasks: [{ ...rope, userId: 'theo', alertedUsers: ['theo', 'maya'] }] } },
    ['Th 9:30 Rope'],
  ],
  ['no task of which others alone are reminded', { lists: { tasks: [{ ...rope, alertedUsers: ['theo'] }] } }, []],
  [
    'no task without an alert, or that is over',
    {
      lists: {
        tasks: [
          { ...rope, isAlertMe: false },
          { ...rope, isCompleted: true },
        ],
      },
    },
    [],
  ],
  [
    'a task that repeats, but not on a day that is done',
    { lists: { tasks: [{ ...rope, ...onDays('WEDNESDAY', 'FRIDAY'), maya_completions: ['03-11-2026'] }] } },
    ['Fr 9:30 Rope'],
  ],
  [
    'a task that begins to repeat next Monday',
    { lists: { tasks: [{ ...rope, isRecurrent: true, intervalStartDate: '03-16-2026' }] } },
    ['Mo 9:30 Rope', 'Tu 9:30 Rope'],
  ],
  ['a habit', { lists: { routines: [read], reminders: [alert] } }, everyDay('17:55 Read')],
  [
    'a habit, but not on the day on which it is done',
    {
      lists: { routines: [read], reminders: [alert] },
      checkins: { 'read_03-10-2026': { routineId: 'read', goalId: 'home', dateRestrictedTo: '03-10-2026', total: 1 } },
    },
    everyDay('17:55 Read').slice(1),
  ],
  [
    'a habit just after midnight, on the evening before',
    { lists: { routines: [{ ...read, ...onMonday, selectedTime: '12:02 am' }], reminders: [alert] } },
    ['Su 23:57 Read'],
  ],
  [
    'a habit as it was last set, on whichever phone',
    {
      lists: {
        routines: [{ ...read, ...onMonday, selectedTime: null }],
        reminders: [
          { ...alert, dateCreated: 2, time: '07:00 am' },
          { ...alert, dateCreated: 1 },
        ],
      },
    },
    ['Mo 7:00 Read'],
  ],
  [
    'a habit of which an early version knows the time',
    {
      lists: {
        routines: [{ ...read, ...onMonday }],
        reminders: [{ id: 'old', goalId: 'home', routineId: 'read', reminderTextSuffix: 'on Mon at 17:5' }],
      },
    },
    ['Mo 17:05 Read'],
  ],
  ['a folder each week', { lists: { reminders: [folder({ weekday: 4 })] } }, ['We 8:00 Rent']],
  ['a folder each month', { lists: { reminders: [folder({ day: 13 })] } }, ['Fr 8:00 Rent']],
  [
    'a folder each day, as early versions tell it',
    { lists: { reminders: [early('Every day at 8:5', 'DAY')] } },
    [...everyDay('8:05 Rent').slice(1), 'Tu 8:05 Rent'],
  ],
  ['each week', { lists: { reminders: [early('Jede week on Thurs', 'WEEK')] } }, ['Th 20:15 Rent']],
  ['each month', { lists: { reminders: [early('Every month on the 13 day', 'MONTH')] } }, ['Fr 20:15 Rent']],
  ['by hours', { lists: { reminders: [early('Every 80 hour(s)', 'hour')] } }, ['Fr 20:00 Rent', 'Tu 4:00 Rent']],
  ['no folder that is gone', { lists: { reminders: [folder({ weekday: 4 }, { goalId: 'gone' })] } }, []],
  ['nothing for an event that has an alert: the calendar does', { lists: { events: [dinner(5)] } }, []],

  [
    'smart: before everything that has a time',
    { lists: { tasks: [{ ...rope, isAlertMe: false }], events: [dinner()] }, settings: smart },
    ['Th 9:25 Rope · 9:30', 'Th 18:55 Dinner · 19:00'],
  ],
  [
    'smart: and when a task rings by itself',
    { lists: { tasks: [rope] }, settings: smart },
    ['Th 9:25 Rope · 9:30', 'Th 9:30 Rope'],
  ],
  [
    "smart: one's own also rings if its kind or its day is off",
    { lists: { tasks: [rope] }, settings: { ...smart, remindedKinds: ['EVENTS'] } },
    ['Th 9:30 Rope'],
  ],
  [
    'smart: once in the same minute',
    { lists: { routines: [{ ...read, ...onMonday }], reminders: [alert], events: [dinner(5)] }, settings: smart },
    ['Mo 17:55 Read'],
  ],
  ['smart: once before a night', { lists: { events: [nightShift] }, settings: smart }, ['Th 21:55 Shift · 22:00']],
  ['smart: each alert of an event', { lists: { events: [dinner(30)] }, settings: smart }, ['Th 18:55 Dinner · 19:00']],
];

describe('a phone rings for', () => {
  test.each(cases)('%s', (_, given, expected) => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    expect(heard(given)).toEqual(expected);
  });

  test.each([
    ['Europe/Berlin', 'Th 18:55 Dinner · 19:00'],
    ['Asia/Tokyo', 'Fr 2:55 Dinner · 3:00'],
    ['America/New_York', 'Th 13:55 Dinner · 14:00'],
  ])('all but events at the same hour of the wall: %s', (zone, expected) => {
    vi.stubEnv('TZ', zone);
    const own = {
      tasks: [rope],
      routines: [{ ...read, ...onMonday }],
      reminders: [alert, folder({ weekday: 4 }), bins],
    };
    expect(heard({ lists: own })).toEqual(['We 8:00 Rent', 'Th 7:00 Bins', 'Th 9:30 Rope', 'Mo 17:55 Read']);
    expect(heard({ lists: { events: [dinner()] }, settings: smart })).toEqual([expected]);
  });
});

test('where a phone keeps few, it has the nearest, and neither kind takes all the room', () => {
  const at = (hour: number) => ({ ...rope, id: `${hour}`, text: `${hour}`, time: `0${hour % 10}:00 am` });
  const tasks = Array.from({ length: 40 }, (_, day) => ({
    ...at(day),
    dueDate: moment(NOON)
      .add(day + 1, 'days')
      .format('MM-DD-YYYY'),
  }));
  const count = (most: number, chosen = {}) => {
    const rings = whatRings(plansOf({ lists: { tasks }, settings: chosen, most }));
    const own = rings.filter(({ title }) => title === 'Reminder' && !['Morning', 'Evening'].includes(title));
    return [own.map(({ body }) => body), rings.length] as const;
  };
  expect(count(20)[1]).toBe(20);
  expect(count(20)[0].slice(0, 3)).toEqual(['0', '1', '2']);
  expect(count(20, smart)).toEqual([tasks.slice(0, 10).map(({ text }) => text), 20]);
});

test('a phone that keeps few rings before what its person has planned also where a colleague has filled the days until then', () => {
  const task = { goalId: 'home', hasDueDate: true };
  const colleagues = ['10', '11'].flatMap((day) =>
    Array.from({ length: 30 }, (_, minute) => {
      const time = `08:${`${minute}`.padStart(2, '0')} pm`;
      return { ...task, id: `${day} ${minute}`, text: 'Call', userId: 'leo', dueDate: `03-${day}-2026`, time };
    }),
  );
  const own = ['1', '2', '3', '4', '5'].map((hour) => {
    const day = { userId: 'maya', dueDate: '03-12-2026', time: `0${hour}:00 pm` };
    return { ...task, ...day, id: hour, text: 'Own' };
  });
  const bodies = whatRings(plansOf({ lists: { tasks: [...colleagues, ...own] }, settings: smart })).map(
    ({ body }) => body,
  );
  expect(bodies).toHaveLength(64);
  expect(bodies.filter((body) => body.startsWith('Own'))).toHaveLength(5);
});

test('nobody fills a phone by what it shall ring for', () => {
  const text = 'x'.repeat(10_000);
  const tasks = Array.from({ length: 300 }, (_, at) => ({ ...rope, id: `${at}`, text, isAlertMe: at < 100 }));
  const rings = whatRings(plansOf({ lists: { tasks }, settings: smart, most: 400 }));
  expect(rings.length).toBeGreaterThan(100);
  expect(Math.max(...rings.map(({ body }) => body.length))).toBeLessThan(1000);
});
