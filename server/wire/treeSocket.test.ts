import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/database';
import { getApp } from 'firebase/app';
import { connectAuthEmulator, getAuth } from 'firebase/auth';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { isServerFull, isTrouble } from '@/data/rules/refusals';
import { boardTextAt } from '@/whiteboard/models/BoardText';
import { type RunningBackend, startBackend } from '../app';
import { Share } from '../Share';
import { readSettings } from '../settings';
import { HeldResult } from '../store/HeldResult';
import { Places } from '../store/Places';
import { countTime } from '../store/rests';
import { atOnce, nextTurn } from '../store/slices';
import { toFields } from '../store/values';
import { inMemory, memoryTaken } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openTreeClient } from '../testing/treeClient';
import { BoardTurns } from './BoardTurns';
import { type TreeListening, TreeSession } from './TreeSession';

const memory = vi.hoisted(() => ({}));
vi.mock('node:v8', async (load) => {
  const real = await load<typeof import('node:v8')>();
  return { ...real, getHeapStatistics: () => ({ ...real.getHeapStatistics(), ...memory }) };
});

const HOUR = 60 * 60_000;
let folder: string;
let server: RunningBackend;
let time: number;
let count = 0;

const start = (port = 0) =>
  startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: String(port), NORIM_SEED: 'none' }), () => time);

beforeEach(async () => {
  time = Date.now();
  folder = temporaryFolder();
  server = await start();
});
afterEach(async () => {
  await Promise.all(firebase.apps.map((app) => app.delete()));
  await server.close();
});

async function signUp(name: string) {
  const config = { apiKey: 'local', projectId: 'norim-local', databaseURL: 'wss://norim-local.example.test' };
  const app = firebase.initializeApp(config, `tree ${count++}`);
  connectAuthEmulator(getAuth(getApp(app.name)), server.url, { disableWarnings: true });
  app.database().useEmulator('127.0.0.1', Number(new URL(server.url).port));
  const { user } = await app.auth().createUserWithEmailAndPassword(`${name}@example.test`, 'secret1');
  return { uid: user?.uid ?? '', tree: app.database(), app };
}

function setDocument(path: string, data: Record<string, unknown>) {
  server.backend.documents.commit([{ kind: 'set', path, fields: toFields(data) }]);
}

/** For so long that they have to rest. */
function keepOthersWaiting(asker: string) {
  const stop = countTime(asker);
  for (const start = process.cpuUsage(); process.cpuUsage(start).user < 1_200_000; );
  stop();
}

/** Letters, beside all that others have. */
function hasRoomFor(letters: number): boolean {
  const other = new Share('eve');
  const answer = other.hold(letters);
  other.hold(0);
  return answer;
}

function listen(place: firebase.database.Reference) {
  const heard: unknown[] = [];
  place.on(
    'value',
    (found) => heard.push(found.val()),
    (error) => heard.push((error as Error & { code: string }).code),
  );
  return heard;
}

test('members see each other on a board until they leave it', async () => {
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  setDocument(`users/${ann.uid}`, { name: 'Ann' });
  setDocument(`goals/g1/users/${ben.uid}`, { status: 'ACCEPTED', invitedBy: ann.uid });
  const heard = listen(ben.tree.ref('g1/mouse_events'));
  const parts = ['one', 'other'].map((part) => listen(ben.tree.ref(`g1/board/${part}`)));
  await expect.poll(() => [heard, ...parts]).toEqual([[null], [null], [null]]);

  const own = listen(ann.tree.ref(`g1/mouse_events/${ann.uid}`));
  await expect.poll(() => own).toEqual([null]);
  const mouse = { userId: ann.uid, username: 'Ann', color: 'red', x: 1, y: 2.5 };
  await ann.tree.ref(`g1/mouse_events/${ann.uid}`).set(mouse);
  await ann.tree.ref('/').update({ [`g1/mouse_events/${ann.uid}/x`]: 3, [`g1/mouse_events/${ann.uid}/y`]: 4 });
  await expect.poll(() => heard.slice(1)).toEqual([{ [ann.uid]: mouse }, { [ann.uid]: { ...mouse, x: 3, y: 4 } }]);
  expect(own).toEqual([null, mouse, { ...mouse, x: 3, y: 4 }]);

  setDocument(`goals/g1/users/${ben.uid}`, { status: 'GONE' });
  const denied = 'PERMISSION_DENIED';
  await expect.poll(() => [heard, ...parts].map((each) => each.at(-1))).toEqual([denied, denied, denied]);
  await ann.tree.ref(`g1/mouse_events/${ann.uid}/x`).set(9);
  await expect(ben.tree.ref('g1/board').get()).rejects.toThrow(/denied/i);
  expect(heard).toHaveLength(4);
});

test('who is put out while they wait for a large board gets none of it', async () => {
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  setDocument(`goals/g1/users/${ben.uid}`, { status: 'ACCEPTED', invitedBy: ann.uid });
  await ann.tree.ref('g1/board/nodesAndConnections').set('x'.repeat(300_000));
  // As many as hold something large at a time.
  const others = Array.from({ length: 22 }, (_, n) => new HeldResult(`network ${n}`));
  await Promise.all(others.map((other) => other.add(300_000)));
  const board = ben.tree.ref('g1/board').get();
  await pause(200);
  setDocument(`goals/g1/users/${ben.uid}`, { status: 'GONE' });
  for (const other of others) other.letGo();
  await expect(board).rejects.toThrow(/denied/i);
});

test('what is not allowed is taken back, and an update is stored whole or not at all', async () => {
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  await ann.tree.ref(`task_rankings/${ann.uid}`).set([{ id: 't1', rank: 1 }]);
  await expect(ben.tree.ref(`task_rankings/${ann.uid}`).set(null)).rejects.toThrow(/denied/i);
  const both = { [`task_rankings/${ben.uid}`]: [{ id: 't2', rank: 1 }], [`task_rankings/${ann.uid}`]: null };
  await expect(ben.tree.ref().update(both)).rejects.toThrow(/denied/i);
  const many = ben.tree.ref(`task_rankings/${ben.uid}`).set(Array(30_000).fill(1));
  await expect(many).rejects.toThrow(/too many/i);
  const paths = Object.fromEntries(Array.from({ length: 1001 }, (_, n) => [n, 1]));
  await expect(ben.tree.ref(`task_rankings/${ben.uid}`).update(paths)).rejects.toThrow(/too many/i);
  expect(server.backend.tree.get('task_rankings')).toEqual({ [ann.uid]: { 0: { id: 't1', rank: 1 } } });
});

test('who adds the longest comments and pointers takes nobody the others, and boards can be written over', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PUBLIC' });
  setDocument(`goals/g1/users/${ann.uid}`, { status: 'OWNER' });
  setDocument(`goals/g1/users/${eve.uid}`, { status: 'ACCEPTED', invitedBy: ann.uid });
  const comment = { userId: ann.uid, text: 'Buy seeds' };
  await ann.tree.ref('task_comments/g1/t/1').set(comment);
  const long = { userId: eve.uid, text: 'Hi', more: 'x'.repeat(9_000_000) };
  for (const moment of [2, 3, 4]) await eve.tree.ref(`task_comments/g1/t/${moment}`).set(long);
  const comments = (await ann.tree.ref('task_comments/g1/t').get()).val();
  expect(comments[1]).toEqual(comment);

  const pointers = ann.tree.ref('g1/mouse_events');
  await pointers.child(ann.uid).set({ x: 1 });
  const hers = pointers.child(eve.uid);
  for (const [field, value] of Object.entries({ color: 'x'.repeat(101), more: 1, x: [1] }))
    await expect(hers.child(field).set(value)).rejects.toThrow(/denied/i);
  await expect(hers.set({ x: 1, more: 'x' })).rejects.toThrow(/denied/i);
  expect((await pointers.get()).val()).toEqual({ [ann.uid]: { x: 1 } });

  const board = eve.tree.ref('g1/board/nodesAndConnections');
  await board.set('{}');
  for (const place of [board, board.child('a')]) await expect(place.set(Array(9).fill(1))).rejects.toThrow(/denied/i);
  expect((await ann.tree.ref('g1/board').get()).val()).toEqual({ nodesAndConnections: '{}' });
});

test('of endless tiny entries no more are weighed than are read, and these are the last', () => {
  const { database, tree } = server.backend;
  const place = '/pending_events/ann/pending_events';
  const count = 'WITH RECURSIVE each(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM each WHERE n < 120000)';
  database.sql.exec(`${count} INSERT INTO tree SELECT '${place}/' || (1000000 + n), n FROM each`);
  const sort = vi.spyOn(Array.prototype, 'sort');
  const found = atOnce(tree.readMost(place));
  const longest = Math.max(...sort.mock.contexts.map((list) => (list as unknown[]).length));
  sort.mockRestore();
  const entries = Object.values(found ?? {});
  expect([longest, entries.length, entries.includes(20_000), entries.includes(120_000)]).toEqual([
    100_000,
    100_000,
    false,
    true,
  ]);
});

test('nobody removes thousands of leaves in one go that lie all over the disk, but a whole order of tasks', () => {
  const { database, tree } = server.backend;
  const count = 'WITH RECURSIVE each(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM each WHERE n < 20000)';
  database.sql.exec(`${count} INSERT INTO tree SELECT '/ann/todays_focus/' || (n % 5) || '/' || n, n FROM each`);
  database.sql.exec(`${count} INSERT INTO tree SELECT '/task_rankings/ann/' || n, n FROM each`);
  const remove = (path: string) => tree.update([{ path, value: null }]);
  expect(() => remove('/ann/todays_focus/1')).toThrow(/Remove its parts/);
  remove('/task_rankings/ann');
  expect(['/ann/todays_focus/1', '/task_rankings/ann'].map(tree.has)).toEqual([true, false]);
});

test('early phones see the latest of a busy folder, also where it takes more words than most', () => {
  const { database, tree } = server.backend;
  const place = '/board_history/busy';
  const count = 'WITH RECURSIVE each(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM each WHERE n < 40000)';
  for (const [field, value] of ['dateCreated', 'userId'].map((name) => [name, '12345678']))
    database.sql.exec(
      `${count} INSERT INTO tree SELECT '${place}/' || (1000000 + n) || '/${field}', '${value}' FROM each`,
    );
  const words = `'"' || substr('Moved task to a column with a long name', 1, 20 + n % 20) || '"'`;
  database.sql.exec(`${count} INSERT INTO tree SELECT '${place}/' || (1000000 + n) || '/text', ${words} FROM each`);
  const found = Object.keys(atOnce(tree.readMost(place)) ?? {});
  expect(found.length).toBeGreaterThan(30_000);
  expect(found).toEqual(expect.arrayContaining(Array.from({ length: 100 }, (_, n) => `${1_040_000 - n}`)));
});

test('nobody puts an entry into a talk that keeps all of it from being read', async () => {
  const { uid, app } = await signUp('eve');
  setDocument('goals/g1', { userId: uid, access_level: 'PRIVATE' });
  const client = await openTreeClient(server.url, await app.auth().currentUser?.getIdToken());
  const entry = { userId: uid, text: 'Hi' };
  const odd = JSON.parse(`{"userId":"${uid}","text":"Hi","__proto__":{"dateCreated":{"toString":1,"valueOf":1}}}`);
  for (const [key, d] of [
    ['1', odd],
    ['1', { ...entry, array: [{ hasOwnProperty: 1 }] }],
    ['hasOwnProperty', entry],
    // Some more of them, and to find what stands between takes seconds.
    [`${'/'.repeat(30_000)}1`, entry],
  ])
    expect(await client.ask('p', { p: `/task_comments/g1/t/${key}`, d })).toBe('invalid_data');
  client.close();
});

test('who opens a talk pays for the latest words alone, and nobody dates theirs so that they stay the last', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  setDocument(`goals/g1/users/${eve.uid}`, { status: 'ACCEPTED' });
  setDocument('goals/g1/task/t', { goalId: 'g1', userId: ann.uid });
  const place = 'task_comments/g1/t';
  const start = time - 1000;
  const said = (n: number) => `${start + n}`;
  // Far more than is read at once. Then some of early versions, which took any date.
  const add = server.backend.database.sql.prepare('INSERT INTO tree (path, value) VALUES (?, ?)');
  for (const key of [...Array.from({ length: 100 }, (_, n) => said(n)), `${time + 1000 * HOUR}`, 'zz'])
    for (const [field, value] of Object.entries({ text: `${key}`, userId: eve.uid, more: 'x'.repeat(300_000) }))
      add.run(`/${place}/${key}/${field}`, JSON.stringify(value));

  const heard: [string, unknown][][] = [];
  const latest = ann.tree.ref(place).orderByKey().limitToLast(3);
  const hear = latest.on('value', (found) => void heard.push(Object.entries(found.val() ?? {})), vi.fn());
  const entry = (n: number) => [said(n), { text: said(n), userId: eve.uid, dateCreated: Number(said(n)) }];
  await expect.poll(() => heard).toEqual([[entry(97), entry(98), entry(99)]]);

  const late = { userId: eve.uid, text: 'Me first', dateCreated: time + 1000 * HOUR, array: [{ oldValue: 'long' }] };
  await eve.tree.ref(`${place}/${late.dateCreated}`).set(late);
  await expect.poll(() => heard.at(-1)?.at(-1)?.[1]).toEqual({ text: 'Me first', userId: eve.uid, dateCreated: time });
  time += 1;
  await ann.tree.ref(`${place}/${time}`).set({ userId: ann.uid, text: 'No, me', dateCreated: time });
  const texts = () => heard.at(-1)?.map(([, said]) => (said as { text: string }).text);
  await expect.poll(texts).toEqual([said(99), 'Me first', 'No, me']);
  latest.off('value', hear);
  // Who reads on to the beginning of a long one asks for more and more.
  const all = await ann.tree.ref(place).orderByKey().limitToLast(12_800).once('value');
  expect(all.numChildren()).toBe(102);

  const [eves, lost] = [eve.tree.ref(place).orderByKey().limitToLast(3), vi.fn()];
  eves.on('value', vi.fn(), lost);
  await eves.once('value');
  setDocument(`goals/g1/users/${eve.uid}`, { status: 'GONE' });
  await expect.poll(() => lost.mock.calls.length).toBe(1);
});

test('nobody hides a comment of somebody whose clock is fast by a name with which its own begins', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  setDocument(`goals/g1/users/${eve.uid}`, { status: 'ACCEPTED' });
  const talk = ann.tree.ref('task_comments/g1/t');
  await talk.child(`${time + HOUR}_ann`).set({ userId: ann.uid, text: 'Eve was it' });
  await eve.tree.ref(`task_comments/g1/t/${time}`).set({ userId: eve.uid, text: 'Hi' });
  const latest = await talk.orderByKey().limitToLast(3).once('value');
  const texts = Object.values(latest.val() as object).map(({ text }) => text);
  expect(texts).toEqual(['Hi', 'Eve was it']);
});

test('a board takes no more things than a page can show, and gets rid of what it had before', async () => {
  const eve = await signUp('eve');
  setDocument('goals/g1', { userId: eve.uid, access_level: 'PRIVATE' });
  setDocument(`goals/g1/users/${eve.uid}`, { status: 'OWNER' });
  const board = eve.tree.ref('g1/board/nodesAndConnections');
  const things = (count: number) => `[${Array(count).fill('{"x":1}')}]`;
  await board.set(things(50_000));
  for (const place of [board, board.parent as typeof board]) {
    const value = things(70_000);
    const write = place === board ? board.set(value) : place.update({ nodesAndConnections: value });
    await expect(write).rejects.toThrow(/denied/i);
  }
  const { tree } = server.backend;
  tree.update(tree.prepare({ 'g1/board/nodesAndConnections': things(100_000) }));
  await board.set(things(99_999));
  await expect(board.set(things(99_999))).rejects.toThrow(/denied/i);
  await board.remove();
  // Browsers would read these for seconds.
  const named = Array.from({ length: 100_000 }, (_, at) => `"field ${at}":1`);
  const fields = Array.from({ length: 101 }, (_, at) => `"field ${at}":1`);
  const inOrder = (step: number) => `{${fields.map((_, at) => fields[((at + step) * (step % 100 || 1)) % 101])}}`;
  const ordered = Array.from({ length: 2000 }, (_, step) => inOrder(step));
  for (const slow of [`{${named}}`, `[${ordered}]`, `[${Array(200_000).fill('[]')}]`])
    await expect(board.set(slow)).rejects.toThrow(/denied/i);
});

test('who draw on a whiteboard at the same moment take nothing from each other', async () => {
  const people = await Promise.all(['ann', 'ben', 'cem', 'dan'].map(signUp));
  setDocument('goals/g1', { access_level: 'PRIVATE' });
  for (const { uid } of people) setDocument(`goals/g1/users/${uid}`, { status: 'ACCEPTED' });
  const drawings = people.map(({ tree }) => tree.ref('g1/board/nodesAndConnections'));
  const addLine = (drawing: firebase.database.Reference) =>
    drawing.transaction((lines: string | null) => `${lines ?? ''}-`, undefined, false);
  const { database } = server.backend;
  const { writeSoon } = database;
  // As on a busy machine: all that comes meanwhile shares a commit.
  const waiting = vi.spyOn(database, 'writeSoon').mockImplementation(async (work, network) => {
    await pause(50 - (performance.now() % 50));
    return writeSoon(work, network);
  });
  onTestFinished(() => waiting.mockRestore());
  await Promise.all(drawings.map(addLine));
  expect((await drawings[0]?.get())?.val()).toBe('----');
});

test('half a letter in a drawing keeps nobody from saving theirs, nor from listening on after a cut', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  for (const { uid } of [ann, eve]) setDocument(`goals/g1/users/${uid}`, { status: 'ACCEPTED' });
  const place = 'g1/board/nodesAndConnections';
  for (const drawn of ['{"text":"\ud83d"}', '"\ud83d']) {
    await eve.tree.ref(place).set(drawn);
    const board = boardTextAt(ann.tree.ref(place));
    const heard: (string | null)[] = [];
    const stop = board.follow(
      (text) => heard.push(text),
      () => {},
    );
    await expect.poll(() => heard.length).toBe(1);
    ann.tree.goOffline();
    ann.tree.goOnline();
    expect(await board.replace(heard[0] ?? null, '{}')).toEqual({ isStored: true, text: '{}' });
    stop();
  }
});

test('who writes while the disk is nearly full is told so, still reads and removes, and writes once there is room', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { uid, tree } = await signUp('ann');
  const focus = tree.ref(`${uid}/todays_focus`);
  await focus.set({ monday: 'Sails', tuesday: 'Ropes' });
  const { settings } = server.backend;
  settings.freeDisk = 1e15;
  const refusal = await focus
    .child('monday')
    .set('Anchor')
    .catch((error) => error);
  expect([isServerFull(refusal), isTrouble(refusal)]).toEqual([true, true]);
  await focus.child('tuesday').remove();
  expect((await focus.get()).val()).toEqual({ monday: 'Sails' });
  settings.freeDisk = 0;
  await focus.child('monday').set('Anchor');
  log.mockRestore();
});

test('nobody holds all others up by removing a year at once', async () => {
  const { uid, tree } = await signUp('ann');
  const days = tree.ref(`completed_tasks/${uid}/completed_tasks`);
  const [spring, autumn] = [days.child('spring'), days.child('autumn')];
  for (const season of [spring, autumn]) await season.set(Array(15_000).fill(1));
  await expect(days.set({ winter: 1 })).rejects.toThrow(/too much/i);
  await expect(days.update({ spring: null, autumn: null })).rejects.toThrow(/too much/i);
  await spring.remove();
  await days.remove();
  expect(server.backend.tree.get('completed_tasks')).toBeNull();
});

test('nor by removing very many letters at once, wherever these stand, and all of them can go bit by bit', async () => {
  const { uid, tree } = await signUp('ann');
  const { tree: stored } = server.backend;
  const place = `calendars/${uid}/calendar`;
  const months = Array.from({ length: 12 }, (_, n) => `${2000 + n}/1`);
  const text = 'x'.repeat(9_900_000);
  for (const month of months) stored.update(stored.prepare({ [`${place}/${month}`]: text }));
  const calendar = tree.ref(place);
  const putAt = (below: string, value: unknown) =>
    calendar.update(Object.fromEntries(months.map((month) => [`${month}${below}`, value])));
  for (const remove of [() => calendar.remove(), () => putAt('', null), () => putAt('/day', 1)])
    await expect(remove()).rejects.toThrow(/too much/i);
  await calendar.child('2000').remove();
  await stored.clear(place);
  expect(stored.get(place)).toBeNull();
});

test('a client whose token ends, and whose server restarts, goes on by itself', async () => {
  const { uid, tree } = await signUp('ann');
  const place = tree.ref(`task_rankings/${uid}`);
  const heard = listen(place);
  await place.set([{ id: 'a', rank: 1 }]);
  time += 2 * HOUR;
  await place.set([{ id: 'b', rank: 1 }]);

  const port = Number(new URL(server.url).port);
  await server.close();
  const written = place.set([{ id: 'c', rank: 1 }]);
  server = await start(port);
  await written;
  expect(server.backend.tree.get(`task_rankings/${uid}`)).toEqual({ 0: { id: 'c', rank: 1 } });
  const { tree: stored } = server.backend;
  stored.update(stored.prepare({ [`task_rankings/${uid}/0/id`]: 'd' }));
  await expect.poll(() => heard.at(-1)).toEqual([{ id: 'd', rank: 1 }]);
});

test('a comment is sent again after its reply was lost, and nobody changes one that stands there', async () => {
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  setDocument('goals/g1', { userId: ann.uid });
  setDocument(`goals/g1/users/${ben.uid}`, { status: 'ACCEPTED' });
  const comment = { userId: ann.uid, taskId: 't1', text: 'The red one', dateCreated: time };
  const place = `task_comments/g1/t1/${time}`;
  for (const _ of ['first', 'again']) await ann.tree.ref(place).set(comment);
  await expect(ann.tree.ref(place).set({ ...comment, text: 'The blue one' })).rejects.toThrow(/denied/i);
  await expect(ben.tree.ref(place).set(comment)).rejects.toThrow(/denied/i);
  expect(server.backend.tree.get(place)).toEqual(comment);
});

test('a few letters are compared with the longest entry without reading it', () => {
  const { tree } = server.backend;
  const [place, entry] = ['/task_history/g1/t1/1', { userId: 'ann', text: 'Hi', more: 'x'.repeat(9_900_000) }];
  tree.update(tree.prepare({ [place]: entry }));
  /** Of ten together, as the system counts in steps. At the first time the engine still learns the code. */
  const timeOf = (work: () => void) => {
    work();
    const start = process.cpuUsage();
    for (let time = 0; time < 10; time++) work();
    return process.cpuUsage(start).user;
  };
  expect([entry, { ...entry, text: 'Ho' }].map((each) => tree.holds(place, each))).toEqual([true, false]);
  const others = [{ ...entry, more: 'x' }, { userId: 'ann', text: 'Hi' }, 'Hi'];
  const compare = () => others.map((other) => tree.holds(place, other));
  expect(compare()).not.toContain(true);
  expect(timeOf(compare)).toBeLessThan(timeOf(() => tree.get(place)));
});

test('a long text is stored beside others as it is alone, and not once more within another text', () => {
  const { tree } = server.backend;
  const text = '"'.repeat(9_000_000);
  const written = vi.spyOn(JSON, 'stringify');
  tree.update(tree.prepare({ '/task_history/g1/t1/1': { text, userId: 'ann' } }));
  const lengths = written.mock.results.map(({ value }) => String(value).length);
  written.mockRestore();
  // Each quote is two letters there. In a text within a text it would be four, which takes several times as long.
  expect(Math.max(...lengths)).toBeLessThan(3 * text.length);
  expect(tree.get('/task_history/g1/t1/1/text')).toBe(text);
});

test('a large drawing arrives unharmed and is not sent again to who has it', async () => {
  const { uid, tree } = await signUp('ann');
  setDocument('goals/g1', { userId: uid });
  const drawing = JSON.stringify({ nodes: Array.from({ length: 30_000 }, (_, id) => ({ id, text: 'Über "uns"' })) });
  await tree.ref('g1/board').set({ nodesAndConnections: drawing, history: '[]' });
  const heard = listen(tree.ref('g1/board'));
  await expect.poll(() => heard).toEqual([{ nodesAndConnections: drawing, history: '[]' }]);

  const sent: string[] = [];
  const { send } = WebSocket.prototype;
  WebSocket.prototype.send = function (this: WebSocket, ...parts: Parameters<typeof send>) {
    sent.push(String(parts[0]));
    return send.apply(this, parts);
  } as typeof send;
  tree.goOffline();
  tree.goOnline();
  await tree.ref('g1/board/history').set('[1]');
  WebSocket.prototype.send = send;
  await expect.poll(() => heard.at(-1)).toEqual({ nodesAndConnections: drawing, history: '[1]' });
  expect(Math.max(...sent.map((text) => text.length))).toBeLessThan(1000);
});

test('bad frames do no harm', async () => {
  const deep = `${'{"a":'.repeat(5000)}1${'}'.repeat(5000)}`;
  const all = [
    ['{{{'],
    [Buffer.from('{}')],
    ['{"t":"d","d":{"r":1}}', '{"t":"d","d":null}', 'null', '{"t":"d","d":{"r":2,"a":"p","b":{"p":5}}}'],
    ['{"t":"d","d":{"r":1,"a":"p","b":{"p":"/a.b","d":1}}}'],
    [`{"t":"d","d":{"r":1,"a":"p","b":{"p":"/a/b","d":${deep}}}}`],
    ['999999', '{'],
  ];
  const sockets = all.map(() => new WebSocket(`${server.url.replace('http', 'ws')}/.ws?v=5&ns=norim`));
  await Promise.all(sockets.map((socket) => new Promise((done) => socket.once('message', done))));
  for (const [i, frames] of all.entries()) for (const frame of frames) sockets[i]?.send(frame);
  const { uid, tree } = await signUp('ann');
  await tree.ref(`task_rankings/${uid}`).set([{ id: 'a', rank: 1 }]);
  for (const socket of sockets) socket.terminate();
});

test.each([
  ['https://elsewhere.example', 'refused'],
  ['http://localhost.elsewhere.example:8081', 'refused'],
  ['http://localhost:8097', 'connected'],
])('a page from %s is %s', async (origin, expected) => {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws`, { origin });
  const answer = await new Promise((done) => {
    socket.once('open', () => done('connected')).once('error', ({ message }) => done(message));
  });
  socket.terminate();
  expect(answer).toContain(expected === 'refused' ? '403' : expected);
});

test('a refused connection goes with its client, whatever else came on it: thousands would let nobody else in', async () => {
  const open = () => process.getActiveResourcesInfo().filter((kind) => kind === 'TCPSocketWrap').length;
  const before = open();
  const { port, host } = new URL(server.url);
  const connection = connect(Number(port));
  const head = `GET /.ws HTTP/1.1\r\nHost: ${host}\r\nConnection: upgrade\r\nUpgrade: websocket\r\n`;
  connection.write(`${head}Origin: https://elsewhere.example\r\n\r\n`);
  await new Promise((answered) => connection.once('data', answered));
  connection.end('more');
  await expect.poll(open, { timeout: 5000 }).toBe(before);
});

test.each([
  ['letter by letter ends its connection, as each takes hundreds of bytes of memory', 1],
  ['in pieces of a hundred letters, as on the worst lines, is taken', 100],
])('a frame that comes %s', async (_, letters) => {
  const { port, host } = new URL(server.url);
  const connection = connect(Number(port)).setNoDelay();
  const key = 'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: bGV0dGVyIGJ5IGxldHRlcg==';
  connection.write(`GET /.ws HTTP/1.1\r\nHost: ${host}\r\nConnection: upgrade\r\nUpgrade: websocket\r\n${key}\r\n\r\n`);
  await new Promise((answered) => connection.once('data', answered));
  // The head of a frame with 40,000 letters.
  connection.write(Buffer.from([0x81, 0xfe, 0x9c, 0x40, 0, 0, 0, 0]));
  let isOpen = true;
  connection
    .on('error', () => {})
    .once('close', () => {
      isOpen = false;
    });
  connection.resume();
  for (let n = 0; n < 1000 && n * letters < 40_000 && isOpen; n++) {
    connection.write('a'.repeat(letters));
    await pause(1);
  }
  expect(isOpen).toBe(letters > 1);
  connection.destroy();
});

test('who sends or reads for minutes stays connected, and who is silent for longer than a minute does not', async () => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const board = '🌳'.repeat(500_000);
  server.backend.tree.update(server.backend.tree.prepare({ '/g1/board/nodesAndConnections': board }));
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  async function* slowly(parts: AsyncIterable<Buffer>) {
    let passed = 0;
    for await (const part of parts) {
      yield part;
      passed += part.length;
      if (passed < 150_000) continue;
      passed = 0;
      await pause(20);
      vi.advanceTimersByTime(30_000);
    }
  }
  const line = createServer((client) => {
    const backend = connect(Number(new URL(server.url).port), '127.0.0.1');
    pipeline(client, slowly, backend, slowly, client).catch(() => {});
  });
  await new Promise<void>((done) => line.listen(0, '127.0.0.1', done));
  onTestFinished(() => void line.close());
  const socket = new WebSocket(`ws://127.0.0.1:${(line.address() as AddressInfo).port}/.ws`);
  let heard = '';
  socket.on('message', (text) => (heard += text)).on('close', () => (heard = 'end'));
  const isHeard = (text: string) => expect.poll(() => heard.includes(text), { timeout: 10_000 }).toBe(true);
  await isHeard('"t":"h"');
  socket.send('{"t":"d","d":{"r":1,"a":"q","b":{"p":"/g1/board/nodesAndConnections","h":""}}}');
  await isHeard(board);
  for (const frame of ['100', '{"t":"d","d":{"r":2,', ...Array(99).fill(' '.repeat(16_000))]) socket.send(frame);
  await isHeard('"r":2');
  Object.assign(socket, { _autoPong: false });
  vi.advanceTimersByTime(90_000);
  await isHeard('end');
});

test.each([
  { letters: 2_000_000, states: 30 },
  { letters: 100_000, states: 300 },
])(
  'who is on a slow line hears next how a board of $letters letters stands then, however much is drawn and moved there',
  async ({ letters, states }) => {
    const { app, uid } = await signUp('ann');
    setDocument('goals/g1', { userId: uid, access_level: 'PRIVATE' });
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws`);
    onTestFinished(() => socket.terminate());
    const heard: string[] = [];
    socket.on('message', (text) => void heard.push(...(/state \d+|move \d+|"r":\d/.exec(`${text}`) ?? [])));
    await once(socket, 'message');
    const asked: [action: string, body: object][] = [
      ['auth', { cred: await app.auth().currentUser?.getIdToken() }],
      ['q', { p: '/g1/board/nodesAndConnections', h: '' }],
      ['q', { p: '/g1/mouse_events', h: '' }],
    ];
    for (const [r, [a, b]] of asked.entries()) {
      socket.send(JSON.stringify({ t: 'd', d: { r, a, b } }));
      await expect.poll(() => heard).toContain(`"r":${r}`);
    }
    socket.pause();
    const { database, tree } = server.backend;
    const moves = 6000 / states;
    for (let n = 0; n < states; n++) {
      await database.writeSoon(() => {
        tree.update(tree.prepare({ '/g1/board/nodesAndConnections': `state ${n}`.padEnd(letters) }));
        for (let m = 0; m < moves; m++) tree.update(tree.prepare({ '/g1/mouse_events/ann': `move ${moves * n + m}` }));
      });
      await pause(5);
    }
    socket.resume();
    await expect.poll(() => heard.slice(-2).sort(), { timeout: 10_000 }).toEqual(['move 5999', `state ${states - 1}`]);
    expect(heard.filter((text) => text.startsWith('state')).length).toBeLessThan(states / 2);
  },
);

test('who has yet to read a board hears next how it stands then, though the system would take more for them', async () => {
  const { app, uid } = await signUp('ann');
  setDocument('goals/g1', { userId: uid, access_level: 'PRIVATE' });
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws`, { autoPong: false });
  onTestFinished(() => socket.terminate());
  const heard: string[] = [];
  let ping: Buffer | string = '';
  socket.on('ping', (asked) => {
    ping = asked;
  });
  socket.on('message', (text) => void heard.push(...(/state \d+|"r":\d/.exec(`${text}`) ?? [])));
  await once(socket, 'message');
  const ask = async (r: number, a: string, b: object) => {
    socket.send(JSON.stringify({ t: 'd', d: { r, a, b } }));
    await expect.poll(() => heard.at(-1)).toBe(`"r":${r}`);
  };
  const place = '/g1/board/nodesAndConnections';
  await ask(1, 'auth', { cred: await app.auth().currentUser?.getIdToken() });
  await ask(2, 'q', { p: place, h: '' });
  const { tree } = server.backend;
  const draw = async (...states: number[]) => {
    for (const state of states) {
      tree.update(tree.prepare({ [place]: `state ${state}`.padEnd(300_000) }));
      await pause(20);
    }
  };
  await draw(1);
  await expect.poll(() => Number(`${ping}`)).toBeGreaterThan(250_000);
  socket.pong(ping);
  await draw(2, 3, 4, 5);
  expect(heard.slice(2)).toEqual(['state 1', 'state 2']);
  socket.pong(ping);
  await expect.poll(() => heard.slice(4)).toEqual(['state 5']);
  // What they ask for waits for nothing.
  await draw(6, 7);
  await ask(3, 's', {});
  expect(heard.slice(5)).toEqual(['state 7', '"r":3']);
});

test('who hears of several changes at once is left with the last, whether they were made to all or to a part', async () => {
  const ann = await signUp('ann');
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  const heard = listen(ann.tree.ref('g1/mouse_events'));
  await expect.poll(() => heard).toEqual([null]);
  const { tree } = server.backend;
  for (const [path, value] of [
    ['/ann', { x: 1 }],
    ['/ann/x', 2],
    ['/ann', { x: 3 }],
    ['/ben', { x: 4 }],
  ] as const)
    tree.update(tree.prepare({ [`/g1/mouse_events${path}`]: value }));
  await expect.poll(() => heard.at(-1)).toEqual({ ann: { x: 3 }, ben: { x: 4 } });
});

test('who moves their pointer thousands of times a second fills nobody’s line, as a whole or in parts', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  for (const { uid } of [ann, eve]) setDocument(`goals/g1/users/${uid}`, { status: 'ACCEPTED' });
  const heard: string[] = [];
  const page = await openTreeClient(server.url, await ann.app.auth().currentUser?.getIdToken(), (text) => {
    if (text.includes(eve.uid)) heard.push(text);
  });
  expect(await page.ask('q', { p: '/g1/mouse_events', h: '' })).toBe('ok');
  const { tree } = server.backend;
  const pointer = `/g1/mouse_events/${eve.uid}`;
  const start = performance.now();
  let moves = 0;
  for (; performance.now() - start < 500; await pause(0)) {
    const x = ++moves;
    for (const values of [{ [pointer]: { x } }, { [`${pointer}/x`]: x, [`${pointer}/y`]: x }, { [`${pointer}/y`]: x }])
      tree.update(tree.prepare(values));
  }
  await expect.poll(() => heard.at(-1)).toContain(`"d":${moves}}`);
  const rounds = (performance.now() - start) / 50 + 2;
  expect(moves).toBeGreaterThan(2 * rounds);
  expect(heard.length).toBeLessThan(3 * rounds);
  page.close();
});

test('nobody is sent the longest names of what a member takes away again and again, but never was there', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/g1', { userId: ann.uid, access_level: 'PRIVATE' });
  for (const { uid } of [ann, eve]) setDocument(`goals/g1/users/${uid}`, { status: 'ACCEPTED' });
  const tokenOf = ({ app }: typeof ann) => app.auth().currentUser?.getIdToken();
  let heard = '';
  const hear = (text: string) => {
    heard += text;
  };
  const page = await openTreeClient(server.url, await tokenOf(ann), hear);
  const hers = await openTreeClient(server.url, await tokenOf(eve));
  const pointer = `/g1/mouse_events/${eve.uid}`;
  expect(await page.ask('q', { p: '/g1/mouse_events', h: '' })).toBe('ok');
  const names = Object.fromEntries(Array.from({ length: 1000 }, (_, n) => [`${n}`.padEnd(600, 'x'), null]));
  expect(await hers.ask('m', { p: pointer, d: names })).toBe('ok');
  for (const d of [{ x: 1, y: 2 }, null]) expect(await hers.ask('p', { p: pointer, d })).toBe('ok');
  await expect.poll(() => heard).toContain(`{"p":"${pointer}","d":null}`);
  expect(heard).toContain('{"x":1,"y":2}');
  expect(heard.length).toBeLessThan(5000);
  for (const { close } of [page, hers]) close();
});

test('each connection is asked for a sign of life at its own time', async () => {
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked: string[] = [];
  const open = async (name: string) => {
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws`).on('ping', () => asked.push(name));
    await new Promise((done) => socket.once('message', done));
  };
  await open('first');
  vi.advanceTimersByTime(20_000);
  await open('second');
  vi.advanceTimersByTime(10_000);
  await expect.poll(() => asked).toEqual(['first']);
  vi.advanceTimersByTime(20_000);
  await expect.poll(() => asked).toEqual(['first', 'second']);
});

test('much of what somebody sends who is signed out is denied unread, as others would wait for that', async () => {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws?v=5&ns=norim`);
  const next = () => new Promise<string>((done) => socket.once('message', (data) => done(String(data))));
  await next();
  const denied = next();
  for (const frame of ['4', '{"t":"d","d":{"r":7,"a":"p","b":{"p":"/a","d":', ...Array(3).fill('['.repeat(30_000))])
    socket.send(frame);
  expect(JSON.parse(await denied)).toMatchObject({ d: { r: 7, b: { s: 'permission_denied' } } });
  // Nor are the parts of a shorter one looked at.
  const deniedToo = next();
  socket.send('{"t":"d","d":{"r":8,"a":"p","b":{"p":"/a","d":{"a.b":1}}}}');
  expect(JSON.parse(await deniedToo)).toMatchObject({ d: { r: 8, b: { s: 'permission_denied' } } });
  socket.terminate();
});

test.each([
  ['long', 100_000, 1],
  ['tiny', 1, 5000],
])('a socket keeps little of a message that never ends, in %s parts', async (_, letters, parts) => {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws?v=5&ns=norim`);
  await new Promise((done) => socket.once('message', done));
  const closed = new Promise((done) => socket.once('close', done).once('error', done));
  for (let sent = 0; sent < parts; sent++) socket.send('x'.repeat(letters), { fin: false });
  await closed;
});

test('others get in between thousands of messages that arrive together', async () => {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws?v=5&ns=norim`);
  await new Promise((done) => socket.once('message', done));
  const turns = [0];
  let isOver = false;
  const next = () => {
    turns.push(0);
    if (!isOver) setImmediate(next);
  };
  const take = vi
    .spyOn(TreeSession.prototype, 'take')
    .mockImplementation(() => void turns.push((turns.pop() ?? 0) + 1));
  next();
  for (let sent = 0; sent < 3000; sent++) socket.send('0');
  await expect.poll(() => take.mock.calls.length).toBe(3000);
  isOver = true;
  take.mockRestore();
  socket.terminate();
  expect(Math.max(...turns)).toBeLessThan(10);
});

test('of hundreds who hang up as soon as they have asked nobody goes on listening', async () => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const listening = new Places<TreeListening>();
  let answered = 0;
  const socket = { pause() {}, resume() {}, send: () => answered++, bufferedAmount: 0 } as unknown as WebSocket;
  const ask = () => {
    const session = new TreeSession(server.backend, socket, {
      host: '',
      network: '',
      listening,
      connections: new Places(),
      turns: new BoardTurns(),
      noteSignIn() {},
    });
    session.take(JSON.stringify({ t: 'd', d: { r: 1, a: 'q', b: { p: '/g1/board', h: '' } } }).padEnd(60_000));
    return session;
  };
  const sessions = Array.from({ length: 500 }, ask);
  for (const session of sessions) {
    await new Promise((done) => setImmediate(done));
    session.end();
  }
  const last = ask();
  answered = 0;
  await expect.poll(() => answered).toBeGreaterThan(0);
  last.end();
  expect([...listening.at('g1')].length).toBe(0);
});

test.each(['g', 'q'])('a large board is read for nobody who hangs up while they wait for it (%s)', async (a) => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const { tree } = server.backend;
  const socket = { pause() {}, resume() {}, bufferedAmount: 0, send() {} } as unknown as WebSocket;
  const around = {
    host: '',
    network: 'cellar',
    listening: new Places<TreeListening>(),
    turns: new BoardTurns(),
    noteSignIn() {},
  };
  const session = new TreeSession(server.backend, socket, { ...around, connections: new Places() });
  const place = '/g1/board/nodesAndConnections';
  tree.update(tree.prepare({ [place]: 'x'.repeat(6_000_000) }));
  const colleague = new HeldResult('cellar');
  await colleague.add(6_000_000);
  const read = vi.spyOn(tree, 'read');
  session.take(JSON.stringify({ t: 'd', d: { r: 1, a, b: { p: place, h: '' } } }));
  await expect.poll(() => read.mock.calls.length).toBe(1);
  await pause(50);
  session.end();
  colleague.letGo();
  await pause(100);
  expect(read).toHaveBeenCalledOnce();
});

test('a page reads on in a long talk, and nobody has each of its words told to one page a hundred times', async () => {
  const { uid, app } = await signUp('eve');
  setDocument('goals/g1', { userId: uid });
  let told = 0;
  const hear = (text: string) => {
    if (text.includes('Hello')) told += 1;
  };
  const { ask, close } = await openTreeClient(server.url, await app.auth().currentUser?.getIdToken(), hear);
  const p = '/task_comments/g1/t';
  const queries = Array.from({ length: 90 }, (_, n) => ({ l: 50 * (n + 1), vf: 'r', i: '.key' }));
  for (const [t, q] of queries.entries()) await ask('q', { p, q, t, h: '' });
  expect(await ask('p', { p: `${p}/${Date.now()}`, d: { userId: uid, text: 'Hello' } })).toBe('ok');
  close();
  expect(told).toBeGreaterThan(1);
  expect(told).toBeLessThan(10);
});

test('others get in between while thousands are told of one change, and what follows there comes after it', async () => {
  const { uid, app } = await signUp('ann');
  const { tree } = server.backend;
  const day = `/${uid}/todays_focus/03-10-2026`;
  const heard: string[] = [];
  const turns = new Set<number>();
  let turn = 0;
  const next = () => {
    turn += 1;
    if (heard.length < 600) setImmediate(next);
  };
  next();
  // Each stands for hundreds.
  for (let n = 0; n < 300; n++)
    tree.listen(`${day}/p${n % 100}`, ({ value }) => {
      heard.push(`${value}`);
      turns.add(turn);
      for (const start = performance.now(); performance.now() < start + 1; );
    });
  const { ask, close } = await openTreeClient(server.url, await app.auth().currentUser?.getIdToken());
  const write = (text: string) =>
    ask('p', { p: day, d: Object.fromEntries(Array.from({ length: 100 }, (_, n) => [`p${n}`, text])) });
  const first = write('first');
  await expect.poll(() => heard.length).toBeGreaterThan(0);
  let late = 0;
  tree.update(tree.prepare({ [`${day}/p0`]: 'second' }));
  tree.listen(`${day}/p0`, () => late++);
  expect(await first).toBe('ok');
  expect(heard.slice(0, 300)).toEqual(Array(300).fill('first'));
  expect(turns.size).toBeGreaterThan(5);
  expect(await write('third')).toBe('ok');
  expect(heard.slice(300)).toEqual([...Array(3).fill('second'), ...Array(300).fill('third')]);
  expect(late).toBe(1);
  close();
});

test('places with endless names count as long as somebody listens there, and nothing endless comes with them', async () => {
  const { uid, app } = await signUp('eve');
  setDocument('goals/g1', { userId: uid });
  const sent: string[] = [];
  const socket = { pause() {}, resume() {}, send: (text: Buffer) => sent.push(`${text}`), bufferedAmount: 0 };
  const session = new TreeSession(server.backend, socket as unknown as WebSocket, {
    host: '',
    network: 'eve',
    listening: new Places(),
    connections: new Places(),
    turns: new BoardTurns(),
    noteSignIn() {},
  });
  const ask = (a: string, b: object) => session.take(JSON.stringify({ t: 'd', d: { r: 1, a, b } }));
  ask('auth', { cred: await app.auth().currentUser?.getIdToken() });
  const deep = Array(29).fill('x'.repeat(160)).join('/');
  for (let n = 0; n < 90; n++) ask('q', { p: `/${uid}/todays_focus/${n}/${deep}`, h: '' });
  ask('q', { p: '/task_comments/g1/t', q: { l: 1, vf: 'r', i: '.key' }, t: 'endless', h: 'unknown' });
  await expect.poll(() => sent.length).toBe(94);
  expect(sent.join()).not.toContain('endless');
  expect(hasRoomFor(532_000_000)).toBe(false);
  session.end();
  expect(hasRoomFor(532_000_000)).toBe(true);
});

test('nobody has all others’ rights asked anew by changing a folder that is called like a place where they listen', async () => {
  const ann = await signUp('ann');
  setDocument('goals/g1', { userId: ann.uid });
  const heard = listen(ann.tree.ref('task_comments/g1/t'));
  await expect.poll(() => heard).toEqual([null]);
  const asked = vi.spyOn(server.backend, 'callerOf');
  setDocument('goals/task_comments', { userId: 'eve' });
  await nextTurn();
  expect(asked).not.toHaveBeenCalled();
  setDocument('goals/g1', { userId: ann.uid, title: 'Plan' });
  await nextTurn();
  expect(asked).toHaveBeenCalled();
});

test.each([
  [10, 50],
  [500, 1],
])('others get in between while %i pages hear of %i parts that a tiny request changes', async (pages, parts) => {
  const ann = await signUp('ann');
  const day = `/${ann.uid}/todays_focus/03-10-2026`;
  const cred = await ann.app.auth().currentUser?.getIdToken();
  const turns: number[] = [];
  let turn = 0;
  const socket = {
    pause() {},
    resume() {},
    bufferedAmount: 0,
    send() {
      for (const end = performance.now() + 0.2; performance.now() < end; );
      turns.push(turn);
    },
  } as unknown as WebSocket;
  const sessions = Array.from({ length: pages }, () => {
    const session = new TreeSession(server.backend, socket, {
      host: '',
      network: '',
      listening: new Places(),
      connections: new Places(),
      turns: new BoardTurns(),
      noteSignIn() {},
    });
    session.take(JSON.stringify({ t: 'd', d: { r: parts, a: 'auth', b: { cred } } }));
    for (let part = 0; part < parts; part++)
      session.take(JSON.stringify({ t: 'd', d: { r: part, a: 'q', b: { p: `${day}/p${part}`, h: '' } } }));
    return session;
  });
  const listeners = pages * parts;
  await expect.poll(() => turns.length).toBe(2 * pages + listeners);
  turns.length = 0;
  const next = () => {
    turn += 1;
    if (turns.length < listeners) setImmediate(next);
  };
  const write = (value: object | string) => server.backend.tree.update(server.backend.tree.prepare({ [day]: value }));
  next();
  write(Object.fromEntries(Array.from({ length: parts }, (_, part) => [`p${part}`, part])));
  await expect.poll(() => turns.length).toBe(listeners);
  expect(new Set(turns).size).toBeGreaterThan(3);

  // They hear that their parts are gone, and nothing of a text that has none.
  write('a text');
  await expect.poll(() => turns.length).toBe(2 * listeners);
  write('another');
  await pause(50);
  expect(turns.length).toBe(2 * listeners);
  for (const session of sessions) session.end();
});

test('whoever listens where something changes all the time is answered', async () => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const { tree } = server.backend;
  const answered = new Set<number>();
  let changes = 0;
  const change = () => tree.update(tree.prepare({ '/g1/board/nodesAndConnections': `${++changes}` }));
  const send = (text: Buffer) => {
    const { r, a } = JSON.parse(`${text}`).d;
    if (r) answered.add(r);
    // Somebody has changed it again before this client has heard of all.
    if (a && !answered.has(2)) change();
  };
  const socket = { pause() {}, resume() {}, bufferedAmount: 0, send } as unknown as WebSocket;
  const around = {
    host: '',
    network: '',
    listening: new Places<TreeListening>(),
    connections: new Places<TreeSession>(),
    turns: new BoardTurns(),
    noteSignIn() {},
  };
  const session = new TreeSession(server.backend, socket, around);
  session.take(JSON.stringify({ t: 'd', d: { r: 1, a: 'q', b: { p: '/g1/board/nodesAndConnections', h: '' } } }));
  await expect.poll(() => answered.has(1)).toBe(true);
  change();
  session.take(JSON.stringify({ t: 'd', d: { r: 2, a: 's', b: {} } }));
  await expect.poll(() => answered.has(2)).toBe(true);
  session.end();
});

test.each([
  [
    'has sent much of a message that never ends',
    async (socket: WebSocket) => {
      for (const frame of ['999', ...Array(100).fill('a'.repeat(16_000))])
        await new Promise((sent) => socket.send(frame, sent));
      await pause(100);
    },
  ],
  [
    'has to rest, and is still to hear of much that others write,',
    async (socket: WebSocket) => {
      const path = '/g1/board/nodesAndConnections';
      setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
      const answered = new Promise((heard) => socket.on('message', (text) => `${text}`.includes('"r":1') && heard(1)));
      socket.send(JSON.stringify({ t: 'd', d: { r: 1, a: 'q', b: { p: path, h: '' } } }));
      await answered;
      keepOthersWaiting('2.2.2.2');
      const { tree } = server.backend;
      for (let n = 0; n < 40; n++) tree.update(tree.prepare({ [`${path}/${n}`]: 'x'.repeat(100_000) }));
    },
  ],
])('once the memory is full who %s loses their connection before a company', async (_, fill) => {
  const ended: string[] = [];
  const open = async (network: string) => {
    const headers = { 'x-forwarded-for': network };
    const socket = new WebSocket(`${server.url.replace('http', 'ws')}/.ws`, { headers });
    socket.on('close', () => ended.push(network));
    onTestFinished(() => socket.terminate());
    await new Promise((opened) => socket.once('message', opened));
    return socket;
  };
  for (let n = 0; n < 50; n++) await open('1.1.1.1');
  await fill(await open('2.2.2.2'));
  Object.assign(memory, { used_heap_size: 1e12 });
  onTestFinished(() => void Reflect.deleteProperty(memory, 'used_heap_size'));
  const tidyUp = async () => {
    await memoryTaken(() => {});
    return ended[0];
  };
  await expect.poll(tidyUp, { timeout: 10_000 }).toBe('2.2.2.2');
});

test('thousands of tiny changes count as long as somebody is still to hear of them', async () => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const send = vi.fn();
  const socket = {
    pause() {},
    resume() {},
    ping() {},
    terminate() {},
    bufferedAmount: 0,
    send,
  } as unknown as WebSocket;
  const around = { host: '', network: 'cabin', listening: new Places<TreeListening>(), noteSignIn() {} };
  const session = new TreeSession(server.backend, socket, {
    ...around,
    connections: new Places(),
    turns: new BoardTurns(),
  });
  const path = '/g1/board/nodesAndConnections';
  session.take(JSON.stringify({ t: 'd', d: { r: 1, a: 'q', b: { p: path, h: '' } } }));
  await expect.poll(() => send.mock.calls.join()).toContain('"r":1');
  keepOthersWaiting('cabin');
  const { tree } = server.backend;
  for (let n = 0; n < 4500; n++) tree.update(tree.prepare({ [`${path}/${n}`]: n }));
  await tree.whenTold(tree.prepare({ [path]: null }));
  expect(hasRoomFor(536_400_000)).toBe(false);
  session.end();
  expect(hasRoomFor(536_400_000)).toBe(true);
});

test('who has to rest and hangs up leaves nothing in the memory of which they were still to hear', async () => {
  setDocument('goals/g1', { userId: 'ann', isSharedByLink: true });
  const send = vi.fn();
  const socket = { pause() {}, resume() {}, ping() {}, bufferedAmount: 0, send } as unknown as WebSocket;
  const around = {
    host: '',
    network: 'attic',
    listening: new Places<TreeListening>(),
    turns: new BoardTurns(),
    noteSignIn() {},
  };
  const session = new TreeSession(server.backend, socket, { ...around, connections: new Places() });
  const path = '/g1/board/nodesAndConnections';
  session.take(JSON.stringify({ t: 'd', d: { r: 1, a: 'q', b: { p: path, h: '' } } }));
  await expect.poll(() => send.mock.calls.join()).toContain('"r":1');
  keepOthersWaiting('attic');
  const before = await inMemory();
  const { tree } = server.backend;
  for (let n = 0; n < 40; n++) tree.update(tree.prepare({ [`${path}/${n}`]: 'x'.repeat(1_000_000) }));
  // By then the first one waits for its turn.
  await pause(100);
  session.end();
  expect((await inMemory()) - before).toBeLessThan(10_000_000);
});

test('whoever opens thousands of connections loses the first of them, and nobody else does', async () => {
  const [ann, eve] = await Promise.all(['ann', 'eve'].map((name) => signUp(name)));
  const connections = new Places<TreeSession>();
  const open = async (app?: firebase.app.App) => {
    const terminate = vi.fn(() => session.end());
    const socket = { pause() {}, resume() {}, send() {}, bufferedAmount: 0, terminate } as unknown as WebSocket;
    const session: TreeSession = new TreeSession(server.backend, socket, {
      host: '',
      network: '',
      listening: new Places(),
      connections,
      turns: new BoardTurns(),
      noteSignIn() {},
    });
    const cred = await app?.auth().currentUser?.getIdToken();
    session.take(JSON.stringify({ t: 'd', d: { r: 1, a: 'auth', b: { cred } } }));
    return { session, terminate };
  };
  const other = await open(ann?.app);
  const many = [await open(eve?.app), await open(eve?.app)];
  while (many.length < 502) many.push(await open(eve?.app));
  const ended = () => [other, ...many.slice(0, 3)].map(({ terminate }) => terminate.mock.calls.length);
  await expect.poll(ended).toEqual([0, 1, 1, 0]);
  for (const { session } of many) session.end();
  expect(connections.has(eve?.uid ?? '')).toBe(false);
  other.session.end();
});

test('who has to rest fills no memory with connections that have hung up', async () => {
  const eve = await signUp('eve');
  const cred = await eve.app.auth().currentUser?.getIdToken();
  keepOthersWaiting(`${eve.uid}@hall`);
  const around = {
    host: '',
    network: 'hall',
    listening: new Places<TreeListening>(),
    turns: new BoardTurns(),
    noteSignIn() {},
  };
  const terminate = vi.fn();
  for (let n = 0; n < 1010; n++) {
    await new Promise<void>((answered) => {
      const send = (text: Buffer) => text.includes('"r":1') && setImmediate(answered);
      const socket = { pause() {}, resume() {}, send, bufferedAmount: 0, terminate } as unknown as WebSocket;
      const session = new TreeSession(server.backend, socket, { ...around, connections: new Places() });
      for (const [r, a] of [
        [1, 'auth'],
        [2, 'q'],
      ])
        session.take(JSON.stringify({ t: 'd', d: { r, a, b: { cred, p: '/g1/board', h: '' } } }));
    });
  }
  expect(terminate).toHaveBeenCalledTimes(8);
});

/** As a phone reaches the backend. */
async function farAway(port: number): Promise<number> {
  const proxy = createServer((client) => {
    const backend = connect(port, '127.0.0.1');
    for (const [from, to] of [[client, backend] as const, [backend, client] as const]) {
      from.on('data', (data) => setTimeout(() => to.write(data), 25));
      from.on('close', () => to.destroy());
      from.on('error', () => {});
    }
  });
  onTestFinished(() => void proxy.close());
  await new Promise<void>((ready) => proxy.listen(0, '127.0.0.1', ready));
  return (proxy.address() as AddressInfo).port;
}

test('whoever writes on a whiteboard without end keeps nobody far away from saving theirs', async () => {
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  setDocument('goals/wall', { userId: ann.uid });
  setDocument(`goals/wall/users/${eve.uid}`, { status: 'ACCEPTED' });
  const phone = firebase.initializeApp({ ...ann.app.options }, `tree ${count++}`);
  connectAuthEmulator(getAuth(getApp(phone.name)), server.url, { disableWarnings: true });
  phone.database().useEmulator('127.0.0.1', await farAway(Number(new URL(server.url).port)));
  await phone.auth().signInWithEmailAndPassword('ann@example.test', 'secret1');
  const path = 'wall/board/nodesAndConnections';
  const board = boardTextAt(phone.database().ref(path));
  const heard: (string | null)[] = [];
  onTestFinished(board.follow((text) => heard.push(text), vi.fn()));

  let written = 0;
  const storm = setInterval(() => void eve.tree.ref(path).set(`${written++}`), 5);
  onTestFinished(() => clearInterval(storm));
  await expect.poll(() => heard.length).toBeGreaterThan(20);
  for (const mine of ['a', 'b', 'c']) {
    let [tries, isStored, text] = [0, false, heard.at(-1) ?? null];
    for (; !isStored && tries < 30; tries++) ({ isStored, text } = await board.replace(text, mine));
    expect([mine, tries < 30]).toEqual([mine, true]);
  }
  // Who was waited for lets others go on.
  const before = written;
  await expect.poll(() => Number(heard.at(-1))).toBeGreaterThan(before);
  clearInterval(storm);
  await eve.tree.ref(path).set('end');
});

test('nobody waits until a large value was read at once, which somebody changes without end, nor for a deep one', async () => {
  const eve = await signUp('eve');
  const { database, tree } = server.backend;
  const place = `/${eve.uid}/todays_focus`;
  for (const [day, below] of Object.entries({ flat: '', deep: '/a'.repeat(25) }))
    database.sql.exec(`
      WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 30000)
      INSERT INTO tree (path, value) SELECT '${place}/${day}/' || n || '${below}', '1' FROM numbers`);
  const atOnce = vi.spyOn(tree, 'get');
  let isAnswered = false;
  const change = () => {
    tree.update(tree.prepare({ [`${place}/flat/now`]: performance.now() }));
    if (!isAnswered) setImmediate(change);
  };
  change();
  const flat = await eve.tree.ref(`${place}/flat`).get();
  isAnswered = true;
  expect(flat.numChildren()).toBe(30_001);
  expect(atOnce).not.toHaveBeenCalled();
  await expect(eve.tree.ref(`${place}/deep`).get()).rejects.toThrow(/too large/i);
  const branches = Object.fromEntries(Array.from({ length: 5000 }, (_, n) => [n, { a: { b: { c: { d: 1 } } } }]));
  await expect(eve.tree.ref(`${place}/branches`).set(branches)).rejects.toThrow(/invalid/i);
});

test('few letters that name a long place for thousands of parts are refused, as each is stored by all of it', async () => {
  const eve = await signUp('eve');
  const token = await eve.app.auth().currentUser?.getIdToken();
  const { ask, close } = await openTreeClient(server.url, token);
  const day = (...keys: string[]) => `${eve.uid}/todays_focus/${keys.join('/')}`;
  const parts = Object.fromEntries(Array.from({ length: 10_001 }, (_, n) => [n, 1]));
  expect(await ask('p', { p: day(...Array(27).fill('k'.repeat(760))), d: { a: 1 } })).toBe('invalid_data');
  expect(await ask('p', { p: day('k'.repeat(700)), d: parts })).toBe('invalid_data');
  expect(await ask('p', { p: day('k'.repeat(100)), d: parts })).toBe('ok');
  const few = Object.fromEntries(Object.entries(parts).slice(0, 500));
  expect(await ask('p', { p: day('k'.repeat(700)), d: few })).toBe('invalid_data');
  close();
  // Nor do phones that come back write more at once by naming several places.
  const entries = ['one', 'other'].map((name) => ({ path: day(name), value: parts }));
  const storedJobs = [{ type: 9, item: { id: 'b', timestamp: 1, documents: [], entries } }];
  const headers = { authorization: `Bearer ${token}` };
  const sent = { method: 'POST', headers, body: JSON.stringify({ storedJobs }) };
  const { rejected } = await (await fetch(`${server.url}/offline-sync/`, sent)).json();
  expect(rejected).toEqual([{ job: 0, reason: 'invalid' }]);
});
