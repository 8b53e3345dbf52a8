import { setTimeout as pause } from 'node:timers/promises';
import { expect } from 'vitest';
import { DAY, dayText } from '@/dates/rules/days';
import {
  backend,
  call,
  commit,
  functions,
  home,
  inFewPlaces,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  signUp,
  sync,
  write,
} from '../testing/heavyRequests';
import { openTreeClient } from '../testing/treeClient';

async function openAccounts(): Promise<number> {
  const address = `${backend.url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  const open = async (n: number) => {
    const body = JSON.stringify({ email: `guest${n}@norim.test`, password: 'secret1' });
    return (await fetch(address, { method: 'POST', body })).status;
  };
  return Math.max(...(await Promise.all(numbers(80).map(open))));
}

/** Signs that stand over and below one letter are put into their order. The first of them stands for two. */
async function guessAccents(): Promise<number> {
  const password = '\u0344'.repeat(15_000) + '\u0316'.repeat(15_000);
  const request = { email: 'ann@norim.test', password };
  return (await call('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword?key=local', request)).status;
}

/** Signed out: everybody who has the link may ask. */
async function openFullCalendar(): Promise<number> {
  const text = (stringValue: string) => ({ stringValue });
  const daily = { frequency: text('daily'), isRecurrent: { booleanValue: true }, startDate: text('2026-01-01') };
  const event = (n: number) => ({ ...daily, eventTime: text('09:00 AM'), duration: { integerValue: String(n + 1) } });
  const write = (path: string, fields: object) => ({ update: { name: path, fields } });
  const events = numbers(499).map((n) => write(`${home}/agenda/daily${n}`, event(n)));
  await commit([write(home, { name: text('Ann') }), ...events]);
  const body = JSON.stringify({ email: 'ann@norim.test', d: new Date().toISOString(), timezone: 'Europe/Berlin' });
  const answer = await fetch(`${backend.url}/norim-local/us-central1/c_open`, { method: 'POST', body });
  // Each taken minute once: there is something on every day of the year.
  expect((await answer.json()).es.length).toBeGreaterThan(300);
  return answer.status;
}

/** Whoever compares two of its times turns both into numbers. */
async function openNestedCalendar(): Promise<number> {
  const email = `${crypto.randomUUID()}@norim.test`;
  const { localId, idToken } = await signUp(email, 'secret1');
  expect(await commit([write(`users/${localId}`, { name: 'Ann' })], { authorization: `Bearer ${idToken}` })).toBe(200);
  const nested = (value: unknown, depth = 90): unknown => (depth ? nested([value], depth - 1) : value);
  const timeOf = (n: number) => Date.now() + DAY + ((n * 7919) % 2000) * 60_000;
  const events = numbers(2000).map((n) => ({ eventDateTimeStamp: nested(timeOf(n)), duration: 1 }));
  const [year, month] = new Date().toISOString().split('-').map(Number);
  const tree = await openTreeClient(backend.url, idToken);
  const request = { p: `calendars/${localId}/calendar/${year}/${month}`, d: JSON.stringify(events) };
  expect(await tree.ask('p', request)).toBe('ok');
  tree.close();
  return (await call(`${functions}c_open`, { email, timezone: 'UTC' })).status;
}

async function openFullDay(): Promise<number> {
  // The other tests' person has more than one answer holds.
  const email = `${crypto.randomUUID()}@norim.test`;
  const { localId: userId, idToken } = await signUp(email, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const goalId = `busy ${userId}`;
  await makeFolder(goalId, userId, own);
  const more = ['dueDate', 'dueDateTimestamp', 'duration', 'interval', 'countedFrom', 'chosenDays', 'frequency'];
  const task = {
    ...Object.fromEntries(more.map((field) => [field, null])),
    userId,
    goalId,
    isCompleted: false,
    isRecurrent: true,
    hasDueDate: true,
    time: '10:00 am',
    dateCreated: 1,
  };
  for (let first = 0; first < 60_000; first += 500)
    await commit(
      numbers(500, first).map((n) => write(`goals/${goalId}/task/${n}`, task)),
      own,
    );
  await commit([write(`users/${userId}`, { name: 'Ann', timezone: 'Europe/Berlin' })], own);
  const { reply } = await call(`${functions}c_open`, { email, timezone: 'UTC' });
  expect(reply.u.name).toBe('Ann');
  const link = (ownerId = '', mate = '') =>
    write(`teams/${ownerId}_${mate}`, { ownerId, teamId: ownerId, userId: mate });
  expect(await commit([link(userId, me())], own)).toBe(200);
  expect(await commit([link(me(), userId)])).toBe(200);
  expect((await call(`${functions}getAllUserTasksOrNotesV4`, { userId, isTasks: true })).reply).toHaveLength(60_000);
  const body = JSON.stringify({ userId, start: Date.now(), end: Date.now() + DAY });
  const address = `${backend.url}${functions}getRoutinesCheckinHistoryForDatesV5`;
  return (await fetch(address, { method: 'POST', headers: own, body })).status;
}

/** Each lies in the middle between two numbers, so that it takes all of its digits to tell which one it is. */
const longNumber = (n: number, digits = 80) =>
  `${2n ** 53n + 1n + 2n * BigInt((n * 7919) % 100_003)}.${'0'.repeat(digits)}1`;

async function sortByLongNumbers(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const goalId = `old ${userId}`;
  await makeFolder(goalId, userId, own);
  for (let first = 0; first < 50_000; first += 500) {
    const task = (n: number) => ({ userId, goalId, isCompleted: false, dateCreated: longNumber(n) });
    await commit(
      numbers(500, first).map((n) => write(`goals/${goalId}/task/${n}`, task(n))),
      own,
    );
  }
  const body = JSON.stringify({ userId, isTasks: true });
  const answer = await fetch(`${backend.url}${functions}getAllUserTasksOrNotesV4`, {
    method: 'POST',
    headers: own,
    body,
  });
  expect(await answer.json()).toHaveLength(50_000);
  return answer.status;
}

async function sendOddOrders(): Promise<number> {
  const order = numbers(5000).map((n) => ({ id: `t${n}`, rank: longNumber(n, 750) }));
  const entries = [order, 'x'.repeat(1_000_000)].map((value) => ({ path: `task_rankings/${me()}`, value }));
  return (await sync({ type: 9, name: crypto.randomUUID(), item: { entries } })).status;
}

async function deleteWithText(): Promise<number> {
  await makeFolder('texts');
  await commit([write('goals/texts/task/t', { userId: me(), goalId: 'texts', text: 'Read' })]);
  const item = { id: 't', goalId: 'texts', timestamp: 1, itemCustomValuesObject: 'x'.repeat(1_000_000) };
  return (await sync({ type: 2, isDelete: true, opened: null, item })).status;
}

async function nameManySlashes(): Promise<number> {
  const documents = [{ path: '/'.repeat(9_000_000), fields: {} }];
  const { status, reply } = await sync({ type: 9, name: crypto.randomUUID(), item: { documents } });
  expect(reply.rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  return status;
}

async function sendNumbersForFewPlaces(): Promise<number> {
  const goalId = `numbers ${me()}`;
  await makeFolder(goalId);
  const habit = `goals/${goalId}/routine/r`;
  const days = ['01-02-2026', '01-03-2026'].map((day) => write(`${habit}/users/${me()}/checkins/${day}`, { total: 1 }));
  await commit([write(habit, { userId: me(), goalId, title: 'Run' }), ...days]);
  const streak = { userId: me(), goalId, routineId: 'r', dateUserStartedRoutine: 1, isMonthly: true };
  const asked = await call(`${functions}calculateSteaksV3`, { ...streak, requiredDaysForRoutine: inFewPlaces(60_000) });

  const routines = inFewPlaces(60_000).map((goalId) => ({ goalId }));
  const { status } = await call(`${functions}getRoutinesCheckinHistoryForDatesV5`, { userId: 'bob', routines });
  expect(status).toBe(403);

  const path = `users/${me()}/focus_history/numbers`;
  const list = (more: object) => inFewPlaces(13_000).map((id) => ({ id, ...more }));
  await commit([write(path, { list: list({ theirs: 1 }) })]);
  const documents = [{ path, opened: { list: list({}) }, fields: { list: list({ mine: 1 }) } }];
  const merged = await sync({ type: 9, name: crypto.randomUUID(), item: { documents } });
  expect(merged.reply.accepted).toEqual([0]);

  const people = inFewPlaces(60_000);
  const task = (n: number) => ({ userId: me(), goalId, usersArray: people.slice(n * 300, (n + 1) * 300) });
  for (const first of [0, 100])
    await commit(numbers(100, first).map((n) => write(`goals/${goalId}/task/${n}`, task(n))));
  const shown = await call(`${functions}WEB_getBoardForGuestMode`, { data: { bd: goalId } });
  expect(shown.reply.result.tasks.items).toHaveLength(200);
  return Math.max(asked.status, merged.status, shown.status);
}

const MOST_RHYTHMS = Object.fromEntries(
  numbers(500).map((n) => [dayText(19_000 - n), { recurrenceInterval: 'WEEKLY', chosenDays: ['MONDAY'] }]),
);

async function sendFiles(): Promise<number> {
  const file = { content: 'QQ=='.repeat(24_000) };
  for (const n of numbers(8)) {
    const mail = write(`ics_email_notifications/${n}`, { msg: { subject: 'Lunch', attachments: [file] } });
    expect(await commit([mail])).toBe(200);
  }
  const sent = async () => {
    const mails: { subject: string }[] = await (await fetch(`${backend.url}/outbox.json`)).json();
    return mails.filter(({ subject }) => subject === 'Lunch').length;
  };
  await expect.poll(sent).toBeGreaterThanOrEqual(8);
  return 8;
}

async function readHistory(): Promise<number> {
  const habit = { title: 'Run', recurrenceInterval: 'DAILY', dailyGoal: 1, dateCreatedFormatted: '01-01-2000' };
  const items = numbers(6).map((n) => ({
    ...habit,
    id: `OFFLINE_h${n}`,
    goalId: 'OFFLINE_f',
    formerRhythms: MOST_RHYTHMS,
  }));
  const folder = { id: 'OFFLINE_f', title: 'Sport', typeCode: 4 };
  const { reply } = await sync({ type: 6, item: folder }, ...items.map((item) => ({ type: 1, item })));
  expect(reply.rejected).toEqual([]);
  const [end, start] = [Date.now(), Date.now() - 790 * DAY].map((time) => new Date(time).toISOString());
  const [, userId] = home.split('/users/');
  const { status } = await call('/norim-local/us-central1/getRoutinesCheckinHistoryForDatesV5', { userId, start, end });
  return status;
}

async function readManyHabits(): Promise<number> {
  await makeFolder('habits');
  const habit = { title: 'Run', userId: me(), goalId: 'habits', recurrenceInterval: 'YEARLY', chosenDays: [] };
  for (const first of [0, 500, 1000, 1500])
    await commit(numbers(500, first).map((n) => write(`goals/habits/routine/${n}`, habit)));
  const [end, start] = [Date.now(), Date.now() - 790 * DAY].map((time) => new Date(time).toISOString());
  return (await call(`${functions}getRoutinesCheckinHistoryForDatesV5`, { userId: me(), start, end })).status;
}

/** In a request there is room for a hundred thousand names. */
async function nameMuch(): Promise<number> {
  await makeFolder('chores');
  for (let first = 0; first < 10_000; first += 500) {
    const task = { userId: me(), goalId: 'chores', isCompleted: false };
    await commit(numbers(500, first).map((n) => write(`goals/chores/task/${n}`, task)));
  }
  await commit([write('goals/chores/routine/r', { title: 'Run', userId: me(), goalId: 'chores', dateCreated: 1 })]);
  const [end, start] = [Date.now(), Date.now() - 700 * DAY].map((time) => new Date(time).toISOString());
  const ask = (more: object) =>
    call(`${functions}getRoutinesCheckinHistoryForDatesV5`, { userId: me(), start, end, ...more });
  const replies = [
    await ask({ goalIds: numbers(90_000).map((n) => `folder${n}`) }),
    await ask({ routines: numbers(50_000).map(() => ({ id: 'r', goalId: 'chores' })) }),
  ];
  return Math.max(...replies.map(({ status }) => status));
}

/** On the days before it stopped, each is another one. */
async function readWideTasks(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const goalId = `wide ${userId}`;
  await makeFolder(goalId, userId, own);
  const wide = Object.fromEntries(numbers(2500).map((n) => [`f${n}`, null]));
  const task = { userId, goalId, isCompleted: false, dateCreated: 1, formerRhythms: { '01-01-2099': {} } };
  for (const n of numbers(100))
    expect(await commit([write(`goals/${goalId}/task/${n}`, { ...wide, ...task })], own)).toBe(200);
  const body = JSON.stringify({ userId, start: Date.now(), end: Date.now() + 3 * DAY });
  const address = `${backend.url}${functions}getRoutinesCheckinHistoryForDatesV5`;
  const answer = await fetch(address, { method: 'POST', headers: own, body });
  expect((await answer.json())[0]).toMatchObject({ totalTasks: 100 });
  return answer.status;
}

async function readManyReminders(): Promise<number> {
  for (let first = 0; first < 20_000; first += 500)
    await commit(numbers(500, first).map((n) => write(`users/${me()}/alarms/${n}`, { goalId: `${n}` })));
  return (await call('/all-user-data/', { userId: me() })).status;
}

async function countFromStoneAge(): Promise<number> {
  await makeFolder('stones');
  const place = 'goals/stones/routine/r';
  const days = [2, 3].map((n) => write(`${place}/users/${me()}/checkins/${dayText(20_000 + n)}`, { total: 1 }));
  await commit([write(place, { userId: me(), goalId: 'stones', title: 'Run', isStartHabit: true }), ...days]);
  const habit = { userId: me(), goalId: 'stones', routineId: 'r', dateUserStartedRoutine: -8.6e15 };
  const { reply } = await call(`${functions}calculateSteaksV3`, habit);
  expect(reply).toMatchObject({ longestStreak: 2 });
  const requiredDaysForRoutine = numbers(190_000).map(() => 99);
  return (await call(`${functions}calculateSteaksV3`, { ...habit, isMonthly: true, requiredDaysForRoutine })).status;
}

/** Whether they know each other is found out anew when one of their lists of folders has changed meanwhile. */
async function notifyWhileListsChange(): Promise<number> {
  const people = [await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1')];
  people.push(await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1'));
  const [ann, eve] = people.map(({ localId: uid, idToken }) => ({ uid, own: { authorization: `Bearer ${idToken}` } }));
  for (const { uid, own } of [ann, eve] as NonNullable<typeof ann>[]) {
    const folders = numbers(500).map((n) => `${uid}${n}`);
    await commit(
      folders.map((id) => write(`goals/${id}`, { userId: uid, title: 'Mine' })),
      own,
    );
    const entries = folders.map((goalId) => write(`users/${uid}/timeline/${goalId}`, { goalId }));
    expect(await commit(entries, own)).toBe(200);
  }
  const fields = { userId: ann?.uid, toUserId: eve?.uid, goalId: 'NONE', text: 'Hi', type: 'GENERIC' };
  const job = { type: 9, item: { documents: [{ path: 'generic_notifications/hi', fields }] } };
  const body = JSON.stringify({ storedJobs: [job] });
  const sent = fetch(`${backend.url}/offline-sync/`, { method: 'POST', headers: ann?.own, body });
  await pause(200);
  await commit([write(`users/${ann?.uid}/timeline/new`, { goalId: 'new' })], ann?.own);
  return (await sent).status;
}

nobodyWaitsWhile([
  ['notifies somebody while their long lists of folders change', 200, notifyWhileListsChange],
  ['reads the history of thousands of habits', 200, readManyHabits],
  ['names the same things thousands of times', 200, nameMuch],
  ['reads the days of tasks with thousands of fields that have stopped repeating', 200, readWideTasks],
  ['has reminders in thousands of folders', 200, readManyReminders],
  ['asks for their streak since the Stone Age', 200, countFromStoneAge],
  ['mails the longest files', 8, sendFiles],
  ['reads the history of habits that were changed each day', 200, readHistory],
  ['opens a full calendar', 200, openFullCalendar],
  ['opens a calendar whose times are lists within lists', 200, openNestedCalendar],
  ['opens many accounts', 200, openAccounts],
  ['guesses a password of thousands of accents', 400, guessAccents],
  ['opens the page and the days of somebody with thousands of tasks', 200, openFullDay],
  ['sorts thousands of tasks by the longest numbers', 200, sortByLongNumbers],
  ['sends an order by the longest numbers, or as one long text', 200, sendOddOrders],
  ['deletes a task and says a long text where its fields belong', 200, deleteWithText],
  ['names a document by millions of slashes', 200, nameManySlashes],
  ['sends numbers that all belong in a few places of a set', 200, sendNumbersForFewPlaces],
]);
