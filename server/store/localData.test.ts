/*
 * Runs transactions, reads and searches of the local data layer against a real database in a
 * temporary folder. Documents and tree share that database, and the data layer stands on both.
 * Tests write either through `data.change`, whose callback runs anew when something it has read
 * was changed meanwhile, or through `documents.commit`, which goes in directly and so can disturb
 * a change under way. Limits on memory are tried with a `HeldResult`, which counts what one
 * request holds until `letGo`. What work costs is mostly counted by spies and by turns of the
 * event loop.
 */
import { expect, test, vi } from 'vitest';
import type { Plain } from '../access/caller';
import { learnInvitations } from '../learnInvitations';
import { inMemory } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { HeldResult } from './HeldResult';
import { hidePrivateFields } from './hidePrivateFields';
import { openLocalData } from './localData';
import { upTo } from './Room';
import { StoredDocument } from './StoredDocument';
import { letOthersIn } from './slices';
import { openTree } from './tree';
import { type Fields, toFields, toValue } from './values';

/**
 * Each call has a folder of its own unless one is passed. Passing an earlier one opens the same
 * data as after a restart; its database must be closed first, or opening fails as locked.
 */
function open(folder = temporaryFolder()) {
  const database = openDatabase(folder);
  const documents = openDocuments(database, Date.now);
  const tree = openTree(database);
  // Opened without a `HeldResult`, so tests about what a request holds call `openLocalData`
  // themselves on the same stores.
  return { folder, database, documents, tree, data: openLocalData({ database, documents, tree }) };
}

test('changes that read the same place come one after the other', async () => {
  const { data } = open();
  const raise = () =>
    data.change(async (change) => {
      // All three reads come before the writes, so each change depends on what the one before it
      // stored. If two worked from the same state, both would write the same `n` and one raise
      // would be lost.
      const n = ((await change.read('counters/a'))?.n as number) ?? 0;
      const isFirst = !(await change.hasTree('first'));
      const entries = await change.find({ collection: 'entries' });
      change.merge('counters/a', { n: n + 1 });
      // Only the change that finds no entry sets it, while `n` is still 0, hence the 1 expected
      // below. A second one getting here would leave a higher number.
      if (isFirst) change.setTree('first', n + 1);
      // The length is from before the addition, so 20 changes in a row must give the numbers 0 to
      // 19 without a gap or a duplicate.
      change.add('entries', { number: entries.length });
    });
  await Promise.all(Array.from({ length: 20 }, raise));
  expect([await data.read('counters/a'), await data.readTree('first')]).toEqual([{ n: 20 }, 1]);
  const entries = await data.find({ collection: 'entries', orderBy: ['number', 'asc'] });
  expect(entries.map((each) => each.data.number)).toEqual(Array.from({ length: 20 }, (_, i) => i));
});

test('what a change has looked at again and again is compared once when it is stored', async () => {
  const { data, documents } = open();
  const versionOf = vi.spyOn(documents, 'versionOf');
  await data.change(async (change) => {
    for (let n = 0; n < 1000; n++) await change.look('goals/g');
    change.merge('goals/g', { title: 'Garden' });
    // Cleared as the last step of the callback, so that only the comparison made on storing is
    // counted, not what the 1000 looks may have asked for.
    versionOf.mockClear();
  });
  expect(versionOf).toHaveBeenCalledTimes(1);
});

test('nobody who writes all the time keeps others from changing what they read', async () => {
  const { data, documents } = open();
  const labels = 'x'.repeat(150_000);
  let isOver = false;
  // Writes the folder once in each round of the event loop, with another `n` each time. A change
  // that has read it and lets a round pass finds its reading outdated. `setImmediate` leaves the
  // change its turns in between, which a plain loop would not.
  const interfere = (n = 0) => {
    documents.commit([{ kind: 'set', path: 'goals/a', fields: toFields({ n, labels }) }]);
    if (!isOver) setImmediate(interfere, n + 1);
  };
  interfere();
  let tries = 0;
  await data.change(async (change) => {
    tries += 1;
    const folder = await change.read('goals/a');
    if (await change.read('goals/a')) change.set('goals/a/task/t', { n: folder?.n });
  });
  isOver = true;
  // Each run of the callback is one try. If the change had to begin anew after every foreign
  // write, the count would grow for as long as the other writer goes on.
  expect(tries).toBeLessThan(10);
});

test('nor does what a request looks for, once it had to begin anew', async () => {
  const { documents, database, tree } = open();
  let isOver = false;
  const interfere = (n = 0) => {
    documents.commit([{ kind: 'set', path: 'goals/a', fields: toFields({ n }) }]);
    if (!isOver) setImmediate(interfere, n + 1);
  };
  interfere();
  let tries = 0;
  await openLocalData({ database, documents, tree }, new HeldResult('here')).change(async (change) => {
    tries += 1;
    const folder = await change.read('goals/a');
    // Its rights are looked at.
    for (const end = performance.now() + 15; performance.now() < end; );
    const tasks = await change.find({ collection: 'goals/a/task' });
    // From the 50th try on nothing is written, so such a change has no result left that an
    // outdated reading could spoil.
    if (tries < 50) change.set('goals/a/task/t', { n: folder?.n, tasks: tasks.length });
  });
  isOver = true;
  expect(tries).toBeLessThan(10);
});

test('what a change has found counts once, however often it has to begin anew', async () => {
  const { documents, database, tree } = open();
  // Five notes of a million letters each. Were they counted anew in each of the 12 tries, that
  // would make 60 million, more than the 57 million that are refused as too large in the tests
  // below.
  for (let n = 0; n < 5; n++)
    documents.commit([{ kind: 'set', path: `notes/${n}`, fields: toFields({ text: 'x'.repeat(1e6) }) }]);
  const held = new HeldResult('here');
  let tries = 0;
  await openLocalData({ database, documents, tree }, held).change(async (change) => {
    await change.read('counters/a');
    const found = await change.find({ collection: 'notes' });
    // Compares the count from before it is raised: 0 to 10 are disturbed, which makes 11 commits
    // to a document that the change has read. The 12th run finds 11 here and goes through.
    if (tries++ < 11) documents.commit([{ kind: 'set', path: 'counters/a', fields: toFields({ tries }) }]);
    change.set('counters/b', { found: found.length });
  });
  held.letGo();
  expect([tries, documents.look('counters/b')]).toEqual([12, { found: 5 }]);
});

test('who has thousands of changes to send keeps what each has found no longer than until it is stored', async () => {
  const { data, ...stores } = open();
  await data.change(async (change) => change.set('notes/long', { text: 'x'.repeat(300_000) }));
  // Of such results a few are held at a time. None of these requests has ended.
  for (let request = 0; request < 40; request++)
    await openLocalData(stores, new HeldResult(`${request}`)).change(async (change) => {
      // Each request finds the 300,000 letters and none calls `letGo`, so 40 of them would hold 12
      // million together if storing did not release what a change has found.
      for (const { path } of await change.find({ collection: 'notes' })) change.merge(path, { request });
    });
  expect(await data.read('notes/long')).toMatchObject({ request: 39 });
});

test('what a request reads of the tree counts as held, and a few with the longest texts fill no memory', async () => {
  const { documents, database, tree } = open();
  const held = new HeldResult('here');
  const data = openLocalData({ documents, database, tree }, held);
  const months = Array.from({ length: 6 }, (_, month) => `calendars/eve/${month}`);
  // Six texts of 9,500,000 letters are 57 million in all. Nothing is let go between the reads, so
  // they add up.
  for (const month of months) tree.update(tree.prepare({ [month]: 'x'.repeat(9_500_000) }));
  const readAll = async () => {
    for (const month of months) await data.readTree(month);
  };
  await expect(readAll()).rejects.toThrow(/too large/);
  held.letGo();
});

test('what a request reads one by one counts as held, each once, but where it needs a part alone', async () => {
  const { documents, database, tree } = open();
  const held = new HeldResult('here');
  const data = openLocalData({ documents, database, tree }, held);
  const folders = Array.from({ length: 30 }, (_, n) => `goals/${n}`);
  for (const path of folders)
    documents.commit([{ kind: 'set', path, fields: toFields({ title: 'x'.repeat(1_900_000) }) }]);
  // Counted each time, 40 reads of 1,900,000 letters would be 76 million and would be refused.
  // They pass because the same document counts once.
  for (let again = 0; again < 40; again++) await data.read('goals/0');
  const readAll = async () => {
    for (const path of folders) await data.read(path);
  };
  const title = ({ title }: Plain) => String(title).slice(0, 1);
  // The same 30 folders that are refused below when read whole, at 57 million letters, pass here:
  // what counts is the one letter that is picked, not the document it comes from.
  for (const path of folders) expect(await data.readPart(path, title)).toBe('x');
  await expect(readAll()).rejects.toThrow(/too large/);
  held.letGo();
});

test('who asks for much that is not there fills no memory', async () => {
  const { data: _, ...stores } = open();
  const data = openLocalData(stores, new HeldResult('here'));
  const before = await inMemory();
  // The paths all differ and have 1400 letters after the slash, 70 million in all. Remembering
  // each missing one would go far beyond the 20 million allowed below.
  for (let day = 0; day < 50_000; day++) await data.read(`checkins/${`${day}`.padEnd(1400, 'x')}`);
  expect((await inMemory()) - before).toBeLessThan(20_000_000);
  // Using `data` once more also keeps it, and whatever it has gathered, reachable while the memory
  // is measured.
  expect(await data.read('checkins/0')).toBeNull();
});

test('what fills a list is as much as can be gone through soon, however short each of it is', async () => {
  const { data, documents } = open();
  for (let n = 0; n < 50; n++) documents.commit([{ kind: 'set', path: `tasks/t${n}`, fields: toFields({ n }) }]);
  // Each task is tiny but counts as at least 1500 letters, so 30,000 have room for 20 of the 50.
  expect(await data.find({ collection: 'tasks', ...upTo({ letters: 30_000 }, 1500) })).toHaveLength(20);
});

test('of more than there is room for what was made last is found, wherever it stands', async () => {
  const { data } = open();
  for (const id of ['b', 'd', 'a', 'c'])
    await data.change(async (change) => change.set(`long/${id}`, { text: 'x'.repeat(id === 'd' ? 3000 : 1000) }));
  const latest = async (letters: number) =>
    (await data.find({ collection: 'long', latest: letters })).map(({ id }) => id);
  // Counted from the newest, c and a take about 2000 letters. The 3000 of d fit neither 2500 nor
  // 3500, but d is passed over and does not end the search, so b still gets in at 3500. What is
  // found comes in the order of the ids, not of their making.
  expect([await latest(2500), await latest(3500), await latest(9000)]).toEqual([
    ['a', 'c'],
    ['a', 'b', 'c'],
    ['a', 'b', 'c', 'd'],
  ]);
});

test('functions ask for rights without reading the longest records, also after a start', async () => {
  const { database, documents, tree } = open();
  documents.commit([{ kind: 'set', path: 'goals/a', fields: toFields({ userId: 'ann', more: 'x'.repeat(300_000) }) }]);
  // The documents are opened a second time on the same database, so nothing that the first ones
  // kept in memory can help.
  const data = openLocalData({ database, documents: openDocuments(database, Date.now), tree });
  const parse = vi.spyOn(JSON, 'parse');
  expect((await data.look('goals/a'))?.userId).toBe('ann');
  // The record has over 300,000 letters, so a longest parsed text below 100,000 shows that it was
  // not parsed whole. The 0 covers the case that nothing was parsed.
  expect(Math.max(0, ...parse.mock.calls.map(([text]) => text.length))).toBeLessThan(100_000);
  parse.mockRestore();
});

test('of dozens that are read at once each begins only when nobody has waited long', async () => {
  const { database, documents, tree } = open();
  let [inOneTurn, most, isOver] = [0, 0, false];
  // Wraps a method of the store so that each call blocks for 15 ms and is counted within the
  // current round. `most` keeps the highest count over all three ways of reading.
  const work = <Result>(read: (path: string) => Result) => {
    return (path: string): Result => {
      for (const end = performance.now() + 15; performance.now() < end; );
      most = Math.max(most, ++inOneTurn);
      return read(path);
    };
  };
  const slow = { ...documents, get: work(documents.get), look: work(documents.look) };
  const data = openLocalData({ database, documents: slow, tree }, new HeldResult('here'));
  const beginTurn = () => {
    inOneTurn = 0;
    if (!isOver) setImmediate(beginTurn);
  };
  beginTurn();
  const paths = Array.from({ length: 30 }, (_, n) => `goals/${n}`);
  await Promise.all(paths.map((path) => data.read(path)));
  await Promise.all(paths.map(data.look));
  await Promise.all(paths.map((path) => data.readPart(path, (whole) => whole)));
  isOver = true;
  expect(most).toBeLessThan(5);
});

test('who reads something has their turn also while others use up each round before them', async () => {
  const { data } = open();
  let [rounds, isOver] = [0, false];
  const takeRound = () => {
    // The limit ends the rounds even if the read never gets its turn, so the test fails by its
    // count and does not hang.
    if (isOver || ++rounds > 50) return;
    void letOthersIn('pages');
    for (const end = performance.now() + 15; performance.now() < end; );
    setImmediate(takeRound);
  };
  takeRound();
  await data.read('goals/a');
  isOver = true;
  expect(rounds).toBeLessThan(20);
});

test('of thousands of records parts come in their order, which is not made in one go', async () => {
  const { data, documents } = open();
  // 7919 and 3000 have no common factor, so each number below 3000 comes up once, but out of
  // order: 0000, 1919, 0838. Padding makes the order of the texts that of the numbers.
  const ids = Array.from({ length: 3000 }, (_, n) => `${(n * 7919) % 3000}`.padStart(4, '0'));
  documents.commit(ids.map((id) => ({ kind: 'set', path: `goals/${id}`, fields: {} })));
  const sort = vi.spyOn(Array.prototype, 'sort');
  const found = await data.find({ collection: 'goals', pick: () => ({}) });
  // A mocked `sort` records the list it was called on, so this is the longest list sorted in one
  // go.
  const longest = Math.max(0, ...sort.mock.contexts.map((list) => (list as unknown[]).length));
  sort.mockRestore();
  expect(found.map(({ id }) => id)).toEqual(ids.sort());
  expect(longest).toBeLessThan(1000);

  // Whoever takes some at a time, until none is left, would otherwise go through all of them again and again.
  const read = vi.spyOn(StoredDocument.prototype, 'fields', 'get');
  expect(await data.find({ collection: 'goals', pick: () => ({}), limit: 10 })).toHaveLength(10);
  expect(read.mock.calls.length).toBeLessThan(1000);
  read.mockRestore();
});

test('what fails in the middle leaves no trace, in memory or on the disk', async () => {
  const { folder, database, documents, data, tree } = open();
  await data.change(async (change) => change.set('notes/a', { text: 'old', extra: 1 }));
  const told: string[] = [];
  documents.onStored((changes) => told.push(...changes.map(({ path }) => path)));
  // Throws during the commit, when the merge of `notes/a` belongs to the same change. That merge
  // and the tree entry must be undone with it.
  documents.onCommit((changes) => {
    if (changes.some(({ path }) => path === 'notes/bad')) throw new Error('no');
  });

  const spoilt = data.change(async (change) => {
    change.merge('notes/a', { text: 'new' });
    change.set('notes/bad', {});
    change.setTree('place', 1);
  });
  await expect(spoilt).rejects.toThrow('no');
  await data.change(async (change) => change.merge('notes/b', { text: 'new', extra: undefined }));

  const expected = [{ text: 'old', extra: 1 }, { text: 'new' }];
  expect((await data.find({ collection: 'notes' })).map((each) => each.data)).toEqual(expected);
  expect([told, tree.get('place')]).toEqual([['notes/b'], null]);
  database.close();
  const again = open(folder);
  expect((await again.data.find({ collection: 'notes', isGroup: true })).map((each) => each.data)).toEqual(expected);
  // Strictly greater although nothing was written in between, so a version from before a restart
  // is never given out again after it.
  expect(again.documents.version).toBeGreaterThan(documents.version);
});

test('secrets in early records move to where only their owner reads them', async () => {
  const { data } = open();
  await data.change(async (change) => {
    change.set('users/ann', { name: 'Ann', gObject: { refresh_token: 'old' }, fcmToken: 'phone' });
    // The owner's record has `gObject` already, as null. What stands there wins over the old
    // value, and only `fcmToken`, which is missing there, is moved.
    change.set('users/ann/private/integrations', { gObject: null });
    change.set('goals/garden', { latestComment: 'The key is below the mat' });
    change.set('goals/shed', { lastUpdateDesc: 'ann@norim.test added a new task' });
  });
  await hidePrivateFields(data);
  for (const path of ['goals/garden', 'goals/shed'])
    expect(await data.read(path)).toEqual({ latestComment: null, lastUpdateDesc: null });
  expect(await data.read('users/ann')).toEqual({ name: 'Ann', gObject: null, fcmToken: null });
  expect(await data.read('users/ann/private/integrations')).toEqual({ gObject: null, fcmToken: 'phone' });
});

test('whatever somebody has put into one early record, the backend starts after an update, and does all others', async () => {
  const { folder, database, documents } = open();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const store = (path: string, fields: Fields) => documents.commit([{ kind: 'set', path, fields }]);
  for (const id of ['a', 'b']) {
    const title = toValue(id);
    // A field named `toString` hides the inherited method, so turning this value into a string
    // throws. Counting must replace it without doing so.
    store(`goals/${id}`, { title, totalUsers: { mapValue: { fields: { toString: { nullValue: null } } } } });
    store(`goals/${id}/users/ann`, toFields({ status: 'PENDING' }));
    store(`goals/${id}/users/bob`, toFields({ status: 'ACCEPTED' }));
  }
  const long = 'x'.repeat(1_200_000);
  store('users/ann', toFields({ name: 'Ann', gObject: long }));
  // Moving Ann's `gObject` here would put 2,400,000 letters into one record. Hers is the one that
  // fails, and Bob, who comes after her, must still be done.
  store('users/ann/private/integrations', toFields({ calendly: long }));
  store('users/bob', toFields({ name: 'Bob', gObject: 'old' }));
  database.close();

  const { data } = open(folder);
  await hidePrivateFields(data);
  await learnInvitations(data);
  expect(await data.read('users/bob')).toEqual({ name: 'Bob', gObject: null });
  expect(await data.read('goals/b')).toEqual({ title: 'b', totalUsers: 2, totalInvited: 1 });
  // Two logged values in all, the second naming Ann's record: the odd `totalUsers` of the goals
  // has caused no error.
  expect(log.mock.calls.flat().map(String)).toEqual([expect.any(String), expect.stringContaining('users/ann')]);
  log.mockRestore();
});

test('one folder serves one process at a time', () => {
  const { folder, database } = open();
  expect(() => openDatabase(folder)).toThrow(/locked/);
  database.close();
  openDatabase(folder).close();
});

test('tiny things in the tree count with the room that they take, also while they are read', async () => {
  const { tree } = open();
  const tiny = Object.fromEntries(Array.from({ length: 2000 }, (_, n) => [`n${n}`, { is: true }]));
  tree.update(tree.prepare({ '/tiny': tiny }));
  const held = new HeldResult('here');
  await held.find(() => tree.read('/tiny'));
  // Reading yields numbers of letters, or nothing, on its way. As text the 2000 entries have only
  // about 40,000 letters, yet over 300,000 are announced, since each small object takes room of
  // its own.
  const most = Math.max(...[...tree.read('/tiny')].map((letters) => letters ?? 0));
  expect([held.letters > 400_000, most > 300_000]).toEqual([true, true]);
  held.letGo();
});

test('a long list in the tree is begun only by who has room for it', () => {
  const { tree } = open();
  const order = Array.from({ length: 1500 }, (_, rank) => ({ id: `task${rank}`, rank }));
  tree.update(tree.prepare({ '/order': order }));
  const parse = vi.spyOn(JSON, 'parse');
  // Leaving the loop ends the reading at the first announcement above 262,144 letters. That no
  // parsing has happened by then shows that the size is told before the list is built.
  for (const letters of tree.read('/order')) if (letters && letters > 256 * 1024) break;
  const { length } = parse.mock.calls;
  parse.mockRestore();
  expect(length).toBe(0);
});

test('of long documents only those are taken apart that may belong to what is found, and have room there', async () => {
  const { data, documents } = open();
  const details = 'x'.repeat(30_000);
  for (let n = 0; n < 8; n++) {
    // The even ones match. `t1` does not, but has `isDone: true` inside `copy`, so its text alone
    // can't rule it out and it must be taken apart.
    const fields = { isDone: n % 2 === 0, details, ...(n === 1 && { copy: { isDone: true } }) };
    documents.commit([{ kind: 'set', path: `tasks/t${n}`, fields: toFields(fields) }]);
  }
  const apart = vi.spyOn(StoredDocument.prototype, 'fields', 'get');
  const find = async (letters: number) => {
    apart.mockClear();
    const found = await data.find({ collection: 'tasks', where: [['isDone', '==', true]], ...upTo({ letters }) });
    const read = new Set(apart.mock.contexts.map((document) => (document as StoredDocument).id));
    return [found.map(({ id }) => id), [...read].sort()];
  };
  expect(await find(1_000_000)).toEqual([
    ['t0', 't2', 't4', 't6'],
    ['t0', 't1', 't2', 't4', 't6'],
  ]);
  // Room for two documents of 30,000 letters, so `t4` is not even taken apart. This search must
  // come second, because the first one has already found out about `t1`.
  expect(await find(70_000)).toEqual([
    ['t0', 't2'],
    // Of the one in between it is known by now.
    ['t0', 't2'],
  ]);
  apart.mockRestore();
});

test('records full of tiny values take as much room as others that take as long to read', async () => {
  const { data, documents } = open();
  const store = (id: string, list: unknown[]) =>
    documents.commit([{ kind: 'set', path: `tasks/${id}`, fields: toFields({ list }) }]);
  for (let n = 0; n < 5; n++) {
    store(`people${n}`, Array(200).fill('x'.repeat(28)));
    // An empty object is two letters of text, so by length alone all ten records would fit into
    // 100,000. Counted by the room they take, only two of these fit after the five others, which
    // come first by their ids.
    store(`tiny${n}`, Array(250).fill({}));
  }
  const found = await data.find({ collection: 'tasks', ...upTo({ letters: 100_000 }) });
  expect(found.map(({ id }) => id)).toEqual(['people0', 'people1', 'people2', 'people3', 'people4', 'tiny0', 'tiny1']);
});
