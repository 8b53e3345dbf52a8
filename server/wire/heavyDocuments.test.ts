import { setTimeout as pause } from 'node:timers/promises';
import { beforeAll, expect } from 'vitest';
import { PlainClient } from '../../scripts/plainClient';
import { toFields } from '../store/values';
import {
  backend,
  call,
  commit,
  entry,
  headers,
  home,
  MOST_TEXT,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  post,
  root,
  signUp,
  write,
} from '../testing/heavyRequests';

const listOf = (count: number, first = 0) => ({
  values: numbers(count, first).map((n) => ({ integerValue: String(n) })),
});

const search = (more: object) =>
  post(`${home}:runQuery`, JSON.stringify({ structuredQuery: { from: [{ collectionId: 'agenda' }], ...more } }));
const listed = (count: number) => ({
  where: { fieldFilter: { field: { fieldPath: 'n' }, op: 'IN', value: { arrayValue: listOf(count) } } },
});

/** Somebody may follow what they find. Then all of it is compared with each of hundreds of documents that one request writes. */
const eitherOf = (...all: { where: object }[]) => ({
  where: { compositeFilter: { op: 'OR', filters: all.map(({ where }) => where) } },
});

/** What they may read is decided anew. */
async function changeMember(): Promise<number> {
  await makeFolder('followed');
  const member = `goals/followed/users/${me()}`;
  await commit([write('goals/followed', { userId: me(), title: 'Followed', access_level: 'PUBLIC' })]);
  await commit([{ delete: `${root}/${member}` }]);
  expect(await commit([write(member, { status: 'ACCEPTED' })])).toBe(200);
  for (const n of numbers(12)) {
    const item = { goalId: 'followed', userId: me(), isCompleted: false, unknown: MOST_TEXT };
    await commit([write(`goals/followed/task/${n}`, item)]);
  }
  const ends = await Promise.all(numbers(2).map(() => listenTo('goals/followed', 'task')));
  const status = await commit([write(member, { status: 'OWNER' })]);
  await pause(500);
  for (const end of ends) end();
  return status;
}

/** Resolves once all has come. */
async function listenTo(parent: string | null, collectionId: string, more = {}, own = headers): Promise<() => void> {
  const database = 'projects/norim-local/databases/(default)';
  const from = [{ collectionId, allDescendants: !parent }];
  const query = { parent: parent ? `${root}/${parent}` : root, structuredQuery: { from, ...more } };
  const body = new URLSearchParams({
    count: '1',
    ofs: '0',
    headers: `Authorization: ${own.authorization}`,
    req0___data__: JSON.stringify({ database, addTarget: { targetId: 2, query } }),
  });
  const address = `${backend.url}/google.firestore.v1.Firestore/Listen/channel?VER=8`;
  const opened = await (await fetch(`${address}&RID=1`, { method: 'POST', body })).text();
  const id = /"c","([^"]+)"/.exec(opened)?.[1];
  const line = new AbortController();
  const { signal } = line;
  for (let heard = 0, text = ''; !text.includes('"CURRENT"'); ) {
    const answer = await fetch(`${address}&SID=${id}&RID=rpc&TYPE=xmlhttp&AID=${heard}`, { signal });
    const reader = answer.body?.pipeThrough(new TextDecoderStream()).getReader();
    for (text = ''; !text.includes('"CURRENT"'); ) {
      const { done, value = '' } = (await reader?.read()) ?? { done: true };
      if (done) break;
      text += value;
    }
    for (const [, number] of text.matchAll(/\[(\d+),\[/g)) heard = Math.max(heard, Number(number));
  }
  return () => {
    line.abort();
    void fetch(`${address}&SID=${id}&TYPE=terminate`);
  };
}

/** Each search takes a moment alone. */
async function listenToThousands(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  for (let first = 0; first < 4500; first += 500)
    await client.write(numbers(500, first).map((n) => ({ id: `${n}`, number: n })));
  await Promise.all(numbers(8).map(() => client.listen(600, () => {})));
  return 200;
}

/** In thousands of ways, in which each change of each document is looked at. */
async function changeWhatTheyFollow(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  await Promise.all(numbers(12).map(() => client.listen(1200, () => {})));
  await client.write(numbers(500).map((n) => ({ id: `${n}`, number: n })));
  return 200;
}

/** To see whether it belongs to what they follow, all of a long list is gone through each time. */
async function storeLongListTheyFollow(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  await client.listen(
    1000,
    () => {},
    (i) => ['list', 'array-contains', -i - 1],
  );
  await client.write([{ id: 'long', number: 1, added: numbers(40_000) }]);
  return 200;
}

/** All are told at the same moment. */
async function changeWhatPagesFollow(): Promise<number> {
  const ends = await Promise.all(numbers(50).map(() => listenTo(`users/${me()}`, 'changes')));
  const status = await commit([write(`users/${me()}/changes/long`, { unknown: MOST_TEXT })]);
  await pause(1000);
  for (const end of ends) end();
  await commit([{ delete: `${home}/changes/long` }]);
  return status;
}

/** Nobody may ask for as much at once as what they follow can become. */
async function followWhatGrows(): Promise<number> {
  const goalId = crypto.randomUUID();
  await makeFolder(goalId);
  const { idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const guest = { authorization: `Bearer ${idToken}` };
  const open = (access_level: string) =>
    commit([write(`goals/${goalId}`, { userId: me(), title: 'Growing', access_level })]);
  expect(await open('PUBLIC')).toBe(200);
  const change = (n: number, more: object) => write(`goals/${goalId}/task/${n}`, { userId: me(), goalId, n, ...more });
  expect(await commit(numbers(60).map((n) => change(n, {})))).toBe(200);
  const orderBy = [{ field: { fieldPath: 'n' }, direction: 'ASCENDING' }];
  const value = { stringValue: goalId };
  const where = { fieldFilter: { field: { fieldPath: 'goalId' }, op: 'EQUAL', value } };
  const ends = [
    await listenTo(`goals/${goalId}`, 'task', { orderBy, limit: 500 }),
    await listenTo(null, 'task', { where }, guest),
  ];
  const map = { list: numbers(18_000).map(() => ({})) };
  for (const n of numbers(60)) expect(await commit([change(n, { map })])).toBe(200);
  expect(await commit([change(61, {})])).toBe(200);
  const status = await open('PRIVATE');
  await pause(1000);
  for (const end of ends) end();
  for (const n of numbers(62)) await commit([{ delete: `${root}/goals/${goalId}/task/${n}` }]);
  return status;
}

async function inviteMany(): Promise<number> {
  await makeFolder('party');
  const invite = (first: number, count: number) =>
    commit(
      numbers(count, first).map((n) => write(`goals/party/users/guest${n}`, { status: 'PENDING', invitedBy: me() })),
    );
  for (const n of numbers(35)) expect(await invite(n * 100, 100)).toBe(200);
  return invite(3500, 500);
}

/** One person, who has an account. */
async function inviteIntoMany(): Promise<number> {
  const { localId } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const folders = numbers(500).map((n) => `${localId}${'x'.repeat(400)}${n}`);
  const folder = { userId: me(), title: 'x'.repeat(3000), access_level: 'PUBLIC' };
  expect(await commit(folders.map((id) => write(`goals/${id}`, folder)))).toBe(200);
  return commit(folders.map((id) => write(`goals/${id}/users/${localId}`, { status: 'PENDING', invitedBy: me() })));
}

/** Whether two people know each other is looked up in the lists of their folders. */
async function notifyStranger(): Promise<number> {
  const entries = numbers(300).map((n) => ({ path: `users/${me()}/timeline/long${n}`, goalId: `${n}` }));
  // A record of this kind holds no more.
  const unknown = MOST_TEXT.slice(0, 99_000);
  for (let at = 0; at < entries.length; at += 15)
    expect(await commit(entries.slice(at, at + 15).map(({ path, goalId }) => write(path, { goalId, unknown })))).toBe(
      200,
    );
  const notice = { userId: me(), toUserId: 'stranger', goalId: 'NONE', text: 'Hi', type: 'GENERIC' };
  const status = await commit([write('generic_notifications/n', notice)]);
  for (const { path } of entries) await commit([{ delete: `${root}/${path}` }]);
  return status;
}

async function leaveTeams(): Promise<number> {
  const { localId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const isIn = (teams: string) =>
    commit([write(`users/${localId}`, { teamIds: numbers(12_000).map((n) => `${teams}${n}`) })], own);
  expect(await isIn('a')).toBe(200);
  return isIn('b');
}

async function readLongNotices(): Promise<number> {
  const notice = (length: number) => ({ userId: me(), isRead: false, text: 'Hi', unknown: 'x'.repeat(length) });
  const place = (n: number) => `users/${me()}/notifications/${n}`;
  expect(await commit([write(place(0), notice(60_000))])).toBe(403);
  for (const first of [0, 50, 100])
    expect(await commit(numbers(50, first).map((n) => write(place(n), notice(49_000))))).toBe(200);
  const status = await commit([write('clear_notifications_trigger/n', { userId: me() })]);
  const isRead = { fieldFilter: { field: { fieldPath: 'isRead' }, op: 'EQUAL', value: { booleanValue: false } } };
  const structuredQuery = { from: [{ collectionId: 'notifications' }], where: isRead, limit: 1 };
  await expect
    .poll(async () => JSON.stringify((await call(`/v1/${home}:runQuery`, { structuredQuery })).reply), {
      timeout: 60_000,
    })
    .not.toContain('document');
  return status;
}

/** Each entry of the list is compared with what is looked for. */
async function lookForWideMap(): Promise<number> {
  const list = numbers(20_000).map(() => ({}));
  expect(await commit([write(`users/${me()}/agenda/maps`, { list })])).toBe(200);
  const map = Object.fromEntries(numbers(3000).map((n) => [`n${n}`, null]));
  const contains = {
    field: { fieldPath: 'list' },
    op: 'ARRAY_CONTAINS',
    value: { mapValue: { fields: toFields(map) } },
  };
  return search({ where: { fieldFilter: contains } });
}

/** Of each document, all is compared with all that is looked for. */
async function lookForManyLists(): Promise<number> {
  const list = numbers(45_000).map(() => ({}));
  for (const n of numbers(3)) expect(await commit([write(`users/${me()}/agenda/list${n}`, { list })])).toBe(200);
  const isIn = (n: number) => ({ field: { fieldPath: 'list' }, op: 'IN', value: { arrayValue: listOf(1, n) } });
  const filters = numbers(28).map((n) => ({ fieldFilter: isIn(n) }));
  return search({ where: { compositeFilter: { op: 'OR', filters } } });
}

/** An index is asked for each of them, and all thousand are found each time. */
async function lookForTheSameInManyWays(): Promise<number> {
  const notice = { userId: me(), isRead: false, text: 'Hi' };
  for (const first of [0, 500])
    await commit(numbers(500, first).map((n) => write(`users/${me()}/notifications/same${n}`, notice)));
  const value = { arrayValue: { values: [{ booleanValue: false }] } };
  const filters = numbers(29).map(() => ({ fieldFilter: { field: { fieldPath: 'isRead' }, op: 'IN', value } }));
  const where = { compositeFilter: { op: 'AND', filters } };
  return post(
    `${home}:runQuery`,
    JSON.stringify({ structuredQuery: { from: [{ collectionId: 'notifications' }], where } }),
  );
}

/** To see whether it is there already, it is compared with all of them, each of which has three hundred digits. */
async function addToLargestNumbers(): Promise<number> {
  const places = numbers(2).map((n) => `users/${me()}/focus_history/numbers${n}`);
  const list = numbers(80_000).map(() => 1e300);
  for (const place of places) expect(await commit([write(place, { list })])).toBe(200);
  const updateTransforms = [{ fieldPath: 'list', appendMissingElements: listOf(1) }];
  const status = await commit(places.map((place) => ({ ...write(place, {}), updateMask: {}, updateTransforms })));
  for (const place of places) await commit([{ delete: `${root}/${place}` }]);
  return status;
}

/** In the archive lies one with the same id, and each of them could have come from there. */
async function takeOutOfArchive(): Promise<number> {
  const id = crypto.randomUUID();
  const folders = numbers(100).map((n) => `shelf${n}`);
  await commit(folders.map((folder) => write(`goals/${folder}`, { userId: me(), title: 'Shelf' })));
  const ticks = Object.fromEntries(numbers(5000).map((n) => [`${n}_completions`, ['04-14-2026']]));
  const task = { userId: me(), text: 'Sow' };
  expect(await commit([write(`archived_tasks/${id}`, { ...task, ...ticks, goalId: 'shelf0' })])).toBe(200);
  return commit(folders.map((goalId) => write(`goals/${goalId}/task/${id}`, { ...task, goalId })));
}

/** Each may be a member, whose ticks stay whatever others write. */
async function takeTicksAway(): Promise<number> {
  await makeFolder('ticked');
  const task = { userId: me(), goalId: 'ticked', text: 'Sow' };
  const place = (n: number) => `goals/ticked/task/${n}`;
  for (const n of numbers(8)) {
    const ticks = Object.fromEntries(numbers(6000).map((who) => [`${n}_${who}_completions`, []]));
    expect(await commit([write(place(n), { ...task, ...ticks })])).toBe(200);
  }
  const status = await commit(numbers(8).map((n) => write(place(n), task)));
  for (const n of numbers(8)) await commit([{ delete: `${root}/${place(n)}` }]);
  return status;
}

/** Each letter of it stands for eighteen. */
async function tellByLongestName(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  expect(await commit([write(`users/${userId}`, { name: '\ufdfa'.repeat(9999) })], own)).toBe(200);
  const notice = { userId, isRead: false, text: 'Hi', type: 'GOAL_INVITE' };
  return commit(
    numbers(500).map((n) => write(`users/reader${n}/notifications/${userId}`, notice)),
    own,
  );
}

async function nameLongest(): Promise<number> {
  const place = (n: number) => `users/${me()}/agenda/longest${n}`;
  for (const n of numbers(16)) expect(await commit([write(place(n), { text: 'я'.repeat(1_900_000) })])).toBe(200);
  const status = await commit(
    numbers(16).map((n) => ({ ...write(place(n), { n }), updateMask: { fieldPaths: ['n'] } })),
  );
  for (const n of numbers(16)) await commit([{ delete: `${root}/${place(n)}` }]);
  return status;
}

/** Whether letters of the Tai scripts stand where nobody writes them takes time for each. */
async function changeTitles(): Promise<number> {
  await makeFolder('articles');
  const places = numbers(3).map((n) => `goals/articles/task/${n}`);
  const change = (place: string, field: string, text: string) => ({
    ...write(place, { [field]: text }),
    updateMask: { fieldPaths: [field] },
  });
  for (const place of places) {
    expect(await commit([write(place, { userId: me(), goalId: 'articles' })])).toBe(200);
    for (const field of 'innerHTML body imageUrl thumbnail url uri backupUrl firebaseUrl videoUrl linkUrl'.split(' '))
      expect(await commit([change(place, field, 'ᥐ, ᥐ'.repeat(24_000))])).toBe(200);
  }
  return commit(places.map((place) => change(place, 'text', `Title ${Date.now()}`)));
}

/** Once somebody has waited for it, an index tells their order: it is made but once. */
async function sortLongest(): Promise<number> {
  const fieldPath = `map${Date.now()}`;
  const map = { list: numbers(48_000).map(() => ({})) };
  for (const n of numbers(60))
    expect(await commit([write(`users/${me()}/focus_history/${n}`, { [fieldPath]: map })])).toBe(200);
  const orderBy = [{ field: { fieldPath }, direction: 'DESCENDING' }];
  const structuredQuery = { from: [{ collectionId: 'focus_history' }], orderBy, limit: 1 };
  const sort = () => post(`${home}:runQuery`, JSON.stringify({ structuredQuery }));
  expect(await sort()).toBe(200);
  await pause(2000);
  return sort();
}

/** To tell who may read or write what lies there, their records are read. */
async function makeLongFolders(): Promise<string[]> {
  const map = { list: numbers(18_000).map(() => ({})) };
  const ids = numbers(100).map((n) => `long${n}`);
  for (const id of ids) {
    await makeFolder(id);
    await commit([write(`goals/${id}`, { userId: me(), title: 'Long', access_level: 'PRIVATE', map })]);
  }
  return ids;
}

async function searchInLongFolders(): Promise<number> {
  for (const goalId of await makeLongFolders())
    expect(await commit([write(`archived_tasks/${goalId}`, { userId: me(), goalId, isCompleted: true })])).toBe(200);
  return post(`${root}:runQuery`, JSON.stringify({ structuredQuery: { from: [{ collectionId: 'archived_tasks' }] } }));
}

/** Who reads nothing there doesn't hear why that fails. */
async function writeInLongFolders(): Promise<number> {
  const ids = await makeLongFolders();
  return commit(ids.map((id) => write(`goals/${id}/changes/${me()}_0`, { at: 1, paths: [] })));
}

/** While they are searched for the first time, which takes a while. */
async function changeInLongFolders(): Promise<number> {
  const ids = await makeLongFolders();
  const change = (goalId: string, text: string) =>
    commit([write(`goals/${goalId}/task/t`, { userId: me(), goalId, text })]);
  for (const id of ids) expect(await change(id, 'Sow')).toBe(200);
  const listening = listenTo(null, 'task');
  const replies = await Promise.all(ids.map((id) => change(id, 'Reap')));
  const end = await listening;
  end();
  return Math.max(...replies);
}

nobodyWaitsWhile([
  ['sorts the longest records', 200, sortLongest],
  ['makes a task in a hundred folders that lies in the archive with thousands of ticks', 200, takeOutOfArchive],
  ['takes away what tens of thousands of made-up people have ticked off', 400, takeTicksAway],
  ['tells hundreds of people something by the longest name', 200, tellByLongestName],
  ['changes many of the longest records by a short request', 400, nameLongest],
  ['gives another title to tasks with long articles in a Tai script', 200, changeTitles],
  ['gets another role in a folder whose longest records many pages listen to', 200, changeMember],
  ['listens to thousands of searches', 200, listenToThousands],
  ['changes hundreds of records at once that they follow in thousands of ways', 200, changeWhatTheyFollow],
  ['stores a long list where they follow a thousand searches for its entries', 200, storeLongListTheyFollow],
  ['changes one of the longest records that dozens of pages follow', 200, changeWhatPagesFollow],
  ['follows records that become the longest, and are closed to them', 200, followWhatGrows],
  ['invites thousands', 400, inviteMany],
  ['asks somebody into hundreds of folders at once', 400, inviteIntoMany],
  ['has long lists of folders and notifies a stranger', 400, notifyStranger],
  ['is in other teams at once than before, by the ten thousand', 400, leaveTeams],
  ['has read many of the longest notices', 200, readLongNotices],
  ['adds much to a long list', 200, () => commit([entry('long', {}, { appendMissingElements: listOf(20_000, 9000) })])],
  ['adds something to the largest numbers', 200, addToLargestNumbers],
  ['takes much from a long list', 200, () => commit([entry('long', {}, { removeAllFromArray: listOf(20_000) })])],
  [
    'changes a long list 500 times',
    400,
    () => commit(numbers(500).map((n) => entry('long', {}, { appendMissingElements: listOf(1, -n) }))),
  ],
  ['sorts a large collection', 200, () => search({ orderBy: [{ field: { fieldPath: 'n' } }] })],
  ['looks for too many values', 400, () => search(listed(31))],
  ['looks for too many values in several lists', 400, () => search(eitherOf(listed(16), listed(15)))],
  ['looks for a wide map in a long list', 200, lookForWideMap],
  ['looks for long lists in many ways at once', 200, lookForManyLists],
  ['looks for a thousand that are alike in hundreds of ways', 200, lookForTheSameInManyWays],
  ['looks for far too many values', 400, () => search(listed(50_000))],
  ['sends too many writes', 400, () => commit(numbers(20_000).map((n) => entry(`x${n}`, {})))],
  ['sends the deepest JSON', 400, () => post(`${root}:commit`, '['.repeat(2_000_000))],
  ['looks for what lies in the archive, in a hundred folders with long records', 200, searchInLongFolders],
  ['writes in a hundred folders with long records at once', 200, writeInLongFolders],
  ['follows what changes in a hundred folders with long records', 200, changeInLongFolders],
]);

beforeAll(async () => {
  for (let start = 0; start < 20_000; start += 500) await commit(numbers(500, start).map((n) => entry(`e${n}`, { n })));
  await commit([entry('long', {}, { appendMissingElements: listOf(20_000) })]);
});
