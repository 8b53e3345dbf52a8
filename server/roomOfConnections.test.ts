/*
 * Crowds a real backend process with connections, under a small heap or a limit of 600 open files,
 * and checks whom it cuts off. Each test starts a process of its own, opens raw sockets that never
 * finish what they began or never read, and counts their close events. Then it looks whether
 * somebody else still gets answers. Sockets are destroyed and the process is killed when the test
 * ends, also if it fails, so every close counted before that comes from the backend's side.
 */
import { once } from 'node:events';
import { Agent, get } from 'node:http';
import { connect, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { type BackendProcess, startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';
import { openTreeClient } from './testing/treeClient';

/**
 * About 11.5 KB as sent, 90 lines of some 128 bytes: much to keep, but below the 16 KB at which
 * Node refuses headers by default.
 */
const HEADERS = Array.from({ length: 90 }, (_, n) => [`x-${n}`, 'x'.repeat(120)]);

// The last column is where each request stops: after one byte of a body of nine, within the
// headers, within a single long header line, or in the trailers after the last chunk. So none of
// them is ever complete.
test.each([
  ['requests', '/offline-sync/', HEADERS, '\r\ncontent-length: 9\r\n\r\n{'],
  ['headers', '/', HEADERS, '\r\nx'],
  ['lines', '/', [], `\r\nx: ${'x'.repeat(15_000)}`],
  ['answered requests', '/nowhere', HEADERS, '\r\ntransfer-encoding: chunked\r\n\r\n0\r\nx'],
])(
  'thousands of %s that never end go when they fill the memory, and nobody else',
  async (_, path, headers, last) => {
    const settings = { NODE_OPTIONS: '--max-old-space-size=160' };
    const backend = await startBackendProcess(temporaryFolder(), 0, settings);
    const port = Number(new URL(backend.url).port);
    const sent: Socket[] = [];
    // One kept connection carries all that the well-behaved client asks. Were it cut, the next
    // request would come from another port, and the set of ports would hold two.
    const agent = new Agent({ keepAlive: true, maxSockets: 1 });
    onTestFinished(async () => {
      for (const each of sent) each.destroy();
      agent.destroy();
      await backend.stop('SIGKILL');
    });
    const ports = new Set<number | undefined>();
    const ask = async () => {
      const request = get({ port, host: '127.0.0.1', path: '/learn', agent, headers: Object.fromEntries(HEADERS) });
      const [response] = await once(request, 'response');
      ports.add(request.socket?.localPort);
      await once(response.resume(), 'end');
    };
    await ask();

    const head = [`POST ${path} HTTP/1.1`, 'host: x', ...headers.map((each) => each.join(':'))];
    let ended = 0;
    for (let n = 0; n < 6000; n++) {
      // From another address than the client that asks, so that the two can be told apart by it.
      const socket = connect({ port, host: '127.0.0.1', localAddress: '127.0.0.2' });
      socket
        .on('error', () => {})
        .on('close', () => ended++)
        .resume();
      socket.write(head.join('\r\n') + last);
      sent.push(socket);
      if (n % 20 === 0) await pause(10);
    }
    // A process that has crashed would end them all, too. The requests that follow fail in that
    // case.
    await expect.poll(() => ended, { timeout: 20_000 }).toBeGreaterThan(3000);
    // Nor does what was answered count any longer.
    for (let n = 0; n < 3000; n++) await ask();
    expect([...ports]).toHaveLength(1);
  },
  90_000,
);

/** It may have 600 files open. `held`: connections that end with the test. */
async function startWithFewFiles(): Promise<{ backend: BackendProcess; port: number; held: Socket[] }> {
  const backend = await startBackendProcess(temporaryFolder(), 0, {}, 600);
  const held: Socket[] = [];
  onTestFinished(async () => {
    for (const each of held) each.destroy();
    await backend.stop('SIGKILL');
  });
  return { backend, port: Number(new URL(backend.url).port), held };
}

async function askForFilms(url: string): Promise<string[]> {
  // Large enough that a reader who takes nothing keeps the answer from being sent to its end. With
  // 440 connections and a file open for each, 880 would be needed, where 600 may be open.
  const path = await upload(url, Buffer.alloc(8_000_000));
  return new Array(440).fill(`GET ${path} HTTP/1.1\r\nhost: x\r\n\r\n`);
}

/** Of each file a single letter comes. */
async function beginUploads(url: string): Promise<string[]> {
  const authorization = await signUp(url);
  // The first request is carried out here and gives the address for the bytes. The second is only
  // put together as text, for the test to write to a socket of its own.
  const begin = async (_: unknown, n: number) => {
    const headers = { authorization, 'x-goog-upload-command': 'start' };
    const reply = await fetch(`${url}/v0/b/norim-local/o?name=film${n}`, { method: 'POST', headers });
    const { pathname, search } = new URL(`${reply.headers.get('x-goog-upload-url')}`);
    const more = ['x-goog-upload-command: upload', 'x-goog-upload-offset: 0', 'content-length: 9'];
    const head = [`POST ${pathname}${search} HTTP/1.1`, 'host: x', `authorization: ${authorization}`, ...more];
    return `${head.join('\r\n')}\r\n\r\nx`;
  };
  return Promise.all(Array.from({ length: 440 }, begin));
}

test.each([
  ['connections', async () => new Array(1000).fill('')],
  ['files', askForFilms],
  ['uploads', beginUploads],
])('newcomers are let in while somebody holds more %s than this process may have open', async (_, requestsTo) => {
  const { backend, port, held } = await startWithFewFiles();
  for (const [n, request] of (await requestsTo(backend.url)).entries()) {
    const socket = connect({ port, host: '127.0.0.1', localAddress: '127.0.0.2' }).on('error', () => {});
    // Paused, so that nothing of an answer is read and it stays under way.
    held.push(socket.pause());
    if (request) socket.write(request);
    if (n % 20 === 0) await pause(10);
  }
  // Some have to go first: on a quick machine all of them have come within the same moment.
  await pause(1000);
  for (let n = 0; n < 15; n++) {
    // A new agent each time makes each request open a connection of its own, as a newcomer would.
    // After five seconds without an answer the signal fails the test.
    const agent = new Agent();
    const [reply] = await once(get(`${backend.url}/learn`, { agent, signal: AbortSignal.timeout(5000) }), 'response');
    await once(reply.resume(), 'end');
    await pause(200);
  }
});

test('who is at work stays connected while colleagues open so many pages that some connections must go', async () => {
  const { port, held } = await startWithFewFiles();
  const ended = { atWork: 0, idle: 0 };
  const ask = async (who: keyof typeof ended, head: string) => {
    const socket = connect({ port, host: '127.0.0.1' }).on('error', () => {});
    held.push(socket.on('close', () => ended[who]++));
    socket.write(`GET ${head}\r\nhost: x\r\n\r\n`);
    // Waits for an answer before the next one comes, so that the backend has seen what each
    // connection is for. One that is closed unanswered must not hold up the test.
    await Promise.race([once(socket, 'data'), once(socket, 'close')]);
  };
  const webSocket = ['connection: upgrade', 'upgrade: websocket', 'sec-websocket-version: 13'];
  // The protocol asks for 16 bytes in base64, and a handshake with another length may be refused.
  const key = `sec-websocket-key: ${btoa('0123456789abcdef')}`;
  // These come first, so they are the oldest when room runs out. With the 500 after them there are
  // 600 connections, which leaves no room for the files that the process itself needs.
  for (let n = 0; n < 100; n++) await ask('atWork', ['/.ws HTTP/1.1', ...webSocket, key].join('\r\n'));
  for (let n = 0; n < 500; n++) await ask('idle', '/nowhere HTTP/1.1');
  // Counts both kinds, so that the wait also ends when the wrong ones go. The next line then tells
  // which they were.
  await expect.poll(() => ended.idle + ended.atWork).toBeGreaterThan(100);
  expect(ended.atWork).toBe(0);
});

test('people at work stay connected while a visitor behind the same address opens as many connections as they like', async () => {
  const { backend, port, held } = await startWithFewFiles();
  // The client of the tree takes the bare token, while the requests above send it with the word
  // before it.
  const token = (await signUp(backend.url)).slice('Bearer '.length);
  const trees = await Promise.all(Array.from({ length: 10 }, () => openTreeClient(backend.url, token)));
  let ended = 0;
  for (let n = 0; n < 1000; n++) {
    held.push(
      connect({ port, host: '127.0.0.1' })
        .on('error', () => {})
        .on('close', () => ended++),
    );
    if (n % 20 === 0) await pause(10);
  }
  // Of 1000 connections at least 400 can't stay where 600 files may be open, and the ten clients
  // and the process's own files need room as well.
  await expect.poll(() => ended).toBeGreaterThan(400);
  // The pause gives undefined after five seconds, so a client whose connection has gone fails the
  // comparison instead of waiting on.
  for (const tree of trees) expect(await Promise.race([tree.ask('s', {}), pause(5000)])).toBe('ok');
});

/**
 * The same address signs up each time, which works as each test has a fresh folder and calls this
 * once.
 */
async function signUp(url: string): Promise<string> {
  const account = await fetch(`${url}/identitytoolkit.googleapis.com/v1/accounts:signUp`, {
    method: 'POST',
    body: '{"email":"ann@x.test","password":"secret1"}',
  });
  return `Bearer ${(await account.json()).idToken}`;
}

/** Gives where everybody may read it. */
async function upload(url: string, bytes: Buffer): Promise<string> {
  // Two parts in one request: first what is told about the file, here an empty object, then its
  // bytes. The name comes from the query.
  const reply = await fetch(`${url}/v0/b/norim-local/o?name=film`, {
    method: 'POST',
    headers: {
      'content-type': 'multipart/related; boundary=b',
      'x-goog-upload-protocol': 'multipart',
      authorization: await signUp(url),
    },
    body: Buffer.concat([Buffer.from('--b\r\n\r\n{}\r\n--b\r\n\r\n'), bytes, Buffer.from('\r\n--b--')]),
  });
  return `/v0/b/norim-local/o/film?alt=media&token=${(await reply.json()).downloadTokens}`;
}
