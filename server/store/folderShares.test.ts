/*
 * Fills folders by real commits until `boundShares` refuses for want of room, then checks that
 * somebody else, or the owner, can still write there. The tests share one database and its hooks,
 * and what was counted of a collection is kept between commits, so each needs folder names of its
 * own. Sizes are chosen against the limits: a document counts its bytes plus 500, but at least
 * 2,000, and members who belong together may add until the whole collection plus half of their
 * part passes its limit.
 */
import { afterAll, expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { boundShares } from './folderShares';
import { toFields } from './values';
import { noteVisitors } from './visitors';

const database = openDatabase(temporaryFolder());
const documents = openDocuments(database, Date.now);
noteVisitors(database, documents);
boundShares(database, documents);
afterAll(() => {
  database.close();
});

// Invited, the twelve accounts form one chain that starts at ann; otherwise they have no entry
// among the folder's users and count as people who came by themselves. Both ways they share one
// allowance, and bob, whom ann has asked in, has another.
test.each([
  ['by invitations', true],
  ['by an open door', false],
])('whoever brings a dozen accounts %s leaves room for the owner and their friends', (folder, isInvited) => {
  const set = (path: string, plain: object) => ({
    kind: 'set' as const,
    path: `goals/${folder}${path}`,
    fields: toFields({ ...plain }),
  });
  const accounts = Array.from({ length: 12 }, (_, n) => `eve${n}`);
  // `eve3` names `eve2`, and so on down to `eve0`, who names ann: `guideOf` follows this and
  // answers `eve0` for all twelve.
  const invited = accounts.map((uid, n) => ({ uid, invitedBy: n ? `eve${n - 1}` : 'ann' }));
  const members = [{ uid: 'bob', invitedBy: 'ann' }, ...(isInvited ? invited : [])];
  documents.commit([
    set('', { userId: 'ann' }),
    ...members.map(({ uid, invitedBy }) => set(`/users/${uid}`, { status: 'ACCEPTED', invitedBy })),
  ]);
  const write = (writer: string, id: string, letters: number) =>
    documents.commit([set(`/task/${id}`, { text: 'x'.repeat(letters) })], { writer });
  // Empty tasks count 2,000 each, so these make 1,000,000, which is no longer below `UNCOUNTED`:
  // the next member's write that adds something has the collection counted.
  documents.commit(
    Array.from({ length: 500 }, (_, i) => set(`/task/short${i}`, {})),
    { writer: 'ann' },
  );
  const fill = (writer: string, letters: number) => {
    for (let n = 0; n < 100; n++) write(writer, `${writer}_${letters}_${n}`, letters);
  };
  // The first account gets 17 long tasks in: 32.3 million, with ann's 1 million and half of 32.3
  // added, make 49.5 of 50 million. The others get in no long ones, but five of 90,000 letters
  // each, as 500,000 stay free for each writer while the folder is at most nine tenths full.
  for (const uid of accounts)
    for (const letters of [1_900_000, 90_000]) expect(() => fill(uid, letters)).toThrow('room');
  // A round makes each task at most 900 bytes larger, which is below `SMALL` and so passes as an
  // edit. What ends it is the sum: a round adds up to 450,000, and the writer has 2,500,000 for
  // edits.
  const edit = () => {
    for (let n = 0; n < 100; n++)
      documents.commit(
        Array.from({ length: 500 }, (_, i) => set(`/task/short${i}`, { text: 'x'.repeat(n * 900) })),
        { writer: 'eve1' },
      );
  };
  expect(edit).toThrow('room');
  // Nothing of bob's stands among the tasks yet, so 1,500,000 and half of it still fit. As the
  // owner, ann isn't bound at all.
  for (const uid of ['bob', 'ann']) write(uid, uid, 1_500_000);

  // Once its owner has made room, and it has filled again, all is ticked off as before.
  const change = (writer: string, text: string) =>
    documents.commit(
      Array.from({ length: 500 }, (_, i) => set(`/task/short${i}`, { text })),
      { writer },
    );
  // The ids that `fill` gave to the long tasks. Twenty for each account are enough, as no more
  // than 17 got in.
  const theirs = accounts.flatMap((uid) => Array.from({ length: 20 }, (_, n) => `${uid}_1900000_${n}`));
  for (const id of theirs) documents.commit([{ kind: 'delete', path: `goals/${folder}/task/${id}` }]);
  change('ann', '');
  // The first of these writes finds so much free that `boundShares` forgets the edits it has added
  // up.
  for (const letters of [1_900_000, 90_000]) expect(() => fill('eve2', letters)).toThrow('room');
  change('eve1', 'x'.repeat(900));
});

test('a member adds no more tiny tasks than pages can go through at once', () => {
  documents.commit([{ kind: 'set', path: 'goals/tiny', fields: toFields({ userId: 'ann' }) }]);
  const add = (writer: string, part: number) =>
    documents.commit(
      Array.from({ length: 500 }, (_, n) => ({ kind: 'set', path: `goals/tiny/task/${part}_${n}`, fields: {} })),
      { writer },
    );
  // Each commit counts 1,000,000. After 33 of them eve's part and half of it make 49.5 million;
  // the 34th would bring that to 51.
  const fill = () => {
    for (let part = 0; part < 40; part++) add('eve', part);
  };
  expect(fill).toThrow('room');
  add('ann', 40);
});

test.each(['users', 'task'])(
  'one who came by a link and fills a folder leaves a little for all others who did: %s',
  (part) => {
    const folder = `linked_${part}`;
    const add = (writer: string, count: number, name: string, text = '') =>
      documents.commit(
        Array.from({ length: count }, (_, n) => ({
          kind: 'set',
          path: `goals/${folder}/${part}/${writer}${name}${n}`,
          fields: toFields({ text }),
        })),
        { writer },
      );
    documents.commit([{ kind: 'set', path: `goals/${folder}`, fields: toFields({ userId: 'ann' }) }]);
    // 800,000 is still below `UNCOUNTED`, so this passes unchecked, although it is more than the
    // 500,000 that are kept free for each.
    add('cyd', 400, '');
    const fill = (count: number) => {
      for (let times = 0; times < 40; times++) add('eve', count, `${count}_${times}_`);
    };
    // Steps of 1,000,000, then 40,000, then 2,000 bytes close the gap until not one more document
    // fits.
    for (const count of [500, 20, 1]) expect(() => fill(count)).toThrow('room');
    // 200,000 is within the 500,000 kept for each; 300 documents more would make it 800,000.
    add('bob', 100, '');
    expect(() => add('bob', 300, 'more')).toThrow('room');
    // Who has done much there goes on with it.
    const edit = () => {
      for (let letters = 900; letters < 20_000; letters += 900) add('eve', 500, '500_0_', 'x'.repeat(letters));
    };
    expect(edit).toThrow('room');
    // With more than 500,000 there, cyd can only edit: this one grows from 2,000 to a little over
    // 2,500. Below nine tenths each writer has a sum of edits of their own, so it doesn't matter
    // that eve's is used up.
    add('cyd', 1, '', 'x'.repeat(2000));
  },
);

test('fifty accounts of one network leave room in an open folder for whoever joins it from elsewhere', async () => {
  const set = (path: string, plain: object) => ({ kind: 'set' as const, path, fields: toFields({ ...plain }) });
  documents.commit([set('goals/park', { userId: 'ann', access_level: 'PUBLIC' })]);
  const write = (network: string, writer: string, path: string, plain: object) =>
    database.writeSoon(() => documents.commit([set(`goals/park/${path}`, plain)], { writer }), network);
  const join = (network: string, writer: string) =>
    write(network, writer, `users/${writer}`, { status: 'ACCEPTED', hasSelfJoined: true });
  const fill = async (network: string, writer: string, text: string) => {
    for (let n = 0; n < 30; n++) await write(network, writer, `task/${writer}${text.length}_${n}`, { text });
  };
  for (let n = 0; n < 50; n++) {
    await join('crowd', `eve${n}`);
    // Here the 500,000 belong to the network as a whole, so each account after the first is
    // refused at once. With so much for each of them, they would fill the folder past the 45
    // million up to which anything is kept free, and bob would find nothing.
    for (const letters of n ? [490_000] : [1_900_000, 490_000])
      await expect(fill('crowd', `eve${n}`, 'x'.repeat(letters))).rejects.toThrow('room');
  }
  await join('home', 'bob');
  await write('home', 'bob', 'task/bobs', { text: 'x'.repeat(490_000) });
});

test('a member makes no more habits than can stand in the day of all others', () => {
  documents.commit([{ kind: 'set', path: 'goals/habits', fields: toFields({ userId: 'ann' }) }]);
  const make = (writer: string, part: number) =>
    documents.commit(
      Array.from({ length: 500 }, (_, n) => ({ kind: 'set', path: `goals/habits/routine/${part}_${n}`, fields: {} })),
      { writer },
    );
  // Habits may take 10,000,000. Six commits make 9 million with their half added, the seventh
  // would make 10.5.
  const fill = () => {
    for (let part = 0; part < 8; part++) make('eve', part);
  };
  expect(fill).toThrow('room');
  make('ann', 8);
});

test('a member makes no more rules than each change of a task can read', () => {
  const set = (path: string, plain: object) => ({ kind: 'set' as const, path, fields: toFields({ ...plain }) });
  documents.commit([set('goals/rules', { userId: 'ann' })]);
  const add = (writer: string, id: number) =>
    documents.commit([set(`goals/rules/automations/${writer}${id}`, { text: 'x'.repeat(900_000) })], { writer });
  const fill = () => {
    for (let id = 0; id < 6; id++) add('eve', id);
  };
  expect(fill).toThrow('room');
  add('ann', 1);
});

test('a visitor fills no line of those who change a task, with rules as long as can be', () => {
  const set = (path: string, plain: object) => ({ kind: 'set' as const, path, fields: toFields({ ...plain }) });
  const member = { status: 'ACCEPTED', invitedBy: 'ann' };
  documents.commit([set('goals/line', { userId: 'ann' }), set('goals/line/users/bob', member)]);
  const add = (writer: string, id: number) =>
    documents.commit([set(`goals/line/automations/${writer}${id}`, { text: 'x'.repeat(90_000) })], { writer });
  // Nobody has brought eve, so 750,000 is the limit: five rules make some 680,000 with their half,
  // and a sixth is too much. For bob, asked in by the owner, it is 5,000,000.
  const fill = () => {
    for (let id = 0; id < 9; id++) add('eve', id);
  };
  expect(fill).toThrow('room');
  for (let id = 0; id < 9; id++) add('bob', id);
});

test('a visitor leaves no more rules behind than the owner takes away one by one', () => {
  const make = (from: number, to: number) => {
    const ids = Array.from({ length: to - from }, (_, n) => from + n);
    const rules = ids.map((id) => ({ kind: 'set' as const, path: `goals/door/automations/${id}`, fields: {} }));
    documents.commit(rules, { writer: 'eve' });
  };
  // It is their number that counts here. The refused commit must leave none of its 51 behind, or
  // the 50 below would be mere changes.
  expect(() => make(0, 51)).toThrow('room');
  make(0, 50);
  expect(() => make(50, 51)).toThrow('room');
  // Those that are there can be changed.
  make(0, 50);
});

test('to count a folder in which somebody makes tasks without end takes no longer than to count a full one', () => {
  const text = 'x'.repeat(1_100_000);
  /** Milliseconds of the processor: a busy machine lets tests wait. */
  const refuse = (folder: string, tasks: number, length = 2) => {
    documents.commit([{ kind: 'set', path: `goals/${folder}`, fields: toFields({ userId: 'ann' }) }]);
    // Written past `documents`, so no hook sees these rows and the folder stays uncounted until
    // eve's text, longer than `UNCOUNTED`, arrives. `printf` pads '{}' with spaces on the left,
    // which is still JSON.
    database.sql.exec(`
      WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${tasks})
      INSERT INTO documents (collection, id, collectionGroup, fields, created, updated, writer)
      SELECT 'goals/${folder}/task', n, 'task', printf('%${length}s', '{}'), 1, 1, 'ann' FROM numbers`);
    const start = process.cpuUsage();
    const fields = toFields({ text });
    expect(() =>
      documents.commit([{ kind: 'set', path: `goals/${folder}/task/eve`, fields }], { writer: 'eve' }),
    ).toThrow('room');
    const { user, system } = process.cpuUsage(start);
    return (user + system) / 1000;
  };
  const full = refuse('full', 120_000);
  // Counting stops at 60,000,000 bytes: after 30,000 tasks of 2,000, or some 30 of 2,000,000,
  // whatever lies behind them.
  expect(refuse('endless', 800_000)).toBeLessThan(3 * full);
  expect(refuse('long', 250, 2_000_000)).toBeLessThan(3 * full);
});

test('whoever writes at once into many folders that nobody has counted keeps others waiting for a few of them alone', () => {
  const folders = Array.from({ length: 25 }, (_, n) => `many${n}`);
  const write = (writer: string, id: string, letters: number) =>
    documents.commit(
      folders.map((folder) => ({
        kind: 'set',
        path: `goals/${folder}/task/${id}`,
        fields: toFields({ text: 'x'.repeat(letters) }),
      })),
      { writer },
    );
  for (const folder of folders) {
    documents.commit([{ kind: 'set', path: `goals/${folder}`, fields: toFields({ userId: 'ann' }) }]);
    database.sql.exec(`
      WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 20000)
      INSERT INTO documents (collection, id, collectionGroup, fields, created, updated, writer)
      SELECT 'goals/${folder}/task', n, 'task', '{}', 1, 1, 'ann' FROM numbers`);
  }
  // Seven times 150,500 takes each folder past `UNCOUNTED`, but an owner's writes don't start a
  // count. That is left to eve, whose own id, "e", is missing here.
  for (const id of 'abcdfgh') write('ann', id, 150_000);
  expect(() => write('eve', 'e', 1)).toThrow('try again');
  // Those are known by now.
  const tries = folders.map(() => {
    try {
      return !!write('eve', 'e', 1);
    } catch {
      return false;
    }
  });
  // A refused try keeps the folders it has counted and gets at least one further, so 25 tries are
  // enough for 25 folders.
  expect(tries.at(-1)).toBe(true);
});
