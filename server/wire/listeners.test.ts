/*
 * Compares what long-lived listeners show with what a new query finds, after random writes, lost
 * connections and restarts. One client keeps a listener on each search while a second client of
 * the same user asks the server anew. Each round runs a few random steps, brings the first client
 * back online, waits for its own writes and then compares search by search. The steps share the
 * clock, the server and `isAway`, which a restart changes too.
 */
import firebase from 'firebase/compat/app';
import { expect, test, vi } from 'vitest';
import type { Fields, Value } from '../store/values';
import type { Write } from '../store/writes';
import { startDocumentServer } from '../testing/documentServer';
import { openClient, type Store } from '../testing/firestoreClient';

type Query = firebase.firestore.Query;

const ROUNDS = 20;
const folders = ['garden', 'house'];
const ids = ['a', 'b', 'c', 'd', 'e', 'f'];
/**
 * Whole numbers, a fraction, a text and null are mixed so that order across types counts as well.
 * `undefined` stands for a document without the field, which Firestore leaves out where it orders
 * by `rank`.
 */
const ranks: (Value | undefined)[] = [
  ...[1, 2, 3, 4].map((n) => ({ integerValue: String(n) })),
  { doubleValue: 2.5 },
  { stringValue: '3' },
  { nullValue: null },
  undefined,
];

const searches: [string, (store: Store) => Query][] = [
  ['all', (store) => store.collection('goals/garden/task')],
  ['some', (store) => store.collection('goals/garden/task').where('rank', '>', 1)],
  ['others', (store) => store.collection('goals/house/task').where('rank', 'not-in', [1, 2])],
  ['first', (store) => store.collection('goals/garden/task').orderBy('rank').limit(2)],
  ['last', (store) => store.collection('goals/house/task').orderBy('rank').limitToLast(3)],
  ['a page', (store) => store.collection('goals/garden/task').orderBy('rank', 'desc').startAfter('3').limit(2)],
  ['my tasks', (store) => store.collectionGroup('task').where('userId', '==', 'me')],
  ['my first', (store) => store.collectionGroup('task').where('userId', '==', 'me').orderBy('rank').limit(3)],
  ['named', (store) => store.collection('goals').where(firebase.firestore.FieldPath.documentId(), 'in', folders)],
  ['one', (store) => asQuery(store, 'goals/garden/task', 'a')],
  ['my own', (store) => store.collection('users/me/agenda').orderBy('rank').limit(3)],
];

const asQuery = (store: Store, collection: string, id: string) =>
  store.collection(collection).where(firebase.firestore.FieldPath.documentId(), '==', id);

test.each([1, 2, 3])('listeners see what a new query finds, whatever happened (%i)', async (seed) => {
  const random = randomFrom(seed);
  const pick = <T>(list: T[]) => list[Math.floor(random() * list.length)] as T;
  let clock = Date.now();
  let server = await startDocumentServer(undefined, 0, () => clock);
  const me = openClient(server.port, 'me');
  // The same user as `me`, so the same rights apply, but a client of its own that shares no
  // listeners with the first.
  const other = openClient(server.port, 'me');
  const pictures = searches.map(([name, search]) => ({ name, search, ...watch(search(me)) }));

  const fields = (more: Fields): Fields => {
    const rank = pick(ranks);
    return { ...more, ...(rank && { rank }) };
  };
  const text = (stringValue: string) => ({ stringValue });
  // Functions rather than finished writes, so each use draws new random values. Twenty of the 24
  // store a task; the others delete a task, or change a membership or the access to a folder.
  const writes: (() => Write)[] = [
    () => ({ kind: 'delete', path: `goals/${pick(folders)}/task/${pick(ids)}` }),
    () => ({ kind: 'delete', path: `goals/${pick(folders)}/users/me` }),
    () => ({
      kind: 'set',
      path: `goals/${pick(folders)}/users/me`,
      fields: { status: text(pick(['ACCEPTED', 'NONE'])) },
    }),
    () => ({
      kind: 'set',
      path: `goals/${pick(folders)}`,
      fields: { access_level: text(pick(['PUBLIC', 'PRIVATE'])) },
    }),
    ...Array(20).fill(() => {
      const folder = pick(folders);
      return {
        kind: 'set',
        path: `goals/${folder}/task/${pick(ids)}`,
        fields: fields({ userId: text(pick(['me', 'me', 'other'])), goalId: text(folder) }),
      };
    }),
  ];
  let isAway = false;
  const goAway = () => {
    isAway = true;
    return me.disableNetwork();
  };
  // The length is cut to a whole number, so a commit holds one to four writes. The client's own
  // writes aren't awaited: while it is offline their promises stay open, and the round would never
  // go on.
  const steps = [
    ...Array(12).fill(() => server.documents.commit(Array.from({ length: 1 + random() * 4 }, () => pick(writes)()))),
    ...Array(4).fill(() => void me.doc(`users/me/agenda/${pick(ids)}`).set({ rank: Math.floor(random() * 9) })),
    () => void me.doc(`users/me/agenda/${pick(ids)}`).delete(),
    () => goAway(),
    () => server.cutConnections(),
  ];
  // Both clients go offline before the server closes. The new one takes the same folder and port,
  // so they find their data again, but its clock is an hour behind. `me` stays away until the
  // round switches it on.
  const restart = async () => {
    await Promise.all([goAway(), other.disableNetwork()]);
    await server.close();
    clock -= 3_600_000;
    server = await startDocumentServer(server.folder, server.port, () => clock);
    await other.enableNetwork();
  };

  for (let round = 0; round < ROUNDS; round++) {
    if (round % 10 === 9) await restart();
    for (let i = random() * 6; i > 0; i--) await pick(steps)();
    // The client falters when it is switched on twice.
    if (isAway) await me.enableNetwork();
    isAway = false;
    // Without this, writes still queued in the first client would show in its listeners before the
    // other client could find them.
    await me.waitForPendingWrites();
    for (const picture of pictures) {
      const compare = async () => {
        const found = await find(picture.search(other));
        // Whoever lost a right for a moment must listen anew. Nobody loses what is their own.
        if (picture.seen()[0] === 'permission-denied' && found[0] !== 'permission-denied' && picture.name !== 'my own')
          Object.assign(picture, watch(picture.search(me)));
        expect([round, picture.name, ...picture.seen()]).toEqual([round, picture.name, ...found]);
      };
      // A client whose request was cut off may wait 15 seconds before it sends it again.
      await vi.waitFor(compare, { timeout: 60_000, interval: 2 });
    }
  }
  await server.close();
});

function watch(query: Query) {
  let seen: string[] = [];
  query.onSnapshot(
    (snapshot) => {
      seen = describe(snapshot);
    },
    (error) => {
      seen = [error.code];
    },
  );
  // A function, since `seen` is replaced with each snapshot and a copied value would grow old.
  return { seen: () => seen };
}

/**
 * Asks the server and not the cache. A refusal becomes a list with its code, the form in which
 * `watch` keeps one, so the two can be compared.
 */
const find = (query: Query) =>
  query.get({ source: 'server' }).then(describe, (error: firebase.firestore.FirestoreError) => [error.code]);

const describe = ({ docs }: firebase.firestore.QuerySnapshot) =>
  docs.map((document) => `${document.ref.path} ${JSON.stringify(document.data())}`);

/** The same numbers for the same seed, so that a failure can be seen again. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // The product stays below 2^53, so it is exact. A seed from 1 to 2147483646 never leads to 0,
    // which would repeat for ever; seed 1 gives 48271 first.
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
