import { statfsSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Database } from './database';

const COLUMNS = 'collection, id, collectionGroup, fields, created, updated, writer';

/**
 * What tells documents apart lies in indexes, without their texts: looking for one, SQLite would otherwise read those
 * of all that it passes, and a few long ones would keep everybody waiting. Earlier versions know these tables as well.
 */
const TABLE = `
  CREATE TABLE IF NOT EXISTS documents (
    collection TEXT NOT NULL, id TEXT NOT NULL, collectionGroup TEXT NOT NULL, fields TEXT NOT NULL,
    created INTEGER NOT NULL, updated INTEGER NOT NULL, writer TEXT
  );
  CREATE UNIQUE INDEX IF NOT EXISTS documentsByPlace ON documents (collection, id);
  CREATE INDEX IF NOT EXISTS documentsByGroup ON documents (collectionGroup, collection, id)`;

/** In which folders somebody is: to look into each of everybody's took seconds, and anybody makes a thousand an hour. */
const BY_PERSON = `
  CREATE INDEX IF NOT EXISTS documentsByPerson ON documents (id, collection) WHERE collectionGroup = 'users'`;

/**
 * So many row numbers, as a power of two, belong together: what is added to a collection lies near the rest of it. Whoever stores
 * things and removes them again, thousands a second, comes to the last one within days: of a collection that all share, or of all.
 * The next would be taken, and nobody could store anything there. So a full collection goes on behind all others, and behind the
 * last number SQLite chooses one.
 */
const ROOM = 32;
const NEAR_OTHERS = `
  SELECT iif((rowid + 1) << ${ROOM}, rowid + 1, NULL) FROM documents
  WHERE rowid < ((SELECT rowid >> ${ROOM} FROM documents WHERE collection = ?1 LIMIT 1) + 1) << ${ROOM}
  ORDER BY rowid DESC LIMIT 1`;
const BEHIND_ALL = `SELECT nullif(((max(rowid) >> ${ROOM}) + 1) << ${ROOM}, 1 << 63) FROM documents`;

/** Moved at a time: documents can be long. */
const PORTION = 100;
const MILLISECONDS_TO_TELL = 5000;

/** Makes the table of all documents. Gives the command that adds one. */
export function openDocumentRows(database: Database): string {
  const { sql } = database;
  const former = sql.prepare("SELECT 1 FROM sqlite_schema WHERE name = 'documents' AND sql LIKE '%WITHOUT ROWID'");
  const isFormer = () => former.all().length > 0;
  if (isFormer()) rearrange(database);
  if (!isFormer()) sql.exec(TABLE);
  sql.exec(BY_PERSON);
  if (isFormer()) return `INSERT INTO documents (${COLUMNS}) VALUES (?, ?, ?, ?, ?, ?, ?)`;
  return `INSERT INTO documents (rowid, ${COLUMNS})
    VALUES (coalesce((${NEAR_OTHERS}), (${BEHIND_ALL})), ?1, ?2, ?3, ?4, ?5, ?6, ?7)`;
}

/** In one write. If that can't be done, all goes on as it was. */
function rearrange(database: Database): void {
  const { sql } = database;
  try {
    demandRoom(database);
    database.write(() => moveAll(database));
  } catch (error) {
    console.error('Documents stay as an earlier version arranged them, until the next start:', error);
  }
  // The log has grown by all of them.
  sql.exec('PRAGMA wal_checkpoint(TRUNCATE)');
}

/** Others on this machine shall not find the disk full meanwhile. */
function demandRoom({ sql }: Database): void {
  const pragma = (name: string) => sql.prepare(`PRAGMA ${name}`).raw().get() as [number, string, string];
  const size = pragma('page_count')[0] * pragma('page_size')[0];
  const { bavail, bsize } = statfsSync(dirname(pragma('database_list')[2]));
  if (bavail * bsize < 1.5 * size) throw new Error(`The disk has no ${Math.ceil((1.5 * size) / 1e6)} MB left for that`);
}

function moveAll({ sql }: Database): void {
  sql.exec(`
    DROP TRIGGER IF EXISTS documentRemoved;
    DROP INDEX IF EXISTS documentsByGroup;
    ALTER TABLE documents RENAME TO formerDocuments;
    ${TABLE}`);
  const move = sql.prepare(`
    INSERT INTO documents (rowid, ${COLUMNS})
    SELECT (? + row_number() OVER ()) << ${ROOM}, ${COLUMNS}
    FROM (SELECT ${COLUMNS} FROM formerDocuments ORDER BY collection, id LIMIT ${PORTION})`);
  const last = sql.prepare('SELECT collection, id FROM documents ORDER BY rowid DESC LIMIT 1').raw();
  // Their room is used for the next ones.
  const free = sql.prepare('DELETE FROM formerDocuments WHERE (collection, id) <= (?, ?)');
  let told = performance.now();
  for (let moved = 0; move.run(moved).changes; moved += PORTION) {
    free.run(...(last.get() as [string, string]));
    if (performance.now() < told + MILLISECONDS_TO_TELL) continue;
    told = performance.now();
    console.log(`Documents are arranged anew, this once: ${moved} so far`);
  }
  sql.exec('DROP TABLE formerDocuments');
}
