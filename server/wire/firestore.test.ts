import firebase from 'firebase/compat/app';
import 'firebase/compat/firestore';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type DocumentServer, startDocumentServer } from '../testing/documentServer';

let server: DocumentServer;
beforeAll(async () => {
  server = await startDocumentServer();
});
afterAll(() => server.close());
afterEach(() => Promise.all(firebase.apps.map((app) => app.delete())));

let count = 0;
function signIn(uid: string) {
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' }, `client ${count++}`);
  const store = app.firestore();
  // biome-ignore lint/correctness/useHookAtTopLevel: no hook, in spite of its name
  store.useEmulator('127.0.0.1', server.port, { mockUserToken: { sub: uid } } as never);
  return store;
}

test('writes reach listeners of other clients', async () => {
  const [one, other] = [signIn('ann'), signIn('ann')];
  const seen: unknown[] = [];
  await new Promise<void>((done) => {
    other.collection('users/ann/agenda').onSnapshot(
      (snapshot) => {
        seen.push(snapshot.docs.map((each) => each.data().title));
        if (seen.length === 1) void one.doc('users/ann/agenda/a').set({ title: 'Träume 😀' });
        else done();
      },
      (e) => console.log(e),
    );
  });
  expect(seen).toEqual([[], ['Träume 😀']]);
  expect((await one.doc('users/ann/agenda/a').get()).data()).toEqual({ title: 'Träume 😀' });
});
