import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import { get } from 'node:https';
import type { AddressInfo } from 'node:net';
import { createServer, type TLSSocket } from 'node:tls';
import { expect, onTestFinished, test } from 'vitest';
import { agents } from './readInTurns';

const words = ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=localhost', '-keyout', '-', '-out', '-'];
const key = execFileSync('openssl', words, { stdio: ['ignore', 'pipe', 'ignore'] }).toString();
const cert = key.slice(key.indexOf('-----BEGIN CERT'));

const sendPage = (connection: TLSSocket) => void connection.end(`HTTP/1.1 200 OK\r\n\r\n${'x'.repeat(100_000)}`);

/** Gives how long the page is that comes from a server which shows so many certificates. */
async function ask(certificates: number, answer = sendPage): Promise<number> {
  const settings = { key, cert: cert.repeat(certificates), maxVersion: 'TLSv1.2' } as const;
  const server = createServer(settings, (connection) => {
    connection.on('error', () => {}).once('data', () => answer(connection));
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const request = get({ port, host: 'localhost', agent: agents['https:'], ca: cert }).on('error', () => {});
  const [reply] = (await once(request, 'response')) as [IncomingMessage];
  let length = 0;
  for await (const bytes of reply) length += bytes.length;
  return length;
}

test('servers show who they are by a few certificates: dozens would keep everybody waiting', async () => {
  expect(await ask(5)).toBe(100_000);
  await expect(ask(20)).rejects.toThrow();
});

test('servers show only once who they are', async () => {
  const again = (connection: TLSSocket) => void connection.renegotiate({}, () => sendPage(connection));
  await expect(ask(1, again)).rejects.toThrow();
});
