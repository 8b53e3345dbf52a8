import { createServer, type RequestListener } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as after } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type RunningBackend, startBackend } from '../app';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';

/** All names of the world lead to one server of this test. What is asked by a number goes where it says. */
const world = vi.hoisted(() => ({ port: 0 }));
vi.mock('node:http', async (load) => {
  const http = await load<typeof import('node:http')>();
  const get = ({ pathname, search }: URL, { agent, signal, headers }: object & Record<string, any>, done: () => void) =>
    http.get({ port: world.port, host: '127.0.0.1', path: pathname + search, agent, signal, headers }, done);
  return { ...http, get };
});

/** So small that its memory for connections is scarce with a single large picture, and with an address that everybody reaches. */
vi.mock('node:os', async (load) => ({
  ...(await load<typeof import('node:os')>()),
  totalmem: () => 128 * 2 ** 20,
  networkInterfaces: () => ({ outer: [{ address: '9.8.7.6' }] }),
}));

const png = (side: number, bytes = 100) => {
  const picture = Buffer.alloc(bytes);
  picture.write('\x89PNG', 'latin1');
  picture.writeUInt32BE(side, 16);
  picture.writeUInt32BE(side, 20);
  return picture;
};
const drawing = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9"/></svg>');

const IN_LETTERS = `HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n${'1\r\nx\r\n'.repeat(10_000)}0\r\n\r\n`;
const OTHER_PROTOCOL = 'HTTP/1.1 101 Switching Protocols\r\nconnection: upgrade\r\nupgrade: other\r\n\r\n';

/** A photo that comes slowly, and then nothing but empty parts. */
const inParts = Buffer.alloc(10_000_000, Buffer.from([0xff, 0xe0, 0, 0]));
Buffer.from([0xff, 0xd8, 0xff, 0xc2, 0, 17, 8, 0, 80, 0, 80, 3]).copy(inParts);

const asked: string[] = [];
const waiting: (() => void)[] = [];
const answer: RequestListener = ({ url = '' }, response) => {
  asked.push(url);
  const files = {
    '/small': png(80),
    '/long': png(80, 4_000_000),
    '/unfolding': png(16_000),
    '/large': png(80, 11_000_000),
    '/drawing': drawing,
  };
  const file = Object.entries(files).find(([name]) => url.startsWith(name))?.[1];
  if (url === '/moved') response.writeHead(302, { location: 'http://other.example/small?moved' }).end();
  else if (url === '/inside') response.writeHead(302, { location: `${server.url}/logo.png` }).end();
  else if (file) response.writeHead(200, { 'content-type': 'image/png' }).end(file);
  else if (url.startsWith('/protocol')) waiting.push(() => response.socket?.end(OTHER_PROTOCOL));
  else if (url.startsWith('/letters')) waiting.push(() => response.socket?.end(IN_LETTERS));
  else waiting.push(() => response.end(url.startsWith('/parts') ? inParts : png(80)));
};
const foreign = createServer(answer);
let server: RunningBackend;

beforeAll(async () => {
  await new Promise<void>((done) => foreign.listen(0, '127.0.0.1', done));
  world.port = (foreign.address() as AddressInfo).port;
  server = await startBackend(
    readSettings({
      NORIM_DATA: temporaryFolder(),
      NORIM_PORT: '0',
      NORIM_SEED: 'none',
      NORIM_URL: 'https://own.example',
      NORIM_LINKS: 'live',
    }),
  );
});
afterAll(async () => {
  await server.close();
  foreign.closeAllConnections();
  foreign.close();
});

const show = (address: string, headers = {}, redirect: RequestRedirect = 'follow') =>
  fetch(`${server.url}/outside/picture?url=${encodeURIComponent(address)}`, { headers, redirect });

test.each([
  ['http://other.example/small', 200],
  ['http://other.example/moved', 200],
  ['http://other.example/unfolding', 404],
  ['http://other.example/large', 404],
  ['http://other.example/drawing', 404],
  ['http://other.example/inside', 404],
  ['http://127.0.0.1/small', 404],
  ['http://9.8.7.6/small', 200],
  // Only the web server there is for everybody.
  ['http://9.8.7.6:9200/small', 404],
  ['file:///etc/passwd', 400],
  // Stored by who came by another name of ours.
  ['https://own.example/v0/b/norim-local/o/a', 302],
])('a page that shows %s is answered %i', async (address, status) => {
  const reply = await show(address, {}, status === 302 ? 'manual' : 'follow');
  expect(reply.status).toBe(status);
  if (status === 200) expect(reply.headers.get('content-type')).toBe('image/png');
  if (status === 302) expect(reply.headers.get('location')).toBe(address);
});

test('pictures that come slowly hold none of the six connections of a browser, and are asked for once', async () => {
  const address = 'http://other.example/slow';
  const first = await Promise.all([show(address, {}, 'manual'), show(address, {}, 'manual')]);
  expect(first.map(({ status }) => status)).toEqual([302, 302]);
  const again = [show(address), show(address)];
  expect(waiting).toHaveLength(1);
  waiting.pop()?.();
  for (const reply of await Promise.all(again)) expect(await reply.arrayBuffer()).toHaveProperty('byteLength', 100);
  expect((await show(address)).status).toBe(200);
  expect(asked.filter((url) => url === '/slow')).toHaveLength(1);
});

test('one account has only a few other pages read at a time', async () => {
  const { accounts } = server.backend;
  const account = await accounts.create({ email: 'eve@example.test' });
  const session = account && (await accounts.sessions.begin(account));
  const headers = { authorization: `Bearer ${session?.idToken}` };
  const read = (i: number) => fetch(`${server.url}/outside/link?url=http://other.example/page${i}`, { headers });
  const pages = Promise.all(Array.from({ length: 20 }, (_, i) => read(i)));
  let most = 0;
  for (let answered = 0; answered < 20; ) {
    await after(20);
    most = Math.max(most, waiting.length);
    for (const send of waiting.splice(0)) {
      send();
      answered += 1;
    }
  }
  expect((await pages).map(({ status }) => status)).toEqual(Array(20).fill(200));
  expect(most).toBeLessThan(10);
});

test.each([
  ['each letter by itself', '/letters', 60, 404],
  ['a photo of millions of parts', '/parts', 1, 404],
])('servers that send %s stop nobody', async (_, path, count, answered) => {
  const shown = Array.from({ length: count }, (_, i) => show(`http://other.example${path}${i}`));
  await expect.poll(() => waiting.length).toBe(count);
  const stops = monitorEventLoopDelay({ resolution: 1 });
  stops.enable();
  // It knows nothing of a stop at its beginning or end.
  await after(20);
  const start = performance.now();
  for (const send of waiting.splice(0)) send();
  for (const { status } of await Promise.all(shown)) expect(status).toBe(answered);
  await after(20);
  expect(stops.max / 1e6).toBeLessThan((performance.now() - start) / 2);
});

test('servers that go over to another protocol are waited for no longer', async () => {
  const shown = Array.from({ length: 90 }, (_, i) => show(`http://other.example/protocol${i}`));
  await expect.poll(() => waiting.length).toBe(90);
  for (const send of waiting.splice(0)) send();
  for (const { status } of await Promise.all(shown)) expect(status).toBe(404);
});

test('whoever has pictures fetched without end, or for another site, keeps nobody else from theirs', async () => {
  const [eve, mallory, ann] = ['3.1.1.1', '4.1.1.1', '5.1.1.1'].map((network) => ({ 'x-forwarded-for': network }));
  const greedy = Array.from({ length: 500 }, (_, i) => show(`http://other.example/never${i}`, eve, 'manual'));
  await expect.poll(() => waiting.length).toBeGreaterThanOrEqual(100);
  expect((await show('http://other.example/small?1', ann)).status).toBe(200);
  while (server.backend.limits.take('foreignPicture', '4.1.1.1'));
  expect((await show('http://other.example/small?2', mallory)).status).toBe(429);
  expect((await show('http://other.example/small?1', mallory)).status).toBe(200);
  expect((await show('http://other.example/small?2', ann)).status).toBe(200);
  while (server.backend.limits.take('partOfLargePicture', '5.1.1.1'));
  expect((await show('http://other.example/large?1', ann)).status).toBe(429);
  expect((await show('http://other.example/small?3', ann)).status).toBe(200);
  await Promise.all(greedy);
  // A hundred at once. On a busy machine the first of them are given up before the last are asked for.
  expect(waiting.length).toBeLessThan(300);

  const site = { 'sec-fetch-site': 'cross-site' };
  expect((await show('http://other.example/small?1', { ...site, referer: 'https://evil.example/' })).status).toBe(403);
  expect((await show('http://other.example/small?1', { ...site, referer: 'https://own.example/' })).status).toBe(200);
});

test('a picture that a server owes one network is asked for anew by others, and they wait for it no longer than for their own', async () => {
  const [eve, ann] = ['3.2.1.1', '5.2.1.1'].map((network) => ({ 'x-forwarded-for': network }));
  const address = 'http://other.example/owed';
  const count = () => asked.filter((url) => url === '/owed').length;
  const owed = show(address, eve);
  await expect.poll(count).toBe(1);
  await after(2100);
  const shown = show(address, ann);
  await expect.poll(count).toBe(2);
  waiting.pop()?.();
  expect((await shown).status).toBe(200);

  const broken = 'http://other.example/protocol-owed';
  const missed = show(broken, eve);
  await expect.poll(() => asked.at(-1)).toBe('/protocol-owed');
  waiting.pop()?.();
  expect((await missed).status).toBe(404);
  const before = asked.length;
  expect((await show(broken, eve)).status).toBe(404);
  expect(asked).toHaveLength(before);
  await show(broken, ann, 'manual');
  expect(asked).toHaveLength(before + 1);
  await owed;
});

test('whoever reads none of the large pictures that they ask for is not sent all of them', async () => {
  const address = 'http://other.example/long';
  expect((await (await show(address)).arrayBuffer()).byteLength).toBe(4_000_000);
  let sent = 0;
  for (let n = 0; n < 10; n++) {
    const idle = connect(Number(new URL(server.url).port), '127.0.0.1').on('error', () => {});
    onTestFinished(() => void idle.destroy());
    idle.once('readable', () => sent++);
    idle.write(`GET /outside/picture?url=${address} HTTP/1.1\r\nhost: localhost\r\n\r\n`);
  }
  await expect.poll(() => sent).toBeGreaterThan(0);
  await after(1000);
  expect(sent).toBeLessThan(4);
});
