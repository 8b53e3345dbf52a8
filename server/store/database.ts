import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Libsql from 'libsql';
import { runTransaction } from './runTransaction';

/** The one SQLite file under all stores. Each store makes its own tables in it. */
export interface Database {
  sql: Libsql.Database;
  /** All of `work` or nothing of it. Inside another `write` it becomes part of that one. */
  write<T>(work: () => T): T;
  /** Runs when the outermost `write` stands on the disk, and never if that was undone. Outside of one: at once. */
  afterWrite(work: () => void): void;
  /** Runs when the outermost `write` is undone, the latest first: for what a store keeps in memory. */
  ifUndone(work: () => void): void;
  close(): void;
}

export function openDatabase(folder: string): Database {
  mkdirSync(folder, { recursive: true });
  // Stores keep much in memory: two processes on one folder would each overwrite what the other wrote. The system
  // frees this lock however the process ends.
  const lock = new Libsql(join(folder, 'lock.db'));
  lock.exec('BEGIN EXCLUSIVE');
  const sql = new Libsql(join(folder, 'norim.db'));
  // FULL: what has been acknowledged must survive the machine's end, not only the process's.
  sql.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;');
  // Large batches touch more pages than the small defaults are made for: 32 MB of them stay at hand, and they move
  // from the log into the file every 16 MB.
  sql.exec('PRAGMA cache_size = -32768; PRAGMA wal_autocheckpoint = 4096;');

  let isWriting = false;
  let waiting: (() => void)[] = [];
  let undoing: (() => void)[] = [];
  return {
    sql,
    write(work) {
      if (isWriting) return work();
      isWriting = true;
      let result: ReturnType<typeof work>;
      try {
        result = runTransaction(sql, work);
      } catch (error) {
        waiting = [];
        for (const undo of undoing.reverse()) undo();
        throw error;
      } finally {
        undoing = [];
        isWriting = false;
      }
      const ready = waiting;
      waiting = [];
      for (const each of ready) each();
      return result;
    },
    afterWrite(work) {
      if (isWriting) waiting.push(work);
      else work();
    },
    ifUndone(work) {
      if (isWriting) undoing.push(work);
    },
    close() {
      if (!lock.open) return;
      // Whoever copies the one file has everything.
      sql.exec('PRAGMA wal_checkpoint(TRUNCATE)');
      sql.close();
      lock.exec('ROLLBACK');
      lock.close();
    },
  };
}
