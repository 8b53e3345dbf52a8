import { parentPort } from 'node:worker_threads';
import Libsql from 'libsql';

/** Milliseconds. People write meanwhile: what has come in a shorter time moves at once, wherever that is done. */
const SOON = 50;

/** Whether somebody still reads the database as it was before. */
function isHeld(file) {
  const sql = new Libsql(file);
  try {
    const move = sql.prepare('PRAGMA wal_checkpoint(PASSIVE)').raw();
    for (;;) {
      const start = performance.now();
      const [[isBusy, all, moved]] = move.all();
      if (isBusy || moved < all) return true;
      if (performance.now() - start < SOON) return false;
    }
  } finally {
    sql.close();
  }
}

parentPort.on('message', ({ file, port }) => {
  try {
    port.postMessage(isHeld(file));
  } catch {
    // The disk may be full. Who has asked finds out.
  }
  port.close();
});
