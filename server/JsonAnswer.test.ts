import { once } from 'node:events';
import { createServer, get, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { JsonAnswer } from './JsonAnswer';

const LONG = '"Größe 📏", '.repeat(5000);

test.each([
  ['a long one', [LONG], 'br, gzip;q=0.5', true],
  ['one in pieces', [LONG, '', LONG, ']'], 'gzip, br', true],
  ['a long one for who declines that', [LONG], 'identity, gzip;q=0', false],
  ['a huge one', [LONG.repeat(100)], 'gzip;q=0.5', false],
  ['a short one', ['[]'], 'gzip, br', false],
  ['a long one for who takes it only as it is', [LONG, LONG], undefined, false],
])('%s arrives whole', async (_, pieces, taken, isCompressed) => {
  const server = createServer((_, response) => {
    const answer = new JsonAnswer(response, 200);
    for (const piece of pieces.slice(0, -1)) answer.write(piece);
    answer.end(pieces.at(-1) ?? '');
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const asking = get({ host: '127.0.0.1', port, agent: false, headers: taken ? { 'accept-encoding': taken } : {} });
  const [answer] = (await once(asking, 'response')) as [IncomingMessage];
  const bytes = await buffer(answer);
  expect(answer.headers['content-encoding']).toBe(isCompressed ? 'gzip' : undefined);
  expect(`${isCompressed ? gunzipSync(bytes) : bytes}`).toBe(pieces.join(''));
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
  const memory = [...new Set(kept.map(({ buffer }) => buffer))].reduce((sum, { byteLength }) => sum + byteLength, 0);
  expect(memory).toBeLessThan(200_000);
});
