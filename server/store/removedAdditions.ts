import type { Database } from './database';
import type { StoredDocument } from './StoredDocument';

/** How long a client may take to send again what it has heard nothing of. */
const KEPT = 24 * 3600 * 1_000_000;

/** Young documents that are gone. Whoever adds one of them once more has only missed the answer. */
export interface RemovedAdditions {
  note(document: StoredDocument, version: number): void;
  /** When it was made, if this person wrote it. */
  createdBy(writer: string, path: string): number | null;
}

export function openRemovedAdditions({ sql }: Database): RemovedAdditions {
  sql.exec(`
    CREATE TABLE IF NOT EXISTS removedAdditions (
      path TEXT PRIMARY KEY, writer TEXT NOT NULL, created INTEGER NOT NULL
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS removedAdditionsByAge ON removedAdditions (created)`);
  const insert = sql.prepare('INSERT OR REPLACE INTO removedAdditions VALUES (?, ?, ?)');
  const forget = sql.prepare('DELETE FROM removedAdditions WHERE created < ?');
  const select = sql.prepare('SELECT created FROM removedAdditions WHERE path = ? AND writer = ?');
  return {
    note({ path, writer, created }, version) {
      if (!writer || created < version - KEPT) return;
      forget.run(version - KEPT);
      insert.run(path, writer, created);
    },
    createdBy(writer, path) {
      const row = select.get(path, writer) as { created: number } | undefined;
      return row?.created ?? null;
    },
  };
}
