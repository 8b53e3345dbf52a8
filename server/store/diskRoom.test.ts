/*
 * Shows what openDiskRoom takes and refuses, by itself and through the database, the accounts and
 * a whole backend. In most tests the disk is a plain object whose free bytes are set by hand or
 * follow from the pages of the database, so it runs full without a real one doing so. A refusal
 * carries the code ENOSPC, and its message tells two reasons apart: a network `has filled` too
 * much, or the disk has `less than` what must stay. The bounds follow from freeDisk, of which
 * files leave all, documents a quarter and deletions an eighth.
 */
import { statfsSync } from 'node:fs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY } from '@/dates/rules/days';
import type { Plain } from '../access/caller';
import { startBackend } from '../app';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';
import { type Account, openAccounts } from './accounts';
import { openDatabase } from './database';
import { openDiskRoom } from './diskRoom';
import { openDocuments } from './documents';
import { setOf, type Write } from './writes';

const MEGABYTE = 1e6;
const numbers = (count: number) => Array.from({ length: count }, (_, n) => n);
/**
 * With a block size of 1, bavail is the free bytes themselves. As files is 0, the room skips its
 * rule for the number of files and never uses blocks.
 */
const diskWith = (free: number) => ({ bavail: free, bsize: 1, blocks: 25_000 * MEGABYTE, files: 0, ffree: 0 });

test('who fills the disk is refused while others still have room, and may go on once they have deleted', async () => {
  const disk = { size: 40 * MEGABYTE };
  const settings = { dataFolder: '', freeDisk: 8 };
  // This function reads `pages`, a const that is set three lines below. Nothing may ask for the
  // disk before that, or it throws as uninitialised. What the database grows by is gone from the
  // 40 MB at once.
  const room = openDiskRoom(settings, () => diskWith(disk.size - pages() * 4096));
  const database = openDatabase(temporaryFolder(), room);
  const count = database.sql.prepare('PRAGMA page_count').raw();
  const pages = () => (count.get() as [number])[0];
  const documents = openDocuments(database, Date.now);
  const write = (path: string, letters: number, network: string, letter = 'x') =>
    database.writeSoon(() => {
      const fields = { text: { stringValue: letter.repeat(letters) } };
      documents.commit([letters ? { kind: 'set', path, fields } : { kind: 'delete', path }], { writer: 'eve' });
    }, network);
  const fill = async (network: string) => {
    for (let n = 0; n < 100; n++) await write(`notes/${network}${n}`, MEGABYTE, network);
  };

  const short = Array.from({ length: 3000 }, (_, n) => `short-${n}`);
  documents.commit(short.map((id) => ({ kind: 'set', path: `notes/${id}`, fields: {} })));
  // Documents leave 2 MB of the 8, so about 38 are there to be filled. Eve passes while x <= 3 *
  // (38 - x), which ends near 28.5 MB. Her share for a day, a twentieth of the rest, is long used
  // up by then.
  await expect(fill('eve')).rejects.toMatchObject({ code: 'ENOSPC' });
  // Neither by longer letters nor by what looks like a deletion.
  await expect(write('notes/eve0', MEGABYTE, 'eve', '€')).rejects.toMatchObject({ code: 'ENOSPC' });
  // Such a write deletes a hundred documents but brings a hundred of 900 letters. Taken for mere
  // deletions, 2.7 MB would slip in this way.
  const replaceByLonger = async () => {
    for (let n = 0; n < 3000; n += 100)
      await database.writeSoon(() => {
        for (const id of short.slice(n, n + 100))
          documents.commit([
            { kind: 'delete', path: `notes/${id}` },
            { kind: 'set', path: `notes/long-${id}`, fields: { text: { stringValue: 'x'.repeat(900) } } },
          ]);
      }, 'eve');
  };
  await expect(replaceByLonger()).rejects.toMatchObject({ code: 'ENOSPC' });
  const left = disk.size - pages() * 4096;
  expect(left).toBeGreaterThan(8 * MEGABYTE);
  // All together are over three times the rest by now, but ann has nothing noted today, and
  // nothing is within the daily share that each network has.
  await write('notes/ann', MEGABYTE, 'ann');
  expect(() => room.demand('bea', 'files')).not.toThrow();
  expect(() => room.demand('eve', 'files')).toThrow('eve has filled');

  // Nor do several fill it together.
  for (const network of ['finn', 'gil', 'hal']) await expect(fill(network)).rejects.toThrow('has filled');
  await write('notes/bea', MEGABYTE, 'bea');

  // Something else has filled it. What the database no longer holds makes room in it, though not for files.
  disk.size = pages() * 4096 + 1.5 * MEGABYTE;
  // 1.5 MB are left. Files must leave 8 MB and documents 2, so both are refused whatever the
  // network has stored before.
  expect(() => room.demand('ann', 'files')).toThrow('less than 8 MB');
  await expect(write('notes/cleo', 2 * MEGABYTE, 'cleo')).rejects.toThrow('less than 2 MB');
  // The disk shows no more room after this, as SQLite keeps emptied pages in its file. These ten
  // megabytes inside the file are what lets cleo's two in.
  for (let n = 0; n < 10; n++) await write(`notes/eve${n}`, 0, 'eve');
  await write('notes/cleo', 2 * MEGABYTE, 'cleo');
  database.close();
});

test('indexes, which take many times as much as short lists, leave room to others', async () => {
  const folder = temporaryFolder();
  const disk = { size: 20 * MEGABYTE };
  const open = () => {
    const bytes = () => pages() * 4096;
    const room = openDiskRoom({ dataFolder: '', freeDisk: 1 }, () => diskWith(disk.size - bytes()));
    const database = openDatabase(folder, room);
    const count = database.sql.prepare('PRAGMA page_count').raw();
    const pages = () => (count.get() as [number])[0];
    return { database, bytes, documents: openDocuments(database, Date.now) };
  };
  const { database, bytes, documents } = open();
  const list = numbers(48).map(String);
  // Sends 40 writes of 30 documents without waiting in between. The names are the same each time
  // for a collection, so a second call overwrites its 1200 documents, and with names of over 180
  // letters it is the index that grows.
  const store = (collection: string, fields: Plain) =>
    Promise.all(
      numbers(40).map((part) => {
        const paths = numbers(30).map((n) => `${collection}/${'x'.repeat(180)}-${part}-${n}`);
        return database.writeSoon(() => documents.commit(paths.map((path) => setOf(path, fields))), 'eve');
      }),
    );
  await store('workspaces', { admins: 'x'.repeat(1200) });
  await store('notes', { all: list });
  // Each is found by its admins, and these take no more letters than before.
  await expect(store('workspaces', { admins: list })).rejects.toMatchObject({ code: 'ENOSPC' });
  expect(bytes()).toBeLessThan(10 * MEGABYTE);

  // Somebody has searched there.
  database.sql.exec("INSERT INTO indexedFields VALUES ('notes', 'all', '')");
  database.close();
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Only setTimeout is faked, so the wait before another try can be skipped below while promises
  // and the database go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const next = open();
  await vi.waitFor(() => expect(log.mock.calls).toMatchObject([[expect.anything(), { code: 'ENOSPC' }]]));
  expect(next.bytes()).toBeLessThan(18 * MEGABYTE);

  // Searches become fast once there is room again.
  disk.size *= 10;
  vi.advanceTimersByTime(60_000);
  const unfinished = next.database.sql.prepare('SELECT * FROM indexedFields WHERE reached IS NOT NULL');
  await vi.waitFor(() => expect(unfinished.all()).toEqual([]), 10_000);
  next.database.close();
});

test('whoever has filled most of the disk with pictures still writes down what there is to do', () => {
  const room = openDiskRoom({ dataFolder: '', freeDisk: 8 }, () => diskWith(20 * MEGABYTE));
  // The room is just told of these, the disk stays at 20 MB. For files 12 remain after the 8, and
  // 80 is over 3 * 12. For documents 18 remain: 80 is over 54 too, but the second rule leaves
  // files out, and 0 is within 18 / 4.
  room.note('home', 'files', 80 * MEGABYTE);
  expect(() => room.demand('home', 'files')).toThrow('home has filled');
  expect(() => room.demand('home', 'documents')).not.toThrow();
  room.note('home', 'documents', 80 * MEGABYTE);
  expect(() => room.demand('home', 'documents')).toThrow('home has filled');
});

test('whoever has filled most of the disk with films leaves room for the photos of others, however much they write', () => {
  const disk = { free: 6000 * MEGABYTE };
  const room = openDiskRoom({ dataFolder: '', freeDisk: 1000 }, () => diskWith(disk.free));
  const fill = (what: 'files' | 'documents') => {
    for (;;) {
      room.demand('eve', what);
      room.note('eve', what, 10 * MEGABYTE);
      disk.free -= 10 * MEGABYTE;
    }
  };
  // Files stop at 3760 MB: at 3750 the rest is 5000 - 3750 = 1250, and three times that is just
  // enough for one more round.
  expect(() => fill('files')).toThrow('eve has filled');
  // Documents leave 250 MB instead of 1000, so they go on until 4320 MB are filled in all. Of the
  // 1680 still free, 680 are beyond what files must leave.
  expect(() => fill('documents')).toThrow('eve has filled');
  expect(() => room.demand('ann', 'files')).not.toThrow();
});

test('whoever fills the disk day after day leaves room for the photos of others for weeks', () => {
  const disk = { free: 40_000 * MEGABYTE };
  const clock = vi.spyOn(performance, 'now');
  onTestFinished(() => clock.mockRestore());
  // Set before the room is opened, as that takes the end of its first day from this clock. So `day
  // * DAY` below falls right on the turn of a day.
  clock.mockReturnValue(0);
  const room = openDiskRoom({ dataFolder: '', freeDisk: 1000 }, () => diskWith(disk.free));
  const fill = () => {
    for (;;) {
      room.demand('eve', 'files');
      room.note('eve', 'files', 10 * MEGABYTE);
      disk.free -= 10 * MEGABYTE;
    }
  };
  // The first day ends at 29,260 MB. On the second these count as nine tenths, 26,334, so about
  // 730 MB more are taken instead of three quarters of the rest.
  for (let day = 0; day < 21; day++) {
    clock.mockReturnValue(day * DAY);
    expect(fill).toThrow('eve has filled');
  }
  expect(() => room.demand('ann', 'files')).not.toThrow();
});

test('strangers who sign up leave the last room to those who sign in', async () => {
  const disk = { free: 9 * MEGABYTE };
  const database = openDatabase(
    temporaryFolder(),
    openDiskRoom({ dataFolder: '', freeDisk: 8 }, () => diskWith(disk.free)),
  );
  const accounts = openAccounts(database, readSettings({}), Date.now);
  const signUp = (name: string) =>
    accounts.create({ email: `${name}@example.test`, password: 'secret1', network: '192.0.2.1' });
  const ann = await signUp('ann');
  // This lies between the 2 MB that documents leave and the 1 MB that deletions leave. A new
  // account is refused there, a session for an existing one is not.
  disk.free = 1.5 * MEGABYTE;
  await expect(signUp('eve')).rejects.toMatchObject({ code: 'ENOSPC' });
  expect(await accounts.sessions.begin(ann as Account)).toMatchObject({ uid: ann?.uid });
  database.close();
});

test('whoever stores empty files day after day leaves some of those that the disk can hold', () => {
  // 1,000,000 free of 1,600,000 files count like 62.5 % of 25,000 MB. These 15,625 MB are less
  // than the free bytes, so they decide, and they are enough.
  const disk = { ...diskWith(20_000 * MEGABYTE), files: 1_600_000, ffree: 1_000_000 };
  const room = openDiskRoom({ dataFolder: '', freeDisk: 1000 }, () => disk);
  expect(() => room.demand('home', 'files')).not.toThrow();
  // The room gets this same object each time, so it sees the change. Now the files count like
  // 937.5 MB, below the 1000 that must stay. Documents aren't measured by the number of files.
  disk.ffree = 60_000;
  expect(() => room.demand('home', 'files')).toThrow('df -i');
  expect(() => room.demand('home', 'documents')).not.toThrow();
});

test('where others have filled the disk people still delete hundreds of short things, which needs some room first', async () => {
  const database = openDatabase(
    temporaryFolder(),
    openDiskRoom({ dataFolder: '', freeDisk: 8 }, () => diskWith(MEGABYTE / 2)),
  );
  const documents = openDocuments(database, Date.now);
  const paths = numbers(6000).map((n) => `goals/old/task/${String(n).padStart(20, 'x')}`);
  for (let n = 0; n < paths.length; n += 500)
    documents.commit(paths.slice(n, n + 500).map((path) => setOf(path, { text: 'x'.repeat(700) })));
  // Every twentieth, so 300 deletions spread over the whole table. Half a megabyte is less than
  // even deletions leave, yet they pass: while under 1 MB of them is noted for the day, `demand`
  // returns before it looks at the disk.
  const done = paths.filter((_, n) => n % 20 === 0);
  for (const path of done)
    await database.writeSoon(() => documents.commit([{ kind: 'delete', path }], { writer: 'ann' }), 'home');
  expect(done.filter((path) => documents.get(path))).toEqual([]);
  database.close();
});

test('on a full disk people still put somebody out, take a task along and delete the folder', async () => {
  const { backend, close } = await startBackend(readSettings({ NORIM_PORT: '0', NORIM_DATA: temporaryFolder() }));
  const { database, documents, settings } = backend;
  const write = (...writes: Write[]) =>
    database.writeSoon(() => documents.commit(writes, { writer: 'ann' }).version, 'home');
  const remove = (path: string): Write => ({ kind: 'delete', path });
  const task = { goalId: 'new', formerPlaces: [{ goalId: 'old', id: 'a' }] };
  await write(setOf('goals/old', { userId: 'ann' }), setOf('goals/new', { userId: 'ann' }));
  await write(setOf('goals/old/users/bob', { status: 'ACCEPTED' }), setOf('goals/old/task/a', { goalId: 'old' }));

  const { bavail, bsize } = statfsSync(settings.dataFolder);
  // The real disk is measured here, so the setting is made to fit it: five times what is free.
  // Documents must leave a quarter of that, 1.25 times the free bytes, and are refused. Deletions
  // must leave an eighth, 0.625 times, and pass.
  settings.freeDisk = (5 * bavail * bsize) / MEGABYTE;
  await expect(write(setOf('goals/old/task/c', { goalId: 'old' }))).rejects.toMatchObject({ code: 'ENOSPC' });
  await write(remove('goals/old/users/bob'));
  await write(setOf('goals/new/task/b', task), remove('goals/old/task/a'));
  await write(setOf('deleted_goals/old', { userId: 'ann' }), remove('goals/old'));
  await close();
});

test('what an earlier run has left to be done leaves room for what people write', async () => {
  const settings = readSettings({ NORIM_PORT: '0', NORIM_DATA: temporaryFolder() });
  const start = () => startBackend(settings);
  const { backend, close } = await start();
  const remarks = numbers(300).map((n) => [
    `task_comments/old/a/${1_700_000_000_000 + n}`,
    { text: `${n}`, userId: 'ann' },
  ]);
  backend.tree.update(backend.tree.prepare(Object.fromEntries(remarks)));
  const write = (...writes: Write[]) => backend.documents.commit(writes, { writer: 'ann' });
  for (const id of ['old', 'new']) write(setOf(`goals/${id}`, { userId: 'ann' }));
  write(setOf('goals/old/task/a', { goalId: 'old' }));
  const moved = setOf('goals/new/task/a', { goalId: 'new', formerPlaces: [{ goalId: 'old', id: 'a' }] });
  write(moved, { kind: 'delete', path: 'goals/old/task/a' });
  write({ kind: 'delete', path: 'goals/old' });
  // Closed right after the folder was deleted, so that the work which follows from this is left
  // for the next start.
  await close();

  settings.freeDisk = 1e12;
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const next = await start();
  const refused = [expect.stringContaining('backend_deleted_folders'), expect.objectContaining({ code: 'ENOSPC' })];
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(...refused), 10_000);
  await next.close();
});

test('what sessions, and accounts that somebody opens for others, take of the disk counts as theirs', async () => {
  const settings = readSettings({ NORIM_PORT: '0', NORIM_DATA: temporaryFolder(), NORIM_SEED: 'none' });
  const { backend, url, close } = await startBackend(settings);
  const ask = async (path: string, request: Plain, token = '') => {
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` };
    return (await fetch(url + path, { method: 'POST', headers, body: JSON.stringify(request) })).json();
  };
  const accounts = '/identitytoolkit.googleapis.com/v1/accounts:';
  const functions = '/norim-local/us-central1/';
  const long = `@${`${'漢'.repeat(60)}.`.repeat(3)}test`;
  const { idToken } = await ask(`${accounts}signUp`, { email: `eve${long}`, password: 'secret1' });
  const count = backend.database.sql.prepare('PRAGMA page_count').raw();
  const pages = () => (count.get() as [number])[0];
  const noted = vi.spyOn(backend.room, 'note');
  const tokens: string[] = [];
  const openPage = async () => void tokens.push((await ask(`${functions}onNewWebSession`, {}, idToken)).customToken);
  const begin = (n: number) => ask(`${accounts}signInWithCustomToken`, { token: tokens[n] });
  const invite = (n: number) => ask(`${functions}onCreateNewUser`, { email: `${n}${long}` }, idToken);
  // The order counts: openPage collects the hundred tokens that begin turns into sessions.
  for (const way of [openPage, invite, begin]) {
    noted.mockClear();
    const before = pages();
    for (let n = 0; n < 100; n++) await way(n);
    const theirs = noted.mock.calls.filter(([network]) => network === '127.0.0.1');
    // The bytes noted for the network must equal the growth of the file to the page, so nothing is
    // left out and nothing counts twice.
    expect(theirs.reduce((sum, [, , bytes]) => sum + bytes, 0)).toBe(4096 * (pages() - before));
    // What a ticket took, the session that it opens takes again.
    if (way !== begin) expect(pages()).toBeGreaterThan(before + 30);
  }
  await close();
});
