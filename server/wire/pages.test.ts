/*
 * Puts the route of the pages behind a real HTTP server and checks the status, headers and text
 * that clients get. The builds it serves are small files in a temporary folder, and the posts come
 * from a plain object instead of a database. The server, folder and files are set up once and
 * shared, so order counts: the test that rewrites the page of the web app has to follow those that
 * expect its first title.
 */
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer, request, type Server } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Backend } from '../Backend';
import { keepWithinRoom } from '../http';
import { Share } from '../Share';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';
import { pagesRoute } from './pages';

const folder = temporaryFolder();
/**
 * About 6,000 bytes of one repeated word, so that compression brings it below the 200 bytes
 * expected further down.
 */
const script = `console.log("${'norim '.repeat(1000)}");`;
/**
 * Paths below the temporary folder. The secret lies beside `web`, one step above what that app
 * serves, so a path that climbs out with `..` would find it.
 */
const files = {
  'web/index.html': '<title>web</title>',
  'web/_expo/static/js/web/index-0123456789abcdef0123456789abcdef.js': script,
  'preview/index.html': '<title>preview</title>',
  'preview/_expo/own.js': 'preview',
  'web.old/_expo/before.js': 'before the update',
  'secret.txt': 'secret',
  'web/long.txt': 'x'.repeat(1_100_000),
};
/**
 * Both posts have the same author and differ in `isIncognito`, so the name can be missing from one
 * only because of that.
 */
const posts: Record<string, object> = {
  'posts/p1': { title: '<b>Hi</b>', body: 'One\n\nTwo', userId: 'ann', isIncognito: true },
  'posts/p2': { title: 'Hello', body: 'One', userId: 'ann' },
  'users/ann': { name: 'Ann Berg' },
};
let server: Server;
let url: string;

beforeAll(async () => {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  }
  // The cast hides that this backend has only settings and `look`: a page that uses more of it
  // fails when it runs, not when types are checked.
  const documents = { look: (path: string) => posts[path] ?? null };
  const route = pagesRoute({ settings: readSettings({}), documents } as unknown as Backend, folder);
  server = createServer(async (request, response) => {
    // The path stays encoded, so `%2e%2e` and `%00` reach the route as they were sent.
    const [path = '', query] = (request.url ?? '').split('?');
    const call = { request, response, method: request.method ?? '', path, query: new URLSearchParams(query) };
    if (!(await route(call))) response.writeHead(404).end();
    keepWithinRoom(response);
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

/** As it is written: `fetch` would tidy the path first. */
const getRaw = (path: string) =>
  new Promise<{ status?: number; text: string }>((done) =>
    request(url, { path }, async (reply) => {
      let text = '';
      for await (const chunk of reply) text += chunk;
      done({ status: reply.statusCode, text });
    }).end(),
  );

test('the link of a reset mail leads on to an address that tells nobody its code', async () => {
  // If it followed the redirect, `fetch` would report the page behind it instead of the 302.
  const reply = await fetch(`${url}/forgotPassword?oobCode=a-1&unproven=1`, { redirect: 'manual' });
  expect([reply.status, reply.headers.get('location')]).toEqual([302, '/forgotPassword']);
  expect(reply.headers.get('set-cookie')).toMatch(/^norim-reset=oobCode=a-1&unproven=1; Path=\/forgotPassword;/);
});

test.each([
  ['/', 'web'],
  ['/board/g1', 'web'],
  ['/phone/', 'preview'],
  ['/phone/Settings', 'preview'],
  ['/../secret.txt', 'web'],
  ['/%2e%2e/secret.txt', 'web'],
  ['/..%2fsecret.txt', 'web'],
  ['/%00', 'web'],
  ['/%E0%A4%A', 'web'],
])('%s opens the %s app', async (path, app) => {
  // Paths that climb out or can't be decoded get the page of the app, neither an error nor the
  // secret.
  expect(await getRaw(path)).toEqual({ status: 200, text: `<title>${app}</title>` });
});

test.each([
  ['/board/g1/task=a__t', 'board/g1/task=a__t'],
  ['//elsewhere.test', ''],
  ['/"><script>', '%22%3E%3Cscript%3E'],
  ['javascript:alert(1)', ''],
])('a phone that wanted %s goes on to "%s" in the app', async (wanted, place) => {
  const page = await (await fetch(`${url}/download.html?to=${encodeURIComponent(wanted)}`)).text();
  expect([...page.matchAll(/class="button[^"]*" href="([^"]*)"/g)].map(([, href]) => href)).toEqual([
    `norim://${place}`,
    `/phone/${place}`,
  ]);
});

test('the preview finds its files beside those of the web app', async () => {
  expect(await getRaw('/_expo/own.js')).toEqual({ status: 200, text: 'preview' });
  expect(await getRaw('/_expo/before.js')).toEqual({ status: 200, text: 'before the update' });
});

test('a script is compressed, kept by browsers for good, and missing once it is an old one', async () => {
  const address = `${url}/_expo/static/js/web/index-0123456789abcdef0123456789abcdef.js`;
  // `fetch` unpacks the body but leaves the headers, so the text and its compressed length can
  // both be checked.
  const reply = await fetch(address, { headers: { 'accept-encoding': 'br, gzip' } });
  expect(await reply.text()).toBe(script);
  expect(reply.headers.get('content-encoding')).toBe('br');
  expect(Number(reply.headers.get('content-length'))).toBeLessThan(200);
  expect(reply.headers.get('cache-control')).toContain('immutable');
  // Only the first `0123` is replaced, which gives a well-formed name that no build holds.
  expect((await fetch(address.replace('0123', '9999'))).status).toBe(404);
});

test('thousands who ask for a large file, and take none of it, fill no memory, nor what others have of it', async () => {
  // A copy for each of the 100 sockets would take 800 MB, four times what is allowed below.
  writeFileSync(join(folder, 'web/_expo/large.js'), 'x'.repeat(8_000_000));
  const before = process.memoryUsage().arrayBuffers;
  const asked = Array.from({ length: 100 }, async () => {
    const socket = connect(Number(new URL(url).port), '127.0.0.1').pause();
    socket.on('error', () => {});
    socket.write('GET /_expo/large.js HTTP/1.1\r\nHost: norim\r\n\r\n');
    // Once the first bytes are here, the server has begun to answer; measured earlier, the memory
    // would prove nothing.
    await once(socket, 'readable');
    return socket;
  });
  const sockets = await Promise.all(asked);
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(200_000_000);
  // Asked while the hundred sockets are still open, as what they hold is what could stand in the
  // way.
  const other = new Share('127.0.0.1');
  expect(other.hold(500_000_000)).toBe(true);
  other.hold(0);
  for (const socket of sockets) socket.destroy();
});

test('the page itself is asked for again, and answered shortly while it is the same', async () => {
  const first = await fetch(url);
  const etag = first.headers.get('etag') ?? '';
  expect(first.headers.get('cache-control')).toBe('no-cache');
  expect((await fetch(url, { headers: { 'if-none-match': etag } })).status).toBe(304);
  // The page stays changed for the tests that follow.
  writeFileSync(join(folder, 'web/index.html'), '<title>newer</title>');
  expect(await (await fetch(url, { headers: { 'if-none-match': etag } })).text()).toBe('<title>newer</title>');
});

test('a shared post shows its text as text, and its author only if not incognito', async () => {
  const read = async (id: string) => {
    const reply = await fetch(`${url}/getCommunityPostOgShare?curr=${id}`);
    return { status: reply.status, text: await reply.text() };
  };
  const [hidden, open] = [await read('p1'), await read('p2')];
  expect(hidden.text).not.toMatch(/Ann Berg|<b>/);
  expect(hidden.text).toContain('<p>Two</p>');
  expect(hidden.text).toContain('By Incognito');
  expect(open.text).toContain('Ann Berg');
  expect([(await read('gone')).status, (await read('../users/ann')).status]).toEqual([404, 404]);
});

test('whoever asks for many large files at once lets others have theirs in between', async () => {
  let answered = 0;
  const ask = async (network: string) => {
    const answer = await fetch(`${url}/long.txt`, { headers: { 'x-forwarded-for': network, 'accept-encoding': '' } });
    await answer.arrayBuffer();
    answered += 1;
  };
  const crowd = Array.from({ length: 60 }, () => ask('crowd'));
  await ask('home');
  // Asked last and served in order of arrival, `home` would be about the 61st; taking turns, it is
  // done while most of the crowd still waits.
  expect(answered).toBeLessThan(40);
  await Promise.all(crowd);
});
