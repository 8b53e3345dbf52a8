import { expect, test } from 'vitest';
import { openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { setOf } from './store/writes';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

const LONG = `ж${'x'.repeat(1_000_000)}`;

test.each([
  ['that may hold pictures', { text: `/v0/b/${LONG}` }],
  ['of earlier invitations', { type: 'GOAL_INVITE', goalId: 'g', userId: 'adam', inviter_name: LONG }],
])('starts with more long records %s than the memory holds', async (_, fields) => {
  const folder = temporaryFolder();
  const database = openDatabase(folder);
  const documents = openDocuments(database, Date.now);
  documents.commit([setOf('goals/g/users/eve', { status: 'ACCEPTED' })]);
  for (let n = 0; n < 40; n++) documents.commit([setOf(`users/eve/notifications/${n}`, fields)]);
  database.close();
  const backend = await startBackendProcess(folder, 0, { NODE_OPTIONS: '--max-old-space-size=64' });
  expect((await fetch(backend.url)).status).toBeLessThan(500);
  await backend.stop();
});
