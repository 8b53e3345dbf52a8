/*
 * Starts a whole backend in the same process and writes raw bytes of the web socket protocol to
 * it, so that each test decides how many frames arrive and how they are cut. As server and test
 * share one event loop, spies on the prototypes of TreeSession and Share count or replace what the
 * server calls.
 */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningBackend, startBackend } from '../app';
import { Share } from '../Share';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';
import { TreeSession } from './TreeSession';

let server: RunningBackend;
let sockets: Socket[];

beforeEach(async () => {
  server = await startBackend(readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' }));
  sockets = [];
});
afterEach(async () => {
  for (const socket of sockets) socket.destroy();
  await server.close();
});

const OPENING = [
  'GET /.ws?v=5&ns=norim HTTP/1.1',
  'Host: a',
  'Connection: Upgrade',
  'Upgrade: websocket',
  'Sec-WebSocket-Version: 13',
  'Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==',
  '\r\n',
].join('\r\n');

/**
 * Resolves once the first bytes of the answer to the handshake are there, so that later frames
 * meet an open web socket. resume() drops what else comes: left unread, it would hold back the
 * close.
 */
async function open(): Promise<Socket> {
  const socket = connect(Number(new URL(server.url).port), '127.0.0.1');
  sockets.push(socket);
  socket.on('error', () => {}).write(OPENING);
  await once(socket, 'data');
  return socket.resume();
}

/** "0", as clients keep a connection open by it. */
const FRAME = Buffer.from([0x81, 0x81, 0, 0, 0, 0, 0x30]);
const frames = (count: number) => Buffer.concat(Array.from({ length: count }, () => FRAME));

test('hundreds of sockets that send thousands of frames leave each round of the event loop short', async () => {
  const senders = await Promise.all(Array.from({ length: 200 }, open));
  let [taken, most] = [0, 0];
  const take = vi.spyOn(TreeSession.prototype, 'take').mockImplementation(() => void taken++);
  for (const socket of senders) socket.write(frames(50));
  while (take.mock.calls.length < 200 * 50) {
    // Starts from zero before each wait, so that `most` is the fullest round and not the sum of
    // all 10,000.
    taken = 0;
    await new Promise((done) => setImmediate(done));
    most = Math.max(most, taken);
  }
  take.mockRestore();
  expect(most).toBeLessThan(50);
});

test('of who hangs up the last words are taken, and nothing of the thousands that they left behind', async () => {
  const take = vi.spyOn(TreeSession.prototype, 'take').mockImplementation(() => {});
  const end = vi.spyOn(TreeSession.prototype, 'end');
  // Fewer than the 100 that are still taken after a hang-up, so none may be missing.
  (await open()).end(frames(20));
  await expect.poll(() => end.mock.calls.length).toBe(1);
  expect(take).toHaveBeenCalledTimes(20);
  (await open()).end(frames(8000));
  await expect.poll(() => end.mock.calls.length).toBe(2);
  expect(take.mock.calls.length).toBeLessThan(1000);
  vi.restoreAllMocks();
});

test('the parts of a frame whose last one never comes count as what its sender keeps in the memory', async () => {
  vi.spyOn(Share.prototype, 'hold').mockImplementation((size) => size < 30_000);
  const socket = await open();
  // Without 0x80 in the first byte no part is the last.
  const part = (isFirst: boolean) =>
    Buffer.concat([Buffer.from([isFirst ? 1 : 0, 0x81, 0, 0, 0, 0]), Buffer.from('a')]);
  // Each part counts 400 bytes beside its letter: 75 make 30,075, which is too much for the mocked
  // hold.
  for (let n = 0; n < 99; n++) socket.write(part(!n));
  await once(socket, 'close');
  vi.restoreAllMocks();
});
