/*
 * Opens databases whose table of documents was made by the statements of earlier versions, and
 * looks whether openDocuments brings all into the present table without losing a text. `open` lets
 * a test write or change something after the database is opened and before the documents are,
 * which is when the move happens. Closing a folder and opening it again stands for the next start.
 */
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { type Database, openDatabase } from './database';
import { openDocuments } from './documents';
import { toFields } from './values';

/** As earlier versions made the table, and wrote into it. */
const EARLIER = `
  CREATE TABLE IF NOT EXISTS documents (
    collection TEXT NOT NULL, id TEXT NOT NULL, collectionGroup TEXT NOT NULL, fields TEXT NOT NULL,
    created INTEGER NOT NULL, updated INTEGER NOT NULL, writer TEXT, PRIMARY KEY (collection, id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS documentsByGroup ON documents (collectionGroup)`;
const STORE = `
  INSERT INTO documents VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE
  SET fields = excluded.fields, created = excluded.created, updated = excluded.updated, writer = excluded.writer`;

/**
 * Every fiftieth text has half a million letters, so the move also meets rows that fill many
 * pages.
 */
const text = (n: number) => (n % 50 ? `text ${n}` : 'long '.repeat(100_000));

/**
 * EARLIER creates just what isn't there. In a folder that was moved already it leaves the table
 * alone, and the upsert then works by the unique index of the new one.
 */
function storeAsBefore({ sql, write }: Database, from: number, to: number): void {
  sql.exec(EARLIER);
  const store = sql.prepare(STORE);
  write(() => {
    for (let n = from; n < to; n++)
      store.run(`goals/g${n % 7}/task`, `t${n}`, 'task', JSON.stringify(toFields({ text: text(n) })), n, n, null);
  });
}

function open(folder: string, prepare: (database: Database) => void = () => {}) {
  const database = openDatabase(folder);
  prepare(database);
  const documents = openDocuments(database, Date.now);
  const textOf = (n: number) => documents.look(`goals/g${n % 7}/task/t${n}`)?.text;
  const isWhole = (count: number) => Array.from({ length: count }, (_, n) => textOf(n) === text(n)).every(Boolean);
  const former = "SELECT 1 FROM sqlite_schema WHERE name = 'documents' AND sql LIKE '%WITHOUT ROWID'";
  const add = (n: number) =>
    documents.commit([{ kind: 'set', path: `goals/g${n % 7}/task/t${n}`, fields: toFields({ text: text(n) }) }]);
  return { isWhole, add, isFormer: database.sql.prepare(former).all().length > 0, close: database.close };
}

test('documents are arranged anew once, and an earlier version can go on with them', () => {
  const folder = temporaryFolder();
  const first = open(folder, (database) => storeAsBefore(database, 0, 450));
  expect([first.isFormer, first.isWhole(450)]).toEqual([false, true]);
  for (let n = 450; n < 460; n++) first.add(n);
  first.close();

  const again = open(folder, (database) => storeAsBefore(database, 440, 500));
  expect([again.isFormer, again.isWhole(500)]).toEqual([false, true]);
  again.add(500);
  expect(again.isWhole(501)).toBe(true);
  again.close();
});

test('without room on the disk they stay as they are, and work', () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = temporaryFolder();
  const first = open(folder, (database) => {
    storeAsBefore(database, 0, 451);
    const [pages] = database.sql.prepare('PRAGMA page_count').pluck().all();
    // 60 more pages, some 245 KB, are less than one of the long texts, so the move fails. The
    // limit belongs to this connection: the next opening has none and succeeds.
    database.sql.exec(`PRAGMA max_page_count = ${Number(pages) + 60}`);
  });
  expect(told.mock.calls.join()).toMatch('disk is full');
  told.mockRestore();
  first.add(451);
  first.add(3);
  expect([first.isFormer, first.isWhole(452)]).toEqual([true, true]);
  first.close();

  const again = open(folder);
  expect([again.isFormer, again.isWhole(452)]).toEqual([false, true]);
  again.close();
});

test.each([
  ['places', '((1 << 31) - 2) << 32', 'max'],
  ['documents of a place', '(1 << 32) - 1', 'min'],
])('however many %s were made and removed before, people can make new ones', (_, lastNumbers, which) => {
  const folder = temporaryFolder();
  const first = open(folder);
  for (const n of [0, 1]) first.add(n);
  first.close();

  // Puts a row on a last number. In the first case one block of 2^32 numbers is left, and the
  // collection after the next gets none. In the second the block of the first collection is full.
  // Both times a number has to be found elsewhere.
  const change = `UPDATE documents SET rowid = ${lastNumbers} WHERE rowid = (SELECT ${which}(rowid) FROM documents)`;
  const again = open(folder, ({ sql }) => sql.exec(change));
  for (let n = 2; n < 20; n++) again.add(n);
  expect(again.isWhole(20)).toBe(true);
  again.close();
});
