import type Libsql from 'libsql';

/** As the driver's own `transaction`, which hides why a full disk ended it behind "no transaction is active". */
export function runTransaction<T>(sql: Libsql.Database, work: () => T): T {
  sql.exec('BEGIN');
  try {
    const result = work();
    sql.exec('COMMIT');
    return result;
  } catch (error) {
    // SQLite has undone some failures by itself.
    if (sql.inTransaction) sql.exec('ROLLBACK');
    throw error;
  }
}
