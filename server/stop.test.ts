import { once } from 'node:events';
import { readdirSync, truncateSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { readSettings } from './settings';
import { openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { MOST_BYTES_OF_OBJECT, openObjects } from './store/objects';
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

test('a stop waits for no old videos that are looked through for places', async () => {
  const folder = temporaryFolder();
  const files = join(folder, 'objects');
  const database = openDatabase(folder);
  const objects = openObjects(database, files, readSettings({ NORIM_DATA: folder }), Date.now);
  for (let n = 0; n < 50; n++)
    await objects.put({ name: `${n}`, type: 'video/mp4', cache: '' }, 'ann', Buffer.from('1234ftyp'));
  for (const file of readdirSync(files)) truncateSync(join(files, file), MOST_BYTES_OF_OBJECT);
  database.close();
  const backend = await startBackendProcess(folder);
  const start = performance.now();
  await backend.stop();
  expect(performance.now() - start).toBeLessThan(5000);
});
