import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { setOf } from './store/writes';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

test('what is on its way is noted also when the backend is told twice to stop, as systemd does', async () => {
  const folder = temporaryFolder();
  const waiting = { to: ['ann'], name: 'Bob', text: 'Hi', goalId: null, createdAt: Date.now(), isWaiting: true };
  const database = openDatabase(folder);
  openDocuments(database, Date.now).commit([
    setOf('users/ann/private/integrations', { expoToken: 'phone' }),
    setOf('backend_pushes/1', waiting),
  ]);
  database.close();
  const service = createServer((_, response) => void setTimeout(() => response.end('{}'), 500));
  onTestFinished(() => void service.close());
  await once(service.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  const asked = once(service, 'request');
  const backend = await startBackendProcess(folder, 0, { NORIM_PUSH_URL: url });
  await asked;
  process.kill(backend.pid);
  await pause(50);
  await backend.stop();
  const after = openDatabase(folder);
  expect(openDocuments(after, Date.now).get('backend_pushes/1')).toBeNull();
  after.close();
});
