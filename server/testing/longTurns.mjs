import { appendFileSync, readFileSync } from 'node:fs';
import { isMainThread } from 'node:worker_threads';

// Loaded into a backend whose turns are measured (see `measuredBackend`).

const TURN = 20;

/** Milliseconds that this thread has worked. Elsewhere than on Linux: all threads, which is more. */
function worked() {
  try {
    return Number(readFileSync('/proc/thread-self/schedstat', 'latin1').split(' ')[0]) / 1e6;
  } catch {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  }
}

let last = worked();

function look() {
  const now = worked();
  if (now - last > TURN) appendFileSync(`${process.env.LONG_TURNS}`, `${now - last}\n`);
  last = now;
}

if (isMainThread) setInterval(look, 5).unref();
