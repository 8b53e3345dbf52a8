/*
 * Runs the access rules through the Firebase client library against a document server that is
 * started once for all tests here. Each test signs in a few people as separate stores, lets them
 * build up folders, tasks or profiles step by step, and checks what goes through and what comes
 * back as permission-denied. The server isn't reset between tests and uids such as "ann" recur, so
 * a test that needs a known profile first overwrites it, while folders get fresh ids from add().
 * Listeners fill arrays in the background, and the tests poll these until the expected entry has
 * arrived.
 */
import firebase from 'firebase/compat/app';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DocumentServer, startDocumentServer } from '../testing/documentServer';
import { openClient, type Store } from '../testing/firestoreClient';

let server: DocumentServer;
beforeAll(async () => {
  server = await startDocumentServer();
});
afterAll(() => server.close());

/**
 * Reads server.port when it is called, so it works only inside tests, after beforeAll has set the
 * server.
 */
const signIn = (uid: string) => openClient(server.port, uid);
const { increment, arrayUnion } = firebase.firestore.FieldValue;
/**
 * Compares the code alone, so the wording of the message may change. As a matcher it also works
 * inside an array, as in [null, DENIED].
 */
const DENIED = expect.objectContaining({ code: 'permission-denied' });

/** As the app does it: the folder, a look at it, then the owner's own records. */
async function makeFolder(store: Store, userId: string, fields = {}) {
  // The given fields come last, so a test can override the defaults as well as add to them.
  const folder = await store.collection('goals').add({ userId, title: 'Garden', totalUsers: 1, ...fields });
  // The creator has no record under "users" yet, so this read has to pass on what the folder
  // itself says.
  expect((await folder.get()).exists).toBe(true);
  await folder.collection('users').doc(userId).set({ status: 'OWNER' });
  await store.collection(`users/${userId}/timeline`).add({ goalId: folder.id, userId, type: 'PRIVATE' });
  return folder;
}

/**
 * Both writes go in one batch and so succeed or fail together: totalUsers can't count somebody
 * whose record was refused. The promise is handed back unawaited in order that callers can expect
 * its rejection.
 */
function join(store: Store, id: string, uid: string) {
  const batch = store.batch();
  batch.set(store.doc(`goals/${id}/users/${uid}`), { status: 'ACCEPTED' });
  batch.update(store.doc(`goals/${id}`), { totalUsers: increment(1) });
  return batch.commit();
}

/** Collects what a listener hears, the failure included. */
function listen(target: firebase.firestore.Query | firebase.firestore.DocumentReference) {
  const heard: unknown[] = [];
  const hear = (value: unknown) => void heard.push(value);
  // Collections are queries too and have "where", which document references lack. The same
  // function takes values and the error, so a refusal stands last in the list.
  if ('where' in target) target.onSnapshot((found) => hear(found.docs.map((each) => each.id)), hear);
  else target.onSnapshot((found) => hear(found.data() ?? null), hear);
  // Returned while still empty and filled later: callers must poll it, not read it at once.
  return heard;
}

test('people invite, join, work together and leave', async () => {
  const [ann, ben, cat] = ['ann', 'ben', 'cat'].map(signIn) as [Store, Store, Store];
  const { id } = await makeFolder(ann, 'ann');
  await expect(join(ben, id, 'ben')).rejects.toEqual(DENIED);
  await expect(ben.doc(`goals/${id}`).get()).rejects.toEqual(DENIED);

  // This record is all that changes between the join refused above and the same join accepted
  // below.
  await ann.doc(`goals/${id}/users/ben`).set({ status: 'PENDING', invitedBy: 'ann' });
  await join(ben, id, 'ben');
  // Steps without an expect are checks as well: a refusal rejects the await and fails the test.
  await ben.doc(`users/ann/goalmates/ben`).set({ userId: 'ben', dateCreated: 1 });
  await ben.doc(`users/ann`).get();
  await ben.collection(`goals/${id}/task`).add({ goalId: id, userId: 'ben', text: 'Dig' });
  // Asking for the folder's own tasks is refused outright, whereas the search over all folders
  // below gives the same person an empty result.
  await expect(cat.collection(`goals/${id}/task`).get()).rejects.toEqual(DENIED);
  // Others' tasks are left out of searches over all folders.
  const all = (store: Store) => store.collectionGroup('task').where('goalId', '==', id).get();
  expect([(await all(ann)).size, (await all(ben)).size, (await all(cat)).size]).toEqual([1, 1, 0]);

  const heard = listen(ben.collection(`goals/${id}/task`));
  // Waits until the listener has been served once. Otherwise it might only start after the
  // leaving, and the refusal wouldn't show that a running listener is cut off.
  await expect.poll(() => heard.length).toBe(1);
  const leaving = ben.batch();
  leaving.delete(ben.doc(`goals/${id}/users/ben`));
  leaving.update(ben.doc(`goals/${id}`), { totalUsers: increment(-1) });
  await leaving.commit();
  await expect.poll(() => heard.at(-1)).toEqual(DENIED);
  // One at the start, plus one for joining, minus one for leaving.
  expect((await ann.doc(`goals/${id}`).get()).get('totalUsers')).toBe(1);
});

test('who looks at an open folder also finds by a search what names them there', async () => {
  const [ann, dan] = ['ann', 'dan'].map(signIn) as [Store, Store];
  const { id } = await makeFolder(ann, 'ann', { access_level: 'PUBLIC' });
  await ann.collection(`goals/${id}/task`).add({ goalId: id, userId: 'ann', text: 'Dig', usersArray: ['dan'] });
  const heard = listen(dan.collection(`goals/${id}/task`));
  // Makes sure that the client holds the task before the search begins.
  await expect.poll(() => heard.length).toBe(1);
  // Without it the client would wait for ever, as it has the task at hand.
  expect((await dan.collectionGroup('task').where('usersArray', 'array-contains', 'dan').get()).size).toBe(1);
});

test('a listener hears nothing more once a folder is closed to it', async () => {
  const [ann, dan] = ['ann', 'dan'].map(signIn) as [Store, Store];
  const folder = await makeFolder(ann, 'ann', { access_level: 'PUBLIC' });
  const heard = [listen(dan.doc(`goals/${folder.id}`)), listen(dan.collection(`goals/${folder.id}/task`))];
  await expect.poll(() => heard.map((each) => each.length)).toEqual([1, 1]);
  await folder.update({ access_level: 'PRIVATE' });
  // Written only after the closing, so this title is a marker: it may not turn up in anything
  // heard.
  await folder.update({ title: 'Secret' });
  await expect.poll(() => heard.map((each) => each.at(-1))).toEqual([DENIED, DENIED]);
  // Looks through all that was heard, not just the last entries, so a leak before the refusal
  // would be found too.
  expect(JSON.stringify(heard)).not.toContain('Secret');
});

test('a document that was missing and comes with foreign content ends its listener', async () => {
  const [ann, dan] = ['ann', 'dan'].map(signIn) as [Store, Store];
  const heard = listen(dan.doc('message_threads/early'));
  await expect.poll(() => heard).toEqual([null]);
  const talk = { userId: 'ann', users_array: ['ann', 'ben'], ann: true, ben: true, totalUsers: 2 };
  await ann.doc('message_threads/early').set({ ...talk, latestComment: 'secret' });
  // The whole list is compared: nothing may come between the missing document and the refusal.
  await expect.poll(() => heard).toEqual([null, DENIED]);
});

test('rights hold in transactions and for counts', async () => {
  const [ann, dan] = ['ann', 'dan'].map(signIn) as [Store, Store];
  await ann.doc('users/ann').set({ name: 'Ann', totalPoints: 5 });
  const { id } = await makeFolder(ann, 'ann');
  const inTransaction = (work: (step: firebase.firestore.Transaction) => Promise<unknown>) => dan.runTransaction(work);
  await expect(inTransaction((step) => step.get(dan.doc(`goals/${id}`)))).rejects.toEqual(DENIED);
  await expect(
    inTransaction(async (step) => step.update(dan.doc('users/ann'), { totalPoints: increment(50) })),
  ).rejects.toEqual(DENIED);
  // Many small steps in one batch are one big step.
  const batch = dan.batch();
  // Ten times 2 are 20 points at once, though a single step of 2 is accepted below.
  for (let i = 0; i < 10; i++) batch.update(dan.doc('users/ann'), { totalPoints: increment(2) });
  await expect(batch.commit()).rejects.toEqual(DENIED);
  await dan.doc('teams/dan_ann').set({ ownerId: 'dan', userId: 'ann' });
  await dan.doc('users/ann').update({ totalPoints: increment(2), teamIds: arrayUnion('dan') });
  // 5 and 2 make 7, which also proves that neither the refused 50 nor any of the refused batch was
  // stored.
  expect((await dan.doc('users/ann').get()).data()).toEqual({ name: 'Ann', totalPoints: 7, teamIds: ['dan'] });
});

test('a deleted folder is closed to everybody, and nobody gets its id', async () => {
  const [ann, ben, eve] = ['ann', 'ben', 'eve'].map(signIn) as [Store, Store, Store];
  // Shared by link, the folder can be joined without the invitation that the first test needed.
  const folder = await makeFolder(ann, 'ann', { isSharedByLink: true });
  await join(ben, folder.id, 'ben');
  await ben.doc(`goals/${folder.id}/task/t`).set({ text: 'Dig', goalId: folder.id });
  const heard = listen(ben.collection(`goals/${folder.id}/task`).where('text', '>', ''));
  await expect.poll(() => heard.at(-1)).toEqual(['t']);

  // On its own the deletion is refused; it passes once the copy under "deleted_goals" has been
  // written.
  await expect(folder.delete()).rejects.toEqual(DENIED);
  // As the app does it: one after the other, without waiting.
  const copied = ann.doc(`deleted_goals/${folder.id}`).set({ userId: 'ann', title: 'Garden', id: folder.id });
  // The copy was already begun on the same client, which sends its writes in order, so it reaches
  // the server before the deletion.
  await Promise.all([copied, folder.delete()]);
  await expect.poll(() => heard.at(-1)).toEqual(DENIED);
  for (const [store, uid] of [
    [ann, 'ann'],
    [ben, 'ben'],
    [eve, 'eve'],
  ] as const) {
    await expect(store.doc(`goals/${folder.id}/task/t`).get()).rejects.toEqual(DENIED);
    // Nobody may take the id again, not even the former owner, since the task below it is still
    // stored.
    await expect(store.doc(`goals/${folder.id}`).set({ userId: uid })).rejects.toEqual(DENIED);
  }
});
