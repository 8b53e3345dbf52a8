/*
 * Drives `boundConnections` and `waitAtDoor` with raw HTTP written by hand on loopback sockets,
 * and judges them by which requests begin, in what order they are served and which connections get
 * closed. One test runs the whole backend in a process of its own; the others build a small
 * server, which gets its bounds before it listens on a free port. Since the limits work over time,
 * the tests poll for a state before the next step. The upper bounds on counts are loose on purpose
 * of timing: they tell apart orders of serving, not exact numbers.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { boundConnections, waitAtDoor } from './boundConnections';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

test('what a connection sends in thousands of parts is not taken apart while all others wait', async () => {
  let [begun, pieces] = [0, 0];
  const server = createServer((request, response) => {
    begun += 1;
    request.on('data', () => void pieces++);
    // The answer waits for a later phase of the event loop, so requests that were parsed out of
    // the same packet can begin before the first of them is answered.
    setImmediate(() => response.end('answer'));
  });
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  /** Gives all that is heard, at most until the last answer. */
  const send = (text: string, answers = Number.POSITIVE_INFINITY) =>
    new Promise<string>((done) => {
      // Answers are gathered into one text because a word may be cut between two parts. Splitting
      // gives one piece more than there are answers: with `answers` at 5, the fifth makes six
      // pieces, and 6 > 5 ends the socket. Without a number this side never ends, so the promise
      // resolves only once the server closes.
      let heard = '';
      const socket = connect(port, '127.0.0.1', () => socket.write(text));
      socket.on('data', (part) => {
        heard += part;
        if (heard.split('answer').length > answers) socket.end();
      });
      // A reset is one of the expected ends here. Without a listener it would be thrown, while
      // `close` follows it anyway and gives what was heard until then.
      socket.on('error', () => {}).on('close', () => done(heard));
    });

  const request = 'GET / HTTP/1.1\r\nHost: a\r\n\r\n';
  // Some programs send a few ahead.
  expect((await send(request.repeat(5), 5)).match(/answer/g)).toHaveLength(5);
  expect(await send(request.repeat(1500))).not.toContain('answer');
  // The five requests answered above are counted too, so fewer than fifteen of the 1500 may have
  // reached the handler.
  expect(begun).toBeLessThan(20);
  // Node would refuse this by itself, before anybody else has had a turn.
  const expecting = 'GET / HTTP/1.1\r\nHost: a\r\nExpect: a\r\n\r\n';
  expect(await send(expecting, 1)).toContain('answer');
  expect(await send(expecting.repeat(1500))).not.toContain('answer');
  const withHeaders = (count: number) => `GET / HTTP/1.1\r\nHost: a\r\n${'a:\r\n'.repeat(count)}\r\n`;
  expect(await send(withHeaders(90), 1)).toContain('answer');
  // Stricter than the checks above: not even an error status may be written back. The 90 lines
  // before, 91 headers with `Host`, still have to pass.
  expect(await send(withHeaders(1500))).toBe('');
  const inPieces = 'POST / HTTP/1.1\r\nHost: a\r\nTransfer-Encoding: chunked\r\n\r\n';
  // Some proxies and programs don't know how long it will be, and pass on each packet.
  const packet = `1f4\r\n${'a'.repeat(500)}\r\n`;
  // The size `1f4` is hexadecimal for 500, so this is a body of 150,000 bytes in 300 chunks,
  // closed by the empty one. It must get through, where thousands of chunks of one byte must not.
  expect(await send(`${inPieces}${packet.repeat(300)}0\r\n\r\n`, 1)).toContain('answer');
  // The chunks of the accepted body have been counted as well.
  pieces = 0;
  await send(inPieces + '1\r\na\r\n'.repeat(5000));
  expect(pieces).toBeLessThan(200);
});

test('who hangs up leaves none of their requests behind', async () => {
  let [begun, ended] = [0, 0];
  const server = createServer((_, response) => {
    begun += 1;
    // No response is ended in this test, so `close` can come only from the hang-up. The second and
    // third still wait behind the first, as Node gives a connection's socket to one response at a
    // time.
    response.once('close', () => void ended++);
  });
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const socket = connect((server.address() as AddressInfo).port, '127.0.0.1');
  socket.write('GET / HTTP/1.1\r\nHost: a\r\n\r\n'.repeat(3));
  // Hanging up any sooner could leave fewer than three begun, and the count below would never be
  // reached.
  await expect.poll(() => begun).toBe(3);
  socket.destroy();
  await expect.poll(() => ended).toBe(3);
});

test('who goes on by another protocol, as whiteboards do, takes nothing from those who come after them', async () => {
  const server = createServer((request, response) => void request.pipe(response));
  server.on('upgrade', (_, socket) => socket.write('HTTP/1.1 101 Switching Protocols\r\n\r\n'));
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const upgraded = connect(port, '127.0.0.1');
  onTestFinished(() => void upgraded.destroy());
  upgraded.write('GET / HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: other\r\n\r\n');
  await once(upgraded, 'data');
  // These come one after another while the upgraded connection stays open, so whatever it took
  // from each would add up. The signal makes one that is kept waiting fail after two seconds
  // instead of holding up the test.
  for (let n = 0; n < 400; n++) {
    const signal = AbortSignal.timeout(2000);
    const reply = await fetch(`http://127.0.0.1:${port}`, { method: 'POST', body: 'some words', signal });
    expect(await reply.text()).toBe('some words');
  }
  expect(upgraded.closed).toBe(false);
});

test('a connection that left a hundred thousand answers unread ends without keeping others waiting', async () => {
  const server = createServer();
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  // Paused, the client takes nothing in. The 30 MB written first fill what the system buffers, so
  // the small writes behind them pile up in the server's socket, each with its own callback.
  const client = connect((server.address() as AddressInfo).port, '127.0.0.1').pause();
  client.on('error', () => {});
  const [socket] = await once(server, 'connection');
  let untold = 100_000;
  socket.write(Buffer.alloc(30_000_000));
  for (let n = untold; n > 0; n--) socket.write('answer', () => void untold--);
  const start = process.cpuUsage();
  await new Promise((ended) => socket.once('close', ended).destroy());
  // Each waiting write must still have its callback called, or whoever waits for one would do so
  // for ever.
  expect(untold).toBe(0);
  // It takes half a second where each of them has an error of its own.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(200);
  client.destroy();
});

/** A server that works for a while on each request, and answers with how many it has served by then. */
async function openBusyServer(): Promise<(network: string) => () => Promise<number>> {
  // One count for all networks, so the number in an answer is the place in the order of serving.
  let served = 0;
  const server = createServer(async (request, response) => {
    await waitAtDoor(request);
    // Blocks the event loop on purpose: with a timer the requests would overlap, and there would
    // be no queue to measure.
    for (const end = performance.now() + 0.5; performance.now() < end; );
    served += 1;
    response.setHeader('content-length', `${served}`.length).end(`${served}`);
  });
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close().closeAllConnections());
  const { port } = server.address() as AddressInfo;
  return (network) => {
    const socket = connect(port, '127.0.0.1');
    return async () => {
      socket.write(`GET / HTTP/1.1\r\nHost: a\r\nX-Forwarded-For: ${network}\r\n\r\n`);
      const [answer] = await once(socket, 'data');
      return Number(/\d+$/.exec(String(answer)));
    };
  };
}

test('whoever opens hundreds of connections at once lets others in before they are all served', async () => {
  const open = await openBusyServer();
  const crowd = Array.from({ length: 400 }, () => open('crowd')());
  // Served in order of arrival, this one would come after about 400. Below 300 means that over a
  // hundred of the crowd were still waiting.
  expect(await open('home')()).toBeLessThan(300);
  await Promise.all(crowd);
});

test('whoever asks again and again on open connections, and opens some more, lets others in soon', async () => {
  const open = await openBusyServer();
  let isOver = false;
  const first = Array.from({ length: 100 }, () => open('crowd'));
  // One round first, so that these connections are open and have been served before the measuring
  // begins.
  await Promise.all(first.map((ask) => ask()));
  const crowd = first.map(async (ask) => {
    while (!isOver) await ask();
  });
  const before = await open('crowd')();
  const more = Array.from({ length: 100 }, () => open('crowd')());
  // The count runs on through all rounds, so only the distance from `before` tells how many were
  // served in between.
  expect((await open('home')()) - before).toBeLessThan(1000);
  // Has to be set before the wait below, as the loops of the crowd end by nothing else.
  isOver = true;
  await Promise.all([...crowd, ...more]);
});

test('whoever sends thousands of requests at once on connections that stay open lets others in before they are all answered', async () => {
  const backend = await startBackendProcess(temporaryFolder());
  onTestFinished(() => backend.stop('SIGKILL'));
  let answered = 0;
  const open = async (network: string) => {
    const socket = connect(Number(new URL(backend.url).port), '127.0.0.1');
    const ask = (times: number) =>
      new Promise<void>((done) => {
        let left = times;
        // The connection is used again, and the listener of the former call would count these
        // answers a second time.
        socket.removeAllListeners('data').on('data', (part) => {
          const answers = String(part).split('HTTP/1.1 204').length - 1;
          left -= answers;
          if (network === 'crowd') answered += answers;
          if (!left) done();
        });
        socket.write(`OPTIONS / HTTP/1.1\r\nHost: a\r\nX-Forwarded-For: ${network}\r\n\r\n`.repeat(times));
      });
    await ask(1);
    return ask;
  };
  const crowd = await Promise.all(Array.from({ length: 500 }, () => open('crowd')));
  const home = await open('home');
  // The first round of the crowd, one answer for each connection, has been counted by now.
  answered = 0;
  const all = Promise.all(crowd.map((ask) => ask(3)));
  await home(1);
  // The crowd has asked for 500 × 3 = 1500, so at least 501 of these must be unanswered when the
  // single request has its answer.
  expect(answered).toBeLessThan(1000);
  await all;
});

test('who has hung up before they are let in takes no time of those who wait', async () => {
  const came: IncomingMessage[] = [];
  const server = createServer((request) => void came.push(request));
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const [gone, ann] = ['/gone', '/ann'].map((path) => {
    const socket = connect(port, '127.0.0.1');
    socket.write(`GET ${path} HTTP/1.1\r\nHost: a\r\n\r\n`);
    return socket;
  });
  await expect.poll(() => came.length).toBe(2);
  gone?.destroy();
  // The server hears of the hang-up a little later. Asking at the door before that would test a
  // connection that still seems open.
  await expect.poll(() => came.some(({ socket }) => socket.destroyed)).toBe(true);
  const served: unknown[] = [];
  for (const request of came) void waitAtDoor(request).then(() => served.push(request.url));
  // The list has to match exactly, so it fails if the request of the closed connection was let in
  // first.
  await expect.poll(() => served).toEqual(['/ann']);
  ann?.destroy();
});

test('what somebody sends ahead is begun when its turn to be answered comes, and no longer once they have hung up', async () => {
  const begun: ServerResponse[] = [];
  const server = createServer(async (request, response) => {
    await waitAtDoor(request);
    begun.push(response);
  });
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const client = connect((server.address() as AddressInfo).port, '127.0.0.1');
  client.write('GET / HTTP/1.1\r\nHost: a\r\n\r\n'.repeat(3));
  await expect.poll(() => begun.length).toBe(1);
  begun[0]?.end();
  await expect.poll(() => begun.length).toBe(2);
  client.destroy();
  await expect.poll(() => begun[1]?.destroyed).toBe(true);
  // That the third doesn't begin can only be seen by giving it time to.
  await pause(20);
  expect(begun.length).toBe(2);
});

test('what comes with a request for a page, or long before its turn, is not kept unread', async () => {
  const server = createServer((request) => void waitAtDoor(request));
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const send = (rest: string) => {
    const socket = connect((server.address() as AddressInfo).port, '127.0.0.1')
      .on('error', () => {})
      .resume();
    onTestFinished(() => void socket.destroy());
    socket.write(`GET / HTTP/1.1\r\nHost: a\r\n${rest}`);
    return socket;
  };
  // Some proxies say of each that more may follow.
  const usual = ['\r\n', 'Content-Length: 0\r\n\r\n', 'Transfer-Encoding: chunked\r\n\r\n0\r\n\r\n'].map(send);
  // Five of the nine promised bytes come, so the body stays unfinished.
  const withBody = send('Content-Length: 9\r\n\r\nwords');
  // The first line break ends the GET, and an unfinished POST follows behind it, whose turn never
  // comes as nothing is answered here.
  const ahead = send('\r\nPOST / HTTP/1.1\r\nHost: a\r\nContent-Length: 9\r\n\r\nwords');
  // On a slow line the first file may take minutes.
  usual.push(send('\r\nGET /next HTTP/1.1\r\nHost: a\r\n\r\n'));
  await expect.poll(() => withBody.closed).toBe(true);
  // The order matters: an unfinished body behind another request is given longer than one whose
  // request is already at its turn.
  expect(ahead.closed).toBe(false);
  await expect.poll(() => ahead.closed, { timeout: 6000 }).toBe(true);
  expect(usual.some(({ closed }) => closed)).toBe(false);
});

test('where hundreds of connections send ahead, each of the others may have one request behind another', async () => {
  let begun = 0;
  const server = createServer(() => void begun++);
  boundConnections(server);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  const send = (times: number) => {
    const socket = connect((server.address() as AddressInfo).port, '127.0.0.1').on('error', () => {});
    onTestFinished(() => void socket.destroy());
    socket.resume().write('GET / HTTP/1.1\r\nHost: a\r\n\r\n'.repeat(times));
    return socket;
  };
  const first = Array.from({ length: 125 }, () => send(9));
  // All 1125 must be pending before the next two connect, since the tighter limit depends on how
  // much is already sent ahead.
  await expect.poll(() => begun).toBe(125 * 9);
  const [two, nine] = [send(2), send(9)];
  await expect.poll(() => nine.closed).toBe(true);
  // Both requests of `two` have begun, and just two of the nine before that connection was closed:
  // 1125 + 2 + 2 = 1129.
  expect(begun).toBe(125 * 9 + 2 + 2);
  expect([two, ...first].some(({ closed }) => closed)).toBe(false);
});
