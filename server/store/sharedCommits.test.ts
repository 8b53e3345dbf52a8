/*
 * Starts a backend in a temporary folder for each test and measures how its writes share commits
 * and let one another in. Commits are read straight from SQLite's write-ahead log, before and
 * after a piece of work, and the difference is what the work cost. Two tests leave account
 * deletions running unawaited and see how much vanishes while one other write waits for its turn.
 * The last ones check that deletion goes through long lists completely, once and with breaks.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startBackend } from '../app';
import { forgetPerson } from '../forgetPerson';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';

const DAY = 24 * 60 * 60 * 1000;
/**
 * A piece of work repeated this often may take less than a third as many commits: 300 calls have
 * to fit into at most 99.
 */
const MANY = 300;

/** In the log that the database writes first, each one's last page tells the new length of the file. */
async function countCommits(folder: string): Promise<number> {
  const log = await readFile(join(folder, 'norim.db-wal'));
  // The log's header holds the page size at byte 8, and the frames begin behind its 32 bytes. With
  // pages of 4096 bytes they stand at 32, 4152, 8272 and so on, as each has 24 bytes of its own in
  // front of its page.
  const page = log.readUInt32BE(8);
  let commits = 0;
  for (let at = 32; at < log.length; at += 24 + page) if (log.readUInt32BE(at + 4)) commits += 1;
  return commits;
}

const start = (folder: string, now = Date.now) =>
  startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'none' }), now);

test('all wait while something goes to the disk, so nobody has it write each of their small things alone', async () => {
  const folder = temporaryFolder();
  let time = Date.now();
  const { backend, close } = await start(folder, () => time);
  const { accounts, objects, database } = backend;
  const { uid = '', tokenRound = 0 } = (await accounts.create({ email: 'eve@example.test' })) ?? {};
  const file = (name: string) => ({ name, type: 'text/plain', cache: '' });
  // Gives back a function instead of starting at once, so that the commits can be counted first.
  // All 300 calls are then made in the same turn, before any is awaited, which lets them share a
  // commit.
  const many = (work: (name: string) => Promise<unknown>) => () =>
    Promise.all(Array.from({ length: MANY }, (_, i) => work(`name${i}`)));
  const expectFewCommits = async (work: () => Promise<unknown>) => {
    const before = await countCommits(folder);
    await work();
    expect((await countCommits(folder)) - before).toBeLessThan(MANY / 3);
  };

  await expectFewCommits(many((name) => accounts.change(uid, { name })));
  await expectFewCommits(many(() => accounts.sessions.createTicket('session', { uid, email: '' })));
  await expectFewCommits(many(() => accounts.sessions.begin({ uid, tokenRound })));
  await expectFewCommits(many((name) => objects.put(file(name), uid, Buffer.from('hello'))));
  await expectFewCommits(many((name) => objects.begin(file(name), uid)));
  // Moves the backend's own clock, which reads this variable. The 300 uploads begun above are old
  // now, and the next one to begin leads to their removal.
  time += 8 * DAY;
  await expectFewCommits(async () => {
    await objects.begin(file('late'), uid);
    const left = database.sql.prepare('SELECT name FROM uploads').pluck();
    // The removal may go on after the new upload has begun. Without this wait its commits would be
    // missing from the second count.
    await expect.poll(() => left.all()).toEqual(['late']);
  });
  await expectFewCommits(() => forgetPerson(backend, uid));
  expect(objects.uploadedBy(uid)).toEqual([]);
  await close();
});

test('who signs in waits only for a few of the large records of twenty people who delete their accounts', async () => {
  const { backend, close } = await start(temporaryFolder());
  const { accounts, documents } = backend;
  const ann = await accounts.create({ email: 'ann@example.test' });
  const fields = { text: { stringValue: 'x'.repeat(900_000) } };
  const eves = Array.from({ length: 20 }, (_, n) => `eve${n}`);
  const records = eves.flatMap((uid) => Array.from({ length: 10 }, (_, n) => `users/${uid}/agenda/${n}`));
  for (const path of records) documents.commit([{ kind: 'set', path, fields }]);
  const left = () => records.filter((path) => documents.versionOf(path)).length;

  // Not awaited until the end: the sign-ins below have to run while the records disappear.
  const forgetting = Promise.all(eves.map((uid) => forgetPerson(backend, uid)));
  let most = 0;
  for (let before = left(); before; before = left()) {
    await accounts.sessions.begin({ uid: ann?.uid ?? '', tokenRound: 0 });
    // What went during this one sign-in. Of the 200 records, fewer than 30 may go before it has
    // its turn.
    most = Math.max(most, before - left());
  }
  expect(most).toBeLessThan(30);
  await forgetting;
  await close();
});

test('who signs in waits only for a few of the tasks that eighty of them have ticked off', async () => {
  const { backend, close } = await start(temporaryFolder());
  const { database, tree } = backend;
  const tasks = Object.fromEntries(Array.from({ length: 1000 }, (_, n) => [`task${n}`, 'x'.repeat(1500)]));
  const eves = Array.from({ length: 80 }, (_, n) => `eve${n}`);
  for (const uid of eves) tree.update(tree.prepare({ [`completed_tasks/${uid}/completed_tasks/2026-12-29`]: tasks }));
  const count = database.sql.prepare('SELECT count(*) FROM tree').raw();
  const left = () => (count.get() as [number])[0];

  const forgetting = Promise.all(eves.map((uid) => forgetPerson(backend, uid)));
  let most = 0;
  while (left()) {
    await pause(5);
    const before = left();
    // The count is taken again inside the write, so the difference is what was deleted while it
    // stood in line. What goes during the pause isn't counted, since `before` is read after it.
    most = Math.max(most, before - (await database.writeSoon(left)));
  }
  expect(most).toBeLessThan(7000);
  await forgetting;
  await close();
});

test('whoever deletes their account waits in line for no place where they have nothing', async () => {
  const folder = temporaryFolder();
  const { backend, close } = await start(folder);
  // At its start the backend notes some things down by itself.
  const commits = async () => {
    const before = await countCommits(folder);
    await backend.tree.clear('calendars/ann');
    return (await countCommits(folder)) - before;
  };
  // Asked again until one call adds no commit, as those of the start may still fall between the
  // two counts.
  await expect.poll(commits).toBe(0);
  await close();
});

test('nobody waits until all files of somebody are listed who deletes their account', async () => {
  const { backend, close } = await start(temporaryFolder());
  const { database, objects } = backend;
  database.sql.exec(`
    WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 10100)
    INSERT INTO objects SELECT 'file' || n, 'text/plain', '', 'eve', 1, n, 0, 0, 1, 'none' || n FROM numbers`);
  // One of the first is shown to others, and stays.
  backend.documents.commit([{ kind: 'set', path: 'goals/g/images/i', fields: { url: { stringValue: '/o/file1?' } } }]);
  // The list ends at 10,000 though there are 10,100 files, so deleting just what one call lists
  // would leave a hundred behind.
  expect(objects.uploadedBy('eve')).toHaveLength(10_000);
  await forgetPerson(backend, 'eve');
  expect(objects.uploadedBy('eve')).toEqual(['file1']);
  await close();
});

test('whoever deletes their account has thousands of habits of others looked through once, and lets others in meanwhile', async () => {
  const { backend, close } = await start(temporaryFolder());
  const { documents } = backend;
  const goalId = { stringValue: 'g' };
  for (let n = 0; n < 100; n++) {
    documents.commit([{ kind: 'set', path: `goals/g/routine/${n}`, fields: {} }]);
    documents.commit([{ kind: 'set', path: `users/eve/timeline/${n}`, fields: { goalId } }]);
  }
  const looks: string[] = [];
  let [inARow, most] = [0, 0];
  const pathsBelow = (path: string, limit: number) => {
    // The first look of a row arranges for the count to fall back to 0 as soon as the event loop
    // gets a turn. So `most` becomes the longest row of looks without a break.
    if (!inARow) setImmediate(() => (inARow = 0));
    most = Math.max(most, ++inARow);
    looks.push(path);
    // Keeps the thread busy for a millisecond, so that thirty looks in a row would hold up
    // everybody for some 30 ms.
    for (const end = performance.now() + 1; performance.now() < end; );
    return documents.pathsBelow(path, limit);
  };
  await forgetPerson({ ...backend, documents: { ...documents, pathsBelow } }, 'eve');
  // All 100 entries of the timeline name the same goal. Looking through its 100 habits anew for
  // each would make 10,000 looks.
  expect(looks.filter((path) => path.startsWith('goals/g/routine/'))).toHaveLength(100);
  expect(most).toBeLessThan(30);
  await close();
});
