import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { get as getPlain, type IncomingMessage } from 'node:http';
import { get, type RequestOptions } from 'node:https';
import { type AddressInfo, createServer as createPlainServer } from 'node:net';
import { performance } from 'node:perf_hooks';
import { createServer, type TLSSocket, type TlsOptions } from 'node:tls';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { type Asked, agents } from './readInTurns';

/**
 * Also joined with spaces into a shell script below, so no word may hold a space or anything that
 * a shell would interpret.
 */
const words = ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=localhost', '-keyout', '-', '-out', '-'];
const key = execFileSync('openssl', words, { stdio: ['ignore', 'pipe', 'ignore'] }).toString();
/**
 * Without the private key in front, so that `cert.repeat(20)` is a chain of twenty certificates
 * and nothing else.
 */
const cert = key.slice(key.indexOf('-----BEGIN CERT'));

/** Each signed by the next, by the slowest kind of signature. */
function slowCertificates() {
  // One key signs them all: 0 signs itself, 1 to 15 are each signed by the one before, and 15
  // signs the one for localhost. That one is printed first with its own key, then 15 down to 1, as
  // TLS wants each issuer after what it signed.
  const script = `openssl ecparam -name sect571k1 -genkey -noout -out key
    openssl req -x509 -key key -subj /CN=0 -out 0
    for i in $(seq 15); do openssl req -x509 -key key -subj /CN=$i -CA $((i - 1)) -CAkey key -out $i; done
    openssl ${words.join(' ')} -CA 15 -CAkey key
    cat $(seq 15 -1 1)`;
  const both = execFileSync('sh', ['-c', script], { cwd: temporaryFolder(), stdio: ['ignore', 'pipe', 'ignore'] });
  return { key: both, cert: both };
}

/**
 * No length is announced, so the page ends where the connection ends.
 */
const sendPage = (connection: TLSSocket) => void connection.end(`HTTP/1.1 200 OK\r\n\r\n${'x'.repeat(100_000)}`);

/** Gives how long the page is that comes from a server which shows these certificates. */
async function ask(shown: TlsOptions, answer = sendPage, asker = ''): Promise<number> {
  // Renegotiation exists only up to TLS 1.2. `shown` comes last, so that slow certificates can
  // bring the key that belongs to them.
  const server = createServer({ key, maxVersion: 'TLSv1.2', ...shown }, (connection) => {
    connection.on('error', () => {}).once('data', () => answer(connection));
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  // Only `cert` is trusted. The slow chain leads to no trusted root, so asking with it ends in a
  // rejection after its signatures have cost their time.
  const options: RequestOptions & Asked = { port, host: 'localhost', agent: agents['https:'], ca: cert, asker };
  // `once` below rejects on an error before the response; this listener keeps a later one from
  // ending the process.
  const request = get(options).on('error', () => {});
  const [reply] = (await once(request, 'response')) as [IncomingMessage];
  let length = 0;
  for await (const bytes of reply) length += bytes.length;
  return length;
}

test('servers show who they are by a few certificates: dozens would keep everybody waiting', async () => {
  // Up to `secureConnect` a server may send 10 * 1024 bytes: five copies stay below that, twenty
  // don't.
  expect(await ask({ cert: cert.repeat(5) })).toBe(100_000);
  await expect(ask({ cert: cert.repeat(20) })).rejects.toThrow();
});

test('servers show only once who they are', async () => {
  // The page is sent only once the second handshake is through, so a client that took part in it
  // would get its 100,000 letters and fail the test.
  const again = (connection: TLSSocket) => void connection.renegotiate({}, () => sendPage(connection));
  await expect(ask({ cert }, again)).rejects.toThrow();
});

/**
 * How long this process rests for each moment of the processor that it takes to ask servers whose certificates take long. By the clock
 * alone it would seem to work whenever others have the processor.
 */
async function restFor(slow: TlsOptions): Promise<number> {
  const [start, before] = [process.cpuUsage(), performance.eventLoopUtilization()];
  await Promise.allSettled(Array.from({ length: 6 }, () => ask(slow)));
  const { user, system } = process.cpuUsage(start);
  // `idle` is in milliseconds, `cpuUsage` in microseconds: 300 idle with 150,000 used gives 300 /
  // 150 = 2.
  return performance.eventLoopUtilization(before).idle / ((user + system) / 1000);
}

test('servers whose certificates take long leave others most of the time, but not where other processes have the processor', async () => {
  const slow = slowCertificates();
  expect(await restFor(slow)).toBeGreaterThan(1.5);
  // The inner call still gets real figures, which every later call then repeats: between two of
  // them the process seems to have used no processor time.
  vi.spyOn(process, 'resourceUsage').mockReturnValue(process.resourceUsage());
  onTestFinished(() => void vi.restoreAllMocks());
  expect(await restFor(slow)).toBeLessThan(0.5);
});

test('whoever has such servers asked without end keeps nobody elsewhere from theirs', async () => {
  const slow = slowCertificates();
  let isOver = false;
  onTestFinished(() => {
    isOver = true;
  });
  const askOnAndOn = async () => {
    while (!isOver) await ask(slow, sendPage, 'eve').catch(() => {});
  };
  for (let i = 0; i < 6; i++) void askOnAndOn();
  // Waits for one more of eve's requests, so that her network has had slow proofs before the
  // measuring begins.
  await ask(slow, sendPage, 'eve').catch(() => {});
  const before = performance.eventLoopUtilization();
  for (let i = 0; i < 10; i++) expect(await ask({ cert }, sendPage, 'ann')).toBe(100_000);
  // They would wait through each of her pauses.
  expect(performance.eventLoopUtilization(before).idle).toBeLessThan(1000);
});

test('whoever has pages asked that come letter by letter, and never end, keeps nobody elsewhere from theirs', async () => {
  // Each chunk spends six bytes on a single letter: "1" is its size, "x" its content.
  const letters = Buffer.from('1\r\nx\r\n'.repeat(10_000));
  const server = createPlainServer((socket) => {
    const sendOn = () => {
      // Writes until the buffer is full; "drain" then calls this again.
      while (!socket.destroyed && socket.write(letters));
    };
    socket.on('error', () => {}).on('drain', sendOn);
    socket.once('data', (request) => {
      socket.write('HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n');
      // The other page is one chunk: f4240 is hexadecimal for 1,000,000, and the chunk of size 0
      // ends it.
      if (`${request}`.startsWith('GET /endless')) sendOn();
      else socket.end(`f4240\r\n${'x'.repeat(1_000_000)}\r\n0\r\n\r\n`);
    });
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const read = async (path: string, asker: string): Promise<IncomingMessage> => {
    const options: RequestOptions & Asked = { port, host: '127.0.0.1', path, agent: agents['http:'], asker };
    const request = getPlain(options).on('error', () => {});
    // The endless pages would otherwise go on after the test.
    onTestFinished(() => void request.destroy());
    return (await once(request, 'response'))[0];
  };
  let [hers, others] = [0, 0];
  for (let i = 0; i < 50; i++)
    (await read('/endless', 'eve'))
      .on('error', () => {})
      .on('data', ({ length }) => {
        others += length;
      });
  // What came while the fifty were being opened doesn't count, only what comes while ann reads.
  others = 0;
  for (let i = 0; i < 5; i++) for await (const { length } of await read('/', 'ann')) hers += length;
  expect(hers).toBe(5_000_000);
  // Fifty connections of one network together get less than the single one of another: turns go by
  // network, not by connection.
  expect(others).toBeLessThan(hers);
});
