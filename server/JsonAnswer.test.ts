/*
 * Sends texts through a JsonAnswer behind a local HTTP server and compares what arrives, unpacked
 * where the reply says that it is gzip, with the plain JSON. The shared helper starts a server for
 * one request and returns the raw body with its encoding, so the tests do the unpacking
 * themselves. The last test hands over a plain object as the response and looks at the memory
 * behind the buffers written to it.
 */
import { once } from 'node:events';
import { createServer, get, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { JsonAnswer } from './JsonAnswer';
import { jsonPieces, sentToMany } from './json';
import { atOnce } from './store/slices';

/**
 * Twelve UTF-16 units but 16 bytes of UTF-8 in each repeat: 60,000 letters become 80,000 bytes. A
 * trailer that counted letters for bytes would make `gunzipSync` fail.
 */
const LONG = '"Größe 📏", '.repeat(5000);

// The huge one has 6,000,000 letters, more than the 4,000,000 that are compressed in one go, so it
// comes plain though `gzip;q=0.5` accepts gzip. With `q=0` it is declined.
test.each([
  ['a long one', [LONG], 'br, gzip;q=0.5', true],
  ['one in pieces', [LONG, '', LONG, ']'], 'gzip, br', true],
  ['a long one for who declines that', [LONG], 'identity, gzip;q=0', false],
  ['a huge one', [LONG.repeat(100)], 'gzip;q=0.5', false],
  ['a short one', ['[]'], 'gzip, br', false],
  ['a long one for who takes it only as it is', [LONG, LONG], undefined, false],
])('%s arrives whole', async (_, pieces, taken, isCompressed) => {
  const { bytes, encoding } = await answered(taken, (answer) => {
    for (const piece of pieces.slice(0, -1)) answer.write(piece);
    answer.end(pieces.at(-1) ?? '');
  });
  expect(encoding).toBe(isCompressed ? 'gzip' : undefined);
  expect(`${isCompressed ? gunzipSync(bytes) : bytes}`).toBe(pieces.join(''));
});

async function answered(taken: string | undefined, send: (answer: JsonAnswer) => void) {
  const server = createServer((_, response) => send(new JsonAnswer(response, 200))).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const asking = get({ host: '127.0.0.1', port, agent: false, headers: taken ? { 'accept-encoding': taken } : {} });
  const [answer] = (await once(asking, 'response')) as [IncomingMessage];
  return { bytes: await buffer(answer), encoding: answer.headers['content-encoding'] };
}

test('what many are sent alike reaches each of them among what only they have', async () => {
  const tasks = Array.from({ length: 1000 }, (_, n) => sentToMany({ text: `Größe 📏 ${n} `.repeat(20), n }));
  const own = (n: number) => ({ text: 'Mine, "only"', n });
  const lists: object[][] = [
    tasks,
    tasks.slice(1),
    tasks.with(300, own(300)),
    tasks.filter((_, n) => n % 7),
    tasks.map((task, n) => (n % 3 ? task : own(n))),
    tasks.slice(0, 40),
    [...tasks].reverse(),
    [own(1), ...tasks, own(2)],
    tasks,
  ];
  for (const list of lists) {
    const value = { user: own(0), list, notes: [] };
    for (const taken of ['gzip', undefined]) {
      const { bytes, encoding } = await answered(taken, (answer) => atOnce(answer.endWith(jsonPieces(value))));
      expect(`${encoding ? gunzipSync(bytes) : bytes}` === JSON.stringify(value)).toBe(true);
    }
  }
});

test('of a long text that leaves few bytes no more is kept than these, until somebody reads them', () => {
  const kept: Buffer[] = [];
  const response = {
    req: { headers: { 'accept-encoding': 'gzip' } },
    appendHeader() {},
    writeHead() {},
    write: (bytes: Buffer) => kept.push(bytes),
  };
  const answer = new JsonAnswer(response as unknown as ServerResponse, 200);
  for (let n = 0; n < 100; n++) answer.write('a'.repeat(65_000));
  // A small buffer may be a view into a large block, so whole blocks are added up, each once by
  // way of the Set.
  const memory = [...new Set(kept.map(({ buffer }) => buffer))].reduce((sum, { byteLength }) => sum + byteLength, 0);
  expect(memory).toBeLessThan(200_000);
});
