/*
 * Drives one running backend over HTTP through two shortages: first SQLite's page limit keeps its
 * file from growing, then settings.freeDisk asks for more room than there is. In both, the test
 * compares what still works with what is refused, and how the endpoints word it. The steps build
 * on each other: the account, its token and the first record are used down to the end.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { KINDS } from '@/data/records';
import { isServerFull } from '@/data/rules/refusals';
import { type RunningBackend, startBackend } from './app';
import { readSettings } from './settings';
import { toFields } from './store/values';
import { temporaryFolder } from './testing/temporaryFolder';

let server: RunningBackend;
beforeAll(async () => {
  server = await startBackend(readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' }));
});
afterAll(() => server.close());

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts:';
const DOCUMENTS = 'projects/norim-local/databases/(default)/documents';

test('on a full disk everybody is told that there is no room, and can still read; on a nearly full one also sign in and delete', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const account = { email: 'ann@example.test', password: 'secret1' };
  let token = '';
  const post = async (path: string, body: object) => {
    const headers = { authorization: `Bearer ${token}` };
    const answer = await fetch(server.url + path, { method: 'POST', headers, body: JSON.stringify(body) });
    // An answer may be a list or a single object; flat makes a list of both, and its first entry
    // counts.
    const { error, ...reply } = [await answer.json()].flat()[0];
    return { status: answer.status, error, ...reply };
  };
  const { idToken, localId } = await post(`${ACCOUNTS}signUp`, account);
  token = idToken;
  const name = `${DOCUMENTS}/users/${localId}/agenda/e`;
  const write = (letters: number) => {
    const fields = { notes: { stringValue: 'x'.repeat(letters) } };
    return post(`/v1/${DOCUMENTS}:commit`, { writes: [{ update: { name, fields } }] });
  };
  expect(await write(10)).toMatchObject({ status: 200 });

  const { sql } = server.backend.database;
  const { page_count: pages } = sql.prepare('PRAGMA page_count').get() as { page_count: number };
  // With the limit at the present page count the file can't grow by a single page, so 500,000
  // letters no longer fit, while reads need no new page.
  sql.exec(`PRAGMA max_page_count = ${pages}`);
  const { status, error } = await write(500_000);
  // The client tries it again by itself.
  expect([status, error.status, isServerFull(error)]).toEqual([429, 'RESOURCE_EXHAUSTED', true]);
  const item = { id: 'lunch', title: 'Lunch', date: '2026-03-10', notes: 'x'.repeat(500_000) };
  const synced = await post('/offline-sync/', { userId: localId, storedJobs: [{ type: KINDS.event.jobType, item }] });
  // Here the error is plain text, so it is wrapped in an object for isServerFull; the status is
  // the 507 of refusalFor.
  expect([synced.status, isServerFull({ message: synced.error })]).toEqual([507, true]);
  expect(await post(`/v1/${DOCUMENTS}:batchGet`, { documents: [name] })).toMatchObject({ found: { name } });
  // Two writes failed but one line is logged: noteFailure says nothing more of a full disk for a
  // minute after telling of it.
  expect(log.mock.calls.flat()).toEqual([expect.stringContaining('The disk is full')]);

  sql.exec('PRAGMA max_page_count = 1000000');
  expect(await write(500_000)).toMatchObject({ status: 200 });

  // Nearly full: what is left is for signing in, and for making room.
  const { settings } = server.backend;
  // The page limit was raised above, so what is refused from here on is refused because of this
  // setting.
  settings.freeDisk = 1e15;
  expect(isServerFull((await write(600_000)).error)).toBe(true);
  expect(await post(`${ACCOUNTS}signInWithPassword`, account)).toMatchObject({ status: 200 });
  // Strangers ask for thousands of mails, and would leave nothing for that.
  const asked = await post(`${ACCOUNTS}sendOobCode`, { requestType: 'PASSWORD_RESET', email: account.email });
  expect(isServerFull(asked.error)).toBe(true);
  const told = `${DOCUMENTS}/users/${localId}/changes/${localId}_1`;
  const news = toFields({ paths: [`users/${localId}/agenda/e`], at: Date.now(), device: 'phone' });
  const removal = { writes: [{ delete: name }, { update: { name: told, fields: news } }] };
  // This commit also stores a record of the change, and still goes through because it comes with a
  // deletion.
  expect(await post(`/v1/${DOCUMENTS}:commit`, removal)).toMatchObject({ status: 200 });
  settings.freeDisk = 0;
  log.mockRestore();
});
