import { once } from 'node:events';
import { createServer, get, type IncomingMessage, type RequestListener } from 'node:http';
import { type AddressInfo, connect, createServer as createLine, type Socket } from 'node:net';
import { cpus } from 'node:os';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { boundConnections } from './boundConnections';
import { notePerson } from './networks';
import { endFloods, inPortions, playerOf, untilRead, untilShortAreRead, watchUnread } from './systemRoom';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';
import { openTreeClient } from './testing/treeClient';

const ANSWER = Buffer.alloc(3_000_000);
/** For these tests each connection of the machine is one too many. */
const MOST = 4;

/** The system counts a megabyte for each processor only later, so on a quiet machine memory would never be scarce. */
beforeAll(async () => {
  // Connections are accepted but never read, so what is written to them stays in the system's
  // buffers for as long as the tests run.
  const server = createLine({ pauseOnConnect: true });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const lines = Array.from(cpus(), () => connect({ port, host: '127.0.0.1' }));
  for (const line of lines) line.write(ANSWER);
  // Vitest calls the returned function after the last test. A reset drops the unread bytes at
  // once, where an orderly end would still try to deliver them.
  return () => {
    for (const line of lines) line.resetAndDestroy();
    server.close();
  };
});

/** Gives its port. */
async function answerBy(answer: RequestListener): Promise<number> {
  const server = createServer(answer);
  // Node's default of five seconds would close quiet connections by itself, and the tests would
  // take that for the work of the code they check.
  server.keepAliveTimeout = 60_000;
  boundConnections(server);
  server.listen(0, '127.0.0.1');
  onTestFinished(() => {
    // Has to go along with `close`, which by itself waits for connections that are still busy, and
    // here many never read their answer.
    server.closeAllConnections();
    server.close();
  });
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

test('whoever reads nothing keeps only their own network waiting, and loses it in the end', async () => {
  const sent: string[] = [];
  const port = await answerBy(async (request, response) => {
    // Goes out without waiting for anybody, so that a test can fill a line on purpose.
    if (request.url === '/at-once') return void response.end(ANSWER);
    await untilRead(request, ANSWER.length, undefined, MOST);
    sent.push(`${request.socket.remoteAddress}`);
    response.end(ANSWER);
  });
  // Is done only when the whole answer has been read, so it leaves nothing behind that others
  // would wait for.
  const askFrom = async (localAddress: string) => {
    const [answer] = await once(get({ port, localAddress, host: '127.0.0.1' }), 'response');
    await once(answer.resume(), 'end');
  };

  // A class shares a slow line, where one after the other has their turn. Somebody waits there, too.
  const find = async () => {
    const [answer] = await once(
      get({ port, localAddress: '127.0.0.4', host: '127.0.0.1', path: '/at-once' }),
      'response',
    );
    // Handed over with its body unread: nothing flows until somebody calls `read` or `resume`.
    return answer as IncomingMessage;
  };
  const [first, last] = [await find(), await find()];
  const next = askFrom('127.0.0.4');
  // 4,000 bytes each 150 ms would need 750 reads, about 112 seconds, for the 3,000,000. So this
  // answer is being read throughout the test, but is never finished by this alone.
  const reading = setInterval(() => first.read(4000), 150);
  onTestFinished(() => clearInterval(reading));

  for (let n = 0; n < 10; n++) {
    const idle = connect({ port, localAddress: '127.0.0.2', host: '127.0.0.1' }).on('error', () => {});
    idle.pause().write('GET / HTTP/1.1\r\nhost: x\r\n\r\n');
    onTestFinished(() => void idle.destroy());
    await once(idle, 'connect');
  }
  // Ten have asked, and one answer is out. As nobody reads it, the other nine from that address
  // wait behind it.
  await expect.poll(() => sent).toEqual(['127.0.0.2']);
  // Two in a row from another address come through meanwhile, which shows that the wait concerns
  // one network and not the whole server.
  await askFrom('127.0.0.3');
  await askFrom('127.0.0.3');
  expect(sent).toEqual(['127.0.0.2', '127.0.0.3', '127.0.0.3']);

  await expect.poll(() => sent.length, { timeout: 25_000 }).toBe(4);
  clearInterval(reading);
  // Now both are read to their end, so the request that waited behind them can finish, too.
  for (const answer of [first, last]) await once(answer.resume(), 'end');
  await next;
}, 40_000);

/**
 * Asks and never reads, so the answer stays with the system. With an empty `authorization` the
 * handlers see a visitor without an account.
 */
function askIdly(port: number, authorization: string, path = '/'): void {
  const idle = connect({ port, host: '127.0.0.1' }).on('error', () => {});
  idle.pause().write(`GET ${path} HTTP/1.1\r\nhost: x\r\nauthorization: ${authorization}\r\n\r\n`);
  onTestFinished(() => void idle.destroy());
}

test('people at work wait for nobody who opens the app behind the same address', async () => {
  let [sent, ended] = [0, 0];
  const port = await answerBy(async (request, response) => {
    // Comes before the wait, which has to know by then whether somebody at work is asking.
    notePerson(request, request.headers.authorization);
    if (!request.headers.authorization) request.socket.once('close', () => void ended++);
    // Twenty answers of 50,000 bytes would be 1,000,000 where 400,000 are allowed, so some
    // visitors must still be waiting when Ann asks.
    await untilRead(request, 50_000, undefined, 400_000);
    sent++;
    // So little lies where a proxy has yet to take it.
    response.end(request.headers.authorization ? ANSWER : ANSWER.subarray(0, 50_000));
  });
  const ask = async (authorization: string) => {
    const request = get({ port, host: '127.0.0.1', headers: { authorization } }).on('error', () => {});
    const [answer] = await once(request, 'response');
    return answer as IncomingMessage;
  };
  for (let n = 0; n < 20; n++) askIdly(port, '');
  await pause(600);
  for (let n = 0; n < 2; n++) await once((await ask('ann')).resume(), 'end');
  // Ann's two answers count here as well, so at least three of the twenty visitors have not had
  // their turn.
  expect(sent).toBeLessThan(20);
  // Room for Ann was not made by cutting off a visitor; they merely wait.
  expect(ended).toBe(0);
});

test.each([
  ['a visitor', ''],
  ['a colleague', 'eve'],
])(
  'people at work wait for %s who reads a little of much now and then no longer than seconds',
  async (_, reader) => {
    const port = await answerBy(async (request, response) => {
      const { authorization } = request.headers;
      notePerson(request, authorization);
      // Without a limit the slow readers get their answers at once, eight times 3,000,000 bytes,
      // and take up the room. Only Ann's request has a limit to keep to, and 24 million is far
      // above her 4 million.
      await untilRead(request, 50_000, undefined, authorization === 'ann' ? 4_000_000 : Number.POSITIVE_INFINITY);
      response.end(ANSWER.subarray(0, authorization === 'ann' ? 100 : ANSWER.length));
    });
    const slow = Array.from({ length: 8 }, () => connect({ port, host: '127.0.0.1' }).on('error', () => {}));
    // That is 10,000 bytes a second for each, so an answer would take them five minutes. Ann's few
    // seconds can't come from waiting until they are through.
    const reading = setInterval(() => slow.forEach((each) => void each.read(5000)), 500);
    onTestFinished(() => {
      clearInterval(reading);
      for (const each of slow) each.destroy();
    });
    for (const each of slow) each.write(`GET / HTTP/1.1\r\nhost: x\r\nauthorization: ${reader}\r\n\r\n`);
    await pause(600);
    const start = performance.now();
    const [answer] = await once(get({ port, host: '127.0.0.1', headers: { authorization: 'ann' } }), 'response');
    await once(answer.resume(), 'end');
    expect(performance.now() - start).toBeLessThan(5000);
  },
  30_000,
);

test('people at work wait for no paused films of their colleagues, and pages that load slowly there stay', async () => {
  // Three unread films make 1,200,000 bytes, three times the limit that `/work` waits for, whereas
  // the page adds just 30,000.
  const sizes: Record<string, number> = { '/film': 400_000, '/page': 30_000, '/work': 100 };
  const ended: string[] = [];
  const port = await answerBy(async (request, response) => {
    const { url = '', socket } = request;
    if (url === '/work') await untilRead(request, 50_000, undefined, 400_000);
    else await untilRead(request, 50_000, url === '/film' ? playerOf(request) : undefined, Number.POSITIVE_INFINITY);
    // Notes the path of each connection that closes, which is how the test tells films from pages.
    socket.once('close', () => ended.push(url));
    response.end(ANSWER.subarray(0, sizes[url]));
  });
  for (const path of ['/film', '/film', '/film', '/page']) askIdly(port, '', path);
  await pause(600);
  const [answer] = await once(get({ port, host: '127.0.0.1', path: '/work' }), 'response');
  await once(answer.resume(), 'end');
  // The page was read no more than the films were, and yet its connection is still there.
  expect(ended).toEqual(['/film', '/film', '/film']);
});

test('whoever reads none of many short answers waits for the next ones, also with an account for each, and their colleagues do not', async () => {
  let sent = 0;
  const port = await answerBy(async (request, response) => {
    notePerson(request, request.headers.authorization);
    // Sixty answers of 10,000 bytes would be 600,000, over the limit of 400,000, though each is
    // short by itself.
    await untilShortAreRead(request, 400_000);
    sent++;
    response.end(ANSWER.subarray(0, 10_000));
  });
  for (let n = 0; n < 60; n++) askIdly(port, '');
  await pause(1000);
  // Half of the sixty at most had their turn, so under 300,000 bytes have gone out to those who
  // read nothing.
  expect(sent).toBeLessThan(30);
  const [answer] = await once(get({ port, host: '127.0.0.1', headers: { authorization: 'ann' } }), 'response');
  await once(answer.resume(), 'end');
  // Each of these comes with a name of its own. If every new name were given fresh room, sixty
  // more answers would go out.
  for (let n = 0; n < 60; n++) askIdly(port, `eve ${n}`);
  await pause(1000);
  // Counts all 121 requests of this test, Ann's among them.
  expect(sent).toBeLessThan(60);
});

/** Its memory for connections is scarce from the start. */
async function startOnSmallMachine() {
  // Runs before the backend's own modules, through `--import`. The sync is needed because modules
  // that import `totalmem` by its name would otherwise still get the real one.
  const smallMachine = `import os from 'node:os'; os.totalmem = () => 64e6; process.getBuiltinModule('module').syncBuiltinESMExports()`;
  const options = `--import data:text/javascript,${encodeURIComponent(smallMachine)}`;
  const backend = await startBackendProcess(temporaryFolder(), 0, { NODE_OPTIONS: options });
  onTestFinished(() => backend.stop('SIGKILL'));
  const post = (path: string, body: string) => fetch(backend.url + path, { method: 'POST', body });
  const signUp = '/identitytoolkit.googleapis.com/v1/accounts:signUp';
  const account = await (await post(signUp, '{"email":"ann@x.test","password":"secret1"}')).json();
  return { backend, post, account };
}

test('whoever reads none of what pages ask ahead keeps neither people at work in their network waiting nor what others send', async () => {
  const { backend, post, account } = await startOnSmallMachine();
  const headers = encodeURIComponent(`Authorization:Bearer ${account.idToken}`);
  const channel = '/google.firestore.v1.Firestore/Write/channel';
  // The first answer of a channel names its session, which the later request has to give as `SID`.
  const [, id] = /"c","([^"]+)/.exec(await (await post(channel, `count=0&headers=${headers}`)).text()) ?? [];

  // The empty line that ends the headers is left out here, so that half of the connections can add
  // one more header and a body without content.
  const ahead = `OPTIONS / HTTP/1.1\r\nhost: x\r\norigin: http://localhost\r\naccess-control-request-headers: ${'x'.repeat(12_000)}\r\n`;
  const idle = Array.from({ length: 200 }, () =>
    connect({ port: Number(new URL(backend.url).port), host: '127.0.0.1' }).on('error', () => {}),
  );
  onTestFinished(() => idle.forEach((each) => void each.destroy()));
  // Nothing comes with it, whatever it says.
  for (const [n, each] of idle.entries())
    each.pause().write(n % 2 ? `${ahead}\r\n` : `${ahead}transfer-encoding: chunked\r\n\r\n0\r\n\r\n`);
  await pause(1000);
  const start = performance.now();
  // Turns true however the request ends, so a refusal would count as an answer, too.
  let isOpen = false;
  const opening = fetch(backend.url).finally(() => {
    isOpen = true;
  });
  // The backend may be killed while this is still waiting, and the rejection would then fail the
  // test run for want of a handler.
  opening.catch(() => {});
  // Both send something, one of them to a path chosen to exist nowhere, and both must get through
  // while the page is held back.
  await Promise.all([post('/nowhere', 'x'.repeat(5000)), post(`${channel}?SID=${id}`, 'count=0')]);
  // Later those end who read nothing.
  expect(performance.now() - start).toBeLessThan(9000);
  await pause(1000);
  expect(isOpen).toBe(false);
  // These came last and should still be waiting for their turn. Their sockets were paused, so
  // `bytesRead` shows only after they resume whether an answer had been lying there.
  const last = idle.slice(-50);
  for (const each of last) each.resume();
  await pause(300);
  expect(last.filter((each) => each.bytesRead)).toEqual([]);
});

test('whoever goes on asking for what is answered at once, and reads nothing, loses these connections, and no slow reader does', async () => {
  // Waits for nothing before it answers, so here the watching alone has to deal with what piles
  // up.
  const port = await answerBy((_, response) => void response.end(ANSWER.subarray(0, 10_000)));
  // Starts the watching now; what the call gives back is run when the test is over.
  onTestFinished(watchUnread(400_000));
  const ask = (localAddress: string) => {
    const line = connect({ port, localAddress, host: '127.0.0.1' })
      .on('error', () => {})
      .pause();
    // Each request brings some 10,000 bytes, so a line that nobody reads gathers about 20,000 a
    // second.
    const asking = setInterval(() => line.write('GET / HTTP/1.1\r\nhost: x\r\n\r\n'), 500);
    onTestFinished(() => {
      clearInterval(asking);
      line.destroy();
    });
    return line;
  };
  // Shares its address with the idle ones but reads all it gets and then stays quiet, so it must
  // not be ended along with them.
  const colleague = connect({ port, localAddress: '127.0.0.2', host: '127.0.0.1' }).resume();
  colleague.write('GET / HTTP/1.1\r\nhost: x\r\n\r\n');
  onTestFinished(() => void colleague.destroy());
  const idle = Array.from({ length: 20 }, () => ask('127.0.0.2'));
  const slow = Array.from({ length: 20 }, () => ask('127.0.0.3'));
  // Reads a fifth of what arrives. Unread bytes grow on these lines as well, and only the steady
  // reading sets them apart from the idle ones.
  const reading = setInterval(() => slow.forEach((each) => void each.read(2000)), 500);
  onTestFinished(() => clearInterval(reading));
  await expect.poll(() => idle.filter((each) => !each.destroyed).length, { timeout: 35_000 }).toBe(0);
  expect([colleague, ...slow].filter((each) => each.destroyed)).toEqual([]);
}, 45_000);

test('nobody waits for long until thousands of connections have been looked at, also while the process is at work', async () => {
  const port = await answerBy(async (request, response) => {
    await untilRead(request, ANSWER.length, undefined, MOST);
    response.end('answer');
  });
  const open: Socket[] = [];
  onTestFinished(() => open.forEach((each) => void each.destroy()));
  // They never send a request and just stay open, so that there is much to look through.
  for (let n = 0; n < 3000; n++) {
    const socket = connect({ port, localAddress: '127.0.0.2', host: '127.0.0.1' }).on('error', () => {});
    open.push(socket);
    // Waiting at each hundredth keeps the queue of connections not yet accepted short; Node asks
    // the system for 511 places by default.
    if (n % 100 === 0) await once(socket, 'connect');
  }
  const ask = async () => {
    const [answer] = await once(get({ port, localAddress: '127.0.0.3', host: '127.0.0.1' }), 'response');
    await once(answer.resume(), 'end');
  };
  // All have been let in by then, and what was seen now is forgotten.
  await ask();
  await pause(2000);
  // Keeps the thread busy for 10 ms in each round of the event loop. If looking at one connection
  // took one round, 3,000 of them would take 30 seconds, far beyond the 1.5 allowed below.
  const working = setInterval(() => {
    for (const end = performance.now() + 10; performance.now() < end; );
  }, 0);
  onTestFinished(() => clearInterval(working));
  const start = performance.now();
  await ask();
  expect(performance.now() - start).toBeLessThan(1500);
}, 20_000);

test('of a film the system keeps little until its player wants more, and then all of it comes', async () => {
  let player: Socket | undefined;
  const port = await answerBy((request, response) => {
    player = request.socket;
    // Fifty pieces of 60,000 bytes are exactly the 3,000,000 of the answer.
    const pieces = Array.from({ length: 50 }, (_, n) => ANSWER.subarray(n * 60_000, (n + 1) * 60_000));
    pipeline(Readable.from(pieces), inPortions(request, MOST), response).catch(() => {});
  });
  const [film] = await once(get({ port, host: '127.0.0.1' }), 'response');
  await pause(1000);
  // A second has passed without a read, and less than half has been handed to the connection.
  expect(player?.bytesWritten).toBeLessThan(1_500_000);
  let length = 0;
  // Reading is what makes the rest come; a portion that was never released would leave this loop
  // waiting until the test times out.
  for await (const piece of film) length += piece.length;
  expect(length).toBe(ANSWER.length);
});

test('whoever sends faster than their turn comes loses lines, and nobody else does', async () => {
  const lines = new Map<Socket, string>();
  // The sockets stay paused, so whatever is sent gathers in the system, and the map says which
  // address each one belongs to.
  const server = createLine({ pauseOnConnect: true }, (socket) => void lines.set(socket, `${socket.remoteAddress}`));
  server.listen(0, '127.0.0.1');
  onTestFinished(() => {
    for (const line of lines.keys()) line.destroy();
    server.close();
  });
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const ended: string[] = [];
  // Only the first two exceed the 200,000 that are allowed below, each by five times; the third
  // stays far under it.
  for (const [localAddress, size] of [
    ['127.0.0.2', 1_000_000],
    ['127.0.0.2', 1_000_000],
    ['127.0.0.3', 1000],
  ] as const) {
    const line = connect({ port, localAddress, host: '127.0.0.1' }).on('error', () => {});
    line.on('close', () => ended.push(localAddress));
    line.write(Buffer.alloc(size));
    await once(line, 'connect');
  }
  await expect
    .poll(async () => {
      // Called anew with each poll, as the bytes may still be on their way when it first looks.
      await endFloods(lines, 200_000);
      return ended;
    })
    .toEqual(['127.0.0.2', '127.0.0.2']);
});

test('more of what is long on a web socket comes once the last of it has been read, and all of it in the end', async () => {
  const { backend, account } = await startOnSmallMachine();
  const place = { p: `/task_rankings/${account.localId}/order` };
  let heard = 0;
  const tree = await openTreeClient(backend.url, account.idToken, (text) => {
    heard += text.length;
  });
  // Stored first and awaited, so that the time measured below covers the reading alone.
  expect(await tree.ask('p', { ...place, d: 'x'.repeat(9_000_000) })).toBe('ok');
  const start = performance.now();
  // Not awaited, as `heard` tells how much has come.
  void tree.ask('g', place);
  await expect.poll(() => heard, { timeout: 20_000 }).toBeGreaterThan(9_000_000);
  // In each tenth of a second somebody looks whether it has been read.
  expect(performance.now() - start).toBeGreaterThan(1500);
});
