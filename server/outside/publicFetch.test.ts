import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fetchPublicPage } from './publicFetch';

const names = vi.hoisted(() => ({ server: '' }));
vi.mock('node:dns/promises', async (load) => {
  const dns = await load<typeof import('node:dns/promises')>();
  class Resolver extends dns.Resolver {
    constructor(...options: ConstructorParameters<typeof dns.Resolver>) {
      super(...options);
      this.setServers([names.server]);
    }
  }
  return { ...dns, Resolver };
});

/** Without `answer` it stays silent. */
async function openNameServer(answer?: (question: Buffer) => Buffer): Promise<Socket> {
  const socket = createSocket('udp4').bind(0, '127.0.0.1');
  onTestFinished(() => void socket.close());
  await once(socket, 'listening');
  names.server = `127.0.0.1:${socket.address().port}`;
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
