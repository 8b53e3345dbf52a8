/**
 * Measures the backend as a client sees it. To compare it with an earlier state, name a folder that holds a copy of
 * that: `tsx scripts/benchBackend.ts ../before`. The two take turns, and the medians of all rounds are printed.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createRequire, register } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import type Firebase from 'firebase/compat/app';
import type { startBackendProcess } from '../server/testing/backendProcess';
import { PlainClient } from './plainClient';
import '../server/testing/xhr';

type Collection = Firebase.firestore.CollectionReference;

/**
 * With three rounds the printed median is the middle figure, at index 1 of the sorted three.
 */
const ROUNDS = 3;

/** By what was measured: the figures of each state. */
const figures = new Map<string, number[][]>();
/**
 * Which of the compared folders is being measured. The loop in `main` moves it on, and `report`
 * reads it to file a figure, so two states can't be measured at the same time.
 */
let state = 0;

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
  // The folders named on the command line come first and this one last, so a printed line reads
  // from the earlier state to the present one.
  const states = [...process.argv.slice(2), join(import.meta.dirname, '..')].map((folder) => resolve(folder));
  for (let round = 0; round < ROUNDS; round++)
    for (state = 0; state < states.length; state++) {
      // The starter comes from the state's own folder, while the clients and the measuring are the
      // same for all states.
      const { startBackendProcess } = await import(join(states[state] ?? '', 'server/testing/backendProcess.ts'));
      const folder = mkdtempSync(join(tmpdir(), 'norim-bench-'));
      // Each measurement has a folder of its own, so no state or round finds documents of another;
      // it is removed after a failure too.
      await measure(firebase, startBackendProcess, folder).finally(() => rmSync(folder, { recursive: true }));
    }
  for (const [what, found] of figures)
    console.log(`${what}: ${found.map((each) => part(each, 0.5).toFixed(1)).join(' → ')}`);
}

async function measure(firebase: typeof Firebase, start: typeof startBackendProcess, folder: string): Promise<void> {
  const backend = await start(folder);
  const [email, password] = ['bench@norim.test', 'bench-password'];
  await openClient(firebase, backend.url).auth().createUserWithEmailAndPassword(email, password);
  const openAgenda = async () => {
    const app = openClient(firebase, backend.url);
    const { user } = await app.auth().signInWithEmailAndPassword(email, password);
    return app.firestore().collection(`users/${user?.uid}/agenda`);
  };
  const agenda = await openAgenda();
  const sameAgenda = await openAgenda();

  await addSingly(agenda, 20);
  report('1 write, alone, ms', (await timed(() => addSingly(agenda, 200))) / 200);
  report('1,000 writes in two batches, ms', await timed(() => addBatches(agenda, 2)));
  // The two batches are numbered 0 to 499 each, so 250 of each match, which makes 500.
  const query = sameAgenda.where('kind', '==', 'batch').where('number', '<', 250);
  report('query of 500 documents, ms', await timed(() => query.get({ source: 'server' })));
  const crowd = await Promise.all(Array.from({ length: 10 }, openAgenda));
  for (const count of [1, 1000]) await measureListeners(agenda, sameAgenda, crowd, count);

  const user = agenda.firestore.app.auth().currentUser;
  // Gives the plain client the id and token of somebody signed in; without a user both are empty.
  const clientOf = async (one: Firebase.User | null | undefined) =>
    new PlainClient(backend.url, one?.uid ?? '', (await one?.getIdToken()) ?? '');
  const client = await clientOf(user);
  // Takes an index as `Array.from` passes it, so the 50 accounts get different addresses, from
  // `0.` to `49.` before the common one.
  const signUp = async (_: unknown, index: number) => {
    const app = openClient(firebase, backend.url);
    return clientOf((await app.auth().createUserWithEmailAndPassword(`${index}.${email}`, password)).user);
  };
  await measureCrowd(await Promise.all(Array.from({ length: 50 }, signUp)));
  await measureAudience(client);
  await measureWaiting(client);
  // Read after the smaller measurements, so that the difference leaves out what they had already
  // taken. What the searches make the backend keep is part of it, since they run before the second
  // reading.
  const before = memoryOf(backend.pid);
  await fill(client, 100_000);
  await measureSearches(client);
  report('memory for 100,000 documents, MB', memoryOf(backend.pid) - before);
  // Takes the clients off the backend before it stops. It also empties `firebase.apps`, from which
  // `openClient` counts its names, so the next round begins at "0" again.
  await Promise.all(firebase.apps.map((app) => app.delete()));
  await backend.stop();

  // On the same folder, so this backend starts with everything stored above.
  const again = await start(folder);
  report('memory after the start, MB', memoryOf(again.pid));
  await again.stop();
}

// What is measured

async function addSingly(agenda: Collection, count: number): Promise<void> {
  for (let i = 0; i < count; i++) await agenda.add(entry('single', i));
}

async function addBatches(agenda: Collection, count: number): Promise<void> {
  const batches = Array.from({ length: count }, () => {
    const batch = agenda.firestore.batch();
    for (let i = 0; i < 500; i++) batch.set(agenda.doc(), entry('batch', i));
    return batch.commit();
  });
  await Promise.all(batches);
}

/** Each of them at once: one person alone doesn't get so much of the backend. */
async function measureCrowd(clients: PlainClient[]): Promise<void> {
  let next = 0;
  // Every client begins its next piece of work when the last is done, until two seconds are over.
  // All add to one count: 5,000 pieces make 2,500 a second. What was begun in time counts even if
  // it ends later.
  const perSecond = async (work: (client: PlainClient) => Promise<unknown>) => {
    const [start, span] = [performance.now(), 2000];
    let count = 0;
    const act = async (client: PlainClient) => {
      for (; performance.now() < start + span; count++) await work(client);
    };
    await Promise.all(clients.map(act));
    return (count / span) * 1000;
  };
  // The clients share `next`, so each write has an id of its own. It is raised before `number` is
  // read: `crowd0` gets 1.
  const write = (client: PlainClient) => client.write([{ id: `crowd${next++}`, number: next }]);
  report('50 clients, writes a second', await perSecond(write));
  report('50 clients, reads a second', await perSecond((client) => client.read('crowd1')));
}

/** 1,000 listeners of one document, a hundred on each connection. */
async function measureAudience(client: PlainClient): Promise<void> {
  let hear = (_: string) => {};
  // The listeners stay for all 200 writes; only the function behind `hear` changes.
  for (let i = 0; i < 10; i++) await client.listen(100, (text) => hear(text));
  const times: number[] = [];
  for (let n = 1; n <= 200; n++) {
    // From -1001 to -1200, a different one for each write, so a late text about an earlier write
    // isn't counted. The quotes in the search below make sure that the whole number matches.
    const number = -1000 - n;
    const start = performance.now();
    const arrivals = new Promise<void>((done) => {
      let heard = 0;
      hear = (text) => {
        if (text.includes(`"${number}"`)) heard += 1;
        if (heard === 10) done();
      };
    });
    // Waits for the confirmation as well as for the tenth text, so the time covers whichever comes
    // last.
    await Promise.all([client.write([{ id: 'famous', number }]), arrivals]);
    times.push(performance.now() - start);
  }
  report('1,000 listeners of one document have heard, median ms', part(times, 0.5));
  report('1,000 listeners of one document have heard, 99 of 100, ms', part(times, 0.99));
}

/** What somebody's small read waits while another adds much to a long list. */
async function measureWaiting(client: PlainClient): Promise<void> {
  const numbers = (first: number) => Array.from({ length: 5000 }, (_, i) => first + i);
  // The list has its first 5,000 entries before the clock starts; the write that is measured
  // brings 5000 to 9999.
  await client.write([{ id: 'long', number: 1, added: numbers(0) }]);
  let isOver = false;
  const adding = client.write([{ id: 'long', number: 1, added: numbers(5000) }]).then(() => {
    isOver = true;
  });
  let longest = 0;
  // Reads one after the other for as long as the write takes, and keeps the slowest: waits of 2,
  // 40 and 3 ms give 40.
  while (!isOver) longest = Math.max(longest, await timed(() => client.read('crowd1')));
  await adding;
  report('longest wait while 5,000 are added to a list, ms', longest);
}

async function fill(client: PlainClient, count: number): Promise<void> {
  // Full batches of 500, so 100,000 documents take 200 writes. The numbers jump about: `filled1`
  // gets 7919, and `filled127` gets 5710, as 1,005,713 has passed the modulus.
  for (let done = 0; done < count; done += 500)
    await client.write(Array.from({ length: 500 }, (_, i) => ({ id: `filled${done + i}`, number: mixed(done + i) })));
}

/** All different, in no order. */
const mixed = (n: number) => (n * 7919) % 1_000_003;

async function measureSearches(client: PlainClient): Promise<void> {
  const searches = { '10 of 100,000': () => client.firstTen(), '10 of a kind': () => client.firstTen(3) };
  for (const [what, search] of Object.entries(searches)) {
    // What is kept for later questions is made behind the first answer.
    await search();
    // Gives that work a second to finish, so that it doesn't weigh on the first times.
    await pause(1000);
    const times: number[] = [];
    for (let i = 0; i < 20; i++) {
      // Puts a write before each search, outside the time measured. The document gets the number
      // that `fill` gave its neighbour: `filled0` gets 7919.
      await client.write([{ id: `filled${i}`, number: mixed(i + 1) }]);
      times.push(await timed(search));
    }
    report(`${what}, after a write, ms`, part(times, 0.5));
  }
}

/** From a write in one client to a listener in another, while a crowd listens to other documents. */
async function measureListeners(
  writing: Collection,
  listening: Collection,
  crowd: Collection[],
  count: number,
): Promise<void> {
  // One fewer than `count`, as the watched document is added below. With 1,000, each of the ten
  // clients in the crowd holds 99 or 100.
  const places = Array.from({ length: count - 1 }, (_, i) => crowd[i % crowd.length]?.doc(`other${i}`));
  const stops = await Promise.all(places.map((place) => place && listen(place, () => {})));
  let hear = (_: number) => {};
  stops.push(await listen(listening.doc('watched'), (n) => hear(n)));
  const times: number[] = [];
  for (let n = 0; n < 300; n++) {
    const start = performance.now();
    const arrival = new Promise<number>((done) => {
      // Each write puts in its own function, which the one standing listener calls. Numbers other
      // than `n`, such as that of the first snapshot, are passed over.
      hear = (heard) => heard === n && done(performance.now() - start);
    });
    await writing.doc('watched').set({ n });
    times.push(await arrival);
  }
  report(`write to listener, ${count} listening, median ms`, part(times, 0.5));
  report(`write to listener, ${count} listening, 99 of 100, ms`, part(times, 0.99));
  for (const stop of stops) stop?.();
}

/**
 * Waits for the first snapshot, so that all listeners are in place before the first write is
 * timed. A document that doesn't exist yet gives `undefined` to `hear`.
 */
function listen(document: Firebase.firestore.DocumentReference, hear: (n: number) => void): Promise<() => void> {
  return new Promise((done) => {
    const stop = document.onSnapshot((snapshot) => {
      hear(snapshot.data()?.n);
      done(() => stop());
    });
  });
}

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

function report(what: string, figure: number): void {
  // One list for each state, and one figure in it for each round: after two rounds with two states
  // there may be [[5.1, 4.9], [3.2, 3.0]].
  const found = figures.get(what) ?? [];
  figures.set(what, found);
  found[state] = [...(found[state] ?? []), figure];
}

/** 0.5: half of them are as low as this. */
function part(all: number[], share: number): number {
  // Sorts a copy, so the caller's order stays. Of 200 times, 0.5 takes the one at 100 and 0.99 the
  // one at 198; an empty list gives NaN.
  return all.toSorted((a, b) => a - b)[Math.floor(all.length * share)] ?? Number.NaN;
}

function memoryOf(pid: number): number {
  // Read from Linux's process files, where the figure is in kB; dividing by 1,024 makes it MB.
  const status = readFileSync(`/proc/${pid}/status`, 'utf8');
  return Math.round(Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024);
}

// Backend and clients

async function loadBrowserClient(): Promise<typeof Firebase> {
  // In Node the package would choose its gRPC build, which the backend doesn't speak.
  const browserBuild = join(dirname(createRequire(import.meta.url).resolve('@firebase/firestore')), 'index.esm.js');
  // The hook is passed on as text, so the path has to be written into it as a quoted string.
  const hook = `export const resolve = (name, context, next) => name === '@firebase/firestore'
    ? { url: ${JSON.stringify(pathToFileURL(browserBuild).href)}, format: 'module', shortCircuit: true }
    : next(name, context);`;
  // Only modules resolved from here on go through the hook, which is why Firebase is imported
  // afterwards and not at the top, where just its types are.
  register(`data:text/javascript,${encodeURIComponent(hook)}`);
  const { default: app } = await import('firebase/compat/app');
  await import('firebase/compat/auth');
  await import('firebase/compat/firestore');
  return app;
}

/**
 * Both services are pointed at the local backend before anybody uses them; Firestore refuses new
 * settings after its first use.
 */
function openClient(firebase: typeof Firebase, url: string): Firebase.app.App {
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' }, String(firebase.apps.length));
  app.firestore().settings({ host: new URL(url).host, ssl: false, merge: true });
  app.auth().useEmulator(url);
  return app;
}
