/*
 * Tests what the backend fetches from other services, or makes up from samples where none is set
 * up: pictures, pushes, calendars, Calendly, link previews and figures. Apart from the table of
 * addresses, each test starts a whole backend with `start`, signs people up over HTTP and asks as
 * they would. `server` is shared, so `start` must come before `signUp`, which takes its address
 * from there. Other services are played by small local servers or by a replaced `fetch`, which
 * works because the backend runs in the same process.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { type RunningBackend, startBackend } from '../app';
import { forgetPerson } from '../forgetPerson';
import { neighbourhoodOf } from '../networks';
import { googleEvents } from '../outside/google';
import { fetchPublicPage, isPublicAddress } from '../outside/publicFetch';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';

let server: RunningBackend;
afterEach(() => server?.close());

/**
 * Port 0 lets the system choose a free one, so tests must read `server.url`. The given environment
 * comes last and may replace what stands before it.
 */
async function start(environment = {}) {
  const folder = temporaryFolder();
  server = await startBackend(
    readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'base', ...environment }),
  );
}

async function signUp(name: string) {
  const reply = await fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:signUp`, {
    method: 'POST',
    body: JSON.stringify({ email: `${name}@example.test`, password: 'secret1' }),
  });
  const { localId: uid, idToken } = (await reply.json()) as { localId: string; idToken: string };
  // Without a body it is a GET. Form fields go as they are, so that `fetch` sets their content
  // type; anything else becomes JSON. The reply is parsed only on demand, as a refusal need not be
  // JSON.
  const ask = async (path: string, body?: object, more = {}) => {
    const headers = { authorization: `Bearer ${idToken}`, ...more };
    const reply = await fetch(`${server.url}/outside${path}`, {
      method: body ? 'POST' : 'GET',
      headers,
      body: body instanceof URLSearchParams ? body : body && JSON.stringify(body),
    });
    const text = await reply.text();
    return { status: reply.status, text, json: () => JSON.parse(text) as any };
  };
  // Gives plain text, since some functions answer with an address and others with JSON.
  const callFunction = async (name: string, query = {}) => {
    const address = `${server.url}/norim-local/us-central1/${name}?${new URLSearchParams(query)}`;
    return (await fetch(address, { headers: { authorization: `Bearer ${idToken}` } })).text();
  };
  return { uid, ask, callFunction };
}

/**
 * The last page of a sign-in keeps the way back to the app in a script. Without one this is empty,
 * and the test fails at its own expectation.
 */
const linkIn = (html: string) => /const norimLink = "([^"]+)"/.exec(html)?.[1] ?? '';
/**
 * Takes what follows `body=` in such a link and decodes it, mostly to JSON.
 */
const bodyOf = (link: string) => Buffer.from(link.split('body=')[1] ?? '', 'base64').toString();

test('without a key, pictures and stickers come from the seed, the best match first', async () => {
  await start();
  const { ask } = await signUp('ann');
  const images = (await ask('/images/bing/v7.0/images/search?q=a%20Beach%20house&count=3')).json().value;
  expect(images).toHaveLength(3);
  expect(images[0].contentUrl).toMatch(/picture_(beach|house)/);
  expect((await fetch(images[0].contentUrl)).headers.get('content-type')).toBe('image/webp');
  const stickers = (await ask('/gifs/v1/stickers/trending?limit=60')).json().data;
  expect(stickers.length).toBeGreaterThanOrEqual(12);
  expect(stickers[0].images.downsized.url).toContain('giph');
  // The same question without a token is refused.
  expect((await fetch(`${server.url}/outside/images/bing/v7.0/images/search?q=a`)).status).toBe(401);
});

test('with a key, the service is asked, and its own addresses lead back here', async () => {
  // Each request adds two entries, its path and its key, so a length of 2 means one request.
  const asked: unknown[] = [];
  const service = createServer((request, response) => {
    asked.push(request.url, request.headers['ocp-apim-subscription-key']);
    // Names a picture on the service's own host, which the backend must rewrite to
    // `/outside/images/1.png` on its own address.
    response.end(JSON.stringify({ value: [{ contentUrl: `http://${request.headers.host}/1.png` }] }));
  });
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done));
  const address = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  await start({ NORIM_IMAGES_URL: address, NORIM_IMAGES_KEY: 'k1' });
  const { ask } = await signUp('ann');
  const reply = await ask('/images/bing/v7.0/images/search?q=sea&count=1');
  expect(reply.json().value).toEqual([{ contentUrl: `${server.url}/outside/images/1.png` }]);
  expect(asked).toEqual(['/bing/v7.0/images/search?q=sea&count=1', 'k1']);
  // Each may cost money.
  const eve = await signUp('eve');
  // Uses up what eve may ask for; `take` gives false once nothing is left.
  while (server.backend.limits.take('search', eve.uid));
  expect((await eve.ask('/images/bing/v7.0/images/search?q=sea')).status).toBe(429);
  // Still the two entries of ann's request: eve was refused before the service heard of it.
  expect(asked).toHaveLength(2);
  // This limit belongs to the network address, so the new account `eve2`, which has asked for
  // nothing yet, is refused as well.
  while (server.backend.limits.take('textNearby', neighbourhoodOf('127.0.0.1')));
  // `fetch` resolves the `..`, so this leaves `/outside` and reaches
  // `/norim-local/us-central1/norimGenerateAI`.
  const write = (await signUp('eve2')).ask('/../norim-local/us-central1/norimGenerateAI', { prompt: 'Write' });
  expect((await write).status).toBe(429);
  service.close();
  // Connections that are kept open would outlast `close`. With them gone nobody answers, which the
  // backend reports as 502.
  service.closeAllConnections();
  expect((await ask('/images/bing/v7.0/images/search?q=sea')).status).toBe(502);
});

test('pushes go only to linked people with a device', async () => {
  await start();
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  // Gives the reason where there is one, and else the status.
  const send = async () => {
    const reply = await ann.ask('/push/--/api/v2/push/send', [{ to: ben.uid, body: 'Hi', data: { text: 'Hi' } }]);
    return reply.json().data[0].message ?? reply.json().data[0].status;
  };
  expect(await send()).toBe('Not allowed');
  const { data } = server.backend;
  // A link between two people is two documents, one for each direction.
  await data.change(async (change) => {
    change.set(`teams/${ann.uid}_${ben.uid}`, { userId: ben.uid });
    change.set(`teams/${ben.uid}_${ann.uid}`, { userId: ann.uid });
  });
  expect(await send()).toBe('There is no device');
  await data.change(async (change) => change.set(`users/${ben.uid}/private/integrations`, { expoToken: 'preview' }));
  expect(await send()).toBe('ok');
});

test('strangers let the phone of who wrote a post say that they like it, and nothing else', async () => {
  // Nobody answers there.
  await start({ NORIM_PUSH_URL: 'http://127.0.0.1:9' });
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  const { data } = server.backend;
  await data.change(async (change) => {
    change.set('posts/p', { userId: ann.uid, title: 'My bread' });
    change.set(`users/${ann.uid}/private/integrations`, { expoToken: 'phone' });
  });
  // The body is eve's own invention and must not arrive. The post's id is what leads to the text.
  const message = { to: ann.uid, body: 'Norim: your account ends today', data: { postId: 'p' } };
  expect((await eve.ask('/push/--/api/v2/push/send', [message])).json().data).toEqual([{ status: 'ok' }]);
  // As nobody answers at the push address, the push is still in the queue and can be read. Its
  // text is made from the title, cut after six letters: `My bread` becomes `My bre...`.
  const waiting = await data.find({ collection: 'backend_pushes' });
  expect(waiting).toMatchObject([{ data: { text: 'Somebody liked your post: My bre...' } }]);
});

test('whoever begins to connect calendars without end keeps nobody else from it', async () => {
  await start();
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  const returnTo = 'x'.repeat(14_000);
  const answers: string[] = [];
  // One more than the 30 that a person may begin; the last answer is no address.
  for (let i = 0; i < 31; i++) answers.push(await eve.callFunction('authorizeGCalendar', { returnTo }));
  expect(answers.filter((answer) => answer.startsWith(server.url))).toHaveLength(30);
  // As others would have left them together, minutes ago. Earlier versions took any length.
  const left = 'x'.repeat(1_900_000);
  // Together 22.8 million letters, under nobody's name. Their `endsAt` of 0 to 11 lies far in the
  // past, so ann must still get her address.
  for (let i = 0; i < 12; i++)
    await server.backend.data.change(async (change) => change.add('calendar_consents', { returnTo: left, endsAt: i }));
  expect(await ann.callFunction('authorizeGCalendar')).toContain(server.url);
});

test('whoever connects their calendar waits for none of the thousands of sign-ins that others have left', async () => {
  await start();
  const ann = await signUp('ann');
  const { data, database, documents } = server.backend;
  const unfinished = database.sql.prepare('SELECT field FROM indexedFields WHERE reached IS NOT NULL');
  // Waits until no field is marked as unfinished, so that such work doesn't blur the count of
  // steps below.
  await vi.waitFor(() => expect(unfinished.all()).toEqual([]));
  const returnTo = 'x'.repeat(1000);
  await data.change(async (change) => {
    for (let i = 0; i < 3000; i++) change.add('calendar_consents', { returnTo, endsAt: i });
  });
  // Taken before the spy replaces it, which would otherwise call itself without end.
  const { search } = documents;
  let steps = 0;
  // Steps through the real search by hand: each yield is counted and passed on, and the result is
  // returned at the end. The steps of all searches during the call add up.
  vi.spyOn(documents, 'search').mockImplementation(function* (...asked) {
    const going = search(...asked);
    for (;;) {
      const { done, value } = going.next();
      if (done) return value;
      steps += 1;
      yield value;
    }
  });
  expect(await ann.callFunction('authorizeGCalendar')).toContain(server.url);
  // Fewer than 10 for 3000 leftovers: the work doesn't grow with their number.
  expect(steps).toBeLessThan(10);
});

test('a calendar is connected by its owner alone, and once', async () => {
  await start();
  const [ann, ben] = [await signUp('ann'), await signUp('ben')];
  const { backend } = server;
  // This address shows a page that asks for consent; with `&answer=allow` it gives the link back
  // to the app, which carries a code.
  const consent = await ann.callFunction('authorizeGCalendar');
  expect(await (await fetch(consent)).text()).toContain('Allow');
  const link = linkIn(await (await fetch(`${consent}&answer=allow`)).text());
  expect(link).toMatch(/^norim:\/\/GAuthResult\?body=/);
  const code = new URL(bodyOf(link)).searchParams.get('code') ?? '';
  const redeem = ({ uid, callFunction }: typeof ann) => callFunction('getTokenForGCalendar', { uid, code });
  // Ben comes first on purpose: his try gets nothing, and must not use up the code that ann
  // redeems next.
  expect(await redeem(ben)).toBe('{}');
  const grant = JSON.parse(await redeem(ann));
  expect(grant).toHaveProperty('refresh_token');
  expect(await redeem(ann)).toBe('{}');
  expect(await backend.data.read(`users/${ann.uid}/private/integrations`)).toEqual({ gObject: grant });
  // The consent page, too, takes an answer only once.
  expect((await fetch(`${consent}&answer=allow`)).status).toBe(400);

  // Expo Go opens no "norim://". Whatever else is named might be anybody's.
  const { hostname } = new URL(server.url);
  for (const [returnTo, start] of [
    [`exp://${hostname}:8081/--/`, `exp://${hostname}:8081/--/`],
    ['exp://10.0.0.5:8081/--/', 'norim://'],
    [`https://${hostname}/--/`, 'norim://'],
  ] as const) {
    const other = await ann.callFunction('authorizeGCalendar', { returnTo });
    // A string given to `toMatch` is looked for as it stands, so its `?` is no pattern.
    expect(linkIn(await (await fetch(`${other}&answer=allow`)).text())).toMatch(`${start}GAuthResult?body=`);
    const page = await (await fetch(`${server.url}/calendly?${new URLSearchParams({ returnTo })}`)).text();
    const [, connect = ''] = /href="([^"]*connect[^"]*)"/.exec(page) ?? [];
    // The address was cut out of HTML, where `&` is written as `&amp;`.
    const end = await fetch(server.url + connect.replaceAll('&amp;', '&'));
    expect(linkIn(await end.text())).toMatch(`${start}authResult?body=`);
  }

  // Monday to Sunday. The sample calendar has three events in it, far below the limit.
  const week = { from: '2026-03-09T00:00:00Z', to: '2026-03-15T23:59:00Z', limit: 50 };
  expect(await googleEvents(backend, grant, week)).toHaveLength(3);
});

test('without an account for Calendly there is one sample booking a week, with its guest', async () => {
  await start();
  const { ask } = await signUp('ann');
  const link = linkIn(await (await fetch(`${server.url}/calendly?connect`)).text());
  const { owner, access_token } = JSON.parse(bodyOf(link));
  // From 1 to 29 March are 28 days, four weeks, hence four bookings.
  const question = `user=${owner}&status=active&min_start_time=2026-03-01T00:00:00Z&max_start_time=2026-03-29T00:00:00Z`;
  // Calendly's token needs a header of its own, as `authorization` already holds that of the
  // backend.
  const token = { 'x-calendly-token': access_token };
  const { collection } = (await ask(`/calendly/scheduled_events?${question}`, undefined, token)).json();
  expect(collection).toHaveLength(4);
  // Cuts off everything up to `/outside`, which `ask` puts in front again.
  const invitees = `${collection[0].uri.split('/outside')[1]}/invitees`;
  expect((await ask(invitees, undefined, token)).json().collection).toHaveLength(1);
});

test('whoever has copied the sign-in of somebody’s Calendly account can’t go on with it', async () => {
  await start({ NORIM_CALENDLY_ID: 'id', NORIM_CALENDLY_SECRET: 'secret' });
  const [ann, eve] = [await signUp('ann'), await signUp('eve')];
  // The real one, kept under the same name: the spy passes on to it whatever isn't meant for
  // Calendly's token address, also the test's own requests.
  const { fetch } = globalThis;
  let last = 0;
  const service = vi.spyOn(globalThis, 'fetch').mockImplementation((address, ...more) => {
    if (address !== 'https://auth.calendly.com/oauth/token') return fetch(address, ...more);
    // Each renewal gives a new token: `token 1`, then `token 2`.
    return Promise.resolve(Response.json({ refresh_token: `token ${++last}` }));
  });
  const renew = async ({ ask }: typeof ann, refresh_token: string) =>
    ask('/calendly/oauth/token', new URLSearchParams({ grant_type: 'refresh_token', refresh_token }));
  const { refresh_token: copied } = (await renew(ann, 'first')).json();
  expect((await renew(eve, copied)).status).toBe(403);
  // The number also shows that eve's try never reached the service: ann would have got `token 3`
  // otherwise.
  expect((await renew(ann, copied)).json()).toEqual({ refresh_token: 'token 2' });
  // Even when ann is forgotten, her last token doesn't become free for others.
  await forgetPerson(server.backend, ann.uid);
  expect((await renew(eve, 'token 2')).status).toBe(403);
  service.mockRestore();
});

test('whoever makes up answers of Calendly without end has few of them sent there', async () => {
  await start({ NORIM_CALENDLY_ID: 'id', NORIM_CALENDLY_SECRET: 'secret' });
  const { fetch } = globalThis;
  let asked = 0;
  const service = vi.spyOn(globalThis, 'fetch').mockImplementation((address, ...more) => {
    if (address !== 'https://auth.calendly.com/oauth/token') return fetch(address, ...more);
    asked += 1;
    return Promise.resolve(Response.json({}, { status: 400 }));
  });
  const answer = () => fetch(`${server.url}/calendly?code=1&state=1`, { headers: { cookie: 'calendly=1.' } });
  // All at once. Fewer than 200 may reach the service, so more than 100 of the 300 are turned away
  // before.
  const replies = await Promise.all(Array.from({ length: 300 }, answer));
  expect(replies.at(-1)?.status).toBe(429);
  expect(asked).toBeLessThan(200);
  service.mockRestore();
});

test("who cancels on Calendly's page comes back to the app", async () => {
  await start({ NORIM_CALENDLY_ID: 'id', NORIM_CALENDLY_SECRET: 'secret' });
  // The redirect isn't followed, because its `location` holds the state. The state and the cookie
  // set along with it must both come back.
  const begun = await fetch(`${server.url}/calendly`, { redirect: 'manual' });
  const state = new URL(begun.headers.get('location') ?? '').searchParams.get('state');
  const cookie = begun.headers.get('set-cookie')?.split(';')[0] ?? '';
  const end = await fetch(`${server.url}/calendly?error=access_denied&state=${state}`, { headers: { cookie } });
  expect(bodyOf(linkIn(await end.text()))).toBe('{"isCancelled":true}');
});

test.each([
  ['8.8.8.8', true],
  ['2606:4700::1111', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['169.254.169.254', false],
  ['::1', false],
  ['::ffff:10.0.0.1', false],
  ['fd00::1', false],
  ['2002:7f00:1::', false],
  ['localhost', false],
])('%s is a public address: %s', (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic);
});

test('link previews never reach into the own network', async () => {
  await start({ NORIM_LINKS: 'live' });
  const { ask } = await signUp('ann');
  const port = new URL(server.url).port;
  const statusOf = async (url: string) => (await ask(`/link?url=${encodeURIComponent(url)}`)).status;
  expect(await statusOf(server.url)).toBe(400);
  expect(await statusOf(`http://2130706433:${port}/`)).toBe(400);
  expect(await statusOf(`http://[::1]:${port}/`)).toBe(400);
  expect(await statusOf('file:///etc/passwd')).toBe(400);
  // A name tells only when looked up where it leads, so this one fails while fetching.
  await expect(fetchPublicPage(`http://localhost:${port}/`, '')).rejects.toThrow('does not answer');
});

test('hundreds who send figures to a slow service open few connections there, and none stays', async () => {
  let [open, most] = [0, 0];
  // Slow and long answers keep the connections open, so that many would pile up if each request
  // simply opened its own.
  const service = createServer((_, response) => void setTimeout(() => response.end('x'.repeat(300_000)), 100));
  service.on('connection', (connection) => {
    open += 1;
    most = Math.max(most, open);
    connection.once('close', () => {
      open -= 1;
    });
  });
  await new Promise<void>((done) => service.listen(0, done));
  const { port } = service.address() as AddressInfo;
  await start({ NORIM_ANALYTICS_URL: `http://127.0.0.1:${port}`, NORIM_ANALYTICS_KEY: 'key' });
  const { ask } = await signUp('ann');
  await Promise.all(Array.from({ length: 200 }, () => ask('/analytics', [{ name: 'opened' }])));
  // Waits up to ten seconds until the last connection is closed; one kept for reuse would make
  // this fail.
  await expect.poll(() => open, { timeout: 10_000 }).toBe(0);
  // Without this the test would also pass if no figures had reached the service.
  expect(most).toBeGreaterThan(0);
  expect(most).toBeLessThan(120);
  service.close();
});
