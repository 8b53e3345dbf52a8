import { expect, test } from 'vitest';
import { startBackend } from './app';
import { readSettings } from './settings';
import { folderOf } from './testing/planner';
import { temporaryFolder } from './testing/temporaryFolder';

test('who deletes what a stranger had made with their address begins anew at once, and keeps it, however much that is', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  let { backend, url, close } = await startBackend(settings);
  const ask = async (method: string, request: object) => {
    const address = `${url}/identitytoolkit.googleapis.com/v1/accounts:${method}`;
    return (await fetch(address, { method: 'POST', body: JSON.stringify(request) })).json();
  };
  const signUp = () => ask('signUp', { email: 'ann@example.test', password: 'secret1' });
  const { localId: former, idToken } = await signUp();
  await backend.data.change(async (change) => {
    for (const [path, fields] of Object.entries(folderOf('of Eve', [former]))) change.set(path, fields);
  });
  // It takes longer than this process lives.
  backend.data.pathsWithId = () => new Promise(() => {});
  void ask('delete', { idToken }).catch(() => {});
  await expect.poll(async () => (await signUp()).localId).toBeTruthy();
  const { localId } = await ask('signInWithPassword', { email: 'ann@example.test', password: 'secret1' });
  await backend.data.change(async (change) => change.set(`users/${localId}`, { name: 'Ann' }));
  await close();

  ({ backend, url, close } = await startBackend(settings));
  await expect.poll(() => backend.data.find({ collection: 'backend_gone_people' })).toEqual([]);
  expect(await backend.data.read('goals/of Eve')).toBeNull();
  expect(await backend.data.read(`users/${localId}`)).toEqual({ name: 'Ann' });
  expect(backend.accounts.get(localId)).toMatchObject({ email: 'ann@example.test' });
  await close();
});
