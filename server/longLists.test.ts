/*
 * Runs a backend process with a capped heap and checks how it answers somebody who has stored, or
 * sends, very much. startWith signs them up in a first process, stops it, lets the test write
 * straight into the database, and starts a second process on the same folder. Each test passes it
 * a function that stores something and gets back ask, which posts as that person. If the process
 * ran out of memory, the fetches would fail instead of giving a status.
 */
import { expect, test } from 'vitest';
import type { Plain } from './access/caller';
import { type Database, openDatabase } from './store/database';
import { openDocuments } from './store/documents';
import { openTree } from './store/tree';
import { setOf } from './store/writes';
import { startBackendProcess } from './testing/backendProcess';
import { temporaryFolder } from './testing/temporaryFolder';

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts:';

type Nth = (n: number, uid: string) => [path: string, fields: Plain];

const records = (count: number, nth: Nth) => (database: Database, uid: string) => {
  const documents = openDocuments(database, Date.now);
  documents.commit([setOf(`users/${uid}/private/onlookers`, { joined: [] })]);
  // Each commit takes 200 records, so 50,000 need 250 commits. A count that is no multiple of 200
  // would be rounded up to the next one.
  for (let start = 0; start < count; start += 200)
    documents.commit(Array.from({ length: 200 }, (_, n) => setOf(...nth(start + n, uid))));
};

function tickedOff(database: Database, uid: string): void {
  const tree = openTree(database);
  // As text this is 285,001 letters, and twelve of them about 3.4 million; parsed, they become
  // 1,140,000 objects, which take far more room.
  const lists = JSON.stringify(Array(95_000).fill({}));
  const day = Object.fromEntries(Array.from({ length: 12 }, (_, n) => [n, lists]));
  // The same day as in startWith's request, which writes it 2026-04-14.
  tree.update(tree.prepare({ [`completed_tasks/${uid}/completed_tasks/04-14-2026`]: day }));
}

/** A very small machine, and somebody for whom much is stored there. */
async function startWith(store: (database: Database, uid: string) => void, megabytes = 96) {
  const folder = temporaryFolder();
  const first = await startBackendProcess(folder);
  const account = { email: 'eve@norim.test', password: 'secret1' };
  const signedUp = await fetch(`${first.url}${ACCOUNTS}signUp`, { method: 'POST', body: JSON.stringify(account) });
  const { idToken, localId } = await signedUp.json();
  // The database is opened directly next, so the process using it has to end first; likewise it is
  // closed again before the second process starts.
  await first.stop();

  const database = openDatabase(folder);
  store(database, localId);
  database.close();

  const { url, stop } = await startBackendProcess(folder, 0, { NODE_OPTIONS: `--max-old-space-size=${megabytes}` });
  const headers = { authorization: `Bearer ${idToken}`, 'accept-encoding': 'identity' };
  const day = { start: '2026-04-14', end: '2026-04-14', timezone: 'UTC', goalIds: ['home'] };
  const body = JSON.stringify({ idToken, userId: localId, ...day });
  const ask = (path: string, sent = body) => fetch(url + path, { method: 'POST', headers, body: sent });
  return { url, stop, ask, uid: localId as string };
}

test.each<[string, path: string, store: (database: Database, uid: string) => void]>([
  [
    'deletes their account',
    `${ACCOUNTS}delete`,
    records(50_000, (n, uid) => [`users/${uid}/timeline/${n}`, { goalId: `${n}`.padEnd(1400, 'x') }]),
  ],
  [
    'asks who reads along',
    '/norim-local/us-central1/getOnlookers',
    records(10_000, (n, userId) => [`goals/${n}`, { userId, title: `${n}`.padEnd(9000, 'x') }]),
  ],
  ['asks what they have done in a folder', '/norim-local/us-central1/getRoutinesCheckinHistoryForDatesV5', tickedOff],
])('who has longer lists than the memory holds, and %s many times at once, ends nothing', async (_, path, store) => {
  const { ask, stop } = await startWith(store);
  // The first case stores 70 million letters and the second 90 million. At a byte each, six
  // readings that kept a whole list at once would need 420 or 540 MB, with a limit of 96.
  const replies = await Promise.all(Array.from({ length: 6 }, () => ask(path)));
  // Whoever deletes an account again may find none: it goes before all that is in it.
  const isAgain = (status: number) => status === 400 && path.endsWith(':delete');
  // The filter may leave nothing, and an empty set would not equal this one: at least one deletion
  // has to succeed.
  expect(new Set(replies.map(({ status }) => status).filter((status) => !isAgain(status)))).toEqual(new Set([200]));
  await stop();
});

test('nor does who asks for long texts again and again, and reads none of them', async () => {
  // With one such letter each of the others takes two bytes.
  const text = 'Ж'.padEnd(1_000_000, 'x');
  const { ask, stop, url } = await startWith((database, uid) => {
    const documents = openDocuments(database, Date.now);
    const folder = `users/${uid}/alarms/home`;
    documents.commit([setOf(folder, {})]);
    for (let n = 0; n < 6; n++) documents.commit([setOf(`${folder}/reminders/${n}`, { text })]);
  });
  // Kept, but their bodies are never read. Six texts of 2 MB are 12 MB for each request, and 300
  // MB for all 25 if they piled up.
  const replies: Response[] = [];
  for (let n = 0; n < 25; n++) replies.push(await ask('/all-user-data/'));
  expect((await fetch(url)).status).toBeLessThan(500);
  await stop();
});

test('nor does who sends tens of thousands of moments in each of many writes', async () => {
  const { ask, stop, uid } = await startWith(() => {});
  const root = 'projects/norim-local/databases/(default)/documents';
  const values = Array(64_000).fill({ timestampValue: '2026-01-01T00:00:00Z' });
  const update = { name: `${root}/users/${uid}/agenda/e`, fields: { moments: { arrayValue: { values } } } };
  // Written out, each value takes 42 letters with its comma, so one body has about 2.7 million and
  // twelve together about 32 million.
  const sent = JSON.stringify({ writes: [{ update }] });
  const replies = await Promise.all(Array.from({ length: 12 }, () => ask(`/v1/${root}:commit`, sent)));
  // Each is longer than a record may be.
  expect(replies.map(({ status }) => status)).toEqual(replies.map(() => 400));
  await stop();
});

test('who has written more than one answer holds still begins with all the rest', async () => {
  const { ask, stop } = await startWith((database, userId) => {
    const documents = openDocuments(database, Date.now);
    // Each goal gets a short note with a due date and a long one without: 3.6 million letters in
    // all against 54 million.
    const note = (length: number, hasDueDate: boolean) => ({ userId, text: 'x'.repeat(length), hasDueDate });
    for (let year = 0; year < 60; year++)
      documents.commit([
        setOf(`goals/${year}`, { title: `${year}`, userId, access_level: 'PRIVATE' }),
        setOf(`goals/${year}/users/${userId}`, { status: 'OWNER' }),
        setOf(`users/${userId}/timeline/${year}`, { goalId: `${year}`, type: 'PRIVATE', isCompleted: false }),
        setOf(`goals/${year}/diary/dated${year}`, note(60_000, true)),
        setOf(`goals/${year}/diary/long${year}`, note(900_000, false)),
      ]);
  }, 1000);
  const { todaysProgress, notes } = await (await ask('/all-user-data/')).json();
  expect(todaysProgress.allMyGoals).toHaveLength(60);
  // Of 120 stored notes this first answer brings 60, as many as have a due date.
  expect(notes).toHaveLength(60);
  await stop();
});
