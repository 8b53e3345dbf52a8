/*
 * A first backend process creates the account, the test then fills its timeline straight through
 * the database, and a second process with a small heap has to answer ten deletions at once.
 */
import { expect, test } from 'vitest';
import { openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { setOf } from './store/writes';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

test('an account with a longer list than the memory holds goes, also when that is asked for many times at once', async () => {
  const folder = temporaryFolder();
  const first = await startBackendProcess(folder);
  const ask = async (url: string, method: string, request: object) => {
    const address = `${url}/identitytoolkit.googleapis.com/v1/accounts:${method}?key=local`;
    return fetch(address, { method: 'POST', body: JSON.stringify(request) });
  };
  const { idToken, localId } = await (
    await ask(first.url, 'signUp', { email: 'eve@norim.test', password: 'secret1' })
  ).json();
  // The test writes to the same folder itself next, so this process ends first.
  await first.stop();

  const database = openDatabase(folder);
  const documents = openDocuments(database, Date.now);
  // Thirty commits of 1000 entries, each goalId padded to 1400 characters: 42 million characters
  // in all, against the 64 megabytes of heap below.
  for (let start = 0; start < 30_000; start += 1000)
    documents.commit(
      Array.from({ length: 1000 }, (_, n) =>
        setOf(`users/${localId}/timeline/${start + n}`, { goalId: `${start + n}`.padEnd(1400, 'x') }),
      ),
    );
  database.close();

  const backend = await startBackendProcess(folder, 0, { NODE_OPTIONS: '--max-old-space-size=64' });
  // All ten carry the same token, and those that lose the race for the account must get 200 as
  // well.
  const replies = await Promise.all(Array.from({ length: 10 }, () => ask(backend.url, 'delete', { idToken })));
  expect(replies.map(({ status }) => status)).toEqual(replies.map(() => 200));
  await backend.stop();
});
