import { createSocket } from 'node:dgram';
import { once } from 'node:events';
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

test('names whose servers never answer keep no others from being looked for', async () => {
  const silent = createSocket('udp4').bind(0, '127.0.0.1');
  onTestFinished(() => void silent.close());
  await once(silent, 'listening');
  names.server = `127.0.0.1:${silent.address().port}`;
  const asked = new Set<string>();
  silent.on('message', (question) => asked.add(question.toString('latin1', 13, 18)));
  for (let i = 10; i < 60; i++) fetchPublicPage(`http://srv${i}.example/`).catch(() => {});
  // Before the first of them is given up.
  await expect.poll(() => asked.size, { timeout: 1400 }).toBe(50);
});
