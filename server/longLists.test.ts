import { expect, test } from 'vitest';
import type { Plain } from './access/caller';
import { openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { setOf } from './store/writes';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts:';

test.each<[string, path: string, count: number, nth: (n: number, uid: string) => [path: string, fields: Plain]]>([
  [
    'deletes their account',
    `${ACCOUNTS}delete`,
    50_000,
    (n, uid) => [`users/${uid}/timeline/${n}`, { goalId: `${n}`.padEnd(1400, 'x') }],
  ],
  [
    'asks who reads along',
    '/norim-local/us-central1/getOnlookers',
    10_000,
    (n, userId) => [`goals/${n}`, { userId, title: `${n}`.padEnd(9000, 'x') }],
  ],
])(
  'who has longer lists than the memory holds, and %s many times at once, ends nothing',
  async (_, path, count, nth) => {
    const folder = temporaryFolder();
    const first = await startBackendProcess(folder);
    const account = { email: 'eve@norim.test', password: 'secret1' };
    const signedUp = await fetch(`${first.url}${ACCOUNTS}signUp`, { method: 'POST', body: JSON.stringify(account) });
    const { idToken, localId } = await signedUp.json();
    await first.stop();

    const database = openDatabase(folder);
    const documents = openDocuments(database, Date.now);
    documents.commit([setOf(`users/${localId}/private/onlookers`, { joined: [] })]);
    for (let start = 0; start < count; start += 200)
      documents.commit(Array.from({ length: 200 }, (_, n) => setOf(...nth(start + n, localId))));
    database.close();

    const backend = await startBackendProcess(folder, 0, { NODE_OPTIONS: '--max-old-space-size=96' });
    const headers = { authorization: `Bearer ${idToken}` };
    const ask = () => fetch(backend.url + path, { method: 'POST', headers, body: JSON.stringify({ idToken }) });
    const replies = await Promise.all(Array.from({ length: 6 }, ask));
    expect(replies.map(({ status }) => status)).toEqual(replies.map(() => 200));
    await backend.stop();
  },
);
