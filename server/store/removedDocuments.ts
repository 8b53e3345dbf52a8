import type { Database } from './database';
import type { StoredDocument } from './StoredDocument';

/** How long a client may take to send again what it has heard nothing of. */
const KEPT = 24 * 3600 * 1_000_000;
/** For each new one. Somebody may have removed millions in a few minutes, and all wait for a write. */
const MOST_FORGOTTEN = 100;

/** Young documents that are gone. Whoever adds one of them once more has only missed the answer. */
export interface RemovedDocuments {
  note(document: StoredDocument, version: number): void;
  createdAt(path: string): number | null;
}

export function openRemovedDocuments({ sql }: Database): RemovedDocuments {
  sql.exec(`
    CREATE TABLE IF NOT EXISTS removedDocuments (path TEXT PRIMARY KEY, created INTEGER NOT NULL) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS removedDocumentsByAge ON removedDocuments (created)`);
  const insert = sql.prepare('INSERT OR REPLACE INTO removedDocuments VALUES (?, ?)');
  const forget = sql.prepare(`
    DELETE FROM removedDocuments WHERE path IN
      (SELECT path FROM removedDocuments WHERE created < ? ORDER BY created LIMIT ${MOST_FORGOTTEN})`);
  const select = sql.prepare('SELECT created FROM removedDocuments WHERE path = ?');
  return {
    note({ path, created }, version) {
      if (created < version - KEPT) return;
      forget.run(version - KEPT);
      insert.run(path, created);
    },
    createdAt(path) {
      const row = select.get(path) as { created: number } | undefined;
      return row?.created ?? null;
    },
  };
}
