/** Measures the backend as a client sees it: `npm run bench`. */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createRequire, register } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type Firebase from 'firebase/compat/app';
import { startBackendProcess } from '../server/testing/backendProcess';
import '../server/testing/xhr';

type Collection = Firebase.firestore.CollectionReference;

/**
 * Both starts of the backend use this folder, so the second one finds what was stored through the
 * first.
 */
const folder = mkdtempSync(join(tmpdir(), 'norim-bench-'));

main().then(
  // Closed channels of the client leave timers behind.
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);

async function main(): Promise<void> {
  const firebase = await loadBrowserClient();
  const backend = await startBackendProcess(folder);
  const [email, password] = ['bench@norim.test', 'bench-password'];
  await openClient(firebase, backend.url).auth().createUserWithEmailAndPassword(email, password);
  // Each call makes another client but signs in the same person, so all of them reach the same
  // collection.
  const openAgenda = async () => {
    const app = openClient(firebase, backend.url);
    const { user } = await app.auth().signInWithEmailAndPassword(email, password);
    return app.firestore().collection(`users/${user?.uid}/agenda`);
  };
  const agenda = await openAgenda();
  const sameAgenda = await openAgenda();

  // Twenty writes without a report come first, so that the cost of connecting isn't in the first
  // figure.
  await addSingly(agenda, 20);
  report('1 write, alone', (await timed(() => addSingly(agenda, 200))) / 200);
  report('1,000 writes in two batches', await timed(() => addBatches(agenda, 2)));
  report('1,000 more', await timed(() => addBatches(agenda, 2)));
  // Four batches are stored by now, each numbered 0 to 499, so 250 of each match: 4 × 250 = 1,000.
  const query = sameAgenda.where('kind', '==', 'batch').where('number', '<', 250);
  // `server` keeps the client from answering out of its own cache.
  report('query of 1,000 documents', await timed(() => query.get({ source: 'server' })));
  report('the same again', await timed(() => query.get({ source: 'server' })));
  const crowd = await Promise.all(Array.from({ length: 10 }, openAgenda));
  for (const count of [1, 100, 1000]) await measureListeners(agenda, sameAgenda, crowd, count);

  const before = memoryOf(backend.pid);
  await fill(backend.url, agenda, 100_000);
  console.log(`memory: ${before} MB before, ${memoryOf(backend.pid)} MB after 100,000 more documents`);
  await backend.stop();

  const start = performance.now();
  const again = await startBackendProcess(folder);
  report('start with 100,000 documents', performance.now() - start);
  console.log(`memory after the start: ${memoryOf(again.pid)} MB`);
  await again.stop();
  rmSync(folder, { recursive: true });
}

// What is measured

async function addSingly(agenda: Collection, count: number): Promise<void> {
  for (let i = 0; i < count; i++) await agenda.add(entry('single', i));
}

async function addBatches(agenda: Collection, count: number): Promise<void> {
  // The batches are committed side by side, and the wait ends with the last of them.
  const batches = Array.from({ length: count }, () => {
    const batch = agenda.firestore.batch();
    for (let i = 0; i < 500; i++) batch.set(agenda.doc(), entry('batch', i));
    return batch.commit();
  });
  await Promise.all(batches);
}

/** Without the client, whose own work would take a minute. */
async function fill(url: string, { firestore, path }: Collection, count: number): Promise<void> {
  // The project must be the one `openClient` names, or these documents would not lie beside those
  // of the client.
  const root = 'projects/norim-local/databases/(default)/documents';
  const headers = { authorization: `Bearer ${await firestore.app.auth().currentUser?.getIdToken()}` };
  const fields = { title: { stringValue: 'Entry' }, notes: { stringValue: 'Something to remember about it' } };
  // Goes by full thousands: 100,000 takes 100 requests, and 1,500 would write 2,000 documents. The
  // ids run on from `filled0`.
  for (let done = 0; done < count; done += 1000) {
    const names = Array.from({ length: 1000 }, (_, i) => `${root}/${path}/filled${done + i}`);
    const body = JSON.stringify({ writes: names.map((name) => ({ update: { name, fields } })) });
    const answer = await fetch(`${url}/v1/${root}:commit`, { method: 'POST', headers, body });
    if (!answer.ok) throw new Error(await answer.text());
  }
}

/** From a write in one client to a listener in another, while a crowd listens to other documents. */
async function measureListeners(
  writing: Collection,
  listening: Collection,
  crowd: Collection[],
  count: number,
): Promise<void> {
  // The watched document makes up the count: 1 leaves nothing for the crowd, 1,000 leaves 999,
  // dealt out in turn to its clients.
  const places = Array.from({ length: count - 1 }, (_, i) => crowd[i % crowd.length]?.doc(`other${i}`));
  const stops = await Promise.all(places.map((place) => place && listen(place, () => {})));
  let hear = (_: number) => {};
  // Calls whatever `hear` holds at that moment, so each write below can put in its own function
  // without listening anew.
  stops.push(await listen(listening.doc('watched'), (n) => hear(n)));
  const times: number[] = [];
  for (let n = 0; n < 300; n++) {
    const start = performance.now();
    // Made before the write, as the news may come before `set` is confirmed. Only the number just
    // written ends the wait, and the time is taken on arrival, so a later confirmation adds
    // nothing to it.
    const arrival = new Promise<number>((done) => {
      hear = (heard) => heard === n && done(performance.now() - start);
    });
    await writing.doc('watched').set({ n });
    times.push(await arrival);
  }
  times.sort((a, b) => a - b);
  // Of the 300 sorted times these are the ones at 150, 285 and 297.
  const [median, p95, p99] = [0.5, 0.95, 0.99].map((part) => times[Math.floor(times.length * part)]?.toFixed(1));
  console.log(`write to listener, ${count} listening: median ${median} ms, p95 ${p95} ms, p99 ${p99} ms`);
  for (const stop of stops) stop?.();
}

/**
 * Answers with the function that ends the listening, but not before the first snapshot: by then
 * the listener is in place, and its start isn't measured. Later snapshots still reach `hear`;
 * calling `done` again has no effect.
 */
function listen(document: Firebase.firestore.DocumentReference, hear: (n: number) => void): Promise<() => void> {
  return new Promise((done) => {
    const stop = document.onSnapshot((snapshot) => {
      hear(snapshot.data()?.n);
      done(() => stop());
    });
  });
}

/**
 * The query in `main` picks by `kind` and `number`; the other fields give the document some size.
 */
const entry = (kind: string, number: number) => ({
  kind,
  number,
  title: `Entry ${number}`,
  notes: 'Something to remember about it',
  eventDateTimeStamp: Date.now(),
  bgColors: ['#ffffff', '#eeeeee'],
  isRecurrent: false,
});

async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

function report(what: string, milliseconds: number): void {
  console.log(`${what}: ${milliseconds.toFixed(1)} ms`);
}

/**
 * Linux tells the resident memory in kB, so 204800 becomes 200 MB. Without a VmRSS entry the
 * result is NaN.
 */
function memoryOf(pid: number): number {
  const status = readFileSync(`/proc/${pid}/status`, 'utf8');
  return Math.round(Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024);
}

// Backend and clients

async function loadBrowserClient(): Promise<typeof Firebase> {
  // In Node the package would choose its gRPC build, which the backend doesn't speak.
  const browserBuild = join(dirname(createRequire(import.meta.url).resolve('@firebase/firestore')), 'index.esm.js');
  // The source of a module hook: it sends this one name to the browser build and hands all others
  // on to the next resolver.
  const hook = `export const resolve = (name, context, next) => name === '@firebase/firestore'
    ? { url: ${JSON.stringify(pathToFileURL(browserBuild).href)}, format: 'module', shortCircuit: true }
    : next(name, context);`;
  // Has to come before the imports below, because a module that is already loaded isn't resolved
  // again.
  register(`data:text/javascript,${encodeURIComponent(hook)}`);
  // Auth and Firestore add themselves to this object as they load, so it is all the caller needs.
  const { default: app } = await import('firebase/compat/app');
  await import('firebase/compat/auth');
  await import('firebase/compat/firestore');
  return app;
}

/**
 * The count of apps so far serves as the name, "0", then "1", so each call gives a separate client
 * with its own sign-in.
 */
function openClient(firebase: typeof Firebase, url: string): Firebase.app.App {
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' }, String(firebase.apps.length));
  // Firestore takes settings only before its first use. The host comes without its scheme, so
  // `ssl` has to say that it is plain HTTP.
  app.firestore().settings({ host: new URL(url).host, ssl: false, merge: true });
  app.auth().useEmulator(url);
  return app;
}
