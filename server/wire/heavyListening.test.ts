import { setTimeout as pause } from 'node:timers/promises';
import { expect } from 'vitest';
import { PlainClient } from '../../scripts/plainClient';
import {
  backend,
  commit,
  headers,
  home,
  MOST_OF_ITEM,
  MOST_TEXT,
  makeFolder,
  makeLongFolders,
  me,
  nobodyWaitsWhile,
  numbers,
  root,
  signUp,
  write,
} from '../testing/heavyRequests';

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

/** What they may read is decided anew. */
async function changeMember(): Promise<number> {
  await makeFolder('followed');
  const member = `goals/followed/users/${me()}`;
  await commit([write('goals/followed', { userId: me(), title: 'Followed', access_level: 'PUBLIC' })]);
  await commit([{ delete: `${root}/${member}` }]);
  expect(await commit([write(member, { status: 'ACCEPTED' })])).toBe(200);
  const item = { goalId: 'followed', userId: me(), isCompleted: false, unknown: MOST_OF_ITEM };
  for (let first = 0; first < 300; first += 50)
    expect(await commit(numbers(50, first).map((n) => write(`goals/followed/task/${n}`, item)))).toBe(200);
  const ends = await Promise.all(numbers(2).map(() => listenTo('goals/followed', 'task')));
  const status = await commit([write(member, { status: 'OWNER' })]);
  await pause(500);
  for (const end of ends) end();
  return status;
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

/** They hear of each by all of these ways. */
async function deleteWhatTheyFollow(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  const heard: string[] = [];
  const hasHeardOf = (news: string) =>
    expect.poll(() => heard.some((text) => text.includes(news)), { timeout: 120_000 }).toBe(true);
  await client.listen(
    1900,
    (text) => heard.push(text),
    (i) => ['number', '>', -i - 1],
  );
  await client.write(numbers(500).map((n) => ({ id: `${n}`, number: n })));
  await hasHeardOf('documentChange');
  const own = { authorization: `Bearer ${eve.idToken}` };
  const status = await commit(
    numbers(500).map((n) => ({ delete: `${root}/users/${eve.localId}/agenda/${n}` })),
    own,
  );
  await hasHeardOf('documentDelete');
  return status;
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
  const ends = await Promise.all(numbers(50).map(() => listenTo(`users/${me()}`, 'agenda')));
  const status = await commit([write(`users/${me()}/agenda/long`, { unknown: MOST_TEXT })]);
  await pause(1000);
  for (const end of ends) end();
  await commit([{ delete: `${home}/agenda/long` }]);
  return status;
}

async function removeTasks(goalId: string, count: number): Promise<void> {
  for (let first = 0; first < count; first += 50)
    expect(await commit(numbers(50, first).map((n) => ({ delete: `${root}/goals/${goalId}/task/${n}` })))).toBe(200);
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
  expect(await commit(numbers(400).map((n) => change(n, {})))).toBe(200);
  const orderBy = [{ field: { fieldPath: 'n' }, direction: 'ASCENDING' }];
  const value = { stringValue: goalId };
  const where = { fieldFilter: { field: { fieldPath: 'goalId' }, op: 'EQUAL', value } };
  const ends = [
    await listenTo(`goals/${goalId}`, 'task', { orderBy, limit: 500 }),
    await listenTo(null, 'task', { where }, guest),
  ];
  const map = { list: numbers(2500).map(() => ({})) };
  for (let first = 0; first < 400; first += 10)
    expect(await commit(numbers(10, first).map((n) => change(n, { map })))).toBe(200);
  expect(await commit([change(401, {})])).toBe(200);
  const status = await open('PRIVATE');
  await pause(1000);
  for (const end of ends) end();
  await removeTasks(goalId, 402);
  return status;
}

/** A few words show them all of it at once. */
async function openWhatIsFollowed(): Promise<number> {
  const goalId = crypto.randomUUID();
  await makeFolder(goalId);
  const { idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const map = { list: numbers(2500).map(() => ({})) };
  const task = { userId: me(), goalId, map };
  for (let first = 0; first < 500; first += 10)
    expect(await commit(numbers(10, first).map((n) => write(`goals/${goalId}/task/${n}`, task)))).toBe(200);
  const where = { fieldFilter: { field: { fieldPath: 'goalId' }, op: 'EQUAL', value: { stringValue: goalId } } };
  const end = await listenTo(null, 'task', { where }, { authorization: `Bearer ${idToken}` });
  const status = await commit([write(`goals/${goalId}`, { userId: me(), title: 'Opened', access_level: 'PUBLIC' })]);
  await pause(3000);
  end();
  await removeTasks(goalId, 500);
  return status;
}

/** For each record that has changed it is asked whether the search names a folder. */
async function changeWhatLongSearchFinds(): Promise<number> {
  const goalId = 'searched';
  await makeFolder(goalId);
  const value = { arrayValue: { values: numbers(5000).map(() => ({ bytesValue: '' })) } };
  const where = { fieldFilter: { field: { fieldPath: 'n' }, op: 'NOT_EQUAL', value } };
  const end = await listenTo(null, 'task', { where });
  const status = await commit(
    numbers(500).map((n) => write(`goals/${goalId}/task/${n}`, { userId: me(), goalId, n: Date.now() })),
  );
  await pause(500);
  end();
  return status;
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
  ['gets another role in a folder whose longest records many pages listen to', 200, changeMember],
  ['listens to thousands of searches', 200, listenToThousands],
  ['changes hundreds of records at once that they follow in thousands of ways', 200, changeWhatTheyFollow],
  ['deletes hundreds of records at once that they follow in thousands of ways', 200, deleteWhatTheyFollow],
  ['stores a long list where they follow a thousand searches for its entries', 200, storeLongListTheyFollow],
  ['changes one of the longest records that dozens of pages follow', 200, changeWhatPagesFollow],
  ['follows records that become the longest, and are closed to them', 200, followWhatGrows],
  ['opens a folder of long records to whoever follows these', 200, openWhatIsFollowed],
  ['changes hundreds of records that a long search in all folders finds', 200, changeWhatLongSearchFinds],
  ['follows what changes in a hundred folders with long records', 200, changeInLongFolders],
]);
