/*
 * Starts a real HTTP server on a free local port and writes many requests to one connection at
 * once. It compares how many the handler saw with how many answers came back.
 */
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { expect, test } from 'vitest';
import { comesInTurn } from './oneByOne';

test('who sends thousands of requests without waiting for an answer is cut off before they are taken apart', async () => {
  let begun = 0;
  const server = createServer((request, response) => {
    begun += 1;
    if (comesInTurn(request, response)) setImmediate(() => response.end('answer'));
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const { port } = server.address() as AddressInfo;
  const send = (count: number) =>
    new Promise<number>((done) => {
      let heard = '';
      const socket = connect(port, '127.0.0.1', () => socket.write('GET / HTTP/1.1\r\nHost: a\r\n\r\n'.repeat(count)));
      const tell = () => done(heard.split('answer').length - 1);
      socket.on('data', (part) => {
        heard += part;
        if (heard.split('answer').length > count) socket.end();
      });
      socket.on('error', tell).on('close', tell);
    });
  // Some programs send a few ahead.
  expect(await send(5)).toBe(5);
  // The list is filled from left to right, so begun is still 5 when it is read, before the 1500
  // are sent. None of those is answered.
  expect([begun, await send(1500)]).toEqual([5, 0]);
  expect(begun).toBeLessThan(20);
  server.close();
});
