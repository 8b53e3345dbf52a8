/*
 * Runs the database module against real files in temporary folders, mostly through its write
 * queue, and measures what comes out: file sizes, waiting times, order of writes and numbers of
 * commits. A second connection with an open read stands for somebody who copies the database,
 * which keeps SQLite from starting its log, `norim.db-wal`, anew. Writers are named as
 * person@network, as turns are shared out by both. Slow work is played by loops that block the
 * thread, and slow or full disks by a replaced `exec` or an invented disk reading, so the limits
 * in milliseconds leave some slack for busy machines.
 */
import { chmodSync, copyFileSync, mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Libsql from 'libsql';
import { expect, test, vi } from 'vitest';
import { Refusal } from '../Refusal';
import { startBackendProcess } from '../testing/backendProcess';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { NoRoom, openDiskRoom } from './diskRoom';
import { openDocuments } from './documents';
import { nextRound, shortTurn } from './slices';
import { setOf } from './writes';

const SIGN_IN = '/identitytoolkit.googleapis.com/v1/accounts';

test('after a clean stop, a copy of the one file is whole', async () => {
  const [folder, copy] = [temporaryFolder(), temporaryFolder()];
  const account = JSON.stringify({ email: 'ann@norim.test', password: 'secret-word' });
  const first = await startBackendProcess(folder);
  await fetch(`${first.url}${SIGN_IN}:signUp`, { method: 'POST', body: account });
  await first.stop();
  // The log beside it is left behind on purpose: an account that still stood only there would be
  // missing from the copy, and signing in would fail.
  copyFileSync(join(folder, 'norim.db'), join(copy, 'norim.db'));

  const second = await startBackendProcess(copy);
  const { status } = await fetch(`${second.url}${SIGN_IN}:signInWithPassword`, { method: 'POST', body: account });
  await second.stop();
  expect(status).toBe(200);
});

test('what somebody has filled the disk with and removed again is free for photos from the next start on', () => {
  const folder = temporaryFolder();
  const size = () => statSync(join(folder, 'norim.db')).size;
  const open = () => {
    const database = openDatabase(folder);
    return { database, documents: openDocuments(database, Date.now) };
  };
  const before = open();
  const paths = Array.from({ length: 60 }, (_, n) => `notes/long${n}`);
  // Each document has a commit of its own. Together they are 61 texts of a million letters, and
  // only `notes/own` outlives the next line.
  for (const path of ['notes/own', ...paths]) before.documents.commit([setOf(path, { text: 'x'.repeat(1_000_000) })]);
  for (const path of paths) before.documents.commit([{ kind: 'delete', path }]);
  before.database.close();
  // SQLite keeps the pages of deleted rows in the file for later use, so closing alone gives
  // nothing back to the disk. This proves that there is something to shrink at the next opening.
  expect(size()).toBeGreaterThan(60_000_000);
  const { database, documents } = open();
  expect(size()).toBeLessThan(3_000_000);
  expect(documents.get('notes/own')?.plain.text).toHaveLength(1_000_000);
  database.close();
});

test('whoever changes things without end while somebody copies the database leaves others room, and then it is all there', async () => {
  const folder = temporaryFolder();
  const size = () => statSync(join(folder, 'norim.db-wal')).size;
  // Blocks of one byte, so that all numbers are bytes: a disk of 200 MB on which nothing but the
  // log takes room.
  const disk = () => ({ bavail: 200_000_000 - size(), bsize: 1, blocks: 200_000_000, files: 0, ffree: 0 });
  const room = openDiskRoom({ dataFolder: folder, freeDisk: 40 }, disk);
  const { sql, writeSoon, close } = openDatabase(folder, room);
  sql.exec('CREATE TABLE notes (text TEXT); INSERT INTO notes VALUES (NULL)');
  // 500,000 random bytes are a million letters in hex, so each change adds about 1 MB to the log.
  // The row is replaced, so the main file hardly has to grow.
  const change = (asker: string) =>
    writeSoon(() => void sql.exec('UPDATE notes SET text = hex(randomblob(500000))'), asker);
  const copy = new Libsql(join(folder, 'norim.db'));
  // BEGIN alone takes no snapshot in SQLite; the SELECT does. From here until COMMIT the log can't
  // start again from its beginning, and grows with each change.
  copy.exec('BEGIN; SELECT text FROM notes');
  const changeUntilRefused = async () => {
    // 300 changes would need some 300 MB, more than the whole disk has, so a refusal has to come
    // before the loop ends.
    for (let n = 0; n < 300; n++) await change('eve@home');
  };
  await expect(changeUntilRefused()).rejects.toBeInstanceOf(NoRoom);
  // Still under the open copy: the refusal hits the one who filled the disk, and not somebody in
  // another network.
  await change('ann@office');
  copy.exec('COMMIT');
  copy.close();
  // Each look makes a change first, since the log can only shrink while the database is at work.
  // Below 40 MB means that the file itself was cut, and not just written over.
  await expect.poll(() => change('ann@office').then(size)).toBeLessThan(40_000_000);
  close();
});

test('nor does what somebody adds meanwhile take the room into which it has to move afterwards', async () => {
  const folder = temporaryFolder();
  const size = (end = '') => statSync(join(folder, `norim.db${end}`)).size;
  // Here the main file counts as well, because added rows make it grow when they are moved out of
  // the log.
  const disk = () => ({
    bavail: 200_000_000 - size() - size('-wal'),
    bsize: 1,
    blocks: 200_000_000,
    files: 0,
    ffree: 0,
  });
  const room = openDiskRoom({ dataFolder: folder, freeDisk: 40 }, disk);
  const { sql, writeSoon, demandRoom, close } = openDatabase(folder, room);
  sql.exec('CREATE TABLE notes (text TEXT); INSERT INTO notes VALUES (NULL)');
  const copy = new Libsql(join(folder, 'norim.db'));
  copy.exec('BEGIN; SELECT text FROM notes');
  const add = () => {
    // Asked within the write, so each insert is checked against the room that the ones before it
    // have left.
    demandRoom();
    sql.exec('INSERT INTO notes VALUES (hex(randomblob(500000)))');
  };
  const addUntilRefused = async () => {
    for (let n = 0; n < 300; n++) await writeSoon(add, 'eve@home');
  };
  await expect(addUntilRefused()).rejects.toBeInstanceOf(NoRoom);
  // `page_count` includes pages that are still in the log, so their bytes minus the file's size
  // are what the file has yet to grow by. With 70 rows added, the log holds about 70 MB and the
  // disk has about 130 MB left, enough for the 70 MB to come.
  const [pages] = sql.prepare('PRAGMA page_count').raw().get() as [number];
  expect(disk().bavail).toBeGreaterThan(4096 * pages - size());
  copy.close();
  close();
});

test('nobody waits until all is moved that was written while somebody copied the database', async () => {
  const folder = temporaryFolder();
  const { sql, writeSoon, close } = openDatabase(folder);
  sql.exec('CREATE TABLE notes (text TEXT); INSERT INTO notes VALUES (NULL)');
  // The share that the longest wait has in the whole time of moving. Moved in one go, a single
  // write would wait for nearly all of it, and the share would be close to 1; moved in pieces,
  // with 100 ms as the longest of 1000 ms, it is 0.1. A share doesn't depend on how fast the disk
  // is.
  const partOfLongest = async () => {
    const copy = new Libsql(join(folder, 'norim.db'));
    copy.exec('BEGIN; SELECT text FROM notes');
    // About 3 MB each, so the log reaches some 300 MB before the copy ends and lets it be emptied.
    for (let n = 0; n < 100; n++)
      await writeSoon(() => void sql.exec('INSERT INTO notes VALUES (hex(randomblob(1500000)))'));
    copy.exec('COMMIT');
    copy.close();
    const start = performance.now();
    let longest = 0;
    while (statSync(join(folder, 'norim.db-wal')).size > 40_000_000) {
      const begun = performance.now();
      await writeSoon(() => void sql.exec("INSERT INTO notes VALUES ('short')"));
      longest = Math.max(longest, performance.now() - begun);
    }
    return longest / (performance.now() - start);
  };
  // On a busy disk any write may take long.
  await expect.poll(partOfLongest).toBeLessThan(1 / 2);
  close();
});

test('nor is it left half done when Norim is stopped meanwhile', async () => {
  const [folder, other] = [temporaryFolder(), temporaryFolder()];
  const { sql, writeSoon, untilMoved, close } = openDatabase(folder);
  sql.exec('CREATE TABLE notes (text TEXT); INSERT INTO notes VALUES (NULL)');
  const copy = new Libsql(join(folder, 'norim.db'));
  copy.exec('BEGIN; SELECT text FROM notes');
  const write = () => writeSoon(() => void sql.exec('INSERT INTO notes VALUES (hex(randomblob(1500000)))'));
  for (let n = 0; n < 60; n++) await write();
  copy.exec('COMMIT');
  copy.close();
  // By then it is looked at again.
  await pause(600);
  await write();
  // Closing follows at once, and then only the main file is copied, so a row that was left in the
  // log would be missing from the count.
  await untilMoved();
  close();
  copyFileSync(join(folder, 'norim.db'), join(other, 'norim.db'));
  const found = new Libsql(join(other, 'norim.db'));
  // The first row with NULL, sixty from the loop and the one after the pause.
  expect(found.prepare('SELECT count(*) FROM notes').raw().get()).toEqual([62]);
  found.close();
});

test('what is written moves into the file beside all else, however much that is, and the log begins anew while people write on', async () => {
  const folder = temporaryFolder();
  const size = (end = '') => statSync(join(folder, `norim.db${end}`)).size;
  const { sql, write, writeSoon, close } = openDatabase(folder);
  sql.exec('CREATE TABLE notes (text TEXT)');
  await nextRound();
  write(() => sql.exec('INSERT INTO notes VALUES (hex(randomblob(10000000)))'));
  // The 20 MB are in the log at this point: `write` has returned without moving them into the
  // file, which would have kept the caller waiting.
  expect(size()).toBeLessThan(1_000_000);
  const add = () => writeSoon(() => void sql.exec('INSERT INTO notes VALUES (hex(randomblob(100000)))'));
  await expect.poll(() => add().then(() => size())).toBeGreaterThan(20_000_000);
  // The log held more than 20 MB before, so it can only have exactly this size after it was cut.
  // It keeps that much instead of shrinking to nothing.
  await expect.poll(() => add().then(() => size('-wal'))).toBe(16 * 1024 * 1024);
  close();
});

test('a stop doesn’t wait for hundreds of long writes of one network, and what others save at that moment is stored', () => {
  const folder = temporaryFolder();
  const { sql, writeSoon, close } = openDatabase(folder);
  sql.exec('CREATE TABLE notes (text TEXT)');
  const workLong = () => {
    for (const end = performance.now() + 50; performance.now() < end; );
  };
  // 300 writes of 50 ms would take 15 seconds, more than the 10 allowed below. Those that are
  // given up reject, and without the catch each would be an unhandled rejection that fails the
  // run.
  for (let n = 0; n < 300; n++) void writeSoon(workLong, `eve${n}@crowd`).catch(() => {});
  void writeSoon(() => void sql.exec("INSERT INTO notes VALUES ('Buy milk')"), 'ann@home');
  const start = performance.now();
  // Nothing is awaited between queueing and closing, so `close` itself has to store what Ann has
  // sent last.
  close();
  expect(performance.now() - start).toBeLessThan(10_000);
  const after = openDatabase(folder);
  expect(after.sql.prepare('SELECT text FROM notes').raw().all()).toEqual([['Buy milk']]);
  after.close();
});

test('what comes after the end is refused, and not taken for broken', async () => {
  const database = openDatabase(temporaryFolder());
  database.close();
  await expect(database.writeSoon(() => {})).rejects.toBeInstanceOf(Refusal);
});

test('on a full disk Norim still stops in order', () => {
  const folder = temporaryFolder();
  const database = openDatabase(folder);
  vi.spyOn(console, 'error').mockReturnValue();
  // Whatever goes through `exec` fails from now on, so closing has to get to its end without any
  // such command succeeding.
  vi.spyOn(database.sql, 'exec').mockImplementation(() => {
    throw Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' });
  });
  database.close();
  // Whoever still held it would be told here.
  openDatabase(folder).close();
});

test('a full disk is named as the reason, and undoes the write', () => {
  const database = openDatabase(temporaryFolder());
  const { sql } = database;
  sql.exec('CREATE TABLE notes (text TEXT)');
  const insert = sql.prepare('INSERT INTO notes VALUES (?)');
  // SQLite then refuses further pages with the same error as on a full disk. The short row still
  // fits and the 400,000 letters don't, so the write fails halfway and the first row has to go,
  // too.
  sql.exec('PRAGMA max_page_count = 10');
  const write = () =>
    database.write(() => {
      insert.run('short');
      insert.run('long'.repeat(100_000));
    });
  expect(write).toThrow('disk is full');
  expect(sql.prepare('SELECT * FROM notes').all()).toEqual([]);
  database.close();
});

test('hundreds of writes from one network delay nobody elsewhere, and keep their order', async () => {
  const database = openDatabase(temporaryFolder());
  const written: string[] = [];
  const write = (name: string, network: string) => database.writeSoon(() => written.push(name), network);
  const crowd = Array.from({ length: 300 }, (_, n) => write(`${n}`, 'crowd'));
  await Promise.all([write('home', 'home'), write('office', 'office'), ...crowd]);
  // Networks take turns: the crowd was first in the queue, then each of the others gets its one
  // write in before the crowd's second.
  expect(written.slice(0, 4)).toEqual(['0', 'home', 'office', '1']);
  expect(written.slice(4)).toEqual(Array.from({ length: 298 }, (_, n) => `${n + 2}`));
  database.close();
});

test('whoever sends many writes at once keeps no colleague waiting until all of them are stored', async () => {
  const database = openDatabase(temporaryFolder());
  const written: string[] = [];
  const write = (person: string) => database.writeSoon(() => written.push(person), `${person}@office`);
  await Promise.all([...Array.from({ length: 20 }, () => [write('eve'), write('mallory')]).flat(), write('ann')]);
  // All are in one network, so here it is the people who take turns. In plain order of arrival Ann
  // would have index 40.
  expect(written.indexOf('ann')).toBeLessThan(10);
  database.close();
});

test('whoever sends large writes one after the other leaves others as much time as these take', async () => {
  const database = openDatabase(temporaryFolder());
  const ended = await database.writeSoon(() => {
    for (const end = performance.now() + 60; performance.now() < end; );
    return performance.now();
  });
  const begun = await database.writeSoon(() => performance.now());
  // The first write took 60 ms, so the second may begin only after about as long a rest. One
  // millisecond is left for inexact clocks.
  expect(begun - ended).toBeGreaterThan(59);
  database.close();
});

/**
 * Keeps the thread busy instead of waiting, as a timer would let other work run meanwhile.
 */
const workFor = (milliseconds: number) => {
  for (const end = performance.now() + milliseconds; performance.now() < end; );
};

test.each([
  [
    'a hundred steps of a company',
    async () => {
      const step = () => shortTurn('ann@office').then(() => workFor(1));
      await Promise.all(Array.from({ length: 100 }, step));
    },
  ],
  [
    'sixty new connections, one of which comes in each round of the event loop',
    async () => {
      for (let n = 0; n < 60; n++) await nextRound().then(() => workFor(0.5));
    },
  ],
])('people who write without end leave time for %s', async (_, others) => {
  const database = openDatabase(temporaryFolder());
  let [written, isOver] = [0, false];
  const write = () => {
    workFor(1);
    written += 1;
  };
  // Sends the next write only when the last is stored, so there are at most fifty waiting, one for
  // each writer.
  const writeOn = async (n: number) => {
    while (!isOver) await database.writeSoon(write, `eve${n}@shop`);
  };
  const writing = Array.from({ length: 50 }, (_, n) => writeOn(n));
  await others();
  isOver = true;
  // If each of the hundred steps had to wait for one write of all fifty writers, there would be
  // about 5000. The limit allows five for each step.
  expect(written).toBeLessThan(500);
  // Their last writes have to end before the database closes, or they would be refused.
  await Promise.all(writing);
  database.close();
});

test('nobody waits for more than one of the large writes that others send all the time', async () => {
  const database = openDatabase(temporaryFolder());
  let isOver = false;
  const writeMuch = async (asker: string) => {
    while (!isOver)
      await database.writeSoon(() => {
        for (const end = performance.now() + 200; performance.now() < end; );
      }, asker);
  };
  const others = ['eve', 'mallory', 'trudy'].map((name) => writeMuch(`${name}@office`));
  const waited: number[] = [];
  while (waited.length < 8) {
    await pause(150);
    const start = performance.now();
    await database.writeSoon(() => {}, 'ann@home');
    waited.push(performance.now() - start);
  }
  isOver = true;
  await Promise.all(others);
  // The sixth of eight sorted waits, so two may be slow by chance. Waiting for all three others
  // would take about 600 ms; the limit is two writes of 200 ms.
  expect(waited.sort((a, b) => a - b)[5]).toBeLessThan(400);
  database.close();
});

test('large writes have their turn also where a slow disk makes many small ones go together all the time', async () => {
  const database = openDatabase(temporaryFolder());
  const exec = database.sql.exec.bind(database.sql);
  const disk = new Int32Array(new SharedArrayBuffer(4));
  database.sql.exec = (text) => {
    // Nobody ever wakes this wait and the value stays 0, so it blocks the thread for the full 100
    // ms, as a slow disk would at each commit.
    if (text === 'COMMIT') Atomics.wait(disk, 0, 0, 100);
    return exec(text);
  };
  let isOver = false;
  const save = (asker: string, milliseconds: number) =>
    database.writeSoon(() => {
      for (const end = performance.now() + milliseconds; performance.now() < end; );
    }, asker);
  const saveAgain = async (asker: string) => {
    while (!isOver) await save(asker, 5);
  };
  await save('ann@office', 60);
  const colleagues = Array.from({ length: 40 }, (_, n) => saveAgain(`${n}@office`));
  // The small writes never stop by themselves, so a large one that is put off for their sake would
  // wait forever. The pause turns that into `false` after three seconds.
  const isSaved = await Promise.race([save('ann@office', 60).then(() => true), pause(3000, false)]);
  isOver = true;
  await Promise.all(colleagues);
  expect(isSaved).toBe(true);
  database.close();
});

test('others get in between the writes of dozens of accounts each of which thousands of pages hear of', async () => {
  const database = openDatabase(temporaryFolder());
  let round = 0;
  const rounds = new Set<number>();
  const tell = () => {
    rounds.add(round);
    for (const end = performance.now() + 25; performance.now() < end; );
  };
  const save = (n: number) => database.writeSoon(() => database.afterWrite(tell), `${n}@attic`);
  await save(0);
  // Counts rounds of the event loop: the timer can only fire when the thread is free between
  // writes. Were all twenty done in one go, `tell` would see hardly more than one number.
  const watch = setInterval(() => round++);
  await Promise.all(Array.from({ length: 20 }, (_, n) => save(n + 1)));
  clearInterval(watch);
  expect(rounds.size).toBeGreaterThan(15);
  database.close();
});

test('colleagues save together on a slow disk, though what follows the first write is done for all, and somebody has deleted much', async () => {
  const database = openDatabase(temporaryFolder());
  const exec = database.sql.exec.bind(database.sql);
  const disk = new Int32Array(new SharedArrayBuffer(4));
  let commits = 0;
  database.sql.exec = (text) => {
    if (text === 'COMMIT') Atomics.wait(disk, 0, 0, 50);
    if (text === 'COMMIT') commits += 1;
    return exec(text);
  };
  let untold = 0;
  // The first call does the work for all writes since the last one, and the others find nothing
  // left. After thirty writes of 1 ms that were stored together, the first takes 30 ms and the
  // rest none.
  const tell = () => {
    workFor(untold);
    untold = 0;
  };
  const save = (asker: string, milliseconds: number) =>
    database.writeSoon(() => {
      workFor(milliseconds);
      untold += milliseconds;
      database.afterWrite(tell);
    }, asker);
  await save('ann@office', 60);
  for (let round = 0; round < 4; round++)
    await Promise.all(Array.from({ length: 30 }, (_, n) => save(`${n}@office`, 1)));
  // 121 writes in fewer than 20 commits, so on average more than six share one. Each by itself
  // would spend 50 ms on the disk.
  expect(commits).toBeLessThan(20);
  database.close();
});

test('short writes that change hundreds of rows each go to the disk by twos and threes, as others wait until it has all of them', async () => {
  const database = openDatabase(temporaryFolder());
  const exec = database.sql.exec.bind(database.sql);
  let commits = 0;
  database.sql.exec = (text) => {
    if (text === 'COMMIT') commits += 1;
    return exec(text);
  };
  // Through the original `exec`, so that preparing the 300 rows isn't counted.
  exec(`CREATE TABLE names (name TEXT);
    WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 300) INSERT INTO names SELECT n FROM numbers`);
  const save = (n: number) => database.writeSoon(() => void exec('UPDATE names SET name = name + 1'), `eve@home${n}`);
  await save(0);
  await Promise.all(Array.from({ length: 30 }, (_, n) => save(n)));
  // The limit is from below here: 31 writes in at least 11 commits are fewer than three for each.
  // Larger groups would be stored with fewer commits, but keep everybody in them waiting for
  // hundreds of rows per write.
  expect(commits).toBeGreaterThan(10);
  database.close();
});

test('no other account of the machine can read the data, nor those that an earlier version left open', () => {
  const folder = join(temporaryFolder(), 'new', 'data');
  const modes = () => [folder, ...readdirSync(folder).map((name) => join(folder, name))].map(modeOf);
  openDatabase(folder).close();
  expect(new Set(modes())).toEqual(new Set([0o700, 0o600]));

  writeFileSync(join(folder, 'norim.db-wal'), '');
  mkdirSync(join(folder, 'mine'));
  // The empty name is the folder itself. All four can now be read by everybody, as if made without
  // care for modes.
  for (const name of ['', 'norim.db', 'norim.db-wal', 'mine']) chmodSync(join(folder, name), 0o755);
  const database = openDatabase(folder);
  database.sql.exec('CREATE TABLE notes (text TEXT)');
  // 0o077 are the rights of the group and of all others: 0o755 leaves 0o055, while 0o700 and 0o600
  // leave 0. Only the folder `mine` keeps its mode, as it doesn't belong to the database.
  expect(modes().filter((mode) => mode & 0o077)).toEqual([modeOf(join(folder, 'mine'))]);
  database.close();
});

/**
 * `mode` also holds the kind of file, which the mask takes away: 0o100600 becomes 0o600.
 */
const modeOf = (path: string) => statSync(path).mode & 0o777;
