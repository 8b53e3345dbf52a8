/*
 * Starts one backend on this machine and checks over real connections how it shares its turns:
 * whoever sends, reads, writes or opens much waits behind themself, while others are answered
 * soon. Most tests first fill a line or keep the process busy, then send a small request and look
 * at what is answered before what. Raw sockets are used where a body has to stop halfway, fetch
 * and the client where a whole request will do. As the backend and its lines are shared by all
 * tests, each takes accounts of its own and lets go of its connections or waiting work before the
 * next one starts.
 */
import { connect, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { PlainClient } from '../scripts/plainClient';
import { type RunningBackend, startBackend } from './app';
import type { BackendFunction } from './functions/BackendFunction';
import { functions } from './functions/functions';
import { inLine } from './inLine';
import { readSettings } from './settings';
import { shortTurn } from './store/slices';
import { temporaryFolder } from './testing/temporaryFolder';

let server: RunningBackend;
beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the address is known only from what is started
  // here.
  server = await startBackend(readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' }));
});
afterAll(() => server.close());

async function signUp(name: string): Promise<{ localId: string; idToken: string }> {
  const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  const body = JSON.stringify({ email: `${name}@example.test`, password: 'secret1' });
  return (await fetch(address, { method: 'POST', body })).json();
}

async function clientOf(name: string): Promise<PlainClient> {
  const { localId, idToken } = await signUp(name);
  return new PlainClient(server.url, localId, idToken);
}

/** A request whose body is still to come. */
function begin(
  path: string,
  { token, network, length = 2 }: { token?: string; network?: string; length?: number } = {},
): { socket: Socket; isAnswered(): boolean } {
  // A raw socket, as the head has to arrive while the body is held back. The default length of 2
  // is that of '{}', which the tests write later to complete the request.
  const { port } = new URL(server.url);
  const socket = connect(Number(port), '127.0.0.1');
  let answer = '';
  socket.on('data', (part) => {
    answer += part;
  });
  socket.write(`POST ${path} HTTP/1.1\r\nhost: 127.0.0.1:${port}\r\n`);
  if (token) socket.write(`authorization: Bearer ${token}\r\n`);
  if (network) socket.write(`x-forwarded-for: ${network}\r\n`);
  socket.write(`content-length: ${length}\r\n\r\n`);
  // The first bytes of an answer count, whatever its status: these tests ask when somebody is
  // served, not with what.
  return { socket, isAnswered: () => answer !== '' };
}

const forDocuments = '/v1/projects/norim-local/databases/(default)/documents:batchGet';

test.each([['/offline-sync/'], [forDocuments]])(
  'whoever sends much at once to %s keeps only themself waiting, and fills no memory',
  async (path) => {
    // The length of the path makes the names differ from row to row, as both rows sign up at the
    // same backend.
    const [ann, eve] = [await signUp(`ann${path.length}`), await signUp(`eve${path.length}`)];
    // Six is how many of one line are served at once, so these take all of Eve's places while
    // their bodies never come.
    const large = Array.from({ length: 6 }, () => begin(path, { token: eve.idToken, length: 100_000 }));
    await pause(100);
    const [next, other] = [begin(path, { token: eve.idToken }), begin(path, { token: ann.idToken })];
    for (const { socket } of [next, other]) socket.write('{}');
    await expect.poll(other.isAnswered).toBe(true);
    // Looked at only after Ann has her answer, which shows that the backend had time for others
    // while Eve's small request stood still.
    expect(next.isAnswered()).toBe(false);
    // One hang-up has to free one place, and that is enough for the request behind it.
    large[0]?.socket.destroy();
    await expect.poll(next.isAnswered).toBe(true);
    for (const { socket } of [...large, next, other]) socket.destroy();
  },
);

test.each([['/offline-sync/'], [forDocuments]])(
  'a phone that loses its connection while it sends to %s keeps none of the same person waiting elsewhere',
  async (path) => {
    const { idToken: token } = await signUp(`lost${path.length}`);
    // Unlike above, only two bytes are announced. Such a small body must not take a place before
    // it has arrived, or these six would block the seventh.
    const lost = Array.from({ length: 6 }, () => begin(path, { token }));
    await pause(100);
    const other = begin(path, { token });
    other.socket.write('{}');
    await expect.poll(other.isAnswered).toBe(true);
    for (const { socket } of [...lost, other]) socket.destroy();
  },
);

test('strangers who ask for documents wait for those of their own network alone, and are told to try again', async () => {
  const path = forDocuments;
  let end = () => {};
  const reading = new Promise<void>((done) => {
    end = done;
  });
  // Takes all six places of this network's line directly, under the key the backend uses for it,
  // and keeps them until end() is called.
  const long = Array.from({ length: 6 }, () => inLine('documents 203.0.113.1', () => reading));
  const other = begin(path, { network: '203.0.113.2' });
  other.socket.write('{}');
  await expect.poll(other.isAnswered).toBe(true);
  // With the six places taken, 1000 may wait, so one of these 1001 is refused. It is the only one
  // that can be answered before end(), which is why the race below finds it.
  const more = Array.from({ length: 1001 }, () =>
    fetch(server.url + path, { method: 'POST', headers: { 'x-forwarded-for': '203.0.113.1' }, body: '{}' }),
  );
  const answer = await Promise.race(more);
  expect([answer.status, (await answer.json()).error.status]).toEqual([429, 'RESOURCE_EXHAUSTED']);
  other.socket.destroy();
  end();
  await Promise.all([...long, ...more]);
});

test('whoever sends hundreds of long requests without an account keeps no colleague from renewing their session', async () => {
  // About 60,000 letters, far above the 8 KB up to which a request without an account counts as
  // short. The many small objects make it work to take apart.
  const long = JSON.stringify({ idToken: 'none', more: Array.from({ length: 20_000 }, () => ({})) });
  const many = Array.from({ length: 300 }, () =>
    begin('/identitytoolkit.googleapis.com/v1/accounts:lookup', { length: long.length }),
  );
  // All but the last letter, so that the 300 become complete at nearly the same moment once the
  // bracket follows.
  for (const { socket } of many) socket.write(long.slice(0, -1));
  await pause(1000);
  for (const { socket } of many) socket.write('}');
  const countAnswered = () => many.filter(({ isAnswered }) => isAnswered()).length;
  // Asked every 5 ms, so that the renewal is sent while most of the 300 are still waiting.
  await expect.poll(countAnswered, { interval: 5 }).toBeGreaterThan(0);
  const body = 'grant_type=refresh_token&refresh_token=none';
  await fetch(`${server.url}/securetoken.googleapis.com/v1/token`, { method: 'POST', body });
  expect(countAnswered()).toBeLessThan(many.length / 2);
  for (const { socket } of many) socket.destroy();
});

test('a company that opens its pages keeps nobody there waiting for all of them who renews their session', async () => {
  const renewals = Array.from({ length: 150 }, () => begin('/securetoken.googleapis.com/v1/token'));
  await pause(500);
  let opened = 0;
  const pages = Array.from({ length: 500 }, async (_, n) => {
    await shortTurn(`colleague${n}@127.0.0.1`);
    // Keeps the whole process busy for 5 ms, as work on a page would; a pause would let others in.
    // All 500 together take at least 2.5 seconds.
    for (const end = performance.now() + 5; performance.now() < end; );
    opened += 1;
  });
  for (const { socket } of renewals) socket.write('{}');
  await expect.poll(() => renewals.every(({ isAnswered }) => isAnswered()), { interval: 5 }).toBe(true);
  expect(opened).toBeLessThan(pages.length);
  await Promise.all(pages);
  for (const { socket } of renewals) socket.destroy();
});

test.each([
  ['signing up', '/norim-local/us-central1/checkVerificationCode'],
  ['reading what is public', forDocuments],
])('whoever sends slowly keeps nobody else of their network from %s', async (_, path) => {
  const slow = Array.from({ length: 6 }, () => begin(path));
  await pause(100);
  const other = begin(path);
  other.socket.write('{}');
  await expect.poll(other.isAnswered).toBe(true);
  for (const { socket } of [...slow, other]) socket.destroy();
});

test('whoever asks for large boards and hangs up keeps nobody else on their line from signing up', async () => {
  const folder = '/norim-local/us-central1';
  // One line may have thousands of them.
  const network = (n: number) => ({ network: `2001:db8:1:${n}::1` });
  let end = () => {};
  const reading = new Promise<void>((done) => {
    end = done;
  });
  // The answer stays open until end(), so whatever has begun to read keeps its place.
  const read = vi.spyOn(functions.WEB_getBoardForGuestMode as BackendFunction, 'answer').mockReturnValue(reading);
  const many = Array.from({ length: 100 }, (_, n) => begin(`${folder}/WEB_getBoardForGuestMode`, network(n)));
  for (const { socket } of many) socket.write('{}');
  // Each comes from a network of its own, yet only six of the 100 begin: they are counted together
  // by the part of the address they share.
  await expect.poll(() => read.mock.calls.length).toBe(6);
  const other = begin(`${folder}/checkVerificationCode`, network(100));
  other.socket.write('{}');
  await expect.poll(other.isAnswered).toBe(true);

  for (const { socket } of many) socket.destroy();
  // Time for the backend to notice the hang-ups before places become free. Otherwise some of the
  // 94 that wait might still be read.
  await pause(100);
  end();
  const next = begin(`${folder}/WEB_getBoardForGuestMode`, network(100));
  next.socket.write('{}');
  await expect.poll(next.isAnswered).toBe(true);
  // The six that had begun and the last one: none of those that hung up while waiting was read.
  expect(read).toHaveBeenCalledTimes(7);
  read.mockRestore();
  for (const { socket } of [other, next]) socket.destroy();
});

test.each([
  ['/all-user-data/', (uid: string) => ({ userId: uid })],
  [
    '/v1/projects/norim-local/databases/(default)/documents:runQuery',
    () => ({ structuredQuery: { from: [{ collectionId: 'posts' }] } }),
  ],
])('of what somebody asks %s for nothing more is read once they have hung up', async (path, request) => {
  const { localId, idToken: token } = await signUp(`gone${path.length}`);
  let state = 'waiting';
  // A search that finds nothing and never ends by itself. Its finally block runs when the reader
  // closes it, which is how the test sees that reading has stopped.
  const search = vi.spyOn(server.backend.documents, 'search').mockImplementation(function* () {
    try {
      for (state = 'searching'; state === 'searching'; ) yield;
      return [];
    } finally {
      state = 'over';
    }
  });
  const body = JSON.stringify(request(localId));
  const { socket } = begin(path, { token, length: body.length });
  socket.write(body);
  await expect.poll(() => state).toBe('searching');
  socket.destroy();
  try {
    await expect.poll(() => state).toBe('over');
  } finally {
    // Ends the loop of a search nobody has closed, which would otherwise go on after the test has
    // failed.
    state = 'given up';
    search.mockRestore();
  }
});

test('whoever listens to much on many channels keeps only themself waiting', async () => {
  const [ann, eve] = [await clientOf('ann'), await clientOf('eve')];
  for (let at = 0; at < 3000; at += 500)
    await eve.write(Array.from({ length: 500 }, (_, i) => ({ id: `e${at + i}`, number: at + i })));
  let answered = 0;
  const channels = Array.from({ length: 100 }, async () => {
    await eve.listen(20, () => {});
    answered += 1;
  });
  await ann.listen(20, () => {});
  expect(answered).toBeLessThan(channels.length / 2);
  await Promise.all(channels);
});

test('whoever writes without end keeps no colleague waiting until all of it is stored', async () => {
  const [colleague, greedy] = [await clientOf('colleague'), await clientOf('greedy')];
  server.backend.documents.onCommit(([change]) => {
    const end = performance.now() + (change?.path.includes(greedy.uid) ? 30 : 0);
    // Blocks the process for 30 ms at each commit of the greedy one, so that their writes are slow
    // enough to be counted.
    while (performance.now() < end);
  });
  let stored = 0;
  let isOver = false;
  // Each of the six waits for its write before it sends the next, so at most six are under way at
  // any time.
  const flood = Array.from({ length: 6 }, async () => {
    for (; !isOver; stored += 1) await greedy.write([{ id: 'much', number: stored }]);
  });
  await expect.poll(() => stored).toBeGreaterThan(flood.length);
  const before = stored;
  // If each of the ten saves waited for six others, about 60 would be stored meanwhile. The limit
  // of 45 lies clearly below that, with some room for a slow machine.
  for (let number = 0; number < 10; number++) await colleague.write([{ id: 'mine', number }]);
  // Of all that is sent at once, each save would wait for six.
  expect(stored - before).toBeLessThan(45);
  // Has to come before the wait below, as the six loops end only by this.
  isOver = true;
  await Promise.all(flood);
});

test('whoever opens thousands of channels loses the first of them, and takes no room from others', async () => {
  const path = '/google.firestore.v1.Firestore/Listen/channel?RID=1';
  const open = async (headers = '') => {
    const reply = await fetch(server.url + path, {
      method: 'POST',
      body: new URLSearchParams({ count: '0', headers }),
    });
    return /"c","([^"]+)"/.exec(await reply.text())?.[1];
  };
  const isOpen = async (id?: string) => (await fetch(`${server.url}${path}&SID=${id}`, { method: 'POST' })).ok;
  const { idToken } = await signUp('dan');
  const other = await open(`Authorization: Bearer ${idToken}\r\n`);
  const [first, second] = [await open(), await open()];
  // With the first two, 1002 are opened without a session. Just the oldest of them has to go, and
  // the one with an account stays.
  for (let more = 0; more < 1000; more++) await open();
  expect([await isOpen(first), await isOpen(second), await isOpen(other)]).toEqual([false, true, true]);
});

test('a few accounts have no more channels open than a large company, and take none from a colleague', async () => {
  const path = '/google.firestore.v1.Firestore/Listen/channel?RID=1';
  const headers = { 'x-forwarded-for': '10.1.1.1' };
  const open = async ({ idToken }: { idToken: string }) => {
    const body = new URLSearchParams({ count: '0', headers: `Authorization: Bearer ${idToken}` });
    const reply = await fetch(server.url + path, { method: 'POST', headers, body });
    return /"c","([^"]+)"/.exec(await reply.text())?.[1];
  };
  const isOpen = async (id?: string) => (await fetch(`${server.url}${path}&SID=${id}`, { method: 'POST' })).ok;
  const colleague = await open(await signUp('gil'));
  const openMany = async (n: number) => {
    const eve = await signUp(`eve${n}`);
    const first = await open(eve);
    // 501 for each of ten accounts, all from one address: more than 5000, though no account alone
    // has that many.
    for (let more = 0; more < 500; more++) await open(eve);
    return first;
  };
  const first = await Promise.all(Array.from({ length: 10 }, (_, n) => openMany(n)));
  // The accounts open theirs at the same time, so which of them loses its first channel isn't
  // certain, only that one does.
  expect(await Promise.all(first.map(isOpen))).toContain(false);
  expect(await isOpen(colleague)).toBe(true);
});

test('of thousands who wait in one line the last are refused, and nobody in another', async () => {
  // Six are served and 1000 wait, which fills the line: the next one is refused at once instead of
  // waiting.
  const waiting = Array.from({ length: 1006 }, () => inLine('many', () => pause(100)));
  await expect(inLine('many', () => pause(0))).rejects.toMatchObject({ status: 429 });
  expect(await inLine('other', async () => 'served')).toBe('served');
  expect(waiting).toHaveLength(1006);
});
