/*
 * Opens a real server on a free port, adds doors with openMoreDoors and watches through plain
 * sockets how connections get in. One test counts event loop rounds until a whole crowd has
 * connected, then gives each added door an error; the other closes everything while a door may be
 * on its way. onTestFinished cleans up even when an expectation fails.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import { type AddressInfo, connect, Server } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openMoreDoors } from './moreDoors';
import { nextRound } from './store/slices';

async function opened() {
  const server = createServer((_, response) => response.end('answer')).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close().closeAllConnections());
  await once(server, 'listening');
  return { server, port: (server.address() as AddressInfo).port };
}

test('a crowd is let in within a few rounds, and whoever can’t be taken ends the process at no door', async () => {
  const { server, port } = await opened();
  // Spied on only once the first server listens, so the recorded contexts are just the added
  // doors.
  const listening = vi.spyOn(Server.prototype, 'listen');
  onTestFinished(() => void listening.mockRestore());
  onTestFinished(openMoreDoors(server));

  let here = 0;
  server.on('connection', () => void here++);
  const roundsFor = async (crowd: number) => {
    here = 0;
    const sockets = Array.from({ length: crowd }, () => connect(port, '127.0.0.1').on('error', () => {}));
    let rounds = 0;
    // Whoever finds no room in the line tries again only after a second.
    for (const end = performance.now() + 900; here < crowd && performance.now() < end; rounds++) await nextRound();
    for (const socket of sockets) socket.destroy();
    return here < crowd ? Number.POSITIVE_INFINITY : rounds;
  };
  // Doors are added one by one, so this tries again with a new crowd until there are enough. At
  // one connection a round for each place, 500 take 500 rounds with one place and about 16 with
  // 32.
  await expect.poll(() => roundsFor(500)).toBeLessThan(50);
  await expect.poll(() => roundsFor(1000), { timeout: 20_000 }).toBeLessThan(100);

  const [answer] = (await once(get({ port, host: '127.0.0.1', agent: false }), 'response')) as [IncomingMessage];
  expect(String(await answer.toArray())).toBe('answer');

  const failures = vi.fn();
  server.on('error', failures);
  const { contexts } = listening.mock;
  // As Node tells it when there are too many open files.
  for (const each of contexts) (each as Server).emit('error', new Error('accept EMFILE'));
  expect(failures).toHaveBeenCalledTimes(contexts.length);
  expect(contexts.length).toBeGreaterThan(1);
}, 30_000);

test('nobody is let in once the doors are closed, though the next one is already on its way', async () => {
  const { server, port } = await opened();
  const close = openMoreDoors(server);
  // Long enough for the other process to begin and to answer.
  execFileSync('sleep', ['1']);
  // The sleep has blocked the event loop, so a door sent back meanwhile is handled only after
  // isClosed is set.
  close();
  server.close();
  // If a door were left open, connect would succeed and this would wait for an error until the
  // test times out.
  const refusal = async () => (await once(connect(port, '127.0.0.1'), 'error'))[0].code;
  await sleep(200);
  expect(await refusal()).toBe('ECONNREFUSED');
});
