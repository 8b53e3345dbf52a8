/*
 * Answers each message from the parent thread with a map, read from Linux's tables of TCP
 * connections, of how many bytes wait to be sent or taken in.
 */
import { readFileSync } from 'node:fs';
import { parentPort } from 'node:worker_threads';

/** Of connections where something is still to be read. */
const ROW = /:(\w{4}) \w*(\w{8}:\w{4}) \w\w (?!0{8}:0{8})(\w{8}):(\w{8}) /g;

function read(name) {
  try {
    return readFileSync(`/proc/net/${name}`, 'latin1');
  } catch {
    // Only Linux tells.
    return '';
  }
}

parentPort.on('message', () => {
  const sizes = new Map();
  // Keys stay in hex as they stand there: port 8080 is 1F90. Of an IPv6 address the last eight
  // digits count, which hold a mapped IPv4 one.
  for (const name of ['tcp', 'tcp6'])
    for (const [, local, remote, unread, untaken] of read(name).matchAll(ROW))
      sizes.set(`${local} ${remote}`, { unread: Number.parseInt(unread, 16), untaken: Number.parseInt(untaken, 16) });
  parentPort.postMessage(sizes);
});
