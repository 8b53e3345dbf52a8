import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, createServer as createPlainServer } from 'node:net';
import { performance } from 'node:perf_hooks';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fetchPublicPage } from './publicFetch';

/** Names are looked for in a thread, which asks whom this says. */
vi.mock('node:worker_threads', async (load) => {
  const threads = await load<typeof import('node:worker_threads')>();
  class Worker extends threads.Worker {
    constructor(file: URL) {
      const program = `
        const dns = require('node:dns/promises');
        dns.Resolver = class extends dns.Resolver {
          constructor(options) {
            super(options);
            this.setServers([process.env.NAME_SERVER]);
          }
        };
        require('node:module').syncBuiltinESMExports();
        import(${JSON.stringify(file.href)});`;
      super(program, { eval: true, env: threads.SHARE_ENV });
    }
  }
  return { ...threads, Worker };
});

/** Without `answer` it stays silent. */
async function openNameServer(answer?: (question: Buffer) => Buffer, port = 0): Promise<Socket> {
  const socket = createSocket('udp4').bind(port, '127.0.0.1');
  onTestFinished(() => void socket.close());
  await once(socket, 'listening');
  process.env.NAME_SERVER = `127.0.0.1:${socket.address().port}`;
  socket.on('message', (question, { port, address }) => {
    if (answer) socket.send(answer(question), port, address);
  });
  return socket;
}

test('names whose servers never answer keep no others from being looked for', async () => {
  const silent = await openNameServer();
  const asked = new Set<string>();
  silent.on('message', (question) => asked.add(question.toString('latin1', 13, 18)));
  for (let i = 10; i < 60; i++) fetchPublicPage(`http://srv${i}.example/`, '').catch(() => {});
  // If some waited until others are given up, it would take minutes.
  await expect.poll(() => asked.size).toBe(50);
});

test('names with thousands of addresses stop nobody', async () => {
  const ADDRESSES = 4000;
  const asked: (() => void)[] = [];
  const answerTo = (question: Buffer, flags: number, count: number) => {
    const head = Buffer.from([...question.subarray(0, 2), flags, 0x80, 0, 1, count >> 8, count & 255, 0, 0, 0, 0]);
    const end = question.indexOf(0, 12) + 5;
    const address = Buffer.from([0xc0, 12, 0, 1, 0, 1, 0, 0, 0, 9, 0, 4, 127, 0, 0, 1]);
    return Buffer.concat([head, question.subarray(12, end), Buffer.alloc(count * address.length, address)]);
  };
  // Such an answer comes by a connection.
  const long = createPlainServer((connection) => {
    connection.on('error', () => {});
    connection.once('data', (sent) => {
      const answer = answerTo(sent.subarray(2), 0x81, ADDRESSES);
      asked.push(() =>
        connection.write(Buffer.concat([Buffer.from([answer.length >> 8, answer.length & 255]), answer])),
      );
    });
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void long.close());
  await once(long, 'listening');
  // There are none of the newer kind.
  const tellMore = (question: Buffer) => answerTo(question, question.includes('\0\x01\0\x01', 12) ? 0x83 : 0x81, 0);
  await openNameServer(tellMore, (long.address() as AddressInfo).port);
  const found = Array.from({ length: 50 }, (_, i) => fetchPublicPage(`http://long${i}.example/`, '').catch(() => {}));
  await expect.poll(() => asked.length).toBeGreaterThanOrEqual(50);
  const before = performance.eventLoopUtilization();
  for (const answer of asked) answer();
  await Promise.all(found);
  expect(performance.eventLoopUtilization(before).utilization).toBeLessThan(0.5);
});

test('a name that leads into the own network is not followed', async () => {
  const asked = vi.fn();
  const inside = createServer((_, response) => void response.end(asked())).listen(0, '127.0.0.1');
  onTestFinished(() => void inside.close());
  await once(inside, 'listening');
  const answered = vi.fn();
  await openNameServer((question) => {
    const end = question.indexOf(0, 12) + 5;
    const isForOld = question.readUInt16BE(end - 4) === 1;
    const head = Buffer.from([question[0] ?? 0, question[1] ?? 0, 0x81, 0x80, 0, 1, 0, isForOld ? 1 : 0, 0, 0, 0, 0]);
    const address = [0xc0, 12, 0, 1, 0, 1, 0, 0, 0, 9, 0, 4, 127, 0, 0, 1];
    answered();
    return Buffer.concat([head, question.subarray(12, end), Buffer.from(isForOld ? address : [])]);
  });
  const { port } = inside.address() as AddressInfo;
  await expect(fetchPublicPage(`http://inside.example:${port}/`, '')).rejects.toThrow('does not answer');
  expect([answered.mock.calls.length, asked.mock.calls.length]).toEqual([2, 0]);
});
