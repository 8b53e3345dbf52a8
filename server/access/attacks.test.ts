import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/database';
import 'firebase/compat/firestore';
import 'firebase/compat/storage';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type RunningBackend, startBackend } from '../app';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';

let server: RunningBackend;
let ann: Awaited<ReturnType<typeof signUp>>;
let eve: typeof ann;

beforeAll(async () => {
  const folder = temporaryFolder();
  server = await startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'none' }));
  [ann, eve] = [await signUp('ann'), await signUp('eve')];
});
afterAll(async () => {
  await Promise.all(firebase.apps.map((app) => app.delete()));
  await server.close();
});

/** Both people use all services, as the app does. */
async function signUp(name: string) {
  const { port } = new URL(server.url);
  const app = firebase.initializeApp(
    {
      apiKey: 'local',
      projectId: 'norim-local',
      storageBucket: 'norim-local',
      databaseURL: `http://127.0.0.1:${port}`,
    },
    name,
  );
  app.auth().useEmulator(server.url);
  app.firestore().useEmulator('127.0.0.1', Number(port));
  app.database().useEmulator('127.0.0.1', Number(port));
  app.storage().useEmulator('127.0.0.1', Number(port));
  const { user } = await app.auth().createUserWithEmailAndPassword(`${name}@example.test`, 'secret1');
  const ask = async (path: string, options: RequestInit = {}) => {
    const headers = { ...options.headers, authorization: `Bearer ${await user?.getIdToken()}` };
    return fetch(`${server.url}${path}`, { ...options, headers });
  };
  return {
    user: user as firebase.User,
    uid: user?.uid as string,
    store: app.firestore(),
    tree: app.database(),
    files: app.storage(),
    ask,
  };
}

async function makeFolder(id: string, fields = {}) {
  await ann.store.doc(`goals/${id}`).set({ userId: ann.uid, title: 'Garden', access_level: 'PRIVATE', ...fields });
  await ann.store.doc(`goals/${id}/users/${ann.uid}`).set({ status: 'OWNER' });
}

test('a private board can neither be read nor drawn on, and ends for those it is closed to', async () => {
  await makeFolder('board', { isSharedByLink: true });
  await ann.tree.ref('board/board').update({ nodesAndConnections: '[1]' });
  const heard: unknown[] = [];
  eve.tree.ref('board/board').on(
    'value',
    (value) => void heard.push(value.val()),
    (error: Error) => void heard.push(error.message),
  );
  await expect.poll(() => heard).toEqual([{ nodesAndConnections: '[1]' }]);
  await expect(eve.tree.ref('board/board').update({ nodesAndConnections: '[]' })).rejects.toThrow(/denied/i);

  await ann.store.doc('goals/board').update({ isSharedByLink: false });
  await ann.tree.ref('board/board').update({ nodesAndConnections: '[2]' });
  await expect.poll(() => heard.at(-1)).toMatch(/denied/i);
  expect(JSON.stringify(heard)).not.toContain('[2]');
});

test('an upload that began under a free name can’t replace what came meanwhile', async () => {
  const name = `${Date.now()}_${ann.uid}`;
  const address = `/v0/b/norim-local/o?name=${name}`;
  const begun = await eve.ask(address, {
    method: 'POST',
    headers: { 'x-goog-upload-protocol': 'resumable', 'x-goog-upload-command': 'start' },
    body: JSON.stringify({ name, contentType: 'text/plain' }),
  });
  const { pathname, search } = new URL(begun.headers.get('x-goog-upload-url') ?? '');
  await ann.files.ref(name).putString('from Ann');

  const ended = await eve.ask(pathname + search, {
    method: 'POST',
    headers: { 'x-goog-upload-command': 'upload, finalize', 'x-goog-upload-offset': '0' },
    body: 'from Eve',
  });
  expect(ended.status).toBe(403);
  const download = await fetch(await ann.files.ref(name).getDownloadURL());
  expect(await download.text()).toBe('from Ann');
  await expect(eve.files.ref(name).putString('from Eve')).rejects.toThrow(/unauthorized/);
});

test('an invitation opens a folder to who has proven the address, and to nobody else', async () => {
  await makeFolder('invited');
  await ann.store.doc(`goals/invited/users/${eve.uid}`).set({ status: 'PENDING', invitedBy: ann.uid });
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = eve.store.doc('goals/invited');
  const record = folder.collection('users').doc(eve.uid);
  await expect(folder.get()).rejects.toThrow(/permission/i);
  await expect(record.set({ status: 'ACCEPTED' }, { merge: true })).rejects.toThrow(/permission/i);
  expect(log.mock.calls).toEqual([[`Refused to write "goals/invited/users/${eve.uid}"`]]);
  log.mockRestore();
  // From this the app knows that a code would help.
  expect((await record.get()).data()).toMatchObject({ status: 'PENDING' });

  const ask = async (name: string, request: object, who = eve) => {
    const body = JSON.stringify(request);
    return (await who.ask(`/norim-local/us-central1/${name}`, { method: 'POST', body })).json();
  };
  const email = 'eve@example.test';
  expect(await ask('sendVerificationCode', { email, purpose: 'PROVE_EMAIL' }, ann)).toHaveProperty('error');
  await ask('sendVerificationCode', { email, purpose: 'PROVE_EMAIL' });
  const [{ html }] = await (await fetch(`${server.url}/outbox.json?to=${email}`)).json();
  const code = />(\d{6})</.exec(html)?.[1];
  // Somebody else who knows the code proves nothing for either of them.
  expect(await ask('checkVerificationCode', { email, code }, ann)).toEqual({ isValid: true });
  expect([ann, eve].map(({ uid }) => server.backend.accounts.get(uid)?.isVerified)).toEqual([false, false]);
  expect(await ask('checkVerificationCode', { email, code })).toEqual({ isValid: true });

  await eve.user.reload();
  expect(eve.user.emailVerified).toBe(true);
  expect((await eve.user.getIdTokenResult(true)).claims.email_verified).toBe(true);
  expect((await folder.get()).data()).toMatchObject({ title: 'Garden' });
  await record.set({ status: 'ACCEPTED' }, { merge: true });
});

test('nobody links themselves with everybody', async () => {
  await server.backend.data.change(async (change) => {
    for (let i = 0; i < 21; i++) change.set(`users/person${i}`, { name: 'Somebody' });
  });
  const { arrayUnion } = firebase.firestore.FieldValue;
  const link = (i: number) => eve.store.doc(`users/person${i}`).update({ teamIds: arrayUnion(eve.uid) });
  for (let i = 0; i < 20; i++) await link(i);
  await expect(link(20)).rejects.toThrow(/too many/i);
});
