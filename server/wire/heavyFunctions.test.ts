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
  MOST_SIGNS,
  MOST_TEXT,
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
  const task = {
    userId,
    goalId,
    isCompleted: false,
    isRecurrent: true,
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
  const body = JSON.stringify({ userId, start: Date.now(), end: Date.now() + DAY });
  const address = `${backend.url}${functions}getRoutinesCheckinHistoryForDatesV5`;
  return (await fetch(address, { method: 'POST', headers: own, body })).status;
}

/** Each lies in the middle between two numbers, so that it takes all of its digits to tell which one it is. */
async function sortByLongNumbers(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const goalId = `old ${userId}`;
  await makeFolder(goalId, userId, own);
  const dateCreated = (n: number) => `${2n ** 53n + 1n + 2n * BigInt((n * 7919) % 100_003)}.${'0'.repeat(80)}1`;
  for (let first = 0; first < 50_000; first += 500) {
    const task = (n: number) => ({ userId, goalId, isCompleted: false, dateCreated: dateCreated(n) });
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

/** Of these scripts each letter is looked at, as some orders of them stop a page. */
async function sendTaiArticles(): Promise<number> {
  await makeFolder('articles');
  const names = ['innerHTML', 'body', 'profilePic', 'imageUrl', 'thumbnail', 'url', 'uri', 'videoUrl', 'linkUrl'];
  const articles = Object.fromEntries(names.map((name) => [name, crypto.randomUUID() + '\u1950'.repeat(99_000)]));
  const documents = numbers(3).map((n) => ({
    path: `goals/articles/task/${n}`,
    fields: { userId: me(), goalId: 'articles', ...articles },
  }));
  const { status, reply } = await sync({ type: 9, name: crypto.randomUUID(), item: { documents } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

const MOST_RHYTHMS = Object.fromEntries(
  numbers(1000).map((n) => [dayText(19_000 - n), { recurrenceInterval: 'WEEKLY', chosenDays: ['MONDAY'] }]),
);

async function mergeLargest(): Promise<number> {
  const [folder, task] = [
    { id: 'OFFLINE_f', title: 'Garden' },
    { id: 'OFFLINE_t', goalId: 'OFFLINE_f', text: 'Dig' },
  ];
  const names = (name: string) => numbers(5000).map((n) => `${name}${n}`);
  const twins = [{ id: 'x' }, ...numbers(1000).map((n) => ({ id: `x${'\n2'.repeat(n)}` }))];
  const labels = (text: string, innerHTML = '') => [{ id: '1', text, innerHTML }];
  const { reply } = await sync(
    { type: 6, item: { ...folder, typeCode: 4 } },
    { type: 2, item: { ...task, completedMilestones: names('a'), labelsArray: labels('a') } },
  );
  const ids = { id: reply.ids.OFFLINE_t, goalId: reply.ids.OFFLINE_f };
  let timestamp = Date.now() - 1000;
  const edit = ({ opened = {}, ...changes }: { opened?: object; [field: string]: unknown }) => ({
    type: 2,
    isUpdate: true,
    opened: { ...task, ...ids, completedMilestones: ['a1'], labelsArray: labels('b'), ...opened },
    item: {
      ...task,
      ...ids,
      completedMilestones: ['a1'],
      labelsArray: labels('b'),
      timestamp: timestamp++,
      ...changes,
    },
  });
  const merged = await sync(
    edit({ completedMilestones: [...names('b').slice(1), 'a1'] }),
    edit({ labelsArray: labels('c', MOST_SIGNS) }),
    edit({ completedMilestones: [...names('b'), ...names('c'), 'd'] }),
    edit({ labelsArray: labels('c', `${MOST_SIGNS}<`) }),
    edit({ labelsArray: labels('d'), opened: { labelsArray: labels('b', '<'.repeat(1_500_000)) } }),
    edit({ labelsArray: labels('e'), opened: { labelsArray: [...twins, ...numbers(50_000).map((id) => ({ id }))] } }),
  );
  expect(merged.reply.rejected).toEqual([2, 3].map((job) => ({ job, reason: 'invalid' })));
  return merged.status;
}

/** Each of them was written anew by two people. */
async function mergeLabels(): Promise<number> {
  const labels = (word: string) =>
    numbers(9000).map((n) => ({ id: n, text: `${word} ${n}`, innerHTML: `<b>${word}</b> ${n}` }));
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_l', title: 'Names', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_n', goalId: 'OFFLINE_l', text: 'Name them', labelsArray: labels('their') } },
  );
  const ids = { id: reply.ids.OFFLINE_n, goalId: reply.ids.OFFLINE_l };
  const item = { ...ids, labelsArray: labels('my'), timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened: { ...ids, labelsArray: labels('old') }, item })).status;
}

/** In each of many lists stands one name, as long as one may be that is compared word by word. */
async function mergeNamesInManyLists(): Promise<number> {
  const lists = (text: string) => Object.fromEntries(numbers(50).map((n) => [`list${n}`, [{ id: 1, text }]]));
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_m', title: 'Lists', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_o', goalId: 'OFFLINE_m', text: 'Name it', ...lists('theirs') } },
  );
  const ids = { id: reply.ids.OFFLINE_o, goalId: reply.ids.OFFLINE_m };
  const item = { ...ids, ...lists(`my ${Date.now()}`), timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened: { ...ids, ...lists(numbers(6600).join(' ')) }, item })).status;
}

/** In lists of lists, each of which two people have changed. */
async function mergeListsInLists(): Promise<number> {
  const nested = (name: string, text: string, levels = 8): object[] => [
    { id: 1, [levels ? 'list' : 'text']: levels ? nested(name, text, levels - 1) : text, name },
  ];
  const path = `users/${me()}/agenda/nested`;
  await commit([write(path, { list: nested('their', 'x') })]);
  const text = 'x'.repeat(4_600_000);
  const edit = { path, fields: { list: nested('my', text) }, opened: { list: nested('old', text) } };
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 9, item: { documents: [edit] } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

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

/** Neither a line nor a word is as it was. */
async function rewriteAll(): Promise<number> {
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_r', title: 'Letters', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_w', goalId: 'OFFLINE_r', text: 'Write', details: 'x' } },
  );
  const ids = { id: reply.ids.OFFLINE_w, goalId: reply.ids.OFFLINE_r };
  const text = (by: number, end: string) =>
    numbers(48_000)
      .map((n) => `${(n * by) % 9}${end}`)
      .join('');
  const edits = [' ', '\n'].flatMap((end) =>
    [2, 4].map((by) => {
      const item = { ...ids, details: text(by, end), timestamp: Date.now() - by };
      return { type: 2, isUpdate: true, opened: { ...ids, details: text(by + 3, end) }, item };
    }),
  );
  expect((await sync(...edits)).status).toBe(200);
  return rewriteDay();
}

/** Each of the signs belongs to the word after it. */
async function rewriteSigns(): Promise<number> {
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_s', title: 'Signs', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_c', goalId: 'OFFLINE_s', text: 'Write', details: 'theirs' } },
  );
  const ids = { id: reply.ids.OFFLINE_c, goalId: reply.ids.OFFLINE_s };
  const opened = { ...ids, details: ','.repeat(19_000) + 'x'.repeat(19_000) };
  const item = { ...ids, details: 'mine', timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened, item })).status;
}

/** Each paragraph is as long as one may be that is compared word by word. */
async function rewriteDay(): Promise<number> {
  const signs = () => Array.from(crypto.getRandomValues(new Uint8Array(6500)), (n) => n % 10).join(' ');
  const note = () =>
    numbers(40)
      .map((part) => `${signs()}\n${part}.`)
      .join('\n');
  const habit = { id: 'OFFLINE_d', goalId: 'OFFLINE_r', title: 'Write' };
  const { reply } = await sync({ type: 1, item: habit });
  const day = { routineId: reply.ids.OFFLINE_d, goalId: reply.ids.OFFLINE_r, dateRestrictedTo: '01-03-2026' };
  const write = (more = {}) => ({ type: 5, item: { ...day, note: note(), timestamp: Date.now() }, ...more });
  const { reply: written } = await sync(write(), write({ opened: { note: note() } }));
  expect(written.accepted).toEqual([0, 1]);
  return 200;
}

async function readHistory(): Promise<number> {
  const habit = { title: 'Run', recurrenceInterval: 'DAILY', dailyGoal: 1, dateCreatedFormatted: '01-01-2000' };
  const items = numbers(6).map((n) => ({
    ...habit,
    id: `OFFLINE_h${n}`,
    goalId: 'OFFLINE_f',
    formerRhythms: MOST_RHYTHMS,
  }));
  const { reply } = await sync(...items.map((item) => ({ type: 1, item })));
  expect(reply.rejected).toEqual([]);
  const [end, start] = [Date.now(), Date.now() - 790 * DAY].map((time) => new Date(time).toISOString());
  const [, userId] = home.split('/users/');
  const { status } = await call('/norim-local/us-central1/getRoutinesCheckinHistoryForDatesV5', { userId, start, end });
  return status;
}

async function readLongRecords(): Promise<number> {
  await makeFolder('long');
  for (const n of numbers(12)) {
    const item = { goalId: 'long', userId: me(), isCompleted: false, unknown: MOST_TEXT };
    expect(await commit([write(`goals/long/${['task', 'diary', 'routine'][n % 3]}/${n}`, item)])).toBe(200);
  }
  const request = { userId: me(), isTasks: true, email: 'ann@norim.test', data: { bd: 'long' } };
  const names = ['getAllUserTasksOrNotesV4', 'getUserGoals', 'getWidgetDataV15', 'WEB_getBoardForGuestMode', 'c_open'];
  const paths = [...names.map((name) => functions + name), '/all-user-data/'];
  const replies: number[] = [];
  for (const path of paths) replies.push((await call(path, request)).status);
  return Math.max(...replies);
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

async function syncEvent(): Promise<number> {
  const item = { id: 'phone', title: 'Lunch', date: '2026-03-10', notes: `x${' '.repeat(3_000_000)}x` };
  const { status, reply } = await sync({ type: 4, item });
  expect(reply.rejected.length + reply.accepted.length).toBe(1);
  return status;
}

/** Their app keeps one of each event. */
async function changeAllCopies(): Promise<number> {
  for (let first = 0; first < 20_000; first += 500)
    await commit(numbers(500, first).map((n) => write(`users/${me()}/agenda/copy${n}`, { phoneEventId: 'copied' })));
  const change = async (id: string) =>
    (await sync({ type: 4, item: { id, title: 'Lunch', date: '2026-03-10', timestamp: Date.now() } })).status;
  const fields = { phoneEventId: 'long', list: numbers(90_000).map((n) => n % 9) };
  for (const n of numbers(16)) {
    const documents = [{ path: `users/${me()}/agenda/long${n}`, fields }];
    expect((await sync({ type: 9, name: crypto.randomUUID(), item: { documents } })).reply.accepted).toEqual([0]);
  }
  return Math.max(await change('copied'), await change('long'));
}

/** Their names are so short that all together have few letters. */
async function changeWidest(): Promise<number> {
  const fields = Object.fromEntries(numbers(19_000).map((n) => [`a${n.toString(36)}`, 1]));
  const paths = numbers(24).map((n) => `users/${me()}/focus_history/${n}`);
  for (const path of paths) expect(await commit([write(path, fields)])).toBe(200);
  const documents = paths.map((path) => ({ path, fields: { a: Date.now() } }));
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 9, item: { documents } });
  expect(reply.rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  return status;
}

const farApart = Object.fromEntries(numbers(990).map((n) => [17 * n, 1]));
const farBehind = { lists: numbers(300).map(() => ({ 999: 1 })) };

async function changeManyWith(fields: object): Promise<number> {
  const paths = numbers(80).map((n) => `users/${me()}/focus_history/far${n}`);
  for (const path of paths) expect(await commit([write(path, fields)])).toBe(200);
  const name = (path: string) => ({ update: write(path, { a: Date.now() }).update, updateMask: { fieldPaths: ['a'] } });
  return commit(paths.map(name));
}

/** For each the engine would make as much room as for a thousand names, whenever it is copied. */
async function mergeFarBehind(): Promise<number> {
  const path = `users/${me()}/focus_history/behind`;
  const listOf = (more: object) => numbers(10_000).map((id) => ({ id, ...more }));
  expect(await commit([write(path, { list: listOf({ 999: 1 }) })])).toBe(200);
  const documents = [{ path, opened: { list: listOf({}) }, fields: { list: listOf({ x: 1 }) } }];
  const { status, reply } = await sync({ type: 9, name: crypto.randomUUID(), item: { id: 'OFFLINE', documents } });
  expect(reply.accepted).toEqual([0]);
  return status;
}

/** A few letters change many of them, or all of one. */
async function changeLongest(): Promise<number> {
  const path = (n: number) => `users/${me()}/focus_history/long${n}`;
  const list = (by: number) => numbers(90_000).map((n) => (n * by) % 99);
  const job = (...documents: object[]) => ({ type: 9, name: crypto.randomUUID(), item: { documents } });
  for (const n of numbers(9)) {
    const { reply } = await sync(job({ path: path(n), fields: { list: list(7) } }));
    expect(reply.accepted).toEqual([0]);
  }
  const { status, reply } = await sync(
    job({ path: path(0), opened: { list: list(5) }, fields: { list: list(2) } }),
    job(...numbers(9).map((n) => ({ path: path(n), opened: { list: [1] }, fields: { list: [Date.now()] } }))),
  );
  expect(reply.accepted).toContain(0);
  return status;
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

/** Of changes that aren't all allowed each is weighed together with all that stands there. */
async function changeOneByOne(): Promise<number> {
  await makeFolder('wide');
  const wide = Object.fromEntries(numbers(9_000).map((n) => [`n${n}`, n]));
  expect(await commit([write('goals/wide/task/t', { userId: me(), goalId: 'wide', text: 'Sow', ...wide })])).toBe(200);
  const place = { id: 't', goalId: 'wide' };
  const changes = Object.fromEntries(numbers(100).map((n) => [`more${n}`, Date.now()]));
  const item = { ...place, ...changes, alertedUsers: ['somebody'] };
  const { status, reply } = await sync({ name: `${Date.now()}`, type: 2, isUpdate: true, opened: place, item });
  expect(reply.rejected).toEqual([{ job: 0, reason: 'not-allowed' }]);
  return status;
}

/** All of them are asked for at the same moment. */
async function readLongFolders(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  for (const n of numbers(100)) {
    const id = `${userId}${n}`;
    await makeFolder(id, userId, own);
    const folder = { userId, title: 'Long', access_level: 'PRIVATE', unknown: '€'.repeat(290_000) };
    expect(await commit([write(`goals/${id}`, folder)], own)).toBe(200);
  }
  const body = JSON.stringify({ userId });
  return (await fetch(`${backend.url}${functions}getUserGoals`, { method: 'POST', headers: own, body })).status;
}

const WIDEST = Object.fromEntries(numbers(9_500).map((n) => [`f${n}`, n]));

async function openWideRecords(): Promise<number> {
  await makeFolder('wide');
  await commit([write('goals/wide', { userId: me(), title: 'wide', access_level: 'PUBLIC' })]);
  for (const n of numbers(50))
    expect(await commit([write(`goals/wide/routine/${n}`, { ...WIDEST, userId: me(), goalId: 'wide' })])).toBe(200);
  const { status, reply } = await call(`${functions}WEB_getBoardForGuestMode`, { data: { bd: 'wide' } });
  expect(reply.result.routines.items[0].goal.id).toBe('wide');
  return status;
}

async function openCrowdedTasks(): Promise<number> {
  await makeFolder('crowded');
  await commit([write('goals/crowded', { userId: me(), title: 'crowded', isSharedByLink: true })]);
  for (let first = 0; first < 6000; first += 100) {
    const crowdOf = (n: number) => numbers(300, 300 * n).map((each) => each.toString(36));
    const taskOf = (n: number) => ({ userId: me(), goalId: 'crowded', usersArray: crowdOf(n) });
    expect(await commit(numbers(100, first).map((n) => write(`goals/crowded/task/${n}`, taskOf(n))))).toBe(200);
  }
  return (await call(`${functions}WEB_getBoardForGuestMode`, { data: { bd: 'crowded' } })).status;
}

async function listWideFolders(): Promise<number> {
  for (const n of numbers(60)) {
    await makeFolder(`wide${n}`);
    expect(await commit([write(`goals/wide${n}`, { ...WIDEST, userId: me(), title: 'wide' })])).toBe(200);
  }
  return (await call(`${functions}getUserGoals`, { userId: me() })).status;
}

nobodyWaitsWhile([
  ['notifies somebody while their long lists of folders change', 200, notifyWhileListsChange],
  ['reads the longest records by all functions', 200, readLongRecords],
  ['reads a hundred folders with long records', 200, readLongFolders],
  ['reads the history of thousands of habits', 200, readManyHabits],
  ['names the same things thousands of times', 200, nameMuch],
  ['has reminders in thousands of folders', 200, readManyReminders],
  ['asks for their streak since the Stone Age', 200, countFromStoneAge],
  ['sends the longest notes of an event', 200, syncEvent],
  ['changes an event of which they have stored thousands of copies', 200, changeAllCopies],
  ['changes many records with thousands of fields', 200, changeWidest],
  ['changes many records with numbers far apart for names', 200, () => changeManyWith(farApart)],
  ['changes many records of lists with a single entry far behind', 200, () => changeManyWith(farBehind)],
  ['merges thousands of things with a single number far behind', 200, mergeFarBehind],
  ['changes many of the longest lists', 200, changeLongest],
  ['changes many fields of thousands, one of which they may not', 200, changeOneByOne],
  ['merges the longest lists and words', 200, mergeLargest],
  ['names thousands of labels anew that others have named anew', 200, mergeLabels],
  ['names anew what stands in many lists', 200, mergeNamesInManyLists],
  ['merges long texts deep in lists', 200, mergeListsInLists],
  ['mails the longest files', 8, sendFiles],
  ['writes long texts anew that others have written anew', 200, rewriteAll],
  ['writes anew what was thousands of signs before a long word', 200, rewriteSigns],
  ['reads the history of habits that were changed each day', 200, readHistory],
  ['opens a full calendar', 200, openFullCalendar],
  ['opens a calendar whose times are lists within lists', 200, openNestedCalendar],
  ['opens many accounts', 200, openAccounts],
  ['guesses a password of thousands of accents', 400, guessAccents],
  ['opens the page and the days of somebody with thousands of tasks', 200, openFullDay],
  ['sorts thousands of tasks by the longest numbers', 200, sortByLongNumbers],
  ['sends the longest articles in a Tai script', 200, sendTaiArticles],
  ['sends numbers that all belong in a few places of a set', 200, sendNumbersForFewPlaces],
  ['opens a folder of records with thousands of fields by its link', 200, openWideRecords],
  ['opens a folder by its link whose tasks name millions of people', 200, openCrowdedTasks],
  ['lists folders with thousands of fields', 200, listWideFolders],
]);
