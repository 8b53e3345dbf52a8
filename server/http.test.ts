/*
 * Tests how the HTTP layer shares time, memory and connections between people: how it reads and
 * parses bodies, refuses origins, takes room back from slow senders and readers, and ends
 * connections behind refused requests. Some tests pass a plain stream dressed up as a request to a
 * single helper; others open real sockets to a small server or to the whole backend on a free
 * port. Room is counted for the whole process, which is why the shares that tests hold here are
 * given back with hold(0).
 */
import { randomBytes } from 'node:crypto';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { EventEmitter, once } from 'node:events';
import { open } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import { type AddressInfo, connect, Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startBackend } from './app';
import {
  beginCall,
  endBehindRest,
  holdFor,
  isAllowedOrigin,
  keepWithinRoom,
  letGoOfSent,
  parseBody,
  passOver,
  reachedAt,
  readBody,
  readFields,
} from './http';
import { askerOf } from './networks';
import { readWebAddress } from './outside/publicFetch';
import { Share } from './Share';
import { readSettings } from './settings';
import { writeStream } from './store/durableFile';
import { countTime } from './store/rests';
import { nextTurn } from './store/slices';
import { memoryTaken } from './testing/inMemory';
import { temporaryFolder } from './testing/temporaryFolder';

test.each([
  ['large', 1_000_000],
  ['small', 1000],
])('%s requests whose last letters arrive together let others in between', async (_, bytes) => {
  const happened: string[] = [];
  // Stands for everybody else: it books itself again with setImmediate, so it gets a turn in each
  // round of the event loop. The bound of 100 entries lets it end.
  const others = () => {
    happened.push('others');
    if (happened.length < 100) setImmediate(others);
  };
  setImmediate(others);
  const takeApart = async () => {
    const connection = { headers: {}, socket: { setTimeout() {} } };
    await readBody(Object.assign(Readable.from([Buffer.alloc(bytes)]), connection) as unknown as IncomingMessage);
    happened.push('request');
    // Blocks the thread for 11 ms, as work on the body would. Nothing else can run meanwhile, so
    // an entry of the others between two requests shows that the later one waited for another
    // round.
    for (const end = performance.now() + 11; performance.now() < end; );
  };
  // As connections do that all have something to read.
  const arrive = () => new Promise<void>((done) => setImmediate(() => void takeApart().then(done)));
  await Promise.all([arrive(), arrive(), arrive()]);
  expect(happened.join(' ')).toMatch(/request( others)+ request( others)+ request/);
});

test.each([
  [
    'long requests',
    async (bytes: Readable) => {
      const connection = { headers: {}, socket: { setTimeout() {} } };
      const request = Object.assign(bytes, connection) as unknown as IncomingMessage;
      await readBody(request);
      letGoOfSent(request);
    },
  ],
  [
    'files',
    async (bytes: Readable) => {
      const file = await open(join(temporaryFolder(), 'file'), 'w');
      await writeStream(file, 0, bytes, { mostBytes: 1e9, asker: 'one', takeRoom() {} });
      await file.close();
    },
  ],
])('whoever connects waits for few pieces of %s that somebody sends by the hundred', async (_, take) => {
  const piece = Buffer.alloc(70_000);
  const rounds = [0];
  async function* pieces() {
    // All have the first ones ready.
    yield* [piece, piece];
    for (let n = 0; n < 5; n++) {
      // The front number counts the pieces handed out in the current round of the event loop. The
      // first piece of a round books a fresh 0 in front of it, so finished rounds stay in the list
      // behind.
      if (!rounds[0]) setImmediate(() => rounds.unshift(0));
      rounds[0] = (rounds[0] ?? 0) + 1;
      yield piece;
    }
  }
  await Promise.all(Array.from({ length: 100 }, () => take(Readable.from(pieces(), { objectMode: false }))));
  // A hundred senders with five counted pieces each make 500. Taken all at once they would land in
  // very few rounds; with at most 19 in one, they are spread over 27 or more.
  expect(Math.max(...rounds)).toBeLessThan(20);
});

test('an address of thousands of fields takes no longer than others', () => {
  // Thirty thousand fields without a value follow the two real ones. The %26 has to be decoded
  // after the text is split at each &, or the name would end after its first letter.
  const fields = readFields(`since=5&name=a%26b+c${'&a'.repeat(30_000)}`);
  expect([fields.get('since'), fields.get('name')]).toEqual(['5', 'a&b c']);
  expect([...fields].length).toBeLessThan(1000);
});

// The host name decides as a whole: one that ends in .localhost is allowed, while localhost at the
// front of a longer name or in the path is not. Browsers send the word null for pages that have no
// origin of their own, such as sandboxed frames.
test.each([
  ['http://localhost:8081', true],
  ['http://[::1]:8081', true],
  ['http://preview.localhost', true],
  ['http://localhost.example.org', false],
  ['http://example.org/localhost', false],
  ['null', false],
])('whether pages of %s may ask: %s', (origin, isAllowed) => {
  expect(isAllowedOrigin(origin, readSettings({}), 'norim.example.org')).toBe(isAllowed);
});

test('a second address of the same proxy serves as the first one does', () => {
  const [NORIM_URL, second] = ['https://norim.example.org', 'https://planner.example.org'];
  const settings = readSettings({ NORIM_URL, NORIM_ORIGINS: second });
  const headers = { host: 'planner.example.org', origin: second };
  expect(isAllowedOrigin(second, settings, headers.host)).toBe(true);
  // The host follows the request's own header and not NORIM_URL. Nothing in this request tells
  // that it came over TLS, so https: has to come from the settings.
  expect(reachedAt({ headers } as IncomingMessage, settings)).toMatchObject({ protocol: 'https:', host: headers.host });
});

test('whoever runs Norim learns once which address they haven’t named', async () => {
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const settings = { NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' };
  const { url, close } = await startBackend(readSettings(settings));
  // Node's fetch sends the origin header as given, where a browser would put in its own.
  const ask = async () => (await fetch(url, { headers: { origin: 'https://planner.example.org' } })).status;
  expect([await ask(), await ask()]).toEqual([403, 403]);
  // Compares the whole list of calls, so a second warning about the same address fails the test
  // just as a missing one does.
  expect(log.mock.calls).toEqual([[expect.stringMatching(/"https:\/\/planner.example.org".*NORIM_URL/)]]);
  log.mockRestore();
  await close();
});

test('names of thousands of foreign letters, which anybody may send with each request, are refused at once', () => {
  // Steps of 7 lead from U+4E00 to U+7C75, so these are 1700 different Chinese characters. Each
  // takes nine characters when percent-encoded, 15,300 in all, which still fits into the 16 KB
  // that Node allows for headers by default.
  const letters = Array.from({ length: 1700 }, (_, n) => encodeURIComponent(String.fromCharCode(0x4e00 + n * 7)));
  const address = `http://${letters.join('')}`;
  const start = process.cpuUsage();
  for (let n = 0; n < 300; n++) {
    expect(isAllowedOrigin(address, readSettings({}), 'norim.example.org')).toBe(false);
    expect(readWebAddress(decodeURIComponent(address))).toBe(null);
  }
  // Processor time comes in microseconds and leaves out waiting, so a busy machine disturbs it
  // less than a clock would. The 600 checks have 500 ms together, under one millisecond each.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});

test('what waits for its turn until its sender has hung up is taken apart then, and counts no longer', async () => {
  const server = createServer(async (request, response) => {
    const bytes = await readBody(request);
    // Parsing starts only when the connection has closed and the room is given back. The bytes
    // read before must still yield the whole body.
    response.once('close', () => {
      letGoOfSent(request);
      server.emit('parsed', parseBody(request, bytes));
    });
    // Sends the head alone, so that fetch resolves on the other side. The answer is never finished
    // here, which leaves it to the abort to close the connection.
    response.flushHeaders();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const sent = { jobs: Array(90_000).fill({}) };
  const parsed = once(server, 'parsed');
  const hangUp = new AbortController();
  const body = JSON.stringify(sent);
  await fetch(`http://127.0.0.1:${port}`, { method: 'POST', body, signal: hangUp.signal });
  hangUp.abort();
  expect(await parsed).toEqual([sent]);
  // Named by the address from which the request came, to find out whether anything of it is still
  // held against that address.
  const colleague = new Share('127.0.0.1');
  expect(colleague.hold(507 * 1024 * 1024)).toBe(true);
  colleague.hold(0);
  server.close();
});

test('a body that comes in tiny pieces takes no more memory than its letters', async () => {
  // The 75,000 bytes become 100,000 letters, sent in 33,334 pieces of up to three. The limit of 1
  // MB below leaves about 30 bytes for a piece, too little to keep a Buffer object for each.
  const sent = randomBytes(75_000).toString('base64');
  const sender = new EventEmitter();
  const pieces = async function* () {
    for (let at = 0; at < sent.length; at += 3) yield Buffer.from(sent.slice(at, at + 3));
    // Tells the test in a later round, when the last piece has had time to be read, and then keeps
    // the stream open. So memory is measured while the body is still being gathered.
    setImmediate(() => sender.emit('all but the end'));
    await once(sender, 'end');
  };
  const connection = { headers: {}, socket: { setTimeout() {}, remoteAddress: 'slow' } };
  const request = Object.assign(Readable.from(pieces()), connection) as unknown as IncomingMessage;
  let body: Promise<Buffer> | undefined;
  const taken = await memoryTaken(() => {
    body = readBody(request);
    return once(sender, 'all but the end');
  });
  expect(taken).toBeLessThan(1_000_000);
  sender.emit('end');
  expect(`${await body}`).toBe(sent);
  letGoOfSent(request);
});

test('what waits to be read is not taken letter by letter, as each takes hundreds of bytes of memory', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { url, close } = await startBackend(settings);
  const account = JSON.stringify({ email: 'ann@norim.test', password: 'secret1' });
  const signUp = `${url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  const { idToken } = await (await fetch(signUp, { method: 'POST', body: account })).json();
  const taken: IncomingMessage[] = [];
  const note = (message: unknown) => void taken.push((message as { request: IncomingMessage }).request);
  // Node announces each incoming request on this channel, so the test gets hold of the server's
  // own request objects and can see what they have buffered.
  subscribe('http.server.request.start', note);
  const senders = Array.from({ length: 10 }, () => {
    // Without the delay that normally joins small writes, the single spaces below go out one by
    // one.
    const socket = connect(Number(new URL(url).port), '127.0.0.1').setNoDelay();
    // Promises 99,999 bytes and sends none of them yet, so all ten requests stay unfinished while
    // the spaces trickle in.
    socket.write(
      `POST /v1/projects/norim-local/databases/(default)/documents:batchGet HTTP/1.1\r\nHost: a\r\nAuthorization: Bearer ${idToken}\r\nContent-Length: 99999\r\n\r\n`,
    );
    return socket;
  });
  await expect.poll(() => taken.length).toBe(senders.length);
  for (let n = 0; n < 200; n++) {
    for (const socket of senders) socket.write(' ');
    await pause(1);
  }
  const unread = taken.map(({ readableLength }) => readableLength);
  for (const socket of senders) socket.destroy();
  unsubscribe('http.server.request.start', note);
  await close();
  // Nobody's sixth request is whole.
  expect(unread.filter(Boolean)).toHaveLength(4);
  // Each sender has written 200 spaces. Fewer than 100 in a waiting request's buffer shows that
  // the server stopped taking them in and didn't queue them all there.
  expect(Math.max(...unread)).toBeLessThan(100);
});

test('colleagues save while somebody sends nothing of what fills all room there is for long requests', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { url, close } = await startBackend(settings);
  onTestFinished(close);
  const signUp = async (email: string) => {
    const body = JSON.stringify({ email, password: 'secret1' });
    return (await fetch(`${url}/identitytoolkit.googleapis.com/v1/accounts:signUp`, { method: 'POST', body })).json();
  };
  const [ann, eve] = [await signUp('ann@norim.test'), await signUp('eve@norim.test')];
  const documents = '/v1/projects/norim-local/databases/(default)/documents';
  const head = [`POST ${documents}:commit HTTP/1.1`, 'host: a', `authorization: Bearer ${eve.idToken}`];
  let refused = 0;
  // Eve announces 4 MiB 150 times, 600 MiB in all, and sends nothing of it. As no request is ever
  // whole, the data that a socket receives is taken for a refusal.
  for (let n = 0; n < 150; n++) {
    const socket = connect(Number(new URL(url).port), '127.0.0.1').once('data', () => refused++);
    socket.write([...head, 'content-length: 4194304', '', ''].join('\r\n'));
    onTestFinished(() => void socket.destroy());
  }
  // More than ten refusals show that the room is full. If Ann saved earlier, her success would
  // prove nothing.
  await expect.poll(() => refused).toBeGreaterThan(10);
  const name = `${documents.slice('/v1/'.length)}/users/${ann.localId}/agenda/1`;
  const saved = await fetch(`${url}${documents}:commit`, {
    method: 'POST',
    headers: { authorization: `Bearer ${ann.idToken}` },
    body: JSON.stringify({ writes: [{ update: { name, fields: { notes: { stringValue: 'x'.repeat(20_000) } } } }] }),
  });
  expect(saved.status).toBe(200);
});

test('a body that has given way to others before its turn came is kept no longer', async () => {
  const other = new Share('others');
  const sending = async function* () {
    // Once the 400 MB are handed over, somebody else asks for 200 MB before the stream has ended,
    // so the body has to give way while it is still being read.
    yield Buffer.alloc(400_000_000);
    other.hold(200_000_000);
  };
  const connection = { headers: {}, socket: { setTimeout() {}, remoteAddress: 'greedy', destroy() {} } };
  const request = Object.assign(Readable.from(sending()), connection) as unknown as IncomingMessage;
  // The 1e9 lifts the size limit above the 400 MB, so the refusal comes from the shared room and
  // not from the length of the body.
  await expect(readBody(request, 1e9)).rejects.toMatchObject({ status: 503 });
  other.hold(0);
});

test('whoever reads nothing of large answers, from several networks, loses them when others need the room', async () => {
  const large = Buffer.alloc(60_000_000);
  let unread = 0;
  const server = createServer((_, response) => {
    unread += 1;
    response.once('close', () => {
      unread -= 1;
    });
    // Hands over all 60 MB before keepWithinRoom is called, so that it meets an answer of which
    // hardly anything has left.
    response.end(large);
    keepWithinRoom(response);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  // By a line with addresses of both kinds, and a phone.
  for (let at = 0; at < 8; at++) {
    // A paused socket takes in no more than the buffers between both ends hold, so the bulk of
    // each answer stays with the server.
    const socket = connect(port, '127.0.0.1').pause();
    socket.write(`GET / HTTP/1.1\r\nhost: a\r\nx-forwarded-for: 192.0.2.${at % 4}\r\n\r\n`);
  }
  await expect.poll(() => unread).toBe(8);
  const company = new Share('company');
  // Eight unread answers make 480 MB. The company's 60 MB must be granted at once, and at least
  // one of the eight is closed after that.
  expect(company.hold(large.length)).toBe(true);
  await expect.poll(() => unread).toBeLessThan(8);
  company.hold(0);
  server.closeAllConnections();
  server.close();
});

test('what somebody has sent counts until it is answered, and who is long at work with much gives way to others', async () => {
  let working = 0;
  const server = createServer(async (request, response) => {
    await readBody(request, 100_000_000);
    working += 1;
    const held = holdFor(request);
    const work = async () => {
      // Adding 0 asks for no more room but lets the request learn that it has to give way: the
      // loop ends only when this rejects.
      for (;;) await held.add(0).then(() => pause(1));
    };
    await work().catch(() => {});
    working -= 1;
    letGoOfSent(request);
    response.end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const large = Buffer.alloc(60_000_000);
  const send = () => fetch(`http://127.0.0.1:${port}`, { method: 'POST', body: large }).catch(() => null);
  const sent = [send(), send()];
  await vi.waitFor(() => expect(working).toBe(2));
  const colleague = new Share('127.0.0.1');
  // The two requests hold 120 MB, and 420 MB more would make 540. They have only just begun, so
  // they keep their room and the colleague is refused.
  expect(colleague.hold(7 * large.length)).toBe(false);
  colleague.hold(0);
  const now = performance.now.bind(performance);
  // Puts the clock 31 seconds ahead without waiting for them. The real function was bound before
  // the spy replaced it; otherwise the mock would call itself.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
  expect(colleague.hold(7 * large.length)).toBe(true);
  clock.mockRestore();
  // One of the two is enough: 420 and 60 MB fit together where 540 did not, so the other stays at
  // work.
  await vi.waitFor(() => expect(working).toBe(1));
  colleague.hold(0);
  server.closeAllConnections();
  server.close();
  await sent[0];
});

test('browsers keep nothing that somebody has read: the next person there could ask them for it', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { backend, url, close } = await startBackend(settings);
  onTestFinished(close);
  const account = await backend.accounts.create({ email: 'ann@example.test' });
  const session = account && (await backend.accounts.sessions.begin(account));
  const headers = { authorization: `Bearer ${session?.idToken}` };
  for (const path of ['/all-user-data/', '/norim-local/us-central1/authorizeGCalendar', '/google']) {
    const reply = await fetch(url + path, { headers });
    // The path stands on both sides so that a failure tells which one it was.
    expect([path, reply.status, reply.headers.get('cache-control')]).toEqual([path, 200, 'no-store']);
  }
});

test('a proxy stores nothing of what it has fetched for those who don’t read it', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { url, close } = await startBackend(settings);
  onTestFinished(close);
  // Set to no, this header tells a proxy that knows it to pass the answer on as it comes instead
  // of gathering it first.
  for (const path of ['/logo.png', '/learn', '/norim-local/us-central1/WEB_getBoardForGuestMode'])
    expect([path, (await fetch(url + path)).headers.get('x-accel-buffering')]).toEqual([path, 'no']);
});

test('who can’t be let in for a moment ends the backend for nobody', async () => {
  // Has to be in place before the backend starts. The real listen still runs, and the spy
  // remembers on which server it was called, which is the only way here to reach that one.
  const listening = vi.spyOn(Server.prototype, 'listen');
  const backend = await startBackend(
    readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' }),
  );
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(async () => {
    vi.restoreAllMocks();
    await backend.close();
  });
  // As Node tells it when there are too many open files.
  (listening.mock.contexts[0] as Server).emit('error', new Error('accept EMFILE'));
  // An error event that nobody listens for is thrown by emit itself, so the one logged line also
  // shows that the server has a listener.
  expect(log).toHaveBeenCalledOnce();
});

test('who has to rest leaves no more than a thousand requests behind, and no colleague waits for them', async () => {
  const stop = countTime('eve@home');
  // Burns 1.2 seconds of processor time between countTime and stop, so that they are booked on
  // Eve.
  for (const start = process.cpuUsage(); process.cpuUsage(start).user < 1_200_000; );
  stop();
  const refused: unknown[] = [];
  // Nothing is awaited, so all 1500 pile up while she rests. If a thousand may wait, 500 are
  // refused; asking for more than 400 leaves some slack.
  for (let n = 0; n < 1500; n++) void beginCall('eve@home', 0).catch((error) => refused.push(error));
  await beginCall('ann@home', 0);
  expect(refused.length).toBeGreaterThan(400);
  expect(refused[0]).toMatchObject({ status: 429 });
});

test.each(['POST /nowhere', 'POST /norim-local/us-central1/sendVerificationCode'])(
  '%s: what dozens send without end, and nobody wants, is read little by little',
  async (what) => {
    const settings = { NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' };
    const { url, close } = await startBackend(readSettings(settings));
    const taken: Socket[] = [];
    const note = (message: unknown) => void taken.push((message as { socket: Socket }).socket);
    subscribe('http.server.request.start', note);
    const piece = Buffer.alloc(1_000_000);
    const senders = Array.from({ length: 40 }, () => {
      const socket = connect(Number(new URL(url).port), '127.0.0.1');
      // The callback of each write starts the next one, so a sender always has another megabyte
      // ready until its socket is destroyed.
      const send = () => void socket.write(piece, () => socket.destroyed || send());
      socket
        .on('error', () => {})
        .write(`${what} HTTP/1.1\r\nHost: localhost\r\nContent-Length: 100000000000\r\n\r\n`, send);
      return socket;
    });
    await expect.poll(() => taken.length).toBe(senders.length);
    // Lets the first rush pass, so that what is measured below is steady reading.
    await pause(300);
    const read = () => taken.reduce((sum, { bytesRead }) => sum + bytesRead, 0);
    const before = read();
    const rounds = 200;
    for (let round = 0; round < rounds; round++) await new Promise((next) => setImmediate(next));
    const inEach = (read() - before) / rounds;
    for (const socket of senders) socket.destroy();
    unsubscribe('http.server.request.start', note);
    await close();
    // Zero would mean that the bodies are left standing. The upper bound is for all forty senders
    // together: 200,000 bytes in a round of the event loop, or 5000 for each, though each offers a
    // megabyte at a time.
    expect(inEach).toBeGreaterThan(0);
    expect(inEach).toBeLessThan(200_000);
  },
);

test.each([
  ['none', 'what comes in time', 10, 'keep-alive'],
  ['the next one', 'what nobody has read yet', 3_000_000, 'close'],
])('a proxy sends %s of other people elsewhere that stands behind %s', async (_, __, bytes, connection) => {
  const { server, close } = await startBackend(
    readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' }),
  );
  onTestFinished(close);
  const proxy = connect((server.address() as AddressInfo).port, '127.0.0.1');
  const closed = once(proxy, 'close');
  let answer = '';
  proxy.on('data', (text) => {
    answer += text;
  });
  proxy.write(`POST /v0/b/norim-local/o?name=x HTTP/1.1\r\nhost: localhost\r\ncontent-length: ${bytes}\r\n\r\n`);
  // Ten bytes can all be there when the refusal goes out, so the connection may serve again. Of 3
  // MB much is still to come, and whatever a proxy sent behind it on the same connection would
  // have to wait.
  proxy.write(Buffer.alloc(bytes));
  await vi.waitFor(() => expect(answer).toContain('Sign in first'));
  expect(answer.toLowerCase()).toContain(`connection: ${connection}`);
  // Announcing the end isn't enough, the server must also carry it out. The promise was made
  // before anything was written, so the event can't be missed.
  if (connection === 'close') await closed;
  proxy.destroy();
});

test('where the rest of a refused request is given up, its connection ends', async () => {
  const server = createServer(async (request, response) => {
    endBehindRest({ request, response });
    response.writeHead(401).end();
    // Leaving a for await loop destroys the stream, so the rest of the 30 MB is given up unread.
    for await (const _ of request) break;
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close().closeAllConnections());
  const proxy = connect((server.address() as AddressInfo).port, '127.0.0.1').on('error', () => {});
  const closed = new Promise((done) => proxy.once('close', done));
  // Lets the answer flow away, as a socket whose data nobody takes doesn't get to its end.
  proxy.resume().write('POST / HTTP/1.1\r\nhost: localhost\r\ncontent-length: 30000000\r\n\r\n');
  proxy.write(Buffer.alloc(30_000_000));
  await closed;
});

test('the little that has come behind a refused request waits for nothing else that its sender asks for', async () => {
  const request = Object.assign(Readable.from([Buffer.alloc(2000)]), {
    headers: {},
    socket: {},
  }) as unknown as IncomingMessage;
  let turns = 0;
  const others = Array.from({ length: 100 }, async () => {
    // These stand in line under the same asker as the request, and all of them before passOver
    // begins.
    await nextTurn(askerOf(request));
    turns += 1;
  });
  await passOver(request);
  // Had passOver joined the end of that line, all hundred would have had their turn first.
  expect(turns).toBeLessThan(50);
  // Lets the remaining turns finish within this test.
  await Promise.all(others);
});
