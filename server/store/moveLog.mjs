import { parentPort } from 'node:worker_threads';
import Libsql from 'libsql';

/** How many pages of the log stand in the file by then, or null if somebody still reads the database as it was before. */
function move(file) {
  const sql = new Libsql(file);
  try {
    const [isBusy, all, moved] = sql.prepare('PRAGMA wal_checkpoint(PASSIVE)').raw().get();
    return isBusy || moved < all ? null : moved;
  } finally {
    sql.close();
  }
}

// The disk may be full: then this thread ends, and another one tries it again.
parentPort.on('message', ({ file, port }) => {
  port.postMessage(move(file));
  port.close();
});
