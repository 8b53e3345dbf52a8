/*
 * Checks a document server through the Firebase client, through hand-written HTTP and channel
 * requests, and by calling commit, findFor and WriteStream directly on its store. Most tests share
 * one server, so their records stay for those that run later; a test therefore takes a new person,
 * uses paths of its own or filters what it gets. Fixtures usually go straight into
 * server.documents, which is given no caller and so accepts records of anybody. Several tests
 * replace search, get or commit by a recording function, because they check what is touched before
 * a refusal and not only the answer.
 */
import { type AddressInfo, connect, createServer } from 'node:net';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { openDocuments } from '../store/documents';
import { type CompiledQuery, compileQuery, type Filter, type Query, type Test } from '../store/queries';
import { findFor, type Reader } from '../store/reading';
import { atOnce } from '../store/slices';
import { Point, Reference, toValue, type Value } from '../store/values';
import { mergeOf, setOf, type Write } from '../store/writes';
import { type DocumentServer, startDocumentServer } from '../testing/documentServer';
import { listenTo, openClient, type Store } from '../testing/firestoreClient';
import { memoryTaken } from '../testing/inMemory';
import { Names } from './firestoreForms';
import { readerFor } from './firestoreReader';
import { commit, WriteStream } from './WriteStream';

const { FieldPath, FieldValue, Timestamp, GeoPoint, Blob } = firebase.firestore;

/**
 * Assigned when beforeAll runs, which is after the whole file has been loaded. The tables of
 * test.each are built while it loads, so they may hold data and functions but must not read the
 * server.
 */
let server: DocumentServer;
beforeAll(async () => {
  server = await startDocumentServer();
});
afterAll(() => server.close());

/**
 * Never reset, so each call gets another uid: person0, then person1. Tests that write through
 * newPerson can't meet each other's documents.
 */
let people = 0;
/** Somebody new, whose agenda is empty. All of it is their own. */
function newPerson() {
  const uid = `person${people++}`;
  const store = openClient(server.port, uid);
  return { uid, store, agenda: store.collection(`users/${uid}/agenda`) };
}

/**
 * One batch makes one commit, so the documents appear together and a listener can't see half of
 * them.
 */
async function fill(collection: firebase.firestore.CollectionReference, documents: Record<string, object>) {
  const batch = collection.firestore.batch();
  for (const [id, data] of Object.entries(documents)) batch.set(collection.doc(id), data);
  await batch.commit();
}

test('values come back as they were stored', async () => {
  const { agenda, uid } = newPerson();
  // The numbers mix whole ones, -0, the largest safe integer, a huge double, NaN and an infinity,
  // which plain JSON can't all express. The nanoseconds are whole microseconds, as Firestore keeps
  // no finer time. The map has names with a dot and with backticks, both of which have a meaning
  // in written field paths.
  const data = {
    text: 'Träume 😀 "quoted"',
    numbers: [0, -0, 3, 3.5, 2 ** 53 - 1, 1e300, Number.NaN, Number.NEGATIVE_INFINITY],
    nothing: null,
    flag: false,
    time: new Timestamp(1_700_000_000, 123_456_000),
    place: new GeoPoint(48.1, -11.5),
    bytes: Blob.fromBase64String('AAEC/w=='),
    map: { 'a.b': { 'with `ticks`': [{ deep: true }] }, empty: {}, none: [] },
  };
  // The id holds a colon, a space and a literal %2F. A path decoded once too often would turn the
  // last into a slash and so name another place.
  await agenda.doc('a:b c%2F').set(data);
  const other = openClient(server.port, uid).doc(`users/${uid}/agenda/a:b c%2F`);
  expect((await other.get()).data()).toEqual(data);
  // In a transaction the client fetches documents by another kind of request than get() does, so
  // the same data is compared on both ways.
  await other.firestore.runTransaction(async (transaction) => {
    expect((await transaction.get(other)).data()).toEqual(data);
  });
});

test('changes touch only what they name', async () => {
  const { agenda } = newPerson();
  const document = agenda.doc('a');
  await document.set({ keep: 1, map: { x: 1, y: 2 }, list: [1, 'a'], gone: 1, total: 5 });
  // Names with dots reach into maps: from { x: 1, y: 2 } x goes and z.deep comes, while y stays.
  // The union adds only 'b', as 'a' is there and 1.0 equals 1, which gives [1, 'a', 'b']. The
  // total becomes 5 + 2 = 7, and an increment of a missing field starts from 0, so fresh is 0.5.
  await document.update({
    'map.x': FieldValue.delete(),
    'map.z.deep': 3,
    gone: FieldValue.delete(),
    list: FieldValue.arrayUnion('a', 1.0, 'b'),
    total: FieldValue.increment(2),
    fresh: FieldValue.increment(0.5),
  });
  // Merging goes into the map: y becomes 3 and z survives. Removing 'a' from [1, 'a', 'b'] leaves
  // [1, 'b'].
  await document.set({ map: { y: 3 }, list: FieldValue.arrayRemove('a') }, { merge: true });
  // A FieldPath with a single part names a field that has a dot in its name. The plain string
  // 'dotted.name' would mean the field name inside a map called dotted.
  await document.update(new FieldPath('dotted.name'), FieldValue.serverTimestamp());
  // The server's time can't be known beforehand, so it is taken out here and only compared roughly
  // with the clock, while all other fields must match exactly.
  const { 'dotted.name': time, ...rest } = (await document.get({ source: 'server' })).data() ?? {};
  expect(rest).toEqual({ keep: 1, map: { y: 3, z: { deep: 3 } }, list: [1, 'b'], total: 7, fresh: 0.5 });
  expect(Math.abs(time.toMillis() - Date.now())).toBeLessThan(5000);
  await expect(agenda.doc('missing').update({ a: 1 })).rejects.toMatchObject({ code: 'not-found' });
});

describe('queries', () => {
  type Query = firebase.firestore.Query;
  // The ids are single letters so that a result can be written as one word. The field n has
  // numbers of both kinds, text, null and NaN; who is null in c and missing in e and f; list and
  // place are missing from d on. Changing a value here changes the expected words in the table
  // below.
  const documents = {
    a: { n: 1, tag: 'x', list: ['p'], who: 'ann', place: new GeoPoint(1, 1) },
    b: { n: 2.5, tag: 'x', list: ['p', 'q'], who: 'bob', place: new GeoPoint(1, 1.5) },
    c: { n: 10, tag: 'y', list: [], who: null, place: new GeoPoint(2, 0) },
    d: { n: '3', tag: 'y', who: 'ann' },
    e: { n: null, tag: '😀' },
    f: { tag: '\uffff', n: Number.NaN },
  };
  let store: Store;
  beforeAll(() => {
    for (const [id, data] of Object.entries(documents)) {
      const fields = Object.fromEntries(Object.entries(data).map(([name, value]) => [name, toWire(value)]));
      // Stored under the uid 'query', as which the tests of this block sign in. A later test asks
      // for document a of this agenda as somebody else and expects a refusal, so it has to stay.
      server.documents.commit([{ kind: 'set', path: `users/query/agenda/${id}`, fields }]);
    }
  });
  // The client's GeoPoint is a class of its own that the store doesn't use, so it is rebuilt as a
  // Point; other values go through toValue as they are.
  const toWire = (value: unknown): Value =>
    value instanceof GeoPoint ? toValue(new Point(value.latitude, value.longitude)) : toValue(value);

  test.each<[string, (all: Query) => Query, string]>([
    ['everything, by id', (all) => all, 'abcdef'],
    ['numbers of both kinds by size, in one direction', (all) => all.where('n', '>', 1).orderBy('n', 'desc'), 'cb'],
    ['only values of the same kind', (all) => all.where('n', '<=', 10), 'abc'],
    ['text is not a number', (all) => all.where('n', '>=', '0'), 'd'],
    ['all kinds in their order', (all) => all.orderBy('n'), 'efabcd'],
    ['text by its bytes', (all) => all.orderBy('tag', 'desc').limit(2), 'ef'],
    ['two conditions', (all) => all.where('tag', '==', 'y').where('who', '==', 'ann'), 'd'],
    ['null', (all) => all.where('n', '==', null), 'e'],
    ['not null and not missing', (all) => all.where('who', '!=', 'ann'), 'b'],
    ['one of a list', (all) => all.where('n', 'in', [1, 10, '3']), 'acd'],
    ['none of a list', (all) => all.where('who', 'not-in', ['ann']), 'b'],
    ['a list that holds it', (all) => all.where('list', 'array-contains', 'q'), 'b'],
    ['a list that holds one of them', (all) => all.where('list', 'array-contains-any', ['p', 'z']), 'ab'],
    ['a page behind a point', (all) => all.orderBy('place').startAfter(new GeoPoint(1, 1)), 'bc'],
    ['a page before a point', (all) => all.orderBy('place').endAt(new GeoPoint(1, 1)), 'a'],
    ['named documents', (all) => all.where(FieldPath.documentId(), 'in', ['b', 'f', 'none']), 'bf'],
    ['a missing field takes it out of the order', (all) => all.orderBy('list'), 'cab'],
    ['a page behind another', (all) => all.orderBy('tag').orderBy('n').startAfter('x', 1).limit(2), 'bc'],
    ['from one place up to another', (all) => all.orderBy('n').startAt(1).endBefore(10), 'ab'],
    ['the last ones', (all) => all.orderBy('n').endAt(10).limitToLast(2), 'bc'],
    [
      'one or the other',
      (all) => all.where('who', '==', 'ann').where('tag', 'in', ['x', 'y']).orderBy('tag', 'desc'),
      'da',
    ],
  ])('%s', async (_, narrow, ids) => {
    store = openClient(server.port, 'query');
    const { docs } = await narrow(store.collection('users/query/agenda')).get();
    expect(docs.map(({ id }) => id).join('')).toBe(ids);
  });

  // The client sorts and filters once more what it gets; these two answers come from the server alone.
  test('counts and sums', async () => {
    const call = (method: string, body: object) => post(`/v1/${root}/users/query:${method}`, body, 'query');
    const structuredQuery = {
      from: [{ collectionId: 'agenda' }],
      where: { fieldFilter: { field: { fieldPath: 'n' }, op: 'GREATER_THAN', value: { integerValue: '1' } } },
      orderBy: [{ field: { fieldPath: 'n' }, direction: 'DESCENDING' }],
    };
    const field = { field: { fieldPath: 'n' } };
    const aggregations = [
      { alias: 'count', count: {} },
      { alias: 'sum', sum: field },
      { alias: 'average', avg: field },
    ];
    // Only b with 2.5 and c with 10 are above 1; a is equal to it, and d, e and f hold text, null
    // and NaN. So the count is 2, the sum 12.5 and the average 6.25. Counts come as text, as
    // 64-bit integers do in this format.
    const [{ result }] = await call('runAggregationQuery', {
      structuredAggregationQuery: { aggregations, structuredQuery },
    });
    expect(result.aggregateFields).toEqual({
      count: { integerValue: '2' },
      sum: { doubleValue: 12.5 },
      average: { doubleValue: 6.25 },
    });
    const found = await call('runQuery', { structuredQuery });
    // The last letter of a document's name is its whole id here. Descending order puts c with 10
    // before b with 2.5.
    expect(found.map((each: { document: { name: string } }) => each.document.name.at(-1))).toEqual(['c', 'b']);
  });
});

/**
 * Tests further up may use this too, as their bodies run once the file is loaded. The tables below
 * read it at once, so they have to stay behind this line.
 */
const root = 'projects/norim-local/databases/(default)/documents';

/**
 * Posts as the person uid, or without any authorization if none is given. Only the middle of the
 * token's three parts is filled; it carries the uid as sub. A body that is already text goes out
 * unchanged, so that a test can send broken JSON; everything else is encoded here.
 */
async function post(path: string, body: unknown, uid?: string) {
  const token = `.${Buffer.from(JSON.stringify({ sub: uid })).toString('base64url')}.`;
  const response = await fetch(`http://127.0.0.1:${server.port}${path}`, {
    method: 'POST',
    body: typeof body === 'string' ? body : JSON.stringify(body),
    headers: uid ? { authorization: `Bearer ${token}` } : {},
  });
  return response.json();
}

test('a limited listener follows what enters, leaves and is pushed out', async () => {
  const { agenda, uid } = newPerson();
  await fill(agenda, { a: { n: 1 }, b: { n: 2 }, c: { n: 3 } });
  const first = openClient(server.port, uid).collection(agenda.path).orderBy('n').limit(2);
  const { until } = listenTo(first);
  await until(['a', 'b']);
  // With n = 0 it comes before a, so the limit of two pushes b out although b itself hasn't
  // changed.
  await agenda.doc('d').set({ n: 0 });
  await until(['d', 'a']);
  // Now b must return, again without a change of its own, so the place that became free has to be
  // filled from what is stored.
  await agenda.doc('d').delete();
  await until(['a', 'b']);
  // With 9 the document a moves behind c with 3. It leaves the first two, and c, which the
  // listener has never shown, takes its place.
  await agenda.doc('a').update({ n: 9 });
  await until(['b', 'c']);
});

test('a result larger than one response arrives whole', async () => {
  const { agenda, uid } = newPerson();
  // Each text is 2000 letters and 4000 bytes in UTF-8, so 1200 documents make about 4.8 million
  // bytes. A two-byte letter that was cut where two pieces of the response meet would be decoded
  // wrongly, and the length would no longer be 2000.
  const fields = { text: { stringValue: 'ö'.repeat(2000) } };
  const ids = Array.from({ length: 1200 }, (_, i) => `${i}`);
  server.documents.commit(ids.map((id) => ({ kind: 'set', path: `users/${uid}/agenda/${id}`, fields })));
  const { docs } = await agenda.get();
  expect(docs.map((each) => each.data().text.length)).toEqual(ids.map(() => 2000));
});

test('listeners catch up after a lost connection and after a restart', async () => {
  // This test cuts, closes and restarts its server, so it can't use the shared one.
  let home = await startDocumentServer();
  const far = openClient(home.port, 'ann').collection('users/ann/agenda');
  // A function and not a constant, because home is assigned anew after the restart; a kept
  // reference would still write into the store of the closed server.
  const near = () => home.documents;
  const write = (id: string, title: string) =>
    near().commit([{ kind: 'set', path: `users/ann/agenda/${id}`, fields: { title: { stringValue: title } } }]);
  write('a', 'one');
  write('b', 'two');
  const all = listenTo(far);
  const some = listenTo(far.where('title', '==', 'two'));
  await Promise.all([all.until(['a', 'b']), some.until(['b'])]);

  // What follows happens while the listeners are cut off. On return they must learn of a removal
  // and of an addition: a disappears from the first list, and c enters both.
  home.cutConnections();
  near().commit([{ kind: 'delete', path: 'users/ann/agenda/a' }]);
  write('c', 'two');
  await Promise.all([all.until(['b', 'c']), some.until(['b', 'c'])]);

  await home.close();
  // The same folder keeps the documents, and the same port lets the clients find the server again
  // without being told. Then b, which both knew before the restart, is removed.
  home = await startDocumentServer(home.folder, home.port);
  near().commit([{ kind: 'delete', path: 'users/ann/agenda/b' }]);
  await Promise.all([all.until(['c']), some.until(['c'])]);
  await far.doc('d').set({ title: 'two' });
  await all.until(['c', 'd']);
  await home.close();
});

test('transactions of several people at once lose nothing', async () => {
  const { agenda, uid } = newPerson();
  await agenda.doc('count').set({ n: 0 });
  const add = async () => {
    const counter = openClient(server.port, uid).doc(`${agenda.path}/count`);
    // All three may read the same n. A transaction whose document has changed since it was read
    // must fail, and the client then runs the function again. Without that check two of them could
    // both write 1, and the count would end below 3.
    await counter.firestore.runTransaction(async (transaction) => {
      const n = (await transaction.get(counter)).data()?.n;
      transaction.update(counter, { n: n + 1 });
    });
  };
  await Promise.all([add(), add(), add()]);
  expect((await agenda.doc('count').get({ source: 'server' })).data()).toEqual({ n: 3 });
});

test('a refused write changes nothing and holds nothing up', async () => {
  const { agenda, store } = newPerson();
  const batch = store.batch();
  // This write would be allowed alone. It shares a batch with one that isn't, and a batch is
  // stored wholly or not at all, so 'mine' must be missing at the end.
  batch.set(agenda.doc('mine'), { a: 1 });
  batch.set(store.doc('users/somebody/agenda/theirs'), { a: 1 });
  const refused = batch.commit();
  // Sent without waiting for the refusal, so it stands right behind the refused batch in the
  // client's queue. The n of 1 at the end shows that it went through, and only once.
  const next = agenda.doc('count').set({ n: FieldValue.increment(1) });
  await expect(refused).rejects.toMatchObject({ code: 'permission-denied' });
  await next;
  const { docs } = await agenda.get({ source: 'server' });
  expect(docs.map((each) => [each.id, each.data()])).toEqual([['count', { n: 1 }]]);
});

test('whoever loses the right to a folder hears no more of it', async () => {
  const put = (path: string, fields: Record<string, string>) => {
    const stored = Object.entries(fields).map(([name, value]) => [name, { stringValue: value }]);
    server.documents.commit([{ kind: 'set', path, fields: Object.fromEntries(stored) }]);
  };
  // The folder is private and belongs to the owner. The guest reads its task only through the
  // accepted membership, although the task carries the guest's userId; so removing that one record
  // is enough to close everything.
  put('goals/g', { userId: 'owner', access_level: 'PRIVATE' });
  put('goals/g/users/guest', { status: 'ACCEPTED' });
  put('goals/g/task/t', { title: 'secret', userId: 'guest' });
  const store = openClient(server.port, 'guest');
  const folder = listenTo(store.collection('goals/g/task'));
  const everywhere = listenTo(store.collectionGroup('task').where('userId', '==', 'guest'));
  await Promise.all([folder.until(['t']), everywhere.until(['t'])]);

  // A change beside the right itself must not disturb anybody.
  put('goals/g', { userId: 'owner', access_level: 'PRIVATE', title: 'New' });
  server.documents.commit([{ kind: 'delete', path: 'goals/g/users/guest' }]);
  // The two listeners end differently. Asking for the folder itself is no longer allowed and gives
  // an error, while the search across all folders for one's own tasks stays allowed and merely
  // becomes empty.
  await Promise.all([folder.until(['permission-denied']), everywhere.until([])]);
  // The exact history shows that the new title of the folder, which doesn't alter the right, led
  // to no further answer.
  expect(folder.heard).toEqual([['t'], ['permission-denied']]);

  // Stopped before the right comes back; otherwise this listener could bring the task to the
  // client again and hide whether the folder's own listener delivers it.
  everywhere.stop();
  put('goals/g/users/guest', { status: 'ACCEPTED' });
  // The client has dropped the task, and yet says that it knows the folder as it was before.
  await listenTo(store.collection('goals/g/task')).until(['t']);
});

test('nobody finds out what others have written by whether there was room for it beside their own', async () => {
  const put = (path: string, fields: object) => server.documents.commit([setOf(path, { ...fields })]);
  put('goals/theirs', { userId: 'victim' });
  put('goals/theirs/task/t', { userId: 'victim', text: 'Merger with Acme' });
  put('goals/thiefs', { userId: 'thief' });
  // Together as much as one result may hold, but for a few letters.
  const fill = (name: number, more = '') => put(`goals/thiefs/task/${name}`, { text: 'Z', more });
  fill(10);
  // First a task with an empty filling is stored and measured, then the filling is made as long as
  // what remains up to 1,999,996. The names 10 to 34 all have two digits, so the 25 tasks are
  // equally large and make 49,999,900 letters together.
  const more = 'x'.repeat(1_999_996 - (server.documents.get('goals/thiefs/task/10')?.letters ?? 0));
  for (let name = 10; name < 35; name++) fill(name, more);
  // Its text 'A' isn't greater than 'M', so it must not count towards the size of the result,
  // which its 300,000 letters would exceed.
  put('goals/thiefs/task/last', { text: 'A', more: 'x'.repeat(300_000) });
  const where = { fieldFilter: { field: { fieldPath: 'text' }, op: 'GREATER_THAN', value: { stringValue: 'M' } } };
  const structuredQuery = { from: [{ collectionId: 'task', allDescendants: true }], where };
  const query = { structuredAggregationQuery: { structuredQuery, aggregations: [{ count: {} }] } };
  // The stranger's task would also match and would no longer fit. The plain count of 25 shows that
  // it was neither counted nor weighed. An aggregation without an alias is called field_1.
  const count = { aggregateFields: { field_1: { integerValue: '25' } } };
  expect(await post(`/v1/${root}:runAggregationQuery`, query, 'thief')).toMatchObject([{ result: count }]);
});

const closed = ['goals/closed', 'goals/closed/task/t', 'archived_tasks/t'];
test.each(closed)('nobody finds out what %s holds by whether there is room for one more entry', async (path) => {
  server.documents.commit([
    setOf('goals/closed', { userId: 'victim' }),
    setOf(path, { userId: 'victim', goalId: 'closed', usersArray: ['bob'], more: '' }),
  ]);
  // It is as long as it can be if nobody is added.
  const room = 2 * 1024 * 1024 - (server.documents.get(path)?.text.length ?? 0);
  // The new filling brings the record to exactly 2,097,152 letters. Adding 'bob', who is in the
  // list, changes nothing more, but 'cat' would make it longer. If size were examined before
  // rights, the two answers would differ and tell who is in the list.
  const ask = async (stringValue: string) => {
    const update = { name: `${root}/${path}`, fields: { more: { stringValue: 'x'.repeat(room) } } };
    const updateTransforms = [{ fieldPath: 'usersArray', appendMissingElements: { values: [{ stringValue }] } }];
    const writes = [{ update, updateMask: { fieldPaths: ['more'] }, updateTransforms }];
    return (await post(`/v1/${root}:commit`, { writes }, 'thief')).error.status;
  };
  // The spy still calls the real commit; it only notes that it was called. It is put in place
  // after the fixtures are stored, as they go through the same function, and taken away at the end
  // because the server is shared.
  const comparing = vi.spyOn(server.documents, 'commit');
  expect([await ask('bob'), await ask('cat')]).toEqual(['PERMISSION_DENIED', 'PERMISSION_DENIED']);
  // Nor by how long it takes to find out.
  expect(comparing).not.toHaveBeenCalled();
  comparing.mockRestore();
});

/**
 * Splits the name at its dots, so 'latestComment.comment' becomes the path of a field within a
 * map. A name without dots, such as '__name__', stays a path of one part.
 */
const field = (name: string, test: Test, value: unknown) => ({ field: name.split('.'), test, value: toValue(value) });

/** `compared`: the paths of all that a search was compared with. */
function searchAs(reader: Reader, asked: Omit<Query, 'parent'>) {
  const query = compileQuery({ parent: '', ...asked });
  const compared: string[] = [];
  // The path is noted before the comparison, so documents that don't match count too. What is
  // refused earlier, by rights, never gets here, and that difference is what the tests look at.
  const matches: typeof query.matches = (document) => {
    compared.push(document.path);
    return query.matches(document);
  };
  return { found: atOnce(findFor(reader, server.documents, { ...query, matches })), compared };
}

test('what somebody can’t read is never compared with what they search for, which would take its time', () => {
  server.documents.commit([
    setOf('goals/theirs', { userId: 'victim' }),
    setOf('goals/theirs/task/t', { userId: 'victim', text: 'Merger with Acme' }),
    setOf('archived_tasks/theirs', { userId: 'victim', goalId: 'theirs' }),
    setOf('goals/lent', { userId: 'thief' }),
    setOf('goals/lent/task/own', { userId: 'thief' }),
    setOf('archived_tasks/own', { userId: 'thief', goalId: 'lent' }),
    // Its id, which opens it, stands in each of its tasks.
    setOf('goals/theirs by link', { userId: 'victim', isSharedByLink: true }),
    setOf('goals/theirs by link/task/t', { userId: 'victim', goalId: 'theirs by link' }),
  ]);
  const reader = readerFor({ uid: 'thief', email: 'thief@example.test', isVerified: true }, server.documents);
  const both = toValue(['theirs', 'lent'].map((id) => new Reference(`goals/${id}`)));
  // The four searches go by group, by an indexed field, over a whole collection and by name. The
  // shared server also holds tasks of other tests, some of them the thief's, so the paths are
  // reduced to those stored here.
  const compared = [
    { collection: 'task', isGroup: true },
    // Nor does an index tell how much there is of it.
    { collection: 'task', isGroup: true, filter: field('goalId', '==', 'theirs') },
    { collection: 'archived_tasks' },
    { collection: 'goals', filter: { field: ['__name__'], test: 'in' as const, value: both } },
  ].map((asked) => searchAs(reader, asked).compared.filter((path) => /theirs|lent|own/.test(path)));
  const own = ['goals/lent/task/own'];
  // In the order of the searches: only the thief's own task, nothing for goalId 'theirs', the
  // thief's own archive, and of the two named folders just the one that belongs to the thief.
  expect(compared).toEqual([own, [], ['archived_tasks/own'], ['goals/lent']]);
});

/**
 * Each search joins guesses about the victim's record with a condition that would open a record if
 * it held: a known name, being the thief's own, being public, being signed, or the thief taking
 * part. The record stored below fails that last condition, so it must be sorted out before the
 * guesses are tried on it.
 */
const guesses: [string, Filter[]][] = [
  // Whoever knows the id of a folder that is shared by link opens it.
  ['goals', [field('userId', '==', 'victim'), field('__name__', 'in', [new Reference('goals/guess')])]],
  ['goals', [field('userId', '==', 'victim'), field('title', '>=', 'M'), field('userId', '==', 'thief')]],
  ['goals', [field('userId', '==', 'victim'), field('title', '>=', 'M'), field('access_level', '==', 'PUBLIC')]],
  ['posts', [field('categoryId', '==', 'c'), field('userId', '==', 'victim'), field('isIncognito', '==', false)]],
  [
    'message_threads',
    [
      field('users_array', 'array-contains', 'victim'),
      field('latestComment.comment', '>=', 'M'),
      field('thief', '==', true),
    ],
  ],
];
test.each(guesses)('nor is what lies in %s where a search also asks for what is theirs or open', (collection, all) => {
  // One record serves all rows, so it has the fields of every collection in the table. The
  // guesses, such as a title from 'M' on, are true of it; only the opening condition isn't.
  const words = { title: 'Merger', latestComment: { comment: 'Merger' }, categoryId: 'c', isIncognito: true };
  const closed = {
    userId: 'victim',
    access_level: 'PRIVATE',
    isSharedByLink: true,
    users_array: ['victim', 'friend'],
    ...words,
  };
  server.documents.commit([setOf(`${collection}/closed`, closed)]);
  const reader = readerFor({ uid: 'thief', email: 'thief@example.test', isVerified: true }, server.documents);
  const query = compileQuery({ parent: '', collection, filter: { all } });
  const matches = vi.fn(query.matches);
  // An index may find it by any of the conditions.
  const found = [server.documents.get(`${collection}/closed`)].filter((document) => !!document);
  // Stands in for the store's search and offers the closed record whatever was asked, which is the
  // worst choice an index could make. It still calls the matches that findFor hands down, so a
  // check of rights put in front of the comparison takes effect.
  const search: typeof server.documents.search = function* (searched) {
    return found.filter((document) => (searched as CompiledQuery).matches(document));
  };
  // Spreading copies only an object's own properties, so this way of replacing one function works
  // as long as documents is a plain object that holds its functions itself.
  expect(atOnce(findFor(reader, { ...server.documents, search }, { ...query, matches }))).toEqual([]);
  // An empty result alone would not be enough, since the record fails the search anyway. It is the
  // untouched spy that shows that rights came first.
  expect(matches).not.toHaveBeenCalled();
});

test('a talk of two others isn’t even read where a search names both, which would take its time', () => {
  const { documents } = server;
  const talk = { users_array: ['victim', 'friend'], victim: true, friend: true };
  documents.commit([setOf('message_threads/friend_victim', talk)]);
  const reader = readerFor({ uid: 'thief', email: 'thief@example.test', isVerified: true }, documents);
  const people = ['victim', 'friend'];
  const both = people.map((uid) => field('users_array', 'array-contains', uid));
  const byTheirNames = people.map((uid) => field(uid, '==', true));
  const read: string[] = [];
  const search: typeof documents.search = (searched) => {
    // push returns the new length, which is at least 1, so this is false for every document: it
    // notes the path and finds nothing.
    const matches: CompiledQuery['matches'] = ({ path }) => !read.push(path);
    return documents.search({ ...(searched as CompiledQuery), matches });
  };
  // Four searches: the thief's part and the others' part are each written once by the list and
  // once by the field named after a person. In all of them the store has to start from the thief's
  // condition, as starting from 'victim' or 'friend' would touch the talk.
  for (const mine of [field('users_array', 'array-contains', 'thief'), field('thief', '==', true)]) {
    for (const theirs of [both, byTheirNames]) {
      const query = compileQuery({ parent: '', collection: 'message_threads', filter: { all: [...theirs, mine] } });
      expect(atOnce(findFor(reader, { ...documents, search }, query))).toEqual([]);
    }
  }
  expect(read).toEqual([]);
});

// A row has the search without its filter, and a function that makes the filter for a uid. So the
// very same search can be run for the author, whose records are closed, and for somebody who has
// none.
test.each<[string, Omit<Query, 'parent' | 'filter'>, (uid: string) => Filter[]]>([
  ['tasks that somebody has made', { collection: 'task', isGroup: true }, (uid) => [field('userId', '==', uid)]],
  [
    'tasks that name somebody',
    { collection: 'task', isGroup: true },
    (uid) => [field('usersArray', 'array-contains', uid)],
  ],
  ['archives', { collection: 'archived_tasks' }, (uid) => [field('archivedByUserId', '==', uid)]],
  [
    'open folders',
    { collection: 'goals' },
    (uid) => [field('userId', '==', uid), field('access_level', '==', 'PUBLIC')],
  ],
  [
    'posts under a name',
    { collection: 'posts' },
    (uid) => [field('userId', '==', uid), field('isIncognito', '==', false)],
  ],
])('an index finds nothing closed for who searches in %s, which would take its time', async (_, asked, all) => {
  const { database, documents } = server;
  const hidden = { userId: 'author', usersArray: ['author'], archivedByUserId: 'author', isIncognito: true };
  const closed = { ...hidden, goalId: 'diary', access_level: 'PRIVATE' };
  documents.commit(
    ['goals/diary', 'goals/diary/task/t', 'archived_tasks/ofAuthor', 'posts/ofAuthor'].map((path) =>
      setOf(path, closed),
    ),
  );
  // A row whose reached is still set belongs to a field that isn't indexed to the end. The
  // comparison below is about what finished indexes touch, so the test waits until there are none.
  const unfinished = database.sql.prepare('SELECT field FROM indexedFields WHERE reached IS NOT NULL');
  await vi.waitFor(() => expect(unfinished.all()).toEqual([]));
  const reader = readerFor({ uid: 'thief', email: 'thief@example.test', isVerified: true }, documents);
  const readFor = (uid: string) => {
    const read: string[] = [];
    const search: typeof documents.search = (searched) => {
      const matches: CompiledQuery['matches'] = ({ path }) => !read.push(path);
      return documents.search({ ...(searched as CompiledQuery), matches });
    };
    atOnce(
      findFor(reader, { ...documents, search }, compileQuery({ parent: '', filter: { all: all(uid) }, ...asked })),
    );
    return read;
  };
  // Equal and not empty, because both searches may meet open records that other tests have stored.
  // What matters is that the author's closed ones add nothing.
  expect(readFor('author')).toEqual(readFor('nobody'));
});

test('who asks for posts under a name and for the contrary has no index look for hidden ones', () => {
  const { documents } = server;
  const reader = readerFor({ uid: 'thief', email: 'thief@example.test', isVerified: true }, documents);
  const filters: unknown[] = [];
  const search: typeof documents.search = (searched) => {
    filters.push((searched as CompiledQuery).filter);
    return documents.search(searched);
  };
  // Nothing can be hidden and open at once, so no post can match all three conditions; the
  // question is only which of them reach the store.
  const [author, hidden, open] = [
    field('userId', '==', 'author'),
    field('isIncognito', '==', true),
    field('isIncognito', '==', false),
  ];
  const query = compileQuery({ parent: '', collection: 'posts', filter: { all: [author, hidden, open] } });
  atOnce(findFor(reader, { ...documents, search }, query));
  // The store is asked once, without the condition for hidden posts. Had it been passed on, an
  // index on isIncognito could have led to just those.
  expect(filters).toEqual([{ all: [author, open] }]);
});

test('what a long commit changes is read before everybody waits for it, but for what is closed to the writer', async () => {
  const { documents } = server;
  const tasks = Array.from({ length: 20 }, (_, n) => `goals/long/task/${n}`);
  documents.commit([
    setOf('goals/long', { userId: 'writer' }),
    ...tasks.map((path) => setOf(path, { userId: 'writer', goalId: 'long' })),
    setOf('goals/safe', { userId: 'victim' }),
    setOf('goals/safe/task/t', { userId: 'victim', usersArray: ['victim', 'friend'] }),
  ]);
  // Placed after the fixtures, so that it notes only what the request causes. The last task in
  // that request belongs to a folder of the victim.
  const reading = vi.spyOn(documents, 'readAhead');
  const writes = (paths: string[]) => ({ writes: paths.map((path) => ({ delete: `${root}/${path}` })) });
  await post(`/v1/${root}:commit`, writes([...tasks, 'goals/safe/task/t']), 'writer');
  // Each of the writer's 20 tasks is read ahead, in the order of the request, and the closed one
  // isn't, although it stands in the same commit.
  expect(reading.mock.calls.map(([path]) => path)).toEqual(tasks);
  reading.mockRestore();
  // Without the closed task the same commit goes through, and the lookups below then find none of
  // the tasks.
  expect(await post(`/v1/${root}:commit`, writes(tasks), 'writer')).toMatchObject({ commitTime: expect.any(String) });
  expect(tasks.map((path) => documents.get(path))).toEqual(tasks.map(() => null));
});

test.each([
  'message_threads/ann_ben',
  'posts/hidden/users/ann',
  'teams/ann_ben',
  'goals/shut/users/ann',
  'backend_codes/ann',
])('a write to %s is refused before anything is looked at there, which would take its time', (path) => {
  const { uid } = newPerson();
  // Both are copies that record their calls, used only by the backend made here; the shared server
  // keeps its own functions.
  const [get, store] = [vi.fn(server.documents.get), vi.fn(server.documents.commit)];
  const backend = { documents: { ...server.documents, get, commit: store }, now: Date.now };
  const own = mergeOf(`users/${uid}/agenda/a`, { a: 1 });
  // A condition on whether a record exists, or when it was updated, could be answered only by
  // looking at the record. The refusal must therefore come first with each of them, as it does
  // without any.
  for (const mustBe of [undefined, { exists: true }, { updated: 1 }])
    expect(() =>
      commit(backend, { uid, email: '', isVerified: true }, [own, { ...mergeOf(path, { a: 1 }), mustBe }]),
    ).toThrow(/permission/i);
  // Not even the person's own agenda, which comes first in the commit, is looked up, so the paths
  // alone decide.
  expect([...get.mock.calls, ...store.mock.calls]).toEqual([]);
});

test('what strangers leave unseen in somebody’s notices and points of the day tells them nothing of what is there', () => {
  const { uid } = newPerson();
  // The first ten characters of an ISO time are the day, in UTC; it names the record in which that
  // day's points are kept.
  const day = `users/ann/actions/${new Date().toISOString().slice(0, 10)}`;
  const raise = (value: unknown): Write => ({
    ...mergeOf(day, {}),
    transforms: [{ field: ['totalPoints'], change: 'increment', value: toValue(value) }],
  });
  const store = vi.fn(server.documents.commit);
  const backend = { documents: { ...server.documents, commit: store }, now: Date.now };
  // Each attempt would leave no trace or have an outcome that depends on what is stored. The
  // condition exists: false succeeds only where nothing is, and raising by 2 ** 53 and lowering
  // again changes nothing in sum but could fail or round depending on the number that was there.
  const attempts: Write[][] = [
    [{ ...setOf('users/ann/notifications/post_hidden', {}), mustBe: { exists: false } }],
    [mergeOf('users/ann/notifications/n', { text: 'x' })],
    [{ ...raise(1), mustBe: { exists: false } }],
    // As high as numbers go, and back.
    [raise(2 ** 53), raise(-(2 ** 53))],
    [raise(1), raise(1)],
  ];
  for (const writes of attempts)
    expect(() => commit(backend, { uid, email: '', isVerified: true }, writes)).toThrow(/permission/i);
  // The refusals come before the store is asked to commit, so what is stored has no influence on
  // them.
  expect(store).not.toHaveBeenCalled();
});

test('nor does a refusal tell how much others have stored in a record that they show in part', async () => {
  const { uid } = newPerson();
  const own = Array.from({ length: 5 }, (_, n) => `users/${uid}/agenda/long${n}`);
  server.documents.commit(own.map((path) => setOf(path, { text: 'x'.repeat(830_000) })));
  server.documents.commit([setOf('users/ann', { name: 'Ann', categories: 'x'.repeat(100_000) })]);
  // The person's own five texts make 4,150,000 letters, and Ann's record adds over 100,000 that
  // others don't see. Her record comes last, when the rest is already large, and still the answer
  // has to speak of permission and not of size.
  const writes = [...own, 'users/ann'].map((path) => mergeOf(path, { a: 1 }));
  const backend = { documents: server.documents, now: Date.now };
  expect(() => commit(backend, { uid, email: '', isVerified: true }, writes)).toThrow(/permission/i);
});

test('early apps find somebody’s talk with another person, and their tasks, without a look at what strangers have stored', async () => {
  const { database, documents } = server;
  const unfinished = database.sql.prepare('SELECT field FROM indexedFields WHERE reached IS NOT NULL');
  await vi.waitFor(() => expect(unfinished.all()).toEqual([]));
  // talk('early', 'boss') has the list of both and also the fields early and boss, each true. The
  // second form is the one the search below goes by.
  const talk = (...people: string[]) => ({
    users_array: people,
    ...Object.fromEntries(people.map((uid) => [uid, true])),
  });
  const task = (uid: string) => ({ userId: 'boss', usersArray: [uid], goalId: `of ${uid}` });
  // Both people get the same records, and 'boss' is in the talks and tasks of each. A search that
  // started from 'boss' would therefore meet the stranger's too.
  for (const uid of ['early', 'stranger'])
    documents.commit([
      setOf(`goals/of ${uid}`, { userId: uid }),
      setOf(`goals/of ${uid}/task/t`, task(uid)),
      setOf(`message_threads/of ${uid}`, talk(uid, 'boss')),
      setOf(`message_threads/another of ${uid}`, talk(uid, 'somebody')),
    ]);
  const reader = readerFor({ uid: 'early', email: 'early@example.test', isVerified: true }, documents);
  const equal = (field: string, value: unknown): Filter => ({ field: [field], test: '==', value: toValue(value) });
  const assigned: Filter = { field: ['usersArray'], test: 'array-contains', value: toValue('early') };
  const tasks = { collection: 'task', isGroup: true };
  const compared = [
    { collection: 'message_threads', filter: { all: [equal('early', true), equal('boss', true)] }, limit: 1 },
    { ...tasks, filter: assigned },
    { ...tasks, filter: equal('goalId', 'of early') },
  ].map((asked) => {
    const { found, compared } = searchAs(reader, asked);
    expect(found).toHaveLength(1);
    return compared;
  });
  // Each search compares exactly one document. 'another of early' sorts before 'of early' and also
  // has early set, so the limit of 1 doesn't explain its absence: both conditions must have been
  // applied before anything was compared.
  expect(compared).toEqual([['message_threads/of early'], ['goals/of early/task/t'], ['goals/of early/task/t']]);
});

test.each<[string, Partial<Query>]>([
  ['tasks', { collection: 'task', isGroup: true, filter: { field: ['userId'], test: '==', value: toValue('host') } }],
  ['archived tasks', { collection: 'archived_tasks' }],
  ['folders', { filter: { field: ['__name__'], test: 'in', value: toValue([new Reference('goals/surprise')]) } }],
])('who is let into a folder while they search for %s sees nothing that was taken out before', (_, asked) => {
  const { documents } = server;
  const reader = readerFor({ uid: 'guest', email: 'guest@example.test', isVerified: true }, documents);
  const member = 'goals/surprise/users/guest';
  const secret = { userId: 'host', goalId: 'surprise', title: 'A party for our guest' };
  const places = ['goals/surprise', 'goals/surprise/task/t', 'archived_tasks/t'];
  const begin = () => findFor(reader, documents, compileQuery({ parent: '', collection: 'goals', ...asked }));
  // What was searched before is in memory, and each search goes the same way.
  atOnce(begin());
  const change = () => documents.commit(places.map((path) => setOf(path, { ...secret, title: 'Garden' })));
  // Who was in it all the time misses nothing that somebody changes meanwhile.
  documents.commit([setOf(member, { status: 'ACCEPTED' }), ...places.map((path) => setOf(path, secret))]);
  // A member's search is stopped after its first step, and the title is changed before it goes on.
  // The record must be found once, with the new title, and not be dropped because it changed on
  // the way.
  const known = begin();
  known.next();
  change();
  expect(atOnce(known)).toMatchObject([{ plain: { title: 'Garden' } }]);
  // Tries every point at which the search can be interrupted: after one step in the first round,
  // after two in the second, and so on. Each round first shuts the guest out and puts the secret
  // back. Once a search ends within its steps no further point is left, and the loop ends.
  for (let steps = 1, isOver = false; !isOver; steps++) {
    documents.commit([{ kind: 'delete', path: member }, ...places.map((path) => setOf(path, secret))]);
    const search = begin();
    for (let step = 0; step < steps && !isOver; step++) isOver = !!search.next().done;
    // The order matters: the secret title is replaced first and the guest is let in afterwards, so
    // there is no moment at which the guest had a right to it. A search that kept the record from
    // its first steps and checked the right only later would give the secret away.
    change();
    documents.commit([setOf(member, { status: 'ACCEPTED' })]);
    const found = isOver ? [] : atOnce(search);
    expect(found?.filter(({ plain }) => plain.title === secret.title)).toEqual([]);
  }
});

test('short requests about folders whose long records an earlier version has stored keep nobody waiting', async () => {
  const { uid } = newPerson();
  const folders = Array.from({ length: 20 }, (_, n) => `goals/early${n}`);
  for (const path of folders) {
    const folder = setOf(path, { userId: uid, more: 'x'.repeat(300_000) });
    server.documents.commit([folder, setOf(`${path}/task/t`, { userId: uid })]);
  }
  // Without these rows nothing short is kept about the folders. The store opened next has to do
  // with the 20 long records themselves, which hold 300,000 letters each, or 6 million together.
  server.database.sql.exec('DELETE FROM glances');
  const documents = openDocuments(server.database, Date.now);
  const caller = { uid, email: '', isVerified: true };
  const removals = folders.map((path) => ({ kind: 'delete', path: `${path}/users/nobody` }) as const);
  // Whether a membership may be removed depends on its folder, so 20 tiny removals would need all
  // 20 long records within a single commit. That is refused as a whole.
  expect(() => commit({ documents, now: Date.now }, caller, removals)).toThrow('touches too much');

  const filter: Filter = { field: ['userId'], test: '==', value: toValue(uid) };
  const query = compileQuery({ parent: '', collection: 'task', isGroup: true, filter });
  const looked = new Set<string>();
  // The last argument is the function by which the search looks at records. This one notes the
  // path and then does the real look, so the test sees which folders are needed and when.
  const search = findFor(readerFor(caller, documents), documents, query, (path) => {
    looked.add(path);
    return documents.look(path);
  });
  let most = 0;
  let step = search.next();
  // Between two steps the server can serve others, so each step is measured alone: the folders
  // looked at since the last one are counted, and the set is emptied. At the end all 20 tasks are
  // found, with never more than one folder in a step.
  for (; !step.done; step = search.next()) {
    most = Math.max(most, folders.filter((path) => looked.has(path)).length);
    looked.clear();
  }
  expect([step.value?.length, most]).toEqual([20, 1]);
});

test('long documents are read one by one, and not all of them together', async () => {
  const { agenda, uid } = newPerson();
  const ids = ['a', 'b', 'c'];
  for (const id of ids) await agenda.doc(id).set({ title: 'x'.repeat(1_900_000) });
  const documents = ids.map((id) => `${root}/${agenda.path}/${id}`);
  // Three texts of 1,900,000 letters make 5.7 million, too much for one answer. One at a time they
  // are all given out.
  expect(await post(`/v1/${root}:batchGet`, { documents }, uid)).toMatchObject({ error: { code: 400 } });
  for (const name of documents)
    expect(await post(`/v1/${root}:batchGet`, { documents: [name] }, uid)).toMatchObject([{ found: { name } }]);
});

test('people are read together, however much they have stored for themselves', async () => {
  const people = ['ann', 'ben', 'cy'].map((name) => `users/${name}`);
  for (const path of people) server.documents.commit([setOf(path, { name: 'Ann', notes: 'x'.repeat(1_900_000) })]);
  const documents = people.map((path) => `${root}/${path}`);
  // As many letters as in the test above, where the answer was a refusal. Here somebody else asks,
  // and the long notes must not count against what that person gets.
  const found = await post(`/v1/${root}:batchGet`, { documents }, newPerson().uid);
  expect(found).toMatchObject(documents.map((name) => ({ found: { name } })));
});

test('signed out, nothing is read', async () => {
  const { until } = listenTo(openClient(server.port, null).collection('categories'));
  await until(['permission-denied']);
});

// A row has a name, a path, a body and the expected status. 'constructor' is a name that plain
// objects inherit, so a careless lookup of calls would find it. 9223372036854775808 is 2 ** 63,
// one more than a signed 64-bit number holds. The last second of 9999 at an offset of -01:00 lies
// in the year 10000 in UTC. The reserved name goes through JSON.parse, because in a literal
// __proto__ would set the prototype instead of a field.
test.each<[string, string, unknown, string]>([
  ['no JSON', `/v1/${root}:commit`, '{', 'INVALID_ARGUMENT'],
  ['a list for an object', `/v1/${root}:commit`, [1], 'INVALID_ARGUMENT'],
  ['an unknown call', `/v1/${root}:constructor`, {}, 'INVALID_ARGUMENT'],
  ['broken encoding', `/v1/${root}/users/%E0%A4%A:runQuery`, {}, 'INVALID_ARGUMENT'],
  ["another project's data", '/v1/projects/other/databases/(default)/documents:batchGet', {}, 'INVALID_ARGUMENT'],
  [
    'an id that can not be stored',
    `/v1/${root}:commit`,
    { writes: [{ update: { name: `${root}/users/ann/agenda/bad\0`, fields: {} } }] },
    'INVALID_ARGUMENT',
  ],
  ['a way out of the path', `/v1/${root}:batchGet`, { documents: [`${root}/users/../x`] }, 'INVALID_ARGUMENT'],
  // A refusal is remembered by it.
  ['an endless name', `/v1/${root}:batchGet`, { documents: [`${root}/a${'/a'.repeat(9999)}`] }, 'INVALID_ARGUMENT'],
  ['a collection for a document', `/v1/${root}:batchGet`, { documents: [`${root}/users`] }, 'INVALID_ARGUMENT'],
  [
    "someone else's document",
    `/v1/${root}:batchGet`,
    { documents: [`${root}/users/query/agenda/a`] },
    'PERMISSION_DENIED',
  ],
  ...(
    [
      ['a value of no kind', { a: {} }],
      ['a value of two kinds', { a: { stringValue: '', nullValue: null } }],
      // Clients would fail on any list in which there is such a document.
      ['the name of a document', { a: { arrayValue: { values: [{ referenceValue: 'nowhere' }] } } }],
      ['a map that says it is a vector', { a: { mapValue: { fields: { __type__: { stringValue: '__vector__' } } } } }],
      [
        'a field that clients ask each map for',
        { a: { mapValue: { fields: { hasOwnProperty: { nullValue: null } } } } },
      ],
      ['half a letter in a name', { 'a\ud800': { nullValue: null } }],
      ['a number as text', { a: { integerValue: 'ten' } }],
      ['a number beyond 64 bits', { a: { integerValue: '9223372036854775808' } }],
      ['a list in a list', { a: { arrayValue: { values: [{ arrayValue: {} }] } } }],
      ['no time', { a: { timestampValue: 'yesterday' } }],
      ['a year beyond 9999', { a: { timestampValue: '9999-12-31T23:59:59-01:00' } }],
      ['a reserved name', JSON.parse('{"__proto__":{"nullValue":null}}')],
    ] as [string, object][]
  ).map(
    ([what, fields]) =>
      [
        what,
        `/v1/${root}:commit`,
        { writes: [{ update: { name: `${root}/users/ann/agenda/bad`, fields } }] },
        'INVALID_ARGUMENT',
      ] as [string, string, unknown, string],
  ),
])('refuses %s', async (_, path, body, status) => {
  expect(await post(path, body, 'ann')).toMatchObject({ error: { status } });
  // Holds for all rows, also for those that only read: nothing may have been stored under the path
  // that the bad writes use.
  expect(server.documents.get('users/ann/agenda/bad')).toBeNull();
});

test('of half a letter only a sign for it is stored, as earlier apps fail on an address that holds one', async () => {
  const fields = { profilePic: { stringValue: 'https://norim.test/\ud800' } };
  // JSON.stringify writes a lone surrogate as an escape, so it does arrive at the server. In a
  // value it becomes U+FFFD, while in a field's name, as the table above shows, it is refused.
  await post(`/v1/${root}:commit`, { writes: [{ update: { name: `${root}/users/ann/agenda/half`, fields } }] }, 'ann');
  expect(server.documents.get('users/ann/agenda/half')?.fields).toEqual({
    profilePic: { stringValue: 'https://norim.test/\ufffd' },
  });
});

test('what earlier versions took ends no client that reads it, nor the lists in which it is', async () => {
  const { agenda, uid } = newPerson();
  const nothing = { nullValue: null };
  // The brackets make __proto__ an ordinary field. The text at the end contains the same sequences
  // as harmless content and must come back letter for letter, so the repair can't be a mere
  // replacement in the stored JSON.
  const fields = {
    ['__proto__']: nothing,
    link: { referenceValue: 'nowhere' },
    half: { arrayValue: { values: [{ stringValue: 'a\ud800' }] } },
    map: {
      mapValue: {
        fields: { hasOwnProperty: nothing, __type__: { stringValue: '__max__' }, '\ud800': nothing, a: nothing },
      },
    },
    text: { stringValue: '"__proto__": \\ud800' },
  };
  // Written by SQL, since a commit through the server refuses such fields.
  server.database.sql
    .prepare(
      'INSERT INTO documents (collection, id, collectionGroup, fields, created, updated) VALUES (?, ?, ?, ?, 1, 1)',
    )
    .run(agenda.path, 'old', 'agenda', JSON.stringify(fields));
  const { until } = listenTo(openClient(server.port, uid).collection(agenda.path));
  await until(['old']);
  await agenda.doc('new').set({ a: 1 });
  await until(['new', 'old']);
  // The broken reference arrives as text, the half letter as its sign, and the map keeps only a.
  // The field __proto__ is gone altogether.
  expect((await agenda.doc('old').get()).data()).toEqual({
    link: 'nowhere',
    half: ['a\ufffd'],
    map: { a: null },
    text: '"__proto__": \\ud800',
  });
});

describe('what a client sends again, as it heard no answer', () => {
  const folder = `${root}/users/ann/agenda`;
  const increment = { fieldPath: 'n', increment: { integerValue: '1' } };
  // An increment done twice would show as 2, and exists: false fails once the document is there.
  // So a repeated addition can only succeed if the server recognizes it.
  const addition = (id: string) => ({
    update: { name: `${folder}/${id}`, fields: {} },
    updateTransforms: [increment],
    currentDocument: { exists: false },
  });
  // Opens a new stream each time, as a client does after losing its connection. The first message
  // only names the database and is answered too, so the answer to the writes is the second,
  // answers[1]. If the server refuses, receive rejects and so does this.
  const send = async (writes: object[], uid = 'ann') => {
    const answers: Record<string, unknown>[] = [];
    const caller = () => ({ uid, email: '', isVerified: true });
    const backend = { database: server.database, documents: server.documents, now: Date.now };
    const stream = new WriteStream(backend, new Names('norim-local'), caller, 'here', (json) =>
      answers.push(JSON.parse(json)),
    );
    await stream.receive({ database: 'projects/norim-local/databases/(default)' });
    await stream.receive({ streamToken: 'AA==', writes });
    return answers[1];
  };

  test('is added once, even if somebody changed or removed it meanwhile', async () => {
    const path = 'users/ann/agenda/drawnAtRandom1234567';
    const answer = await send([addition('drawnAtRandom1234567')]);
    // The mask names only 'changed', so n stays as it is, and a second increment would be noticed.
    server.documents.commit([{ kind: 'set', path, fields: { changed: { booleanValue: true } }, mask: [['changed']] }]);
    expect(await send([addition('drawnAtRandom1234567')])).toEqual(answer);
    expect(server.documents.look(path)).toEqual({ n: 1, changed: true });
    server.documents.commit([{ kind: 'delete', path }]);
    // The document is gone, yet the repeated addition is answered with the first commit's time and
    // doesn't bring it back.
    expect(await send([addition('drawnAtRandom1234567')])).toMatchObject({ commitTime: answer?.commitTime });
    expect(server.documents.look(path)).toBeNull();
  });

  test('tells nobody what they may not read', async () => {
    const secret = {
      kind: 'set',
      path: 'users/bob/agenda/secretSecretSecret12',
      fields: { n: { integerValue: '7' } },
    } as const;
    server.documents.commit([secret]);
    await send([addition('mineMineMineMineMine')]);
    // The answer to an increment contains the new value, here 7 + 1 = 8, so a write can serve to
    // read a number.
    const read = { update: { name: `${root}/${secret.path}`, fields: {} }, updateTransforms: [increment] };
    // The first write has been made before and counts as repeated. That must not carry the second
    // one, on somebody else's document, past the check of rights.
    await expect(send([addition('mineMineMineMineMine'), read])).rejects.toThrow(/permission/i);
    const again = { ...read, currentDocument: { exists: false } };
    await expect(send([again])).rejects.toThrow(/permission/i);
    server.documents.commit([{ kind: 'delete', path: secret.path }]);
    // The answer is the same after the document has been removed, so it doesn't tell whether there
    // was one.
    await expect(send([again])).rejects.toThrow(/permission/i);
  });
});

test('a commit that is too large fails alone', async () => {
  const { agenda, store } = newPerson();
  const large = store.batch();
  for (let i = 0; i < 2; i++) large.set(agenda.doc(`large${i}`), { text: 'x'.repeat(3_900_000) });
  // The three commits are started without waiting, so the large one with its 7.8 million letters
  // stands between two small ones. Each of those must be stored exactly once, which the increments
  // show: a repeated commit would give 2.
  const before = agenda.doc('before').set({ n: FieldValue.increment(1) });
  const refused = expect(large.commit()).rejects.toMatchObject({ code: 'invalid-argument' });
  const after = agenda.doc('after').set({ n: FieldValue.increment(1) });
  await Promise.all([before, refused, after]);
  const { docs } = await agenda.get({ source: 'server' });
  expect(docs.map((each) => [each.id, each.data().n])).toEqual([
    ['after', 1],
    ['before', 1],
  ]);
});

test('a channel ends when much waits for a missing message', async () => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Write/channel?VER=8`;
  const post = async (query: string, first: number, message: string) => {
    const body = new URLSearchParams({ count: '1', ofs: String(first), req0___data__: message });
    return (await fetch(address + query, { method: 'POST', body })).text();
  };
  const id = /"c","([^"]+)"/.exec(await post('&RID=1', 0, '{}'))?.[1];
  const answers: string[] = [];
  // The opening used number 0 and these start with 2, so number 1 never comes and all of them have
  // to be kept until it does. The second is still accepted, but after ten million letters in all
  // the channel must be gone.
  for (let first = 2; first < 12; first++) answers.push(await post(`&SID=${id}`, first, `"${'x'.repeat(1_000_000)}"`));
  expect(answers[1]).not.toContain('Unknown SID');
  expect(answers.at(-1)).toContain('Unknown SID');
});

test('a channel keeps nothing large of what it is opened with', async () => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Listen/channel?VER=8&RID=1`;
  const open = async (letters: number) => {
    // The Cyrillic letter makes V8 keep the whole string with two bytes a letter. 600 openings
    // with 14,000 letters would take 16.8 million bytes and their cookies another 7.2 million, so
    // keeping both would exceed the 20 million allowed below.
    const said = `Authorization: Bearer nobody's-token\r\nX: ж${'x'.repeat(letters)}`;
    const body = new URLSearchParams({ headers: said, count: '0', ofs: '0' });
    const headers = { origin: 'http://127.0.0.1:9099', cookie: `norim-browser=a; more=${'x'.repeat(12_000)}` };
    const answer = await fetch(address, { method: 'POST', headers, body });
    await answer.text();
    return answer.status;
  };
  expect(await open(100_000)).toBe(400);
  const taken = await memoryTaken(async () => {
    for (let n = 0; n < 600; n++) expect(await open(14_000)).toBe(200);
  });
  expect(taken).toBeLessThan(20_000_000);
});

test.each([
  ['fields', 0, 'f0='],
  ['messages', 20_000, 'req0___data__='],
])('nobody fills the memory by millions of empty %s', async (_, count, first) => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Listen/channel?VER=8&RID=1`;
  // replace with a string changes only the first 0, which is the number in the name: 'f0=' becomes
  // 'f7=' and 'req0___data__=' becomes 'req7___data__='. In the first row count is 0 and the
  // fields are superfluous; in the second it agrees with them.
  const fields = Array.from({ length: 20_000 }, (_, n) => first.replace('0', `${n}`));
  const body = [`count=${count}`, ...fields].join('&');
  expect((await fetch(address, { method: 'POST', body })).status).toBe(400);
});

test('nobody holds all others up, and fills the memory, by a message of millions of spaces', async () => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Listen/channel?VER=8&RID=1`;
  const delay = monitorEventLoopDelay();
  delay.enable();
  // In a form a plus stands for a space, so the message is eight million spaces before an empty
  // object. That is valid JSON, so the server accepts it and has to get through it quickly.
  const body = `count=1&ofs=0&req0___data__=${'+'.repeat(8_000_000)}{}`;
  expect((await fetch(address, { method: 'POST', body })).status).toBe(200);
  delay.disable();
  // The server runs in this process, so its work delays this event loop. The monitor measures in
  // nanoseconds; divided by a million that is milliseconds.
  expect(delay.max / 1e6).toBeLessThan(800);
});

test('the tabs of a browser take turns, and people who share an address are left alone', async () => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Listen/channel?VER=8`;
  const origin = 'http://127.0.0.1:9099';
  const body = 'count=0';
  /** Gives the end of the response that a page hears through, and the browser's cookie. */
  const openPage = async (kept?: string, network = '192.0.2.1') => {
    const proxy = { 'x-forwarded-for': network };
    const form = { 'content-type': 'application/x-www-form-urlencoded' };
    const headers = { origin, ...form, ...proxy, ...(kept && { cookie: kept }) };
    const opened = await fetch(`${address}&RID=1`, { method: 'POST', headers, body });
    const cookie = kept ?? opened.headers.get('set-cookie')?.split(';')[0] ?? '';
    const id = /"c","([^"]+)"/.exec(await opened.text())?.[1];
    const line = await fetch(`${address}&SID=${id}&RID=rpc&TYPE=xmlhttp&AID=0`, { headers: { cookie, ...proxy } });
    const page = { cookie, isCut: false };
    // The response stays open as long as the page may hear, so the end of its text means that the
    // server has cut it. It isn't awaited, and a failure, as when the server closes at the end, is
    // ignored.
    line.text().then(
      () => {
        page.isCut = true;
      },
      () => {},
    );
    return page;
  };
  const people = await Promise.all(Array.from({ length: 6 }, () => openPage()));
  // Their browsers keep no cookies, and the proxy is the same for all.
  people.push(...(await Promise.all(Array.from({ length: 6 }, (_, i) => openPage('none', `192.0.2.${i}`)))));
  // Six more tabs with the cookie of the first person, whose own page makes seven in one browser.
  // That is more than may stay open together, so some have to give way.
  const tabs = await Promise.all(Array.from({ length: 6 }, () => openPage(people[0]?.cookie)));
  await expect.poll(() => tabs.filter(({ isCut }) => isCut).length).toBeGreaterThan(1);
  // The first person is left out, as that page belongs to the same browser as the tabs and may be
  // cut in their favour.
  expect(people.slice(1).filter(({ isCut }) => isCut)).toEqual([]);

  // Browsers send a cookie along with requests from another site only if it says SameSite=None,
  // which in turn requires Secure.
  const headers = { origin, 'sec-fetch-site': 'cross-site', 'content-type': 'application/x-www-form-urlencoded' };
  const fromElsewhere = await fetch(`${address}&RID=1`, { method: 'POST', headers, body });
  expect(fromElsewhere.headers.get('set-cookie')).toMatch(/; SameSite=None; Secure; Partitioned$/);
});

test('a request that breaks off does no harm', async () => {
  const socket = connect(server.port, '127.0.0.1');
  // Nine bytes are announced and one is sent, so the server is still waiting for the body when the
  // connection is reset.
  socket.write('POST /google.firestore.v1.Firestore/Write/channel HTTP/1.1\r\nHost: x\r\nContent-Length: 9\r\n\r\na');
  await new Promise((done) => setTimeout(done, 50));
  socket.resetAndDestroy();
  // A rejection that nobody handles would end the run.
  await new Promise((done) => setTimeout(done, 50));
  expect(await post(`/v1/${root}:batchGet`, { documents: [] }, 'ann')).toEqual([]);
});

test('each long text is stored also from a slow line, and sent once', async () => {
  let sent = 0;
  // Passes on 1000 bytes every 25 ms, so a text of 99,999 letters takes about two and a half
  // seconds. Only this direction, from client to server, is slowed and counted.
  async function* slowly(parts: AsyncIterable<Buffer>) {
    for await (const part of parts)
      for (let at = 0; at < part.length; at += 1000) {
        await pause(25);
        sent += 1000;
        yield part.subarray(at, at + 1000);
      }
  }
  const line = createServer((client) => {
    pipeline(client, slowly, connect(server.port, '127.0.0.1'), client).catch(() => {});
  });
  await new Promise<void>((done) => line.listen(0, '127.0.0.1', done));
  const agenda = openClient((line.address() as AddressInfo).port, 'ann').collection('users/ann/agenda');
  for (const id of ['a', 'b']) await agenda.doc(id).set({ text: 'a'.repeat(99_999) });
  // Two texts make about 200,000 bytes, which leaves some 50,000 for everything around them.
  // Sending either of them a second time would exceed that.
  expect(sent).toBeLessThan(250_000);
  line.close();
});

test('an idle channel waits until its last answer was heard', async () => {
  const address = `http://127.0.0.1:${server.port}/google.firestore.v1.Firestore/Write/channel?VER=8`;
  const message = JSON.stringify({ database: 'projects/norim-local/databases/(default)' });
  const opening = new URLSearchParams({ count: '1', ofs: '0', req0___data__: message });
  const answer = await (await fetch(`${address}&RID=1`, { method: 'POST', body: opening })).text();
  const id = /"c","([^"]+)"/.exec(answer)?.[1];
  // AID is the number of the last answer the client has heard. The server may forget answers up to
  // it and must keep those after it.
  const listen = (heard: number) => fetch(`${address}&SID=${id}&RID=rpc&TYPE=xmlhttp&AID=${heard}`);
  const write = new URLSearchParams({ count: '1', ofs: '1', req0___data__: '{"writes":[]}' });
  await fetch(`${address}&SID=${id}&RID=2`, { method: 'POST', body: write });
  // This response ends by itself, but nobody confirms what came in it.
  expect(await (await listen(0)).text()).toContain('streamToken');
  await new Promise((done) => setTimeout(done, 1000));
  // Asking again with 0 says that nothing more has arrived, so after a second of silence the same
  // answer must still be there and the channel mustn't have been closed as idle.
  expect(await (await listen(0)).text()).toContain('streamToken');
  // With 3 the earlier answers are confirmed, and only then does the channel announce its end.
  // Once 4 is confirmed too, the channel no longer exists and the request is refused.
  expect(await (await listen(3)).text()).toContain('"close"');
  expect((await listen(4)).status).toBe(400);
});
