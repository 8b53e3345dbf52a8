import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { openMoreDoors } from './moreDoors';
import { nextRound } from './store/slices';

test('a crowd is let in within a few rounds, and nobody at all once the doors are closed', async () => {
  const server = createServer((_, response) => response.end('answer')).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close().closeAllConnections());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const closeDoors = openMoreDoors(server);

  let here = 0;
  server.on('connection', () => void here++);
  const roundsFor = async (crowd: number) => {
    here = 0;
    const sockets = Array.from({ length: crowd }, () => connect(port, '127.0.0.1').on('error', () => {}));
    let rounds = 0;
    for (; here < crowd; rounds++) await nextRound();
    for (const socket of sockets) socket.destroy();
    return rounds;
  };
  await expect.poll(() => roundsFor(500)).toBeLessThan(50);

  const [answer] = (await once(get({ port, host: '127.0.0.1', agent: false }), 'response')) as [IncomingMessage];
  expect(String(await answer.toArray())).toBe('answer');
  closeDoors();
  server.close();
  const refusal = async () => (await once(connect(port, '127.0.0.1'), 'error'))[0].code;
  await expect.poll(refusal).toBe('ECONNREFUSED');
});
