/*
 * Five writers add documents while the backend is killed and restarted ten times; then the server
 * must hold exactly what was acknowledged. Each start takes the same folder and port, so that the
 * data remain and the client finds it again.
 */
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/firestore';
import { expect, test } from 'vitest';
import { startBackendProcess } from '../testing/backendProcess';
import { temporaryFolder } from '../testing/temporaryFolder';

test('what was acknowledged outlives ten sudden deaths, and exists once', async () => {
  const folder = temporaryFolder();
  let backend = await startBackendProcess(folder);
  const port = Number(new URL(backend.url).port);
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' });
  app.auth().useEmulator(backend.url);
  app.firestore().useEmulator('127.0.0.1', port);
  const { user } = await app.auth().createUserWithEmailAndPassword('ann@norim.test', 'secret-word');
  const agenda = app.firestore().collection(`users/${user!.uid}/agenda`);

  const acknowledged: number[] = [];
  let isOver = false;
  const write = async (first: number) => {
    // Steps of five keep the writers apart: the third takes 2, 7, 12. So a number stored twice can
    // only be one write applied twice.
    for (let n = first; !isOver; n += 5) {
      await agenda.add({ n });
      acknowledged.push(n);
    }
  };
  const writers = [0, 1, 2, 3, 4].map(write);
  for (let i = 0; i < 10; i++) {
    const before = acknowledged.length;
    while (acknowledged.length < before + 20) await pause(5);
    await backend.stop('SIGKILL');
    backend = await startBackendProcess(folder, port);
    // Else the client waits longer after each loss.
    await app.firestore().disableNetwork();
    await app.firestore().enableNetwork();
  }
  isOver = true;
  // Adds still under way must end first, or the server could hold one that isn't listed yet.
  await Promise.all(writers);

  const { docs } = await agenda.get({ source: 'server' });
  const stored = docs.map((each) => each.data().n);
  expect(stored.sort((a, b) => a - b)).toEqual(acknowledged.sort((a, b) => a - b));
  await app.delete();
  await backend.stop();
});
