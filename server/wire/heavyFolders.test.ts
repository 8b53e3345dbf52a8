import { expect } from 'vitest';
import {
  backend,
  call,
  commit,
  functions,
  MOST_OF_ITEM,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  signUp,
  write,
} from '../testing/heavyRequests';

async function readLongRecords(): Promise<number> {
  await makeFolder('long');
  const item = { goalId: 'long', userId: me(), isCompleted: false, unknown: MOST_OF_ITEM };
  for (const kind of ['task', 'diary', 'routine'])
    for (const first of [0, 100])
      expect(await commit(numbers(100, first).map((n) => write(`goals/long/${kind}/${n}`, item)))).toBe(200);
  const request = { userId: me(), isTasks: true, email: 'ann@norim.test', data: { bd: 'long' } };
  const names = ['getAllUserTasksOrNotesV4', 'getUserGoals', 'getWidgetDataV15', 'WEB_getBoardForGuestMode', 'c_open'];
  const paths = [...names.map((name) => functions + name), '/all-user-data/'];
  const replies: number[] = [];
  for (const path of paths) replies.push((await call(path, request)).status);
  return Math.max(...replies);
}

/** All of them are asked for at the same moment. */
async function readLongFolders(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  for (const n of numbers(100)) {
    const id = `${userId}${n}`;
    await makeFolder(id, userId, own);
    const folder = { userId, title: 'Long', access_level: 'PRIVATE', unknown: '€'.repeat(49_000) };
    expect(await commit([write(`goals/${id}`, folder)], own)).toBe(200);
  }
  const body = JSON.stringify({ userId });
  return (await fetch(`${backend.url}${functions}getUserGoals`, { method: 'POST', headers: own, body })).status;
}

const widest = (count: number) => Object.fromEntries(numbers(count).map((n) => [`f${n}`, n]));

async function openWideRecords(): Promise<number> {
  await makeFolder('wide');
  await commit([write('goals/wide', { userId: me(), title: 'wide', access_level: 'PUBLIC' })]);
  const habit = { ...widest(2500), userId: me(), goalId: 'wide' };
  for (const n of numbers(200)) expect(await commit([write(`goals/wide/routine/${n}`, habit)])).toBe(200);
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
    expect(await commit([write(`goals/wide${n}`, { ...widest(9500), userId: me(), title: 'wide' })])).toBe(200);
  }
  return (await call(`${functions}getUserGoals`, { userId: me() })).status;
}

nobodyWaitsWhile([
  ['reads the longest records by all functions', 200, readLongRecords],
  ['reads a hundred folders with long records', 200, readLongFolders],
  ['opens a folder of records with thousands of fields by its link', 200, openWideRecords],
  ['opens a folder by its link whose tasks name millions of people', 200, openCrowdedTasks],
  ['lists folders with thousands of fields', 200, listWideFolders],
]);
