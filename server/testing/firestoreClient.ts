import firebase from 'firebase/compat/app';
import 'firebase/compat/firestore';
import { afterEach } from 'vitest';

export type Store = firebase.firestore.Firestore;

let count = 0;

/** A client of its own, as on another device. It ends with the test. */
export function openClient(port: number, uid: string | null, settings: firebase.firestore.Settings = {}): Store {
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' }, `client ${count++}`);
  const store = app.firestore();
  store.settings({ ...settings, merge: true });
  app.firestore().useEmulator('127.0.0.1', port, uid ? { mockUserToken: { sub: uid } } : undefined);
  return store;
}

afterEach(async () => {
  await Promise.all(firebase.apps.map((app) => app.delete()));
});

/** Everything a listener hears, and a way to wait for what it should hear in the end. */
export function listenTo<T>(query: firebase.firestore.Query<T>) {
  const heard: string[][] = [];
  let check = () => {};
  const stop = query.onSnapshot(
    ({ docs }) => {
      heard.push(docs.map(({ id }) => id));
      check();
    },
    (error) => {
      heard.push([error.code]);
      check();
    },
  );
  const until = (ids: string[]) =>
    new Promise<void>((done, fail) => {
      const late = setTimeout(() => fail(new Error(`Waited for ${ids}, heard ${JSON.stringify(heard)}`)), 15_000);
      check = () => {
        if (heard.at(-1)?.join() !== ids.join()) return;
        clearTimeout(late);
        done();
      };
      check();
    });
  return { heard, until, stop };
}
