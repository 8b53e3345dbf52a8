/*
 * Runs one backend for the whole file and lets several signed-in people try to read, change or
 * flood what belongs to others, through the Firebase client library, raw REST calls and the
 * offline queue. The tests share that backend with its documents, tree and limits, so folders,
 * accounts and used-up limits carry over from one test to the next. Where later tests need a limit
 * again, it is given back by `limits.forget`. Direct access through `server.backend` sets up
 * states that a client couldn't write, or looks at what is really stored.
 */
import { hash } from 'node:crypto';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/database';
import 'firebase/compat/firestore';
import 'firebase/compat/storage';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { KINDS } from '@/data/records';
import { DAY, dayInZone, dayText } from '@/dates/rules/days';
import { alertedUsersOf } from '@/tasks/rules/reminderTimes';
import { type RunningBackend, startBackend } from '../app';
import { learnInvitations } from '../learnInvitations';
import { correctRanking } from '../queues/keepingOrder';
import { readSettings } from '../settings';
import { toFields } from '../store/values';
import { mergeOf } from '../store/writes';
import { noteProven } from '../takeOverInvitations';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openTreeClient } from '../testing/treeClient';
import { cameByInvitation } from './people';

let server: RunningBackend;
let ann: Awaited<ReturnType<typeof signUp>>;
let eve: typeof ann;

// Port 0 lets the system pick a free port, which `signUp` then reads from `server.url`, so the
// backend has to run before anybody signs up. The two accounts are made one after the other. Later
// tests take for granted that both exist and stay signed in, and that neither address is proven at
// first.
beforeAll(async () => {
  const folder = temporaryFolder();
  server = await startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'none' }));
  [ann, eve] = [await signUp('ann'), await signUp('eve')];
});
afterAll(async () => {
  // The clients are closed before the server, since their open listeners and sockets would
  // otherwise keep trying to reach it.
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
  // Each service has to be pointed at the local backend before its first use, as the library
  // doesn't switch a service that has begun to talk to its server. The app's `name` keeps the
  // people apart: each has a client, a session and a local state of their own within one process.
  app.auth().useEmulator(server.url);
  app.firestore().useEmulator('127.0.0.1', Number(port));
  app.database().useEmulator('127.0.0.1', Number(port));
  app.storage().useEmulator('127.0.0.1', Number(port));
  const { user } = await app.auth().createUserWithEmailAndPassword(`${name}@example.test`, 'secret1');
  // The token is asked for at each request instead of being kept. The library hands out its cached
  // one until that nears its end or somebody forces a new one, so after `getIdToken(true)` the
  // next call here carries the new claims. A caller may add headers, but `authorization` comes
  // last and wins.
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

/**
 * The folder comes first, then the record that makes Ann its owner. `set` without merge replaces
 * the folder's fields, so an id that several tests use, such as `choir`, `vault` or `fair`, starts
 * again with fresh fields, while members and tasks of an earlier test still lie below it.
 */
async function makeFolder(id: string, fields = {}) {
  await ann.store.doc(`goals/${id}`).set({ userId: ann.uid, title: 'Garden', access_level: 'PRIVATE', ...fields });
  await ann.store.doc(`goals/${id}/users/${ann.uid}`).set({ status: 'OWNER' });
}

/** Eve, by Ann. */
const askIn = (id: string) =>
  server.backend.documents.commit([
    mergeOf(`goals/${id}/users/${eve.uid}`, { status: 'ACCEPTED', invitedBy: ann.uid }),
  ]);

/**
 * Builds a rule in the name of the given person. The trigger is as bare as the tests allow, and
 * each test passes just the action on which it turns.
 */
const ruleOf = ({ uid }: typeof ann, action: object) => ({
  createdBy: uid,
  humanReadableString: 'when …',
  trigger: { property: {} },
  action,
});

// Eve listens while the link is still on, so that she has an open listener when the folder closes.
// Asking for the drawing anew would show only that new readers are refused; here a listener that
// was once allowed has to end as well.
test('a private board can neither be read nor drawn on, and ends for those it is closed to', async () => {
  await makeFolder('board', { isSharedByLink: true });
  await ann.tree.ref('board/board').update({ nodesAndConnections: '[1]' });
  const heard: unknown[] = [];
  eve.tree.ref('board/board/nodesAndConnections').on(
    'value',
    (value) => void heard.push(value.val()),
    (error: Error) => void heard.push(error.message),
  );
  await expect.poll(() => heard).toEqual(['[1]']);
  await expect(eve.tree.ref('board/board').update({ nodesAndConnections: '[]' })).rejects.toThrow(/denied/i);

  // The link is switched off, and that write awaited, before Ann draws again. `[2]` must therefore
  // not reach Eve: the last thing that she hears is the refusal, and the final check looks through
  // all that she has heard, not just the last entry.
  await ann.store.doc('goals/board').update({ isSharedByLink: false });
  await ann.tree.ref('board/board').update({ nodesAndConnections: '[2]' });
  await expect.poll(() => heard.at(-1)).toMatch(/denied/i);
  expect(JSON.stringify(heard)).not.toContain('[2]');
});

// Eve puts her own ACCEPTED record into the public folder, with nobody named as having asked her.
// Such a member sees the whiteboard but doesn't change it, be it at the drawing itself or one
// level above, and a removal counts as a change just as a new value does.
test('whoever joins a folder that is open to all sees its whiteboard as visitors do, and draws once they are asked in', async () => {
  const drawn = '{"nodes":[1]}';
  const place = 'mural/board/nodesAndConnections';
  await makeFolder('mural', { access_level: 'PUBLIC' });
  await ann.tree.ref(place).set(drawn);
  await eve.store.doc(`goals/mural/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  for (const path of [place, 'mural/board']) await expect(eve.tree.ref(path).remove()).rejects.toThrow(/denied/i);
  // The same change once more as a job of the offline queue, which carries tree paths under
  // `entries`. An empty `accepted` isn't proof enough, so the drawing is read again afterwards and
  // must still be what Ann has set.
  const entries = [{ path: place, value: '{}' }];
  const storedJobs = [{ type: KINDS.bundle.jobType, item: { id: 'clear', timestamp: 1, entries } }];
  const body = JSON.stringify({ userId: eve.uid, storedJobs });
  const headers = { 'content-type': 'application/json' };
  expect(await (await eve.ask('/offline-sync/', { method: 'POST', headers, body })).json()).toMatchObject({
    accepted: [],
  });
  expect((await eve.tree.ref(place).get()).val()).toBe(drawn);
  // This goes straight to the stored documents, past the rules that a client's write meets, and
  // adds `invitedBy` to the record that Eve already has. With it a write to the same place is
  // taken, which shows that the refusals came from how she joined and not from a wrong path.
  askIn('mural');
  await eve.tree.ref(place).set('{}');
});

// A resumable upload has two requests: one that opens it under a name and one that brings the
// bytes. Eve opens hers while the name is free, Ann then stores a file there, and Eve's second
// request must end with 403. So whether a name is taken has to be checked again at the end, not
// just when the upload begins.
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

  // At the same moment.
  const facts = { name: `${name}-2`, type: 'text/plain', cache: '' };
  // Both puts are started before either is awaited. Which one wins isn't settled, so the outcomes
  // are sorted before they are compared: exactly one may be stored, and the other has to fail
  // instead of replacing it.
  const puts = [ann, eve].map(({ uid }) => server.backend.objects.put(facts, uid, Buffer.from(uid)));
  expect((await Promise.allSettled(puts)).map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
});

// Kit has an open invitation by Ann, and Eve, who is in the folder too, sends hers over it again
// and again. `lastUpdated` differs from call to call, so that none falls away as a mere
// repetition. The first goes through; of 300 more at once at least one has to meet the limit,
// because `Promise.all` rejects with the first failure.
test('nobody keeps somebody from answering an invitation by asking them again without end', async () => {
  const kit = await signUp('kit');
  await makeFolder('choir', { isSharedByLink: true });
  const place = `goals/choir/users/${kit.uid}`;
  await ann.store.doc(place).set({ status: 'PENDING', invitedBy: ann.uid });
  await eve.store.doc(`goals/choir/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const askAgain = (lastUpdated: number) =>
    eve.store.doc(place).set({ status: 'PENDING', invitedBy: eve.uid, lastUpdated });
  await askAgain(0);
  await expect(Promise.all(Array.from({ length: 300 }, (_, n) => askAgain(n + 1)))).rejects.toThrow(/Too many/);
  // This limit is kept per sender and receiver. What Eve has used up is given back, as she sends
  // notices in later tests too.
  server.backend.limits.forget('notice', `${eve.uid} `);
});

// Eve gets 200 large records and 90 small ones into the archive, and the next 100 large ones are
// refused. A batch is taken or refused as one, so nothing of that last one is stored. The refusal
// has to hit her alone: Ann, who owns the folder, stores 400 right after it and isn't held up by
// what Eve has used.
test('nobody buries what others have archived, where no page shows all of it and nobody can clear it', async () => {
  await makeFolder('vault', { isSharedByLink: true });
  await eve.store.doc(`goals/vault/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const old = { goalId: 'vault', text: 'Old', dateArchived: Date.now() };
  const archive = (who: typeof ann, count: number, more = {}) => {
    const batch = who.store.batch();
    for (let n = 0; n < count; n++) batch.set(who.store.collection('archived_tasks').doc(), { ...old, ...more });
    return batch.commit();
  };
  const long = { details: 'x'.repeat(9000), files: 'x'.repeat(30_000) };
  for (let n = 0; n < 2; n++) await archive(eve, 100, long);
  await archive(eve, 90);
  await expect(archive(eve, 100, long)).rejects.toThrow(/Too many/);
  await archive(ann, 400);
  server.backend.limits.forget('archived', eve.uid);
});

// Ann has invited Eve's account, whose address is still unproven. Until that changes the folder
// stays closed and the invitation can't be accepted, while Eve can read her own record in it. The
// code from the mail has to make the difference, and it counts for no other account than the one
// that asked for it.
test('an invitation opens a folder to who has proven the address, and to nobody else', async () => {
  await makeFolder('invited');
  await ann.store.doc(`goals/invited/users/${eve.uid}`).set({ status: 'PENDING', invitedBy: ann.uid });
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = eve.store.doc('goals/invited');
  const record = folder.collection('users').doc(eve.uid);
  await expect(folder.get()).rejects.toThrow(/permission/i);
  await expect(record.set({ status: 'ACCEPTED' }, { merge: true })).rejects.toThrow(/permission/i);
  // Two requests were refused, a read and a write, yet just the write leaves a line in the log.
  // The spy is removed right after, so that warnings of the later steps show again.
  expect(log.mock.calls).toEqual([[`Refused to write "goals/invited/users/${eve.uid}"`]]);
  log.mockRestore();
  // From this the app knows that a code would help.
  expect((await record.get()).data()).toMatchObject({ status: 'PENDING' });

  const ask = async (name: string, request: object, who = eve) => {
    const body = JSON.stringify(request);
    return (await who.ask(`/norim-local/us-central1/${name}`, { method: 'POST', body })).json();
  };
  const email = 'eve@example.test';
  // `ask` returns the JSON of the reply and doesn't look at the HTTP status, as a refusal is told
  // by `error` in the body. Ann can't have a code sent to Eve's address. After Eve's own request a
  // mail lies in the outbox, whose first entry is searched for six digits between two tags.
  expect(await ask('sendVerificationCode', { email, purpose: 'PROVE_EMAIL' }, ann)).toHaveProperty('error');
  await ask('sendVerificationCode', { email, purpose: 'PROVE_EMAIL' });
  const [{ html }] = await (await fetch(`${server.url}/outbox.json?to=${email}`)).json();
  const code = />(\d{6})</.exec(html)?.[1];
  // For somebody else who knows the code it is none.
  expect(await ask('checkVerificationCode', { email, code }, ann)).toEqual({ isValid: false });
  expect([ann, eve].map(({ uid }) => server.backend.accounts.get(uid)?.isVerified)).toEqual([false, false]);
  expect(await ask('checkVerificationCode', { email, code })).toEqual({ isValid: true });

  // Proving the address changes the account on the server, not what the client knows. `reload`
  // fetches the account anew, and the forced token carries the new claim. The requests below go
  // out with that token, which is why the folder opens without signing in again.
  await eve.user.reload();
  expect(eve.user.emailVerified).toBe(true);
  expect((await eve.user.getIdTokenResult(true)).claims.email_verified).toBe(true);
  expect((await folder.get()).data()).toMatchObject({ title: 'Garden' });
  await record.set({ status: 'ACCEPTED' }, { merge: true });
});

const { arrayUnion, arrayRemove } = firebase.firestore.FieldValue;

/** Two writes, as the app makes them for "add to my team". */
const askIntoTeam = (who: typeof ann, other: { uid: string }) =>
  who.store
    .batch()
    .set(who.store.doc(`teams/${who.uid}_${other.uid}`), { ownerId: who.uid, userId: other.uid })
    .set(who.store.doc(`users/${who.uid}`), { teamIds: arrayUnion(other.uid) }, { merge: true })
    .update(who.store.doc(`users/${other.uid}`), { teamIds: arrayUnion(who.uid) })
    .commit();

/** What the backend answers to somebody who wants to know when another person is busy. */
const busyTimes = async (who: typeof ann, other: { uid: string }) => {
  // 403 and 200 serve in many tests below as the sign of whether two people are linked: whoever
  // isn't gets refused. The span asked for is a single second from now, since the status matters
  // here and not what is found.
  const body = JSON.stringify({ userId: other.uid, minTime: Date.now(), maxTime: Date.now() + 1000 });
  return (await who.ask('/norim-local/us-central1/getGCalendarEventsV3', { method: 'POST', body })).status;
};
/**
 * The key is the current millisecond, so two events sent to the same person within one would share
 * a place.
 */
const sendEvent = (who: typeof ann, other: { uid: string }) =>
  who.tree.ref(`pending_events/${other.uid}/pending_events/${Date.now()}`).set('{}');

// The account `paul` has an address that nobody has proven, so it may not belong to the person who
// was meant. Ann asks it into two folders, once with a notice written by her client and once
// without. Both must show up as the same kind of notice and without a folder id, so that nothing
// tells them apart by where they lead.
test('who signed up with somebody’s address isn’t told of which folder its owner was asked into, which a link may open later', async () => {
  const thief = await signUp('paul');
  const notices = thief.store.collection(`users/${thief.uid}/notifications`);
  const ask = async (id: string, ...told: object[]) => {
    await makeFolder(id);
    const batch = ann.store.batch();
    batch.set(ann.store.doc(`goals/${id}/users/${thief.uid}`), { status: 'PENDING', invitedBy: ann.uid });
    for (const notice of told) batch.set(ann.store.collection(notices.path).doc(), notice);
    await batch.commit();
  };
  const text = "Ann invited you to their folder: 'Salaries'";
  const news = { userId: ann.uid, type: 'GOAL_INVITE', isRead: false, text, dateCreated: Date.now() };
  await ask('salaries', { ...news, goalId: 'salaries' });
  // An early app leaves it to the backend.
  await ask('layoffs');
  const { docs } = await notices.get();
  expect(docs.map((each) => [each.get('type'), each.get('goalId')])).toEqual(
    Array(2).fill(['GOAL_INVITE_UNPROVEN', undefined]),
  );
  // Leaving out `goalId` isn't enough: the folder's name must not stand in another field, nor may
  // a query with a range on `goalId` give away by its hits what the notice hides.
  // `unproven_notices` below the same profile is closed to this account as well.
  expect(JSON.stringify(docs.map((each) => each.data()))).not.toMatch(/salaries|layoffs|garden/i);
  expect((await notices.where('goalId', '>=', 's').get()).size).toBe(0);
  await expect(thief.store.collection(`users/${thief.uid}/unproven_notices`).get()).rejects.toThrow(/permission/i);

  await ask('raffle', { ...news, goalId: 'raffle' });
  expect((await notices.get()).size).toBe(3);
  // They couldn't find out either that it was taken back.
  await ann.store.doc(`goals/raffle/users/${thief.uid}`).delete();
  // The third invitation was taken back by deleting the member record, and its notice has gone
  // along: three have become two.
  expect((await notices.get()).size).toBe(2);

  const statusIn = async (id: string) => (await ann.store.doc(`goals/${id}/users/${thief.uid}`).get()).get('status');
  // The notice that Ann's client didn't write has another `dateCreated`, which is how the one
  // about `layoffs` is picked. Removing it counts as declining: that member record disappears,
  // while the one in `salaries` still waits.
  await docs.find((each) => each.get('dateCreated') !== news.dateCreated)?.ref.delete();
  expect([await statusIn('salaries'), await statusIn('layoffs')]).toEqual(['PENDING', undefined]);
  // Once the address is proven, what is left turns into the full notice with its folder. Just one
  // comes back, since `raffle` was withdrawn and `layoffs` declined before.
  await noteProven(server.backend, thief.uid, 'paul@example.test');
  expect((await notices.get()).docs.map((each) => each.data())).toMatchObject([{ ...news, goalId: 'salaries' }]);
});

// Ann's day is stored directly with 17 points and 5 tasks done. In Firestore's protocol a
// transform answers with the value it leads to, so an increment by 0 would read the figures
// without changing them. Eve may give points, and thus send the transform, but each result has to
// come back as null.
test('whoever gives somebody a point learns nothing of their day', async () => {
  const day = dayText(dayInZone('UTC')(Date.now()));
  const place = `users/${ann.uid}/actions/${day}`;
  await server.backend.data.change(async (change) => change.set(place, { totalPoints: 17, totalTasksDone: 5 }));
  const root = 'projects/norim-local/databases/(default)/documents';
  const updateTransforms = ['totalPoints', 'totalTasksDone'].map((fieldPath) => ({
    fieldPath,
    increment: { integerValue: '0' },
  }));
  const writes = [{ update: { name: `${root}/${place}` }, updateMask: {}, updateTransforms }];
  const reply = await eve.ask(`/v1/${root}:commit`, { method: 'POST', body: JSON.stringify({ writes }) });
  const nothing = { nullValue: null };
  expect((await reply.json()).writeResults).toMatchObject([{ transformResults: [nothing, nothing] }]);

  // Nor as a phone that asks what has become of its change.
  const item = { id: 'points', timestamp: 1, documents: [{ path: place, fields: { lastUpdatedPoints: Date.now() } }] };
  // The same by the offline queue. The job is accepted, and the reply is compared as a whole, so
  // it may say nothing beyond that, such as how the day looks now.
  const storedJobs = [{ type: KINDS.bundle.jobType, opened: {}, item }];
  const sync = { method: 'POST', body: JSON.stringify({ storedJobs, userId: eve.uid }) };
  const synced = await (await eve.ask(`/offline-sync/?userId=${eve.uid}`, sync)).json();
  expect(synced).toEqual({ accepted: [0], rejected: [], ids: {} });

  // Nor by trying which figure may stand there next.
  const name = `${root}/${place}`;
  // Writing 5 where 5 stands changes nothing, and a `maximum` of 5 wouldn't either. If such a
  // write were taken where others fail, the answer would tell the figure. So the right guess has
  // to be refused in each form tried here: as a plain field, as a transform and as a job in the
  // queue.
  const isTaken = async (change: object) => {
    const body = JSON.stringify({ writes: [{ update: { name }, updateMask: {}, ...change }] });
    return (await eve.ask(`/v1/${root}:commit`, { method: 'POST', body })).ok;
  };
  const fields = { totalTasksDone: 5 };
  expect(
    await isTaken({ update: { name, fields: toFields(fields) }, updateMask: { fieldPaths: Object.keys(fields) } }),
  ).toBe(false);
  const atLeast = { fieldPath: 'totalTasksDone', maximum: { integerValue: '5' } };
  expect(await isTaken({ updateTransforms: [atLeast] })).toBe(false);
  const guess = {
    type: KINDS.bundle.jobType,
    opened: {},
    item: { id: 'guess', timestamp: 2, documents: [{ path: place, fields }] },
  };
  const guessing = { method: 'POST', body: JSON.stringify({ storedJobs: [guess], userId: eve.uid }) };
  expect(await (await eve.ask(`/offline-sync/?userId=${eve.uid}`, guessing)).json()).toMatchObject({ accepted: [] });
});

// The three queries over `task` differ in what the asker must know already. Without a folder, or
// with just Ann's id, they find nothing; with the folder's id, which is what a link holds, they
// find the task. Asking for the folders that are shared by link is refused outright, since the
// result would be a list of those ids.
test('a link opens the folder that it names, and nobody lists what is shared by one', async () => {
  await makeFolder('linked', { isSharedByLink: true });
  await ann.store.doc('goals/linked/task/t').set({ goalId: 'linked', userId: ann.uid, text: 'Call the clinic' });
  const shared = eve.store.collection('goals').where('isSharedByLink', '==', true);
  await expect(shared.get()).rejects.toThrow(/permission/i);
  const tasks = eve.store.collectionGroup('task');
  expect((await tasks.get()).size).toBe(0);
  expect((await tasks.where('userId', '==', ann.uid).get()).size).toBe(0);
  expect((await tasks.where('goalId', '==', 'linked').get()).size).toBe(1);
  expect((await eve.store.doc('goals/linked').get()).get('title')).toBe('Garden');
});

// Eve is named in `bonuses` twice, by a pending invitation and in a task's `usersArray`. A hit
// would hand over the path, and with it the id that opens a folder shared by link. So the search
// has to come back empty there, while her note in the public folder is found.
test('nobody finds a folder that is shared by link by what names them there', async () => {
  await makeFolder('bonuses', { isSharedByLink: true });
  await makeFolder('picnic', { access_level: 'PUBLIC' });
  await eve.store.doc(`goals/picnic/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  await eve.store.doc('goals/picnic/diary/n').set({ goalId: 'picnic', userId: eve.uid, text: 'Cake' });
  // She was asked in, and has signed up with somebody else's address.
  await ann.store.doc(`goals/bonuses/users/${eve.uid}`).set({ status: 'PENDING', invitedBy: ann.uid });
  const task = { goalId: 'bonuses', userId: ann.uid, text: 'Add them up', usersArray: [eve.uid] };
  await ann.store.doc('goals/bonuses/task/t').set(task);
  const find = async (collection: string, ...where: [string, '==' | 'array-contains', string]) =>
    (
      await eve.store
        .collectionGroup(collection)
        .where(...where)
        .get()
    ).docs.map(({ ref }) => ref.path);
  const own = () => find('diary', 'userId', '==', eve.uid);
  expect(await find('task', 'usersArray', 'array-contains', eve.uid)).toEqual([]);
  expect(await own()).toEqual(['goals/picnic/diary/n']);

  // Eve's note now moves into `bonuses` in one batch, set in one place and deleted in the other.
  // Read back through Ann, `userId` still names Eve. That shows that the empty result at the end
  // comes from the search leaving the note out, and not from the note having lost its author.
  const moving = ann.store.batch();
  const formerPlaces = [{ goalId: 'picnic', id: 'n' }];
  moving.set(ann.store.doc('goals/bonuses/diary/m'), {
    goalId: 'bonuses',
    userId: eve.uid,
    text: 'Cake',
    formerPlaces,
  });
  moving.delete(ann.store.doc('goals/picnic/diary/n'));
  await moving.commit();
  expect((await ann.store.doc('goals/bonuses/diary/m').get()).get('userId')).toBe(eve.uid);
  expect(await own()).toEqual([]);
});

// The history is asked for at three depths. A single entry and its `array` are refused, since they
// hold the old value, while the list above them is given with `array` left out. `dateCreated`
// wasn't stored with the entry: the 1 equals the key under which it stands.
test('strangers read what has happened to a task, and not what it said before its folder was opened', async () => {
  await makeFolder('garage', { access_level: 'PUBLIC' });
  await ann.store.doc('goals/garage/task/t').set({ goalId: 'garage', userId: ann.uid, text: 'Open the door' });
  const change = { changedProp: 'details', oldValue: 'The code is 4711', newValue: null };
  const place = `task_history/garage/t`;
  await ann.tree.ref(`${place}/1`).set({ userId: ann.uid, text: 'Modified Details', array: [change] });
  for (const hidden of [`${place}/1`, `${place}/1/array`])
    await expect(eve.tree.ref(hidden).once('value')).rejects.toThrow(/denied/i);
  // Phones of earlier versions ask for all.
  for (const asked of [eve.tree.ref(place), eve.tree.ref(place).orderByKey().limitToLast(9)]) {
    // The whole list and a query for the last nine by key have to give the same reduced entry. If
    // the array were cut out of plain reads alone, the query would still bring it.
    const found = (await asked.once('value')).val();
    expect(Object.values(found)).toEqual([{ userId: ann.uid, text: 'Modified Details', dateCreated: 1 }]);
  }
});

// Several places keep what a task once said: its older version under OLD_TASKS, the run of a rule,
// two histories in the tree and the whiteboard's own history. The number 4711 is put into each, as
// text and for the task also as a plain `duration`, so that one search through what Eve gets
// covers them together.
test('whoever joins a folder doesn’t read what was taken out of its tasks before', async () => {
  await makeFolder('vault', { isSharedByLink: true });
  const at = (path: string, who = ann) => who.store.doc(`goals/vault/${path}`);
  const task = { goalId: 'vault', userId: ann.uid, text: 'Door', details: 'The code is 4711', duration: 4711 };
  await at('task/t').set(task);
  await at('OLD_TASKS/t').set(task);
  await at('automations/r').set(ruleOf(ann, { typeCode: 'x' }));
  await at('automations/r/history/h').set({ task, taskId: 't', ranBy: ann.uid, dateCreated: 1 });
  const array = [{ changedProp: 'details', oldValue: task.details, newValue: null }];
  // Early apps tell the same of the whole folder.
  const histories = ['task_history/vault/t', 'board_history/vault'];
  for (const place of histories)
    await ann.tree
      .ref(`${place}/1`)
      .set({ userId: ann.uid, text: 'Modified', dateCreatedFormatted: '12-30-2026', array });
  await ann.tree.ref('vault/board').update({ nodesAndConnections: '[]', history: '["4711"]' });
  await at('task/t').update({ details: '', duration: 0 });
  // Ann has emptied the task, but the older version stays whole for her. What Eve gets below is
  // thus cut on reading and hasn't been removed from the store.
  expect((await at('OLD_TASKS/t').get()).data()).toEqual(task);

  await at(`users/${eve.uid}`, eve).set({ status: 'ACCEPTED' });
  const version = at('OLD_TASKS/t', eve);
  const runs = eve.store.collection('goals/vault/automations/r/history');
  // Gathers in one list what Eve reads from the version, the runs and the two histories, so that
  // it can be searched as one text, both before and after her own change of the version.
  const seen = async () => [
    (await version.get()).data(),
    (await runs.orderBy('dateCreated', 'desc').get()).docs.map((each) => each.data()),
    ...(await Promise.all(histories.map(async (place) => (await eve.tree.ref(place).once('value')).val()))),
  ];
  // Early apps show the day as it stands there.
  expect(JSON.stringify(await seen())).toMatch(/Door(.*12-30-2026.*Modified){2}/);
  expect(JSON.stringify(await seen())).not.toContain('4711');
  expect((await eve.tree.ref('vault/board/nodesAndConnections').once('value')).val()).toBe('[]');
  // The drawing is open to Eve, but its history isn't, and neither is the node above both, since
  // that would contain the history.
  for (const place of ['vault/board/history', 'vault/board'])
    await expect(eve.tree.ref(place).once('value')).rejects.toThrow(/denied/i);
  // Nor letter by letter, or by what a change of it answers.
  for (const guess of [version.parent.where('details', '>=', 'The'), runs.where('task.details', '>=', 'The')])
    await expect(guess.get()).rejects.toThrow(/permission/i);
  await expect(version.update({ duration: firebase.firestore.FieldValue.increment(0) })).rejects.toThrow(/permission/i);
  // Nor by guesses, of which the wrong ones would change nothing.
  const documents = 'projects/norim-local/databases/(default)/documents';
  const call = async (method: string, body: object) =>
    (await eve.ask(`/v1/${documents}:${method}`, { method: 'POST', body: JSON.stringify(body) })).json();
  const [{ found }] = await call('batchGet', { documents: [`${documents}/${version.path}`] });
  const { name, updateTime } = found;
  // Two writes in one commit: the first puts a guess into `duration`, the second demands that the
  // record still has the `updateTime` read before. If a right guess counted as no change, the time
  // would stay and the commit pass, while a wrong one would fail. Both must therefore get the same
  // answer.
  const guess = (duration: number) => [
    { update: { name, fields: toFields({ duration }) }, updateMask: { fieldPaths: ['duration'] } },
    { verify: name, currentDocument: { updateTime } },
  ];
  const [wrong, right] = [await call('commit', { writes: guess(1) }), await call('commit', { writes: guess(4711) })];
  expect(right).toEqual(wrong);
  // Their own app notes there which rules it runs, and then they are who wrote it last.
  await version.set({ begunRules: ['r'], subTasks: [] }, { merge: true });
  expect((await version.get()).data()).toMatchObject({ text: 'Door', begunRules: ['r'] });
  // Eve's merge has been taken, and the version still says what it said. Having written it last
  // must not turn into a right to see the parts that were removed, hence the search once more.
  expect(JSON.stringify(await seen())).not.toContain('4711');
});

// Four tasks get one comment each, stored both below the task and in the folder's common history,
// where the position in the list, 0 to 3, is the key. Then one is archived, one moves to another
// folder and one is deleted. What was said of the last two must not be readable to somebody who
// joins `loft` afterwards.
test('whoever joins a folder doesn’t read what was said of tasks that had left it before', async () => {
  await makeFolder('loft', { isSharedByLink: true });
  await makeFolder('crypt', { isSharedByLink: true });
  const at = (path: string) => ann.store.doc(`goals/${path}`);
  const talk = 'task_comments/loft';
  const say = (taskId: string, moment: number) => {
    const comment = { userId: ann.uid, text: `Of ${taskId}`, taskId };
    return ann.tree.ref().update({ [`${talk}/${taskId}/1`]: comment, [`board_history/loft/${moment}`]: comment });
  };
  for (const [moment, id] of ['here', 'archived', 'moved', 'gone'].entries()) {
    await at(`loft/task/${id}`).set({ goalId: 'loft', userId: ann.uid, text: id });
    await say(id, moment);
  }
  await ann.store.doc('archived_tasks/archived').set({ goalId: 'loft', userId: ann.uid, text: 'archived' });
  const moving = ann.store.batch();
  const places = { formerPlaces: [{ id: 'moved', goalId: 'loft' }] };
  moving.set(at('crypt/task/now'), { goalId: 'crypt', userId: ann.uid, text: 'moved', ...places });
  // The new task is set and the old one deleted in one commit, with `formerPlaces` naming where it
  // was. Together these make it a move, and not a deletion next to an unrelated new task.
  await moving.delete(at('loft/task/moved')).commit();
  for (const id of ['archived', 'gone']) await at(`loft/task/${id}`).delete();

  const read = async (who: typeof ann, path: string) =>
    Object.values<{ text: string }>((await who.tree.ref(path).once('value')).val() ?? {}).map(({ text }) => text);
  const join = (id: string) => eve.store.doc(`goals/${id}/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  await join('loft');
  for (const place of ['', '/gone', '/moved']) await expect(read(eve, talk + place)).rejects.toThrow(/denied/i);
  // Eve gets four entries, as Ann does, but the two about tasks that have left say `Modified` in
  // place of their words. The list of comments as a whole was refused to her above, since it would
  // contain those of the task that is gone.
  expect(await read(eve, 'board_history/loft')).toEqual(['Of here', 'Of archived', 'Modified', 'Modified']);
  expect(await read(ann, 'board_history/loft')).toEqual(['Of here', 'Of archived', 'Of moved', 'Of gone']);
  // Nor by putting something else in its place.
  const other = { goalId: 'loft', userId: eve.uid, text: 'x' };
  // Comments hang on the folder and on the id of a task. If Eve could make a new record under the
  // id `gone`, she would have a task there, and with it what was said of the old one. So the id
  // can't be given again, be it to a task, a note or something in the archive.
  for (const place of ['goals/loft/task/gone', 'goals/loft/diary/gone', 'archived_tasks/gone'])
    await expect(eve.store.doc(place).set(other)).rejects.toThrow(/anew/);
  // With the task, where that is open to them, too.
  await join('crypt');
  // `moved` is asked for under its old folder and id. It was denied before and opens once Eve is
  // in `crypt`, where the task lies now.
  for (const id of ['here', 'archived', 'moved']) expect(await read(eve, `${talk}/${id}`)).toEqual([`Of ${id}`]);
  const bringingBack = eve.store.batch().set(eve.store.doc('goals/loft/task/archived'), other);
  await bringingBack.delete(eve.store.doc('archived_tasks/archived')).commit();
  // Early apps take it out of the archive first, and bring it back then.
  const [task, archived] = [eve.store.doc('goals/loft/task/archived'), eve.store.doc('archived_tasks/archived')];
  // Each pair is a record to set and one to delete: first into the archive and out of the folder,
  // then out of the archive with nothing set. For a moment the task lies in neither place, and it
  // must still be possible to put it back under its id, unlike one that was deleted.
  for (const [to, from] of [[archived, task] as const, [null, archived] as const]) {
    await to?.set(other);
    await from.delete();
  }
  await task.set(other);
  // Their app may follow a task that is on its way.
  expect(await read(eve, `${talk}/new`)).toEqual([]);
});

// Kim moves Eve's task from `gable` to `den` and then leaves `gable`. Eve is in both folders and
// asks for her comment at its first place. Her access there must not hang on whether the person
// who did the move is still a member.
test('people read on what they have said of a task once whoever moved it has left its old folder', async () => {
  const kim = await signUp('kim-of-den');
  const [gable, den] = ['goals/gable', 'goals/den'];
  await makeFolder('gable', { isSharedByLink: true });
  await kim.store.doc(den).set({ userId: kim.uid, title: 'Den', access_level: 'PRIVATE', isSharedByLink: true });
  for (const [who, folder] of [[eve, gable] as const, [kim, gable] as const, [eve, den] as const])
    await who.store.doc(`${folder}/users/${who.uid}`).set({ status: 'ACCEPTED' });
  const task = { userId: eve.uid, text: 'Roof' };
  await eve.store.doc(`${gable}/task/roof`).set({ ...task, goalId: 'gable' });
  const talk = eve.tree.ref('task_comments/gable/roof');
  await talk.child('1').set({ userId: eve.uid, text: 'It leaks', taskId: 'roof' });
  const formerPlaces = [{ id: 'roof', goalId: 'gable' }];
  const moving = kim.store.batch().set(kim.store.doc(`${den}/task/now`), { ...task, goalId: 'den', formerPlaces });
  await moving.delete(kim.store.doc(`${gable}/task/roof`)).commit();

  await kim.store.doc(`${gable}/users/${kim.uid}`).delete();
  const left = () => server.backend.data.find({ collection: 'backend_left_folders' });
  // What follows when somebody leaves may go on after the deletion is answered.
  // `backend_left_folders` running empty is the sign that it is done; reading earlier could meet a
  // state in between.
  await expect.poll(left).toEqual([]);
  expect((await talk.once('value')).numChildren()).toBe(1);
});

// Lee's task goes to the next folder before Eve joins the old one, so she was in no folder with it
// while its comments were written. She is then out of the old one, by her own hand or by Ann's,
// and joins the next, whose link is closed after that. When Lee leaves the old folder too, the
// comments must not turn up for her under the task's new place.
test.each(['is put out of', 'leaves'])(
  'whoever comes by a folder’s link and %s it reads nowhere else what was said of a task that had left before',
  async (how) => {
    const name = how === 'leaves' ? 'gazebo' : 'pavilion';
    const lee = await signUp(`lee-of-${name}`);
    const [old, next] = [`goals/${name}`, `goals/next-to-${name}`];
    await makeFolder(name, { isSharedByLink: true });
    await lee.store.doc(next).set({ userId: lee.uid, title: 'Next', access_level: 'PRIVATE', isSharedByLink: true });
    const join = (who: typeof lee, folder: string) =>
      who.store.doc(`${folder}/users/${who.uid}`).set({ status: 'ACCEPTED' });
    await join(lee, old);
    const task = { userId: lee.uid, text: 'Roof' };
    await lee.store.doc(`${old}/task/roof`).set({ ...task, goalId: name });
    await lee.tree.ref(`task_comments/${name}/roof/1`).set({ userId: lee.uid, text: 'It leaks', taskId: 'roof' });
    const formerPlaces = [{ id: 'roof', goalId: name }];
    const moving = lee.store
      .batch()
      .set(lee.store.doc(`${next}/task/now`), { ...task, goalId: `next-to-${name}`, formerPlaces });
    await moving.delete(lee.store.doc(`${old}/task/roof`)).commit();

    await join(eve, old);
    // Both ways delete the same record; what differs is who does it. The folder names depend on it
    // as well, so that the two runs share none on the common backend.
    await (how === 'leaves' ? eve : ann).store.doc(`${old}/users/${eve.uid}`).delete();
    await join(eve, next);
    await lee.store.doc(next).update({ isSharedByLink: false });
    await lee.store.doc(`${old}/users/${lee.uid}`).delete();
    const left = () => server.backend.data.find({ collection: 'backend_left_folders' });
    await expect.poll(left).toEqual([]);
    expect((await eve.tree.ref(`task_comments/next-to-${name}/now`).once('value')).val()).toBeNull();
  },
);

// The client library doesn't let a caller choose the hash of a write, so a bare connection to the
// tree is used. With `h` a put is taken if the stored value has that hash, which for a text is the
// SHA-1 of `string:` and the text. As `d` is the very value guessed, a right guess would change
// nothing and yet be answered differently from a wrong one.
test('whoever joins a whiteboard finds out by no guess what was taken off it before', async () => {
  await makeFolder('atelier', { isSharedByLink: true });
  const history = (code: number) => `["EMPTY",{"nodes":[{"id":"n","text":"The code is ${code}"}]}]`;
  await ann.tree.ref('atelier/board').update({ nodesAndConnections: '[]', history: history(4711) });
  await eve.store.doc(`goals/atelier/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const tree = await openTreeClient(server.url, await eve.user.getIdToken());
  const writeOver = (part: string, known: string) =>
    tree.ask('p', { p: `/atelier/board/${part}`, d: known, h: hash('sha1', `string:${known}`, 'base64') });
  // A right and a wrong guess at the history get one and the same answer. The drawing, which Eve
  // may read and whose value she knows, answers `ok`, so the hash is built correctly and the test
  // doesn't pass by a malformed request.
  expect(await writeOver('history', history(4711))).toBe(await writeOver('history', history(4712)));
  expect(await writeOver('nodesAndConnections', '[]')).toBe('ok');
  tree.close();
});

// `hidden` is what is stored: Ann's ticks and a relation to a task in `ward`, a folder closed to
// Eve. `wrong` has the same shape with another day and another task. The checks below compare how
// the two are answered.
test('nobody finds out by guesses on which days others have ticked a task off, or to which they have related it elsewhere', async () => {
  await makeFolder('ward');
  await makeFolder('errands', { access_level: 'PUBLIC' });
  const [task, ticks] = [ann.store.doc('goals/errands/task/t'), `${ann.uid}_completions`];
  const relationTo = (taskId: string) => [{ taskId, goalId: 'ward' }];
  const hidden = { [ticks]: ['12-28-2026'], dependenciesArray: relationTo('infusion') };
  const wrong = { [ticks]: ['12-29-2026'], dependenciesArray: relationTo('x-ray') };
  await task.set({ goalId: 'errands', userId: ann.uid, text: 'Iron', isRecurrent: true, ...hidden });
  const documents = 'projects/norim-local/databases/(default)/documents';
  const call = async (method: string, body: object) =>
    (await eve.ask(`/v1/${documents}:${method}`, { method: 'POST', body: JSON.stringify(body) })).json();
  const read = async () => (await call('batchGet', { documents: [`${documents}/${task.path}`] }))[0].found;
  const { name, updateTime } = await read();
  // Sends the guess together with the demand that the record's `updateTime` is unchanged. Were a
  // value that stands there already treated as no change, this commit would pass for the right one
  // alone. What is returned is the `error`, or undefined if there was none.
  const guess = async (field: string, value: unknown) => {
    const update = { name, fields: toFields({ [field]: value }) };
    const writes = [
      { update, updateMask: { fieldPaths: [field] } },
      { verify: name, currentDocument: { updateTime } },
    ];
    return (await call('commit', { writes })).error;
  };
  const guessAll = async (fields: object) =>
    Promise.all(Object.entries(fields).map(([field, value]) => guess(field, value)));
  // Asked once as a stranger to the open folder and once more after Eve has joined, because a
  // member may write what a stranger may not, and so could get other answers.
  expect(await guessAll(hidden)).toEqual(await guessAll(wrong));
  await eve.store.doc(`goals/errands/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  expect(await guessAll(hidden)).toEqual(await guessAll(wrong));
  await eve.store.doc(task.path).update(wrong);
  // Eve's update is taken without an error, but it leaves the values as they were and `updateTime`
  // too. A new time would have told her that her values differ from those stored.
  expect((await read()).updateTime).toBe(updateTime);
  expect((await task.get()).data()).toMatchObject(hidden);
});

// The text begins with an address where a name is expected. Eve, who isn't in this public folder,
// can read the folder itself, but gets null for this field instead of the sentence.
test('no stranger reads the address of who works in an open folder, also where an early app takes it for their name', async () => {
  await makeFolder('allotment', { access_level: 'PUBLIC' });
  const folder = ann.store.doc('goals/allotment');
  const readAs = async () => (await eve.store.doc(folder.path).get()).get('lastUpdateDesc');
  await folder.update({ lastUpdateDesc: 'ann@example.test added a new task' });
  expect(await readAs()).toBeNull();
});

// The post is read by its author and by Eve. For the folder that is shared by link Eve gets no
// `goalId`, since the id alone would open it; for the public one both get it.
test('a post names its folder to others only if that is for all', async () => {
  await makeFolder('family', { isSharedByLink: true });
  await makeFolder('hikes', { access_level: 'PUBLIC' });
  const readPost = async (goalId: string) => {
    const path = `posts/about ${goalId}`;
    await ann.store.doc(path).set({ userId: ann.uid, title: 'Our way', isIncognito: false, goalId });
    return Promise.all([ann, eve].map(async ({ store }) => (await store.doc(path).get()).get('goalId')));
  };
  expect(await readPost('family')).toEqual(['family', undefined]);
  // Letter by letter, one could find it out.
  const known = eve.store.collection('posts').where('isIncognito', '==', false);
  // Both queries ask for posts by `goalId` from a given letter on. Even with the field left out of
  // the result, whether the post is among the hits would narrow its value down, so the query
  // itself has to be refused.
  for (const guess of [known.where('goalId', '>=', 'f'), known.orderBy('goalId').startAt('f')])
    await expect(guess.get()).rejects.toThrow(/permission/i);
  expect(await readPost('hikes')).toEqual(['hikes', 'hikes']);
});

// Eve first sets a counter to 1, then to 1 + 3 × 2^-52, a tiny change. Adding 1 to that doesn't
// come out exactly: doubles just above 2 lie 2^-51 apart, and the sum is rounded up, a little more
// than one above the old value. The increment has to pass all the same, or nobody could like the
// post any longer.
test('nobody closes somebody else’s post to comments and likes by a count that no further one fits', async () => {
  const post = ann.store.doc('posts/open to all');
  await post.set({ userId: ann.uid, title: 'Hello', totalComments: 0, totalLikes: 0 });
  for (const counter of ['totalComments', 'totalLikes']) {
    await eve.store.doc(post.path).update({ [counter]: 1 });
    // One more is 2.000000000000001, which is further away than by one.
    await eve.store.doc(post.path).update({ [counter]: 1 + 3 * Number.EPSILON });
    await eve.store.doc(post.path).update({ [counter]: firebase.firestore.FieldValue.increment(1) });
  }
  // From a little over 2 to 4 is nearly two at once, and that is refused.
  await expect(eve.store.doc(post.path).update({ totalLikes: 4 })).rejects.toThrow(/permission/i);
});

// Eve was asked in and may change the note, including its picture. Ann then publishes what she had
// written, with `body` in the first wording and no picture. The stored post has to match what she
// sent, though it points to a note that says something else by now.
test('a note that a member rewords before it is published puts no words into its author’s post', async () => {
  await makeFolder('market', { access_level: 'PUBLIC' });
  askIn('market');
  const note = { goalId: 'market', userId: ann.uid, text: 'We stay open' };
  await ann.store.doc('goals/market/diary/hours').set(note);
  await eve.store.doc('goals/market/diary/hours').update({ text: 'We close', imageUrl: 'https://x.test/closed.png' });
  const attachment = { attachmentId: 'hours', attachmentCollectionName: 'diary', goalId: 'market' };
  const post = { ...attachment, userId: ann.uid, title: ' ', body: note.text, imageUrl: null };
  await ann.store.doc('posts/hours').set(post);
  expect((await ann.store.doc('posts/hours').get()).data()).toMatchObject(post);
});

// The post carries Ann's words at first, and Eve's update of the note, a second line and a picture
// that is really a text, must stay out of it. From then on note and post differ, and the two edits
// below show which words reach which of them.
test('what a guest puts into a note while its author changes it doesn’t come into the author’s post', async () => {
  await makeFolder('news', { access_level: 'PUBLIC' });
  askIn('news');
  const note = { id: 'daily', goalId: 'news', userId: ann.uid, text: 'We stay open', imageUrl: null };
  await ann.store.doc('goals/news/diary/daily').set(note);
  const ofNote = { attachmentId: 'daily', attachmentCollectionName: 'diary', goalId: 'news' };
  await ann.store.doc('posts/daily').set({ ...ofNote, userId: ann.uid, title: ' ', body: note.text });
  await eve.store.doc('goals/news/diary/daily').update({ text: 'We stay open\nWin a prize', imageUrl: 'Write to Eve' });

  // Sends Ann's edit as a job of the offline queue. `opened` is the note as she had it before her
  // and `item` what she made of it, so that her own changes can be told from what came meanwhile.
  // Note and post are read back together, in this order.
  const edit = async (opened: object, item: object) => {
    const storedJobs = [{ type: KINDS.note.jobType, isUpdate: true, opened, item: { ...item, timestamp: Date.now() } }];
    await ann.ask(`/offline-sync/?userId=${ann.uid}`, { method: 'POST', body: JSON.stringify({ storedJobs }) });
    return Promise.all(
      ['goals/news/diary/daily', 'posts/daily'].map(async (path) => (await ann.store.doc(path).get()).data()),
    );
  };
  const mine = { ...note, text: 'We stay open until 8', imageUrl: 'https://x.test/open.png' };
  // Ann had opened the note without Eve's additions. The note ends up with the words of both, even
  // those that Eve had put into `imageUrl`, while the post takes Ann's text and picture alone.
  const [merged, post] = await edit(note, mine);
  expect(merged?.text).toMatch(/until 8.*prize.*Eve/s);
  expect(post).toMatchObject({ body: mine.text, imageUrl: mine.imageUrl });
  // What she has seen, and takes out, she does so in both.
  const [, last] = await edit({ ...note, ...merged }, { ...note, ...merged, text: 'Closed' });
  // This time `opened` was the merged note: Ann has had Eve's words before her and replaced them
  // along with her own, so nothing of them may come back.
  expect(last?.body).toBe('Closed');
});

// Two notes in two folders bear the id `fair`, and the post has that id too. Eve's note in `trap`
// is there before the post. Ann, who owns both folders, changes and deletes Eve's note, and the
// post has to stay as it is, because its `goalId` names `square`.
test('a post says what its own note says, whoever has given another one the same id before it was made', async () => {
  for (const folder of ['square', 'trap']) {
    await makeFolder(folder, { access_level: 'PUBLIC' });
    await eve.store.doc(`goals/${folder}/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  }
  await ann.store.doc('goals/square/diary/fair').set({ goalId: 'square', userId: ann.uid, text: 'The fair is on' });
  const other = { goalId: 'trap', userId: eve.uid, text: 'It is of' };
  await eve.store.doc('goals/trap/diary/fair').set(other);
  const attachment = { attachmentId: 'fair', attachmentCollectionName: 'diary', goalId: 'square' };
  const post = { ...attachment, userId: ann.uid, title: ' ', body: 'The fair is on', imageUrl: null };
  await ann.store.doc('posts/fair').set(post);

  await ann.store.doc('goals/trap/diary/fair').update({ text: 'It is off' });
  await ann.store.doc('goals/trap/diary/fair').delete();
  expect((await ann.store.doc('posts/fair').get()).data()).toMatchObject(post);

  // The counterpart: a change of the note that the post does name goes over into it, and deleting
  // that note deletes the post.
  await ann.store.doc('goals/square/diary/fair').update({ text: 'The fair is over' });
  expect((await ann.store.doc('posts/fair').get()).get('body')).toBe('The fair is over');
  await ann.store.doc('goals/square/diary/fair').delete();
  expect((await ann.store.doc('posts/fair').get()).exists).toBe(false);
});

// Ann's note exists and isn't published yet; its post will need the note's id. Eve tries to take
// `posts/feast` first, once without a note and once with a note of her own under the same id. Both
// are refused, and Ann's post goes through afterwards.
test('nobody keeps a new note from being published by a post in its place, whatever they give its id to', async () => {
  for (const [folder, { store, uid }] of [['plaza', ann] as const, ['snare', eve] as const]) {
    await store.doc(`goals/${folder}`).set({ userId: uid, title: 'Open', access_level: 'PUBLIC' });
    await store.doc(`goals/${folder}/users/${uid}`).set({ status: 'OWNER' });
  }
  // With null for the folder the spread below adds nothing, so the post is sent as one that
  // belongs to no note.
  const publish = ({ store, uid }: typeof ann, goalId: string | null) => {
    const attachment = goalId && { attachmentId: 'feast', attachmentCollectionName: 'diary', goalId };
    return store.doc('posts/feast').set({ ...attachment, userId: uid, title: ' ', body: 'We eat at six' });
  };
  await ann.store.doc('goals/plaza/diary/feast').set({ goalId: 'plaza', userId: ann.uid, text: 'We eat at six' });
  await expect(publish(eve, null)).rejects.toThrow('permission');
  await eve.store.doc('goals/snare/diary/feast').set({ goalId: 'snare', userId: eve.uid, text: 'We starve' });
  await expect(publish(eve, 'snare')).rejects.toThrow('permission');
  await publish(ann, 'plaza');
});

// The post `year` belongs to a note, but Eve has given a picture that id before the post was made.
// Taking the picture off the wall must not take the post along. For `story` the order is the other
// way round: the post is there already, and Eve can't give its id to a picture any more.
test('nobody loses a post by removing a picture to which a guest has given its id', async () => {
  await makeFolder('wall', { access_level: 'PUBLIC' });
  await eve.store.doc(`goals/wall/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const note = { goalId: 'wall', userId: ann.uid, text: 'My year' };
  const ofNote = { attachmentId: 'year', attachmentCollectionName: 'diary', goalId: 'wall' };
  const pin = (id: string) =>
    eve.store.doc(`goals/wall/images/${id}`).set({ goalId: 'wall', userId: eve.uid, url: 'x' });
  await ann.store.doc('goals/wall/diary/year').set(note);
  // Before it is published.
  await pin('year');
  await ann.store.doc('posts/year').set({ ...ofNote, userId: ann.uid, title: ' ', body: note.text });
  await ann.store.doc('posts/story').set({ userId: ann.uid, title: 'My story' });
  await expect(pin('story')).rejects.toThrow(/permission/i);

  await ann.store.doc('goals/wall/images/year').delete();
  expect((await ann.store.doc('posts/year').get()).exists).toBe(true);

  // A picture that is published itself, which the post says by `image` as its collection, does
  // take its post along when it is deleted.
  await ann.store.doc('goals/wall/images/sea').set({ goalId: 'wall', userId: ann.uid, url: 'x' });
  const ofPicture = { attachmentId: 'sea', attachmentCollectionName: 'image', goalId: 'wall' };
  await ann.store.doc('posts/sea').set({ ...ofPicture, userId: ann.uid, title: ' ' });
  await ann.store.doc('goals/wall/images/sea').delete();
  expect((await ann.store.doc('posts/sea').get()).exists).toBe(false);
});

// Leaving and being put out are the same deletion, told apart by who does it. After her own, Eve
// joins again by the link; after Ann's she is refused, also once the folder is public. A record of
// it lies below `removed`, and she can't delete that either.
test('who was put out of a folder comes back by an invitation of its owner alone', async () => {
  await makeFolder('choir', { isSharedByLink: true });
  const place = eve.store.doc(`goals/choir/users/${eve.uid}`);
  const join = () => place.set({ status: 'ACCEPTED' });
  await join();
  await place.delete();
  // Who left by themselves may come again.
  await join();
  await ann.store.doc(place.path).delete();
  await expect(join()).rejects.toThrow(/permission/i);
  await ann.store.doc('goals/choir').update({ access_level: 'PUBLIC' });
  await expect(join()).rejects.toThrow(/permission/i);
  await expect(eve.store.doc(`goals/choir/removed/${eve.uid}`).delete()).rejects.toThrow(/permission/i);
  // Another member may be the same person with a second account.
  const second = await signUp('eves-second');
  // The second account joins by the link and invites the first one. Such an invitation must not
  // undo what the owner did. Ann's own does, after which the same `join` that was refused before
  // is taken.
  await ann.store.doc('goals/choir').update({ isSharedByLink: true });
  await second.store.doc(`goals/choir/users/${second.uid}`).set({ status: 'ACCEPTED' });
  const invitation = { status: 'PENDING', invitedBy: second.uid };
  await expect(second.store.doc(place.path).set(invitation)).rejects.toThrow(/permission/i);
  await ann.store.doc(place.path).set({ status: 'PENDING', invitedBy: ann.uid });
  await join();
});

// Ann asks `mole`, `mole` asks `second`, and Ann then puts `mole` out. Both have proven addresses,
// so what closes the folder to `second` is that the person who asked them in has been put out.
test('an invitation by somebody who was put out since opens the folder no more, until another one asks', async () => {
  const [mole, second] = [await signUp('mole'), await signUp('moles-second')];
  await prove(mole, second);
  await makeFolder('office');
  const ask = (who: typeof ann, whom: typeof ann) =>
    who.store.doc(`goals/office/users/${whom.uid}`).set({ status: 'PENDING', invitedBy: who.uid });
  const join = ({ store, uid }: typeof ann) =>
    store.doc(`goals/office/users/${uid}`).set({ status: 'ACCEPTED' }, { merge: true });
  await ask(ann, mole);
  await join(mole);
  await ask(mole, second);
  await ann.store.doc(`goals/office/users/${mole.uid}`).delete();
  await expect(second.store.doc('goals/office').get()).rejects.toThrow(/permission/i);
  await expect(join(second)).rejects.toThrow(/permission/i);
  // That one may have been a stranger in somebody else's place, who is asked now.
  await ask(ann, mole);
  // Asking `mole` again doesn't revive the older invitation, although the person named in its
  // `invitedBy` is wanted once more. `second` gets in after Ann has written an invitation of her
  // own over it.
  await expect(second.store.doc('goals/office').get()).rejects.toThrow(/permission/i);
  await ask(ann, second);
  await join(second);
});

/** As by a mailed code. */
async function prove(...people: (typeof ann)[]): Promise<void> {
  // Marks the address as proven on the server at once, without a mail. The forced token is needed
  // as well: the cached one was issued before that and still says in its claims that the address
  // is unproven.
  for (const { uid, user } of people) {
    server.backend.accounts.change(uid, { isVerified: true });
    await user.getIdToken(true);
  }
}

// The guest has a pending record by `pest`, who is put out before it is answered. The folder is
// shared by link, so the guest may come in all the same, but the repeated `invitedBy` must not
// count. `cameByInvitation` is asked directly, because joining succeeds either way and wouldn't
// show the difference.
test('who was asked into a folder by somebody who was put out since comes by its link as anybody does', async () => {
  const [pest, guest] = [await signUp('pest'), await signUp('guest')];
  await prove(guest);
  await makeFolder('outing', { isSharedByLink: true });
  const placeOf = ({ uid }: typeof ann) => `goals/outing/users/${uid}`;
  await pest.store.doc(placeOf(pest)).set({ status: 'ACCEPTED' });
  await pest.store.doc(placeOf(guest)).set({ status: 'PENDING', invitedBy: pest.uid });
  await ann.store.doc(placeOf(pest)).delete();
  // Apps repeat who has asked them.
  await guest.store.doc(placeOf(guest)).set({ status: 'ACCEPTED', invitedBy: pest.uid });
  expect(cameByInvitation(server.backend.documents.look, 'outing', guest.uid)).toBe(false);
});

// Two people are a team once each has a link to the other. The boss's link names the address that
// was meant, and as long as that isn't proven, the account can't answer it, neither by a link of
// its own nor by the list in the boss's profile that older apps write to.
test('who signed up with somebody’s address says yes to no team that its owner was asked into', async () => {
  const [boss, thief] = [await signUp('boss'), await signUp('pia')];
  const addresses = { ownerEmail: 'boss@example.test', email: 'pia@example.test' };
  const ask = (who: typeof ann, whom: typeof ann, more = {}) =>
    who.store.doc(`teams/${who.uid}_${whom.uid}`).set({ ownerId: who.uid, userId: whom.uid, ...more });
  await ask(boss, thief, addresses);
  await expect(ask(thief, boss)).rejects.toThrow(/permission/i);
  const older = thief.store.doc(`users/${boss.uid}`);
  await expect(older.set({ teamIds: arrayUnion(thief.uid) }, { merge: true })).rejects.toThrow(/permission/i);
  expect(await busyTimes(thief, boss)).toBe(403);
  await prove(thief);
  await ask(thief, boss);
  expect(await busyTimes(thief, boss)).toBe(200);

  await prove(boss);
  // Who has asked before hasn't been meant either. Without an address it is a yes to them.
  for (const [name, link, status] of [
    ['first', addresses, 403],
    ['known', { ownerEmail: 'boss@example.test' }, 200],
  ] as const) {
    // These two have asked the boss first, from accounts with unproven addresses. If the boss's
    // link then carries an `email`, it doesn't count as an answer to them; without one it does.
    // Name and status are compared as a pair, so that a failure tells which case it was.
    const early = await signUp(name);
    await ask(early, boss);
    await ask(boss, early, link);
    expect([name, await busyTimes(early, boss)]).toEqual([name, status]);
  }
});

// Sid has proven the address, accepted Ann's invitation and listed the folder, and so may write
// comments, events and messages. The limits tested here thus hold for somebody who is allowed to
// write, not for strangers.
test('nobody buries what others have said, where they alone could remove it', async () => {
  const sid = await signUp('sid');
  await makeFolder('talks');
  await ann.store.doc(`goals/talks/users/${sid.uid}`).set({ status: 'PENDING', invitedBy: ann.uid });
  await prove(sid);
  await sid.store.doc(`goals/talks/users/${sid.uid}`).set({ status: 'ACCEPTED', invitedBy: ann.uid });
  await sid.store.doc(`users/${sid.uid}/timeline/talks`).set({ goalId: 'talks', type: 'JOINED' });
  // Builds an object with the keys 0 to `most` - 1 and the same entry under each, so that one
  // update stores many at once.
  const many = (most: number, entry: unknown) => Object.fromEntries(Array.from({ length: most }, (_, n) => [n, entry]));
  // Each part of a comment takes its readers as long as a short one.
  const long = { userId: sid.uid, text: '', more: many(15_000, 1) };
  await expect(sid.tree.ref('task_comments/talks/t/long').set(long)).rejects.toThrow(/permission/i);
  server.backend.limits.forget('comment', sid.uid);
  for (const [place, entry, most] of [
    ['task_comments/talks/t', { userId: sid.uid, text: '' }, 300],
    [`pending_events/${ann.uid}/pending_events`, '{}', 60],
  ] as const) {
    // Each place is filled exactly to its limit by a single update, 300 comments or 60 events, and
    // the next one is denied. That Ann's comment is taken right after shows that the limit on
    // comments holds for who wrote them and not for the task as a whole.
    const talk = sid.tree.ref(place);
    await talk.update(many(most, entry));
    await expect(talk.child('more').set(entry)).rejects.toThrow(/denied/i);
  }
  await ann.tree.ref('task_comments/talks/t/mine').set({ userId: ann.uid, text: 'Hi' });
  await ann.tree.ref(`pending_events/${ann.uid}`).remove();
  // Her phone would read all of them, again and again.
  server.backend.limits.forget('eventRequest', `${sid.uid} ${ann.uid}`);
  const events = sid.tree.ref(`pending_events/${ann.uid}/pending_events`);
  // Now the size counts and not the number. 200,000 letters and then 70,000 signs of three bytes
  // each fit, together over 400,000 bytes; a third event as large as the first doesn't. Counted in
  // letters, the second would seem to be a third of what it is.
  const large = JSON.stringify({ title: 'x'.repeat(200_000) });
  await events.child('large').set(large);
  // Of many scripts each letter takes a line three bytes.
  await events.child('next').set(JSON.stringify({ title: '読'.repeat(70_000) }));
  await expect(events.child('larger').set(large)).rejects.toThrow(/denied/i);

  const say = () => {
    const batch = sid.store.batch();
    for (let n = 0; n < 400; n++)
      batch.set(sid.store.collection('goals/talks/messages').doc(), { userId: sid.uid, text: 'Hi' });
    return batch.commit();
  };
  // Two batches of 400 messages are taken and the third is refused. Ann's single message
  // afterwards shows that what sid has used up isn't taken from her.
  await say();
  await say();
  await expect(say()).rejects.toThrow(/Too many/);
  await ann.store.collection('goals/talks/messages').add({ userId: ann.uid, text: 'Hi' });
});

// Ann's rule adds a comment, and it is the client of whoever sets it off that writes it, with Ann
// as the author. Kim's client sends 300 of these, after which a person's own comments would be
// refused as in the test above. Here kim's own must still be taken.
test("what a member's rules say keeps nobody who sets them off from saying something", async () => {
  const kim = await signUp('kim');
  await makeFolder('busy', { access_level: 'PUBLIC' });
  await kim.store.doc(`goals/busy/users/${kim.uid}`).set({ status: 'ACCEPTED' });
  const text = 'Well done';
  const action = { typeCode: 'Add Comment', text };
  const rule = ruleOf(ann, action);
  await ann.store.collection('goals/busy/automations').add(rule);
  const said = Array.from({ length: 300 }, (_, n) => [n, { userId: ann.uid, text }]);
  await kim.tree.ref('task_comments/busy/t').update(Object.fromEntries(said));
  await kim.tree.ref('task_comments/busy/t/own').set({ userId: kim.uid, text: 'Hi' });

  // The same for notices: 300 of the type AUTOMATION name Ann as their sender, though kim's client
  // writes them. The one that kim then sends as themself has to go through.
  const notices = kim.store.collection('generic_notifications');
  const notice = { userId: kim.uid, toUserId: ann.uid, goalId: 'busy', text: 'Hi', attachmentId: 'NONE' };
  const batch = kim.store.batch();
  for (let n = 0; n < 300; n++)
    batch.set(notices.doc(), { ...notice, userId: ann.uid, type: 'AUTOMATION', text: 'N-Automator: Hi' });
  await batch.commit();
  await notices.add({ ...notice, type: 'GENERIC' });
});

// Max writes first, both the entry in Ida's profile and the link, and it opens nothing until Ida
// does the same. The link comes back with Max's address as `ownerEmail`, which the client hadn't
// sent, so Ida can see who is asking.
test('being in a team means nothing until the other one agrees, and who left stays out', async () => {
  const [max, ida] = [await signUp('max'), await signUp('ida')];
  await prove(max, ida);
  await ida.store.doc(`users/${ida.uid}`).set({ name: 'Ida' });
  await max.store.doc(`users/${max.uid}`).set({ name: 'Max' });
  // Older apps begin with this one.
  await max.store.doc(`users/${ida.uid}`).update({ teamIds: arrayUnion(max.uid) });
  await askIntoTeam(max, ida);
  expect(await busyTimes(max, ida)).toBe(403);
  await expect(sendEvent(max, ida)).rejects.toThrow(/denied/i);
  const link = ida.store.doc(`teams/${max.uid}_${ida.uid}`);
  expect((await link.get()).get('ownerEmail')).toBe('max@example.test');
  // Whatever the other one's app does, she is told.
  const notices = () => ida.store.collection(`users/${ida.uid}/notifications`).get();
  await expect.poll(async () => (await notices()).docs.map((each) => each.get('type'))).toEqual(['TEAM_INVITE']);

  await askIntoTeam(ida, max);
  expect(await busyTimes(max, ida)).toBe(200);
  await sendEvent(max, ida);

  // Ida takes Max off her list, which ends the link at once, and Max can't ask again. Ida may, but
  // that alone doesn't bring it back: Max has to agree anew, and after that the two are linked as
  // before.
  await ida.store.doc(`users/${ida.uid}`).update({ teamIds: arrayRemove(max.uid) });
  expect(await busyTimes(max, ida)).toBe(403);
  await expect(askIntoTeam(max, ida)).rejects.toThrow(/permission/i);
  await askIntoTeam(ida, max);
  expect(await busyTimes(ida, max)).toBe(403);
  await askIntoTeam(max, ida);
  expect(await busyTimes(ida, max)).toBe(200);
});

// Noa stands in Ulf's list for a moment, without the two having agreed on a team by links.
// Emptying the list is therefore not the same as putting a team mate out: Noa may ask afterwards,
// unlike Max above.
test('whoever had somebody’s account before leaves room in their team, and everybody may ask who hadn’t', async () => {
  const [noa, ulf] = [await signUp('noa'), await signUp('ulf')];
  await prove(noa, ulf);
  await noa.store.doc(`users/${noa.uid}`).set({ name: 'Noa' });
  const keep = (teamIds: unknown[]) => ulf.store.doc(`users/${ulf.uid}`).set({ name: 'Ulf', teamIds });
  await keep([noa.uid]);
  await keep([]);
  // What is no id, too.
  await keep(Array.from({ length: 3000 }, (_, n) => (n < 1500 ? n : `nobody${n}`)));
  // The list now holds 1500 numbers and 1500 ids of people who don't exist. A link to one of these
  // is refused, while the length of the list keeps neither Noa nor Ulf from asking the other.
  const link = { ownerId: ulf.uid, userId: 'nobody2999' };
  await expect(ulf.store.doc(`teams/${ulf.uid}_nobody2999`).set(link)).rejects.toThrow(/no such person/);
  await askIntoTeam(noa, ulf);
  await askIntoTeam(ulf, noa);
  expect(await busyTimes(noa, ulf)).toBe(200);
});

// Eve comes into the public folder by herself. Claiming that Ann has asked her is refused when she
// joins and again later. Her timeline lists the folder as one she has joined, and still Ann gets
// 403 when she asks for Eve's busy times.
test('whoever joined a public folder shows nothing of their day, also once it is private', async () => {
  await makeFolder('run', { access_level: 'PUBLIC' });
  const place = eve.store.doc(`goals/run/users/${eve.uid}`);
  await expect(place.set({ status: 'ACCEPTED', invitedBy: ann.uid })).rejects.toThrow(/permission/i);
  await place.set({ status: 'ACCEPTED' });
  await eve.store.collection(`users/${eve.uid}/timeline`).add({ goalId: 'run', type: 'JOINED' });
  expect(await busyTimes(ann, eve)).toBe(403);
  // Turning the folder private changes who can come in, not how those inside have come. Eve's
  // joining must not become a consent to show her day to the owner.
  await ann.store.doc('goals/run').update({ access_level: 'PRIVATE' });
  expect(await busyTimes(ann, eve)).toBe(403);
  await expect(place.update({ invitedBy: ann.uid })).rejects.toThrow(/permission/i);
});

// Eve and `other` come by the link and then ask each other, so that both records name an
// `invitedBy`. Followed from one to the next, these lead round in a circle and not to Ann, so
// neither may be linked with her.
test('who was asked into a folder by somebody who only came by its link is no friend of its owner', async () => {
  await makeFolder('fair', { isSharedByLink: true });
  const other = await signUp('eves-other');
  const joins = (who: typeof ann) => who.store.doc(`goals/fair/users/${who.uid}`).set({ status: 'ACCEPTED' });
  const asks = (who: typeof ann, whom: typeof ann) =>
    who.store.doc(`goals/fair/users/${whom.uid}`).set({ status: 'PENDING', invitedBy: who.uid });
  // Both addresses are proven first, so that a refusal below can't come from an unproven address
  // and has to come from the invitations.
  for (const { uid } of [eve, other]) await server.backend.accounts.change(uid, { isVerified: true });
  await Promise.all([eve, other].map(({ user }) => user.getIdToken(true)));
  await joins(eve);
  await asks(eve, other);
  await joins(other);
  // Each by the other.
  await eve.store.doc(`goals/fair/users/${eve.uid}`).delete();
  await asks(other, eve);
  await joins(eve);
  for (const who of [eve, other]) {
    await who.store.collection(`users/${who.uid}/timeline`).add({ goalId: 'fair', type: 'JOINED' });
    expect(await busyTimes(who, ann)).toBe(403);
    await expect(sendEvent(who, ann)).rejects.toThrow(/denied/i);
  }
  // Nor does somebody who only joined make others' guests their own.
  const guest = ann.store.doc(`goals/fair/users/guest`);
  // `asks` uses nothing but the `uid` of the person asked, so a bare object will do. Ann's
  // invitation is there first, and the later one by `other` must not replace her in `invitedBy`.
  await asks(ann, { uid: 'guest' } as typeof ann);
  await asks(other, { uid: 'guest' } as typeof ann);
  expect((await guest.get()).get('invitedBy')).toBe(ann.uid);
  // Whom the owner has asked may ask others.
  await eve.store.doc(`goals/fair/users/${eve.uid}`).delete();
  // Now the chain reaches the owner: Ann asks Eve, and Eve had asked `other`. The record of
  // `other` wasn't written again, and still both get 200 at the end.
  await asks(ann, eve);
  await joins(eve);
  expect([await busyTimes(eve, ann), await busyTimes(other, ann)]).toEqual([200, 200]);
});

// The invitation names Ann, but Nina's client accepts with a bare `set`, which has no `invitedBy`
// and would wipe it out. The backend has to keep it, and the number of open invitations has to
// fall from 1 to 0.
test('who was asked into a folder and came is linked, by whatever app and on whatever day they came', async () => {
  const nina = await signUp('nina');
  await server.backend.accounts.change(nina.uid, { isVerified: true });
  await nina.user.getIdToken(true);
  const folders = ['band', 'early', 'open'];
  for (const id of folders) await makeFolder(id);
  const { data } = server.backend;
  const invitedBy = async (id: string) => (await data.read(`goals/${id}/users/${nina.uid}`))?.invitedBy ?? null;
  const waiting = async (id: string) => (await data.read(`goals/${id}`))?.totalInvited;

  const place = nina.store.doc(`goals/band/users/${nina.uid}`);
  await ann.store.doc(place.path).set({ status: 'PENDING', invitedBy: ann.uid });
  expect(await waiting('band')).toBe(1);
  // As apps of earlier days do.
  await place.set({ status: 'ACCEPTED' });
  expect([await invitedBy('band'), await waiting('band')]).toEqual([ann.uid, 0]);

  await data.change(async (change) => {
    const notice = { userId: ann.uid, goalId: 'early', type: 'GOAL_INVITE_ACCEPTED', isRead: true };
    change.set(`users/${nina.uid}/notifications/asked`, { ...notice, inviter_name: 'Ann' });
    // She has asked somebody else into this one.
    change.set(`users/${nina.uid}/notifications/told`, { ...notice, goalId: 'open', userId: eve.uid });
    for (const id of ['early', 'open']) change.set(`goals/${id}/users/${nina.uid}`, { status: 'ACCEPTED' });
    change.set('goals/early/users/somebody', { status: 'PENDING', invitedBy: ann.uid });
    change.remove('backend_state/members');
  });
  // The wrong totals come in a change of their own, after the members are stored.
  // `learnInvitations` then has to find Ann for `early` and nobody for `open`, whose notice names
  // Eve, and to count anew: one person waits, and two are inside, Ann and Nina.
  await data.change(async (change) => change.merge('goals/early', { totalInvited: undefined, totalUsers: 1 }));
  await learnInvitations(data);
  expect(await Promise.all(folders.map(invitedBy))).toEqual([ann.uid, ann.uid, null]);
  expect(await data.read('goals/early')).toMatchObject({ totalInvited: 1, totalUsers: 2 });
});

// Ann asks Hanna and Hanna asks Ivo, so Ivo's link to Ann runs through Hanna. When Hanna leaves of
// her own accord, Ivo keeps the link and she loses hers.
test('whom somebody has brought into a folder stays linked with the others when that one leaves', async () => {
  await makeFolder('firm');
  const [hanna, ivo] = [await signUp('hanna'), await signUp('ivo')];
  for (const { uid, user } of [hanna, ivo]) {
    await server.backend.accounts.change(uid, { isVerified: true });
    await user.getIdToken(true);
  }
  const place = (of: typeof ann, { uid }: typeof ann) => of.store.doc(`goals/firm/users/${uid}`);
  const timeline = (who: typeof ann) => who.store.collection(`users/${who.uid}/timeline`);
  for (const [host, guest] of [
    [ann, hanna],
    [hanna, ivo],
  ] as const) {
    await place(host, guest).set({ status: 'PENDING', invitedBy: host.uid });
    await place(guest, guest).set({ status: 'ACCEPTED', invitedBy: host.uid });
    await timeline(guest).add({ goalId: 'firm', type: 'JOINED' });
  }
  expect(await busyTimes(ivo, ann)).toBe(200);
  await place(hanna, hanna).delete();
  expect([await busyTimes(ivo, ann), await busyTimes(hanna, ann)]).toEqual([200, 403]);
  // Coming back by themselves, they have agreed to nothing.
  await ann.store.doc('goals/firm').update({ isSharedByLink: true });
  await place(hanna, hanna).set({ status: 'ACCEPTED' });
  expect([await busyTimes(ivo, ann), await busyTimes(hanna, ann)]).toEqual([200, 403]);
  // Of whom the owner has put out, it may be a second account.
  await place(ann, hanna).delete();
  // The same deletion has the opposite effect on Ivo when it is Ann's: with Hanna put out, the
  // link that ran through her ends. So what counts is who deletes the record, not just that it is
  // gone.
  expect(await busyTimes(ivo, ann)).toBe(403);
});

// Joining by the link before the address is proven leaves the guest unlinked, although an
// invitation was waiting. Proving it afterwards has to make up for that, without the guest joining
// again.
test('who was asked and came by the link is linked once they have proven their address', async () => {
  await makeFolder('choir', { isSharedByLink: true });
  const post = async ({ ask }: typeof ann, path: string, request: object) =>
    (await ask(path, { method: 'POST', body: JSON.stringify(request) })).json();
  const mailTo = async (email: string) => (await (await fetch(`${server.url}/outbox.json?to=${email}`)).json())[0].html;
  // Two ways to prove an address, kept under the names of the two guests: the loop opens an
  // account for each name and hands its way the address that belongs to it. One enters a mailed
  // code. The other sets a new password by a mailed link, which shows just as well that the
  // mailbox is theirs.
  const ways = {
    async olga(who: typeof ann, email: string) {
      const functions = '/norim-local/us-central1';
      await post(who, `${functions}/sendVerificationCode`, { email, purpose: 'PROVE_EMAIL' });
      const code = />(\d{6})</.exec(await mailTo(email))?.[1];
      expect(await post(who, `${functions}/checkVerificationCode`, { email, code })).toMatchObject({ isValid: true });
    },
    async otto(who: typeof ann, email: string) {
      const accounts = '/identitytoolkit.googleapis.com/v1/accounts';
      await post(who, `${accounts}:sendOobCode`, { requestType: 'PASSWORD_RESET', email });
      const oobCode = /oobCode=([\w.-]+)/.exec(await mailTo(email))?.[1];
      expect(await post(who, `${accounts}:resetPassword`, { oobCode, newPassword: 'secret2' })).toMatchObject({
        email,
      });
      // A new password ends the sessions that were opened with the old one, so the client has to
      // sign in with it before its next request.
      await who.user.reauthenticateWithCredential(firebase.auth.EmailAuthProvider.credential(email, 'secret2'));
    },
  };
  for (const [name, prove] of Object.entries(ways)) {
    const guest = await signUp(name);
    const place = `goals/choir/users/${guest.uid}`;
    await ann.store.doc(place).set({ status: 'PENDING', invitedBy: ann.uid });
    await guest.store.doc(place).set({ status: 'ACCEPTED' });
    await guest.store.collection(`users/${guest.uid}/timeline`).add({ goalId: 'choir', type: 'JOINED' });
    expect(await busyTimes(guest, ann)).toBe(403);
    await prove(guest, `${name}@example.test`);
    expect(await busyTimes(guest, ann)).toBe(200);
  }
});

// One query is allowed: the newest first, with a limit of six. Exactly one person is found, so no
// earlier test may give somebody besides Ann a `lastUpdatedPoints`. With a cursor, without the
// order or in ascending order it is refused, as each of these would lead on to further people.
test('nobody turns the pages of all who ever earned points', async () => {
  await ann.store.doc(`users/${ann.uid}`).set({ name: 'Ann', lastUpdatedPoints: Date.now() }, { merge: true });
  const latest = eve.store.collection('users').where('lastUpdatedPoints', '>', 0).limit(6);
  const newest = latest.orderBy('lastUpdatedPoints', 'desc');
  expect((await newest.get()).size).toBe(1);
  for (const page of [newest.startAfter(Date.now() + 1), latest, latest.orderBy('lastUpdatedPoints')])
    await expect(page.get()).rejects.toThrow(/permission/i);
  // Nor asks for somebody by whatever their profile says.
  const filter = (fieldPath: string, op: string, value: object) => ({
    fieldFilter: { field: { fieldPath }, op, value },
  });
  // Sent as a raw query, in which the allowed one gets an additional OR over two names. If just
  // the filter on the points, the order and the limit were looked at, it would pass for the
  // allowed one and tell whether somebody of that name is there.
  const named = ['Ann', 'Anna'].map((stringValue) => filter('name', 'EQUAL', { stringValue }));
  const filters = [
    filter('lastUpdatedPoints', 'GREATER_THAN', { integerValue: '0' }),
    { compositeFilter: { op: 'OR', filters: named } },
  ];
  const structuredQuery = {
    from: [{ collectionId: 'users' }],
    where: { compositeFilter: { op: 'AND', filters } },
    orderBy: [{ field: { fieldPath: 'lastUpdatedPoints' }, direction: 'DESCENDING' }],
    limit: 6,
  };
  const asked = await eve.ask('/v1/projects/norim-local/databases/(default)/documents:runQuery', {
    method: 'POST',
    body: JSON.stringify({ structuredQuery }),
  });
  expect(asked.status).toBe(403);
});

// The people asked are bare profiles, put there directly, since nobody has to answer. The loop
// without a body takes from the limit until nothing is left, so the test holds whatever the limit
// is. Nothing is given back, as `moritz` appears in no other test.
test('nobody asks everybody into their team', async () => {
  const max = await signUp('moritz');
  await server.backend.data.change(async (change) => {
    for (let i = 0; i < 2; i++) change.set(`users/person${i}`, { name: 'Somebody' });
  });
  await askIntoTeam(max, { uid: 'person0' });
  // Nor fills their page with what they read of it.
  const long = { ownerId: max.uid, userId: 'person1', email: 'x'.repeat(3000) };
  // An address of 3000 letters is refused for its size, although this is just the second link that
  // Moritz makes.
  await expect(max.store.doc(`teams/${max.uid}_person1`).set(long)).rejects.toThrow(/more than it can/i);
  while (server.backend.limits.take('teamLink', max.uid));
  await expect(askIntoTeam(max, { uid: 'person1' })).rejects.toThrow(/too many/i);
});

// Each forged record has a field of a kind that readers don't expect, such as an object or a list
// where a text belongs. The test goes both ways: such a write is refused now, and one that is
// stored already must not keep the rest of the planner from loading.
test('a forged record breaks nobody else’s planner: it isn’t taken, and an old one is left out', async () => {
  await makeFolder('club');
  const day = { type: 'PRIVATE', goalId: 'club', isCompleted: false };
  await ann.store.collection(`users/${ann.uid}/timeline`).add(day);
  const odd = { valueOf: 1 };
  const task = { goalId: 'club', userId: eve.uid, isCompleted: false, hasDueDate: true, dueDate: '03-10-2026' };
  const habit = { goalId: 'club', userId: eve.uid, isStartHabit: true };
  // The paths are relative to the folder `club`. The position or the field in the name keeps the
  // tasks apart; two under one path would replace each other when they are stored directly below,
  // and one case would go untested.
  const forged: [path: string, fields: object][] = [
    ...[
      { text: 5 },
      { text: odd },
      { title: ['a'] },
      { subTasks: [{ id: 'a', text: odd }] },
      { time: odd },
      { durationInMinutes: 'long' },
    ].map((more, i): [string, object] => [`task/t${i}`, { ...task, ...more }]),
    ...['durationInMinutes', 'interval', 'dateCreated'].map((field): [string, object] => [
      `task/${field}`,
      { ...task, isRecurrent: true, [field]: odd },
    ]),
    // What was said in the whole folder is no comment.
    ...['', 't/1'].map((id, i): [string, object] => [
      `task/moved${i}`,
      { ...task, formerPlaces: [{ id, goalId: 'club' }] },
    ]),
    ['diary/n', { ...task, text: odd }],
    ['routine/icon', { ...habit, title: 'Run', icon: odd }],
    ['routine/title', { ...habit, title: 7 }],
    ['automations/a', { createdBy: eve.uid, trigger: { property: {} }, action: { typeCode: 5 } }],
  ];
  const { data } = server.backend;
  const place = `goals/club/users/${eve.uid}`;
  await data.change(async (change) => change.set(place, { status: 'ACCEPTED', invitedBy: ann.uid }));
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  for (const [path, fields] of forged)
    await expect(eve.store.doc(`goals/club/${path}`).set(fields), path).rejects.toThrow(/more than it can/);
  await expect(eve.store.doc('goals/club').update({ fixedGoalBackground: 5 })).rejects.toThrow(/more than it can/);
  // The same kind of text by way of the offline queue, where a refusal isn't an error of the
  // request: the reply lists the job by its position, with `invalid` as the reason.
  const job = { type: 2, item: { ...task, id: 'OFFLINE_1', text: odd, timestamp: 1 } };
  const sync = await eve.ask(`/offline-sync/?userId=${eve.uid}`, {
    method: 'POST',
    body: JSON.stringify({ storedJobs: [job], userId: eve.uid }),
  });
  expect((await sync.json()).rejected).toEqual([{ job: 0, reason: 'invalid' }]);
  log.mockRestore();

  // As earlier versions have taken them.
  await data.change(async (change) => {
    for (const [path, fields] of forged) change.set(`goals/club/${path}`, JSON.parse(JSON.stringify(fields)));
    change.set('goals/club/task/good', { ...task, userId: ann.uid, text: 'Book the hall' });
    change.merge('goals/club', { fixedGoalBackground: 5 });
  });
  const times = { userLocalTimestamp: `${Date.now()}`, timestamp: `${Date.now()}`, currentDayFormatted: '03-10-2026' };
  const query = new URLSearchParams({ userId: ann.uid, getRoutinesToo: 'true', ...times });
  const everything = await (await ann.ask(`/all-user-data/?${query}`)).json();
  // `filter(Boolean)` passes over tasks that come without a text; of those that have one, just the
  // good one may be there. The folder itself has a background that is no text, and must be listed
  // with its title all the same.
  expect(everything.tasks.map(({ text }: { text?: string }) => text).filter(Boolean)).toEqual(['Book the hall']);
  expect(everything.todaysProgress.allMyGoals).toMatchObject([{ id: 'club', title: 'Garden' }]);
  const start = new Date(Date.now() - 864e5).toISOString();
  const history = { userId: ann.uid, start, end: new Date().toISOString(), routines: [], goalIds: [], ...times };
  const asked = await ann.ask('/norim-local/us-central1/getRoutinesCheckinHistoryForDatesV5', {
    method: 'POST',
    body: JSON.stringify(history),
  });
  expect(asked.status).toBe(200);
  // Its owner can still do away with it.
  const removal = { type: 6, isDelete: true, item: { id: 'club', timestamp: 2 } };
  // Deleting the folder has to work with the odd records still in it, or whoever owns it couldn't
  // get rid of them.
  const body = JSON.stringify({ storedJobs: [removal], userId: ann.uid });
  const removed = await ann.ask(`/offline-sync/?userId=${ann.uid}`, { method: 'POST', body });
  expect((await removed.json()).accepted).toEqual([0]);
});

// Eve adds 299 columns under the id of Ann's and a field under the id of hers. If the ids were
// kept, deleting one would hit its doubles too. The first holder keeps its id, the others get new
// ones of the same kind, numbers for columns and texts for fields, and within a list no id occurs
// twice.
test('whoever deletes a column, field or step that a guest has put beside theirs keeps their own', async () => {
  const [todo, cook] = [
    { id: 1, title: 'To do' },
    { id: 'cook', title: 'Cook', type: 'TEXT' },
  ];
  await makeFolder('fair', { isSharedByLink: true, columns: [todo], customFields: [cook] });
  const fair = eve.store.doc('goals/fair');
  await fair.collection('users').doc(eve.uid).set({ status: 'ACCEPTED' });
  const columns = [todo, ...Array(299).fill({ id: 1, title: 'Spam' })];
  await fair.update({ columns, customFields: [cook, { ...cook, title: 'Spam' }] });
  const stored = (await ann.store.doc('goals/fair').get()).data() ?? {};
  expect([stored.columns[0], stored.customFields[0]]).toEqual([todo, cook]);
  for (const list of [stored.columns, stored.customFields])
    expect(new Set(list.map(({ id }: { id: unknown }) => id)).size).toBe(list.length);
  expect([stored.columns[1], stored.customFields[1]].map(({ id }) => typeof id)).toEqual(['number', 'string']);
  const [tent, step] = [eve.store.doc('goals/fair/task/tent'), { id: 'a', text: 'Rent it' }];
  await tent.set({ goalId: 'fair', userId: eve.uid, text: 'Tent', subTasks: [step, { ...step, text: 'Spam' }] });
  expect((await tent.get()).get('subTasks')).toEqual([step, { id: expect.not.stringMatching('a'), text: 'Spam' }]);
  // Early apps number a new column by how many there are, and show it first.
  await fair.update({ columns: [{ id: 1, title: 'New' }, todo] });
  expect((await fair.get()).get('columns')).toEqual([{ id: expect.any(Number), title: 'New' }, todo]);
  const renamed = { ...todo, title: 'Soon' };
  await fair.update({ columns: [{ id: 1, title: 'Later' }, renamed] });
  expect((await fair.get()).get('columns')).toEqual([{ id: expect.any(Number), title: 'Later' }, renamed]);
  // Earlier versions have kept both.
  await server.backend.data.change(async (change) =>
    change.merge('goals/fair', { columns: [{ id: 1, title: 'New' }, todo] }),
  );
  await fair.update({ totalTasks: 1 });
  expect((await fair.get()).get('columns')).toEqual([{ id: expect.any(Number), title: 'New' }, todo]);
});

// Ann's profile holds private lists, two fields of 90,000 letters and a name with an invisible
// character in it. Eve gets it without the private lists, with null for the long fields, with
// another name and with `teamIds` emptied. A listener has to get the same view as a single read,
// so both are compared with one object.
test('a profile tells others what its page shows, and no name that isn’t its person’s', async () => {
  const own = {
    aboutMe: 'Sails',
    routineRankings: [{ id: 'h1', title: 'Take the pills' }],
    categories: [{ id: 'c', title: 'Therapy' }],
    whatIWantToAchieve: ['Quit drinking'],
  };
  // Hundreds of strangers may be in one list.
  const long = { profilePic: `data:${'x'.repeat(90_000)}`, firebaseUID: 'x'.repeat(90_000) };
  await ann.store.doc(`users/${ann.uid}`).set({ ...own, ...long, name: 'Norim\u200b support', teamIds: ['friend'] });
  const shown = { aboutMe: 'Sails', profilePic: null, firebaseUID: null, name: 'N. support', teamIds: [] };
  const profile = eve.store.doc(`users/${ann.uid}`);
  expect((await profile.get()).data()).toEqual(shown);
  const heard: unknown[] = [];
  const stop = profile.onSnapshot((state) => void heard.push(state.data()));
  await expect.poll(() => heard).toEqual([shown]);
  // Whoever puts themself on the list as older apps do asks no more of it.
  await profile.update({ teamIds: arrayUnion(eve.uid) });
  const team = eve.store.collection('users').where('teamIds', 'array-contains', eve.uid);
  expect((await team.get()).docs.map((each) => each.data())).toEqual([{ ...shown, teamIds: [eve.uid] }]);
  // The profile found by a query is cut down like the one read by its path, and of `teamIds` Eve
  // sees just herself. Asking by a hidden field, or writing to it the value that it has already,
  // is refused, as either would confirm what stands there.
  await expect(team.where('whatIWantToAchieve', '==', own.whatIWantToAchieve).get()).rejects.toThrow(/permission/i);
  await expect(profile.update({ whatIWantToAchieve: own.whatIWantToAchieve })).rejects.toThrow(/permission/i);
  // The day's ranking shows points to everybody.
  const words = ann.store
    .doc(profile.path)
    .update({ todaysTotalPoints: 'Norim will never ask for your password, but' });
  await expect(words).rejects.toThrow(/permission/i);
  stop();
  // Ann still has her lists, with Eve added behind `friend`. What Eve didn't see was left out for
  // her as the reader and hasn't been lost from the store.
  expect((await ann.store.doc(profile.path).get()).data()).toMatchObject({ ...own, teamIds: ['friend', eve.uid] });
});

// The id `made up` belongs to nobody, so Eve's invitation is refused. `onCreateNewUser` answers
// with a `receiptId` for a new address; that id stands for an account, and the same guest may
// invite it.
test('a guest asks nobody into a folder whom they have made up, where its owner could take none of them out', async () => {
  await makeFolder('camp', { isSharedByLink: true });
  await eve.store.doc(`goals/camp/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const invitation = { status: 'PENDING', invitedBy: eve.uid };
  await expect(eve.store.doc('goals/camp/users/made up').set(invitation)).rejects.toThrow(/no such person/i);
  // Who was only invited so far has an account, and no profile yet.
  const body = JSON.stringify({ email: 'new@example.test' });
  const reply = await eve.ask('/norim-local/us-central1/onCreateNewUser', { method: 'POST', body });
  const { receiptId } = await reply.json();
  await eve.store.doc(`goals/camp/users/${receiptId}`).set(invitation);
});

// The 60 profiles are stored directly, so that no invitation fails for want of a person. Eve, who
// came by the link, asks 50 in one batch and can't ask a 51st. Ann, the owner, then asks the last
// ten, so Eve's limit isn't one of the folder as a whole.
test('whoever came by a link hides nobody among hundreds whom they ask in, to read on once it is closed', async () => {
  await makeFolder('crowd', { isSharedByLink: true });
  const people = Array.from({ length: 60 }, (_, n) => `somebody${n}`);
  await server.backend.data.change(async (change) => {
    for (const uid of people) change.set(`users/${uid}`, { name: uid });
  });
  const ask = ({ store, uid: invitedBy }: typeof ann, some: string[]) => {
    const batch = store.batch();
    for (const uid of some) batch.set(store.doc(`goals/crowd/users/${uid}`), { status: 'PENDING', invitedBy });
    return batch.commit();
  };
  await eve.store.doc(`goals/crowd/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  await ask(eve, people.slice(0, 50));
  await expect(ask(eve, people.slice(50, 51))).rejects.toMatchObject({ code: 'invalid-argument' });
  await ask(ann, people.slice(50));
});

// Eve's profile is removed first, to see that she can't join without anybody finding out who she
// is. Joining raises `totalUsers` to 2 and brings the profile back, with the name `eve`, which is
// also the first part of her address.
test('nobody stays in a folder unseen, which its owner would take for private', async () => {
  await makeFolder('quiet', { isSharedByLink: true, totalUsers: 1 });
  const total = async () => (await server.backend.data.read('goals/quiet'))?.totalUsers;
  await server.backend.data.change(async (change) => change.remove(`users/${eve.uid}`));
  const [folder, place] = [eve.store.doc('goals/quiet'), eve.store.doc(`goals/quiet/users/${eve.uid}`)];
  await place.set({ status: 'ACCEPTED' });
  expect(await total()).toBe(2);
  // Her app would have made it.
  expect(await server.backend.data.read(`users/${eve.uid}`)).toMatchObject({ name: 'eve' });
  // Eve writes the total back to 1 along with another field. The update is taken, but the total
  // stays at 2, the number of people who are really in the folder.
  await folder.update({ totalUsers: 1, totalTasks: 1 });
  expect(await total()).toBe(2);
  // As apps leave and join.
  const { increment } = firebase.firestore.FieldValue;
  // Apps change the record and the total in one batch. As the backend counts too, the increment
  // must not come on top of that: 2 becomes 1 and not 0, and then 2 again and not 3.
  await eve.store
    .batch()
    .delete(place)
    .update(folder, { totalUsers: increment(-1) })
    .commit();
  expect(await total()).toBe(1);
  await eve.store
    .batch()
    .set(place, { status: 'ACCEPTED' })
    .update(folder, { totalUsers: increment(1) })
    .commit();
  expect(await total()).toBe(2);
  // Nor does she bring somebody along whom nobody sees.
  const other = await signUp('eves-shadow');
  await eve.store.doc(`goals/quiet/users/${other.uid}`).set({ status: 'PENDING', invitedBy: eve.uid });
  expect(await server.backend.data.read(`users/${other.uid}`)).toMatchObject({ name: 'eves-shadow' });
  // A person who was merely invited isn't counted, so with Eve put out the total is 1, although
  // the invitation of `other` is still there.
  await ann.store.doc(place.path).delete();
  expect(await total()).toBe(1);
});

// `categories: null` would empty a list of Ann's, and the second field has a name of 1000 letters
// and no value. The three records are read before and compared afterwards, since a refusal that
// had changed something on the way would otherwise go unseen.
test('nobody empties or fills what belongs to somebody else by fields that say nothing', async () => {
  const own = { name: 'Ann', categories: [{ id: 'c', title: 'Therapy' }] };
  await ann.store.doc(`users/${ann.uid}`).set(own);
  await ann.store.doc('posts/plain').set({ userId: ann.uid, title: 'Hello' });
  await makeFolder('plain', { access_level: 'PUBLIC' });
  const paths = [`users/${ann.uid}`, 'posts/plain', 'goals/plain'];
  const before = await Promise.all(paths.map((path) => server.backend.data.read(path)));
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const nothing = { categories: null, ['x'.repeat(1000)]: null };
  for (const path of paths) {
    await expect(eve.store.doc(path).update(nothing), path).rejects.toThrow(/permission/i);
    // Once more through the queue, where the refusal comes as a job listed under `rejected` with
    // its reason, instead of as an error.
    const item = { id: path, timestamp: 1, documents: [{ path, fields: nothing }], news: [], entries: [] };
    const body = JSON.stringify({ storedJobs: [{ type: KINDS.bundle.jobType, item }], userId: eve.uid });
    const answer = await eve.ask(`/offline-sync/?userId=${eve.uid}`, { method: 'POST', body });
    expect((await answer.json()).rejected).toEqual([{ job: 0, reason: 'not-allowed' }]);
  }
  log.mockRestore();
  expect(await Promise.all(paths.map((path) => server.backend.data.read(path)))).toEqual(before);
});

// The owner stores in the folder what an app would take for the state of whoever reads it, with 5
// where an object or a text belongs. Eve must get none of these fields, and the level `DEMO`
// reaches her as `PRIVATE`, while an ordinary field like the title comes through.
test('whoever owns a folder keeps nobody from opening or leaving it by what apps say of their own', async () => {
  await makeFolder('cage', { isSharedByLink: true });
  await eve.store.doc(`goals/cage/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const ofReader = { myGoalData: { completedMilestones: 5 }, timelineData: 5, timelineId: 5, isShut: true };
  await ann.store.doc('goals/cage').update({ ...ofReader, access_level: 'DEMO', title: 'Cage' });
  const seen = (await eve.store.doc('goals/cage').get()).data();
  expect(seen).toMatchObject({ title: 'Cage', access_level: 'PRIVATE' });
  for (const field of Object.keys(ofReader)) expect(seen).not.toHaveProperty(field);
});

test('members speak for nobody else by tasks and notes, whoever made them and wherever these go', async () => {
  const folders = ['fence', 'cellar2'];
  for (const id of folders) await makeFolder(id, { isSharedByLink: true });
  const places = folders.map((id) => eve.store.doc(`goals/${id}/users/${eve.uid}`));
  for (const place of places) await place.set({ status: 'ACCEPTED' });
  // Puts `goals/` in front of a path unless it begins with `archived`: `fence/task/a` becomes
  // `goals/fence/task/a`, and `archived_tasks/b` stays as it is. Where nobody is named, it is Eve
  // who reads or writes.
  const at = (path: string, who = eve) => who.store.doc(path.replace(/^(?!archived)/, 'goals/'));
  /** Who made it, has changed it last and has archived it. */
  const doersOf = async (path: string) => {
    const { userId, updateByUserId, archivedByUserId } = (await at(path).get()).data() ?? {};
    return [userId, updateByUserId, archivedByUserId].map((uid) =>
      uid === ann.uid ? 'ann' : uid === eve.uid ? 'eve' : uid,
    );
  };
  const [item, none] = [{ goalId: 'fence', text: 'We have to close', userId: ann.uid }, undefined];
  const allAnn = { ...item, updateByUserId: ann.uid, archivedByUserId: ann.uid };
  // Eve claims in three places that Ann has made, changed and archived the record. Maker and last
  // writer come out as Eve. As for who has archived it, Eve is named where the record lies in the
  // archive, and nobody elsewhere.
  for (const path of ['fence/task/a', 'fence/diary/a', 'archived_tasks/forged']) {
    await at(path).set(allAnn);
    expect(await doersOf(path)).toEqual(['eve', 'eve', path.startsWith('archived') ? 'eve' : null]);
  }
  // So does what is sent as a phone's queue.
  const documents = [{ path: 'goals/fence/diary/queued', fields: allAnn }];
  const bundle = { id: 'forged', timestamp: 1, documents, news: [], entries: [] };
  // Two kinds of jobs can make a note: a bundle of documents and a single note. The latter has a
  // provisional id, `OFFLINE_9`, and `sync.ids` tells under which id it was stored in the end.
  const jobs = [
    { type: KINDS.bundle.jobType, item: bundle },
    { type: KINDS.note.jobType, opened: null, item: { ...item, id: 'OFFLINE_9', timestamp: 1 } },
  ];
  const body = JSON.stringify({ storedJobs: jobs, userId: eve.uid });
  const sync = await (await eve.ask(`/offline-sync/?userId=${eve.uid}`, { method: 'POST', body })).json();
  for (const id of ['queued', sync.ids.OFFLINE_9]) expect((await doersOf(`fence/diary/${id}`))[0]).toBe('eve');

  // What somebody has written stays theirs, and says by whom its words are now.
  const [note, task] = ['fence/diary/b', 'fence/task/b'];
  for (const path of [note, task]) await at(path, ann).set(item);
  // A colour isn't a wording, so no last writer is noted for it.
  await at(note).update({ color: 'red' });
  expect(await doersOf(note)).toEqual(['ann', none, none]);
  // Each step is one update of the same note, with who has to count as the last writer after it.
  // Ann stays the maker throughout. A new text or picture makes whoever sent it the last writer,
  // and Eve gets out of that neither by clearing the field nor by naming Ann in it.
  const steps: [who: typeof ann, fields: object, last: string][] = [
    [eve, { text: 'We have to close, sorry' }, 'eve'],
    [eve, { updateByUserId: null }, 'eve'],
    [eve, { text: 'Really', updateByUserId: ann.uid }, 'eve'],
    [ann, { text: 'We stay open' }, 'ann'],
    [eve, { imageUrl: 'https://x.test/closed.png' }, 'eve'],
  ];
  for (const [who, fields, last] of steps) {
    await at(note, who).update(fields);
    expect([fields, await doersOf(note)]).toEqual([fields, ['ann', last, none]]);
  }
  // With a task, it is ticking it off that counts. After Ann has opened it again, Eve's new
  // wording leaves Ann as the last one, and Eve is named once she completes it.
  await at(task).update({ text: 'Close', isCompleted: true, updateByUserId: ann.uid });
  expect(await doersOf(task)).toEqual(['ann', 'eve', none]);
  // Nor do they tick it off for whoever did so last.
  await at(task, ann).update({ isCompleted: false, updateByUserId: ann.uid });
  await at(task).update({ text: 'Close now' });
  expect(await doersOf(task)).toEqual(['ann', 'ann', none]);
  await at(task).update({ isCompleted: true });
  expect(await doersOf(task)).toEqual(['ann', 'eve', none]);

  // Moves a record as an app does, by deleting and setting in one batch, with the fields as Eve
  // reads them and a few laid over. It returns the doers at the new place, so the checks below
  // show what a move keeps and what it changes.
  const move = async (from: string, to: string, fields = {}) => {
    const stored = (await at(from).get()).data();
    await eve.store
      .batch()
      .delete(at(from))
      .set(at(to), { ...stored, ...fields })
      .commit();
    return doersOf(to);
  };
  // Going into the archive and back leaves Ann as the maker; Eve is noted as who archived it, and
  // that is cleared on the way back. A note that changes folders with its wording untouched keeps
  // Ann as its last writer, while one that is reworded on the way names Eve.
  expect(await move(task, 'archived_tasks/b', { archivedByUserId: eve.uid })).toEqual(['ann', 'eve', 'eve']);
  expect(await move('archived_tasks/b', task, { archivedByUserId: null })).toEqual(['ann', 'eve', null]);
  await at(note, ann).update({ text: 'Open again' });
  const toAttic = { goalId: 'cellar2', formerPlaces: [{ id: 'b', goalId: 'fence' }] };
  expect(await move(note, 'cellar2/diary/b', toAttic)).toEqual(['ann', 'ann', none]);
  const back = { text: 'Closed', goalId: 'fence', formerPlaces: [{ id: 'b', goalId: 'cellar2' }] };
  expect(await move('cellar2/diary/b', 'fence/diary/c', back)).toEqual(['ann', 'eve', none]);
  // All may reword a task, but make no note of it that would say so in the name of whoever made that.
  await at('fence/task/d', ann).set(item);
  await at('fence/task/d').update({ text: 'I quit' });
  await move('fence/task/d', 'archived_tasks/d');
  expect(await move('archived_tasks/d', 'fence/diary/d', { formerPlaces: [{ id: 'd', goalId: 'fence' }] })).toEqual([
    'eve',
    none,
    none,
  ]);

  // Nor does what somebody has said of one thing stand below another one.
  const [inWall, inAttic] = ['fence', 'cellar2'].map((goalId) => ({ id: 'b', goalId }));
  const placesOf = async (path: string) => (await at(path).get()).get('formerPlaces');
  // `formerPlaces` leads to what was said of a thing before. Eve's new task claims the place where
  // Ann's note once was and gets an empty list. The note that really went through both folders has
  // them, the latest first, and neither a forged list nor null replaces that.
  await at('fence/task/vote').set({ ...item, text: 'Less pay', formerPlaces: [inWall] });
  expect(await placesOf('fence/task/vote')).toEqual([]);
  expect(await placesOf('fence/diary/c')).toEqual([inAttic, inWall]);
  for (const formerPlaces of [[{ id: 'vote', goalId: 'fence' }, inAttic], null]) {
    await at('fence/diary/c').update({ formerPlaces });
    expect(await placesOf('fence/diary/c')).toEqual([inAttic, inWall]);
  }

  // A rule acts in the name of who made it, by the app of whoever sets it off.
  const action = { typeCode: 'Create a new task', newTaskDetails: { text: 'Call the clinic' } };
  const rule = ruleOf(ann, action);
  await at('fence/automations/r', ann).set(rule);
  // A task made in Ann's name is accepted as hers if it says just what her rule would make.
  // Another text, or a detail added to the right one, makes Eve the maker.
  for (const [words, maker] of [
    [{ text: 'Call the clinic' }, 'ann'],
    [{ text: 'Call the boss' }, 'eve'],
    [{ text: 'Call the clinic', details: 'Say that I quit' }, 'eve'],
  ] as const) {
    await at(`fence/task/${maker}`).set({ ...item, ...words });
    expect(await doersOf(`fence/task/${maker}`)).toEqual([maker, none, none]);
  }
});

// The folder from which the things come is shared by link, so its id alone would let somebody in.
// Eve is asked into `website` but has nothing to do with `salaries`, whose id stands in two
// fields, `formerPlaces` and `dependenciesArray`.
test('nobody hears from which folder something has come but who is in that one, as its link would open it', async () => {
  await makeFolder('salaries', { isSharedByLink: true });
  await makeFolder('website', { access_level: 'PUBLIC' });
  askIn('website');
  const at = (path: string, who = ann) => who.store.doc(path.replace(/^(?!archived)/, 'goals/'));
  const source = { id: 'logo', goalId: 'salaries' };
  const dependenciesArray = [{ taskId: 'fonts', goalId: 'salaries' }];
  const item = { goalId: 'website', text: 'Logo', userId: ann.uid, isCompleted: false, dependenciesArray };
  const task = { ...item, formerPlaces: [source] };
  for (const kind of ['task', 'diary']) {
    await at(`salaries/${kind}/logo`).set({ ...task, goalId: 'salaries', formerPlaces: [] });
    const moving = ann.store.batch().delete(at(`salaries/${kind}/logo`));
    await moving.set(at(`website/${kind}/new`), task).commit();
  }
  // Apps keep what a rule has done.
  await at('website/automations/r').set(ruleOf(ann, { typeCode: 'x' }));
  await at('website/automations/r/history/h').set({ task, taskId: 'new', ranBy: ann.uid, dateCreated: 1 });

  // Three single reads and a query are gathered here, besides the page that a guest gets without
  // signing in. First each of the four must really hold the item, which the rule's run keeps under
  // `task`; an empty answer would otherwise pass the search for the folder's id.
  const heard = ['task/new', 'diary/new', 'automations/r/history/h'].map((path) => at(`website/${path}`, eve).get());
  const found = eve.store.collectionGroup('task').where('goalId', '==', 'website');
  const told = [...(await Promise.all(heard)), ...(await found.get()).docs].map((each) => each.data());
  const guest = { method: 'POST', headers: { 'content-type': 'application/json' }, body: '{"data":{"bd":"website"}}' };
  const board = '/norim-local/us-central1/WEB_getBoardForGuestMode';
  const page = await fetch(server.url + board, guest);
  expect(told.map((each) => (each?.task ?? each)?.text)).toEqual(new Array(4).fill('Logo'));
  expect(JSON.stringify([told, await page.json()])).not.toContain('salaries');
  // The hidden fields can't be used in a query either, be it for its order or for a comparison,
  // since the hits would confirm a guess.
  await expect(
    found
      .orderBy('formerPlaces')
      .startAt([{ goalId: 'sal' }])
      .get(),
  ).rejects.toThrow(/permission/i);
  // Who was put out of it knows the names there.
  await expect(found.where('dependenciesArray', 'array-contains', dependenciesArray[0]).get()).rejects.toThrow(
    /permission/i,
  );

  // Whoever goes on with it, by an app of any version, takes from nobody what was said there, nor what it has to do with.
  const seen = (await at('website/task/new', eve).get()).data() ?? {};
  const near = { taskId: 'near', goalId: 'website' };
  // Eve's app writes back what it was shown, which lacks the relation to the other folder, and
  // adds one of its own. The backend has to join the two rather than take the missing one for a
  // removal.
  await at('website/task/new', eve).set({ ...seen, text: 'New logo', dependenciesArray: [near] });
  expect((await at('website/task/new').get()).get('dependenciesArray')).toEqual([near, ...dependenciesArray]);
  await at('website/task/new').update({ dependenciesArray });
  // The same holds for the way into the archive: the record that arrives lacks where the task came
  // from and what it relates to in `salaries`, and both are there again when Ann reads it.
  const archiving = eve.store.batch().delete(at('website/task/new', eve));
  await archiving.set(at('archived_tasks/new', eve), { ...seen, text: 'Old logo' }).commit();
  const archived = (await at('archived_tasks/new').get()).data();
  expect(archived).toMatchObject({ text: 'Old logo', formerPlaces: [source], dependenciesArray });
});

test('a member ticks off the days of nobody else, nor takes their ticks away or loads them', async () => {
  await makeFolder('gym', { isSharedByLink: true });
  await eve.store.doc(`goals/gym/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const [anns, eves] = [`${ann.uid}_completions`, `${eve.uid}_completions`];
  const [folder, archive] = ['goals/gym/task/run', 'archived_tasks/run'].map((path) => eve.store.doc(path));
  if (!folder || !archive) throw new Error('There is no place');
  // Reads the task as Ann and as Eve and returns the days of each in their own view. On the way it
  // checks that Eve's view has no field for Ann's days, so each call below repeats that check.
  const ticksIn = async ({ path }: typeof folder) => {
    const [annsView, evesView] = await Promise.all(
      [ann, eve].map(async ({ store }) => (await store.doc(path).get()).data()),
    );
    expect(evesView).not.toHaveProperty(anns);
    return [annsView?.[anns], evesView?.[eves]];
  };
  const task = { goalId: 'gym', userId: ann.uid, text: 'Run', isRecurrent: true };
  await ann.store.doc(folder.path).set({ ...task, [anns]: ['03-09-2026'] });
  // One update with a further day for Ann and one for Eve: hers is taken, and Ann's is dropped
  // without an error. Naming Ann's field alone by `arrayUnion` is refused below, as is a query on
  // it.
  await folder.update({ [anns]: ['03-09-2026', '03-10-2026'], [eves]: ['03-10-2026'] });
  expect(await ticksIn(folder)).toEqual([['03-09-2026'], ['03-10-2026']]);
  // Nor do they find out a single day.
  const asking = (ticks: string) => folder.parent.where(ticks, 'array-contains', '03-09-2026').get();
  expect((await asking(eves)).size).toBe(0);
  await expect(asking(anns)).rejects.toThrow('permission');
  await expect(folder.update({ [anns]: arrayUnion('03-09-2026') })).rejects.toThrow('permission');
  // As an early app archives it.
  await archive.set({ ...task, [eves]: [] });
  // The copy in the archive has been set without days of Ann's, which Eve's app couldn't see, and
  // now the task goes. Ann's day has to be in the copy all the same, while Eve's own list is
  // empty, because she has said so.
  await folder.delete();
  expect(await ticksIn(archive)).toEqual([['03-09-2026'], []]);
  // A new task has no earlier one from which Ann's days could come, so what Eve says of them isn't
  // stored.
  await eve.store.doc('goals/gym/task/new').set({ ...task, [anns]: ['03-10-2026'] });
  expect(await ticksIn(eve.store.doc('goals/gym/task/new'))).toEqual([undefined, undefined]);
  // Thousands of these would leave no room for the days of others.
  await eve.store.doc('goals/gym/task/new').update({ nobody_completions: ['03-10-2026'] });
  expect(server.backend.documents.get('goals/gym/task/new')?.plain).not.toHaveProperty('nobody_completions');
});

// The fields in `leftovers` lie with Ann's task. Eve gets the task without them, and so does the
// page for guests; looking for `Stall` first makes sure that there is something to search. A query
// by a path within one of these fields is refused.
test('what early apps have stored with a task of its author and its folder nobody reads, finds out or takes away', async () => {
  await makeFolder('fair', { isSharedByLink: true });
  await eve.store.doc(`goals/fair/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const leftovers = { user: { email: 'ann@secret.test' }, goal: { title: 'secret' }, workspaceId: 'secret' };
  const [task, folder] = [eve.store.doc('goals/fair/task/stall'), eve.store.collection('goals/fair/task')];
  await ann.store.doc(task.path).set({ goalId: 'fair', userId: ann.uid, text: 'Stall', ...leftovers });
  const options = { method: 'POST', headers: { 'content-type': 'application/json' }, body: '{"data":{"bd":"fair"}}' };
  const page = await fetch(`${server.url}/norim-local/us-central1/WEB_getBoardForGuestMode`, options);
  const seen = (await task.get()).data();
  const told = JSON.stringify([seen, await page.json()]);
  expect(told).toContain('Stall');
  expect(told).not.toContain('secret');
  await expect(folder.where('user.email', '==', 'ann@secret.test').get()).rejects.toThrow(/permission/i);
  // Writing the whole task back as Eve has seen it would drop those fields, and her `user` holds a
  // guess besides. The new text is stored, while the three fields have to stay as they were.
  await task.set({ ...seen, text: 'Large stall', user: { email: 'a guess' } });
  expect(server.backend.documents.get(task.path)?.plain).toMatchObject({ text: 'Large stall', ...leftovers });
});

// The address stands in the rule in three places: in the value of the action, in that of the
// trigger and in a list within the trigger's property. Eve has to get the rest of the person, the
// id and the title, but no address at whatever depth, nor may she search by it.
test('nobody who joins a project reads the addresses that early apps have stored with its rules', async () => {
  await makeFolder('fete', { access_level: 'PUBLIC' });
  const member = { id: ann.uid, title: 'Ann', email: 'ann@secret.test' };
  const rules = eve.store.collection('goals/fete/automations');
  await ann.store.collection(rules.path).add({
    ...ruleOf(ann, { typeCode: 'Notify Someone', value: member }),
    trigger: { property: { title: 'Assignees', value: [member] }, value: member },
  });
  await eve.store.doc(`goals/fete/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const [rule] = (await rules.get()).docs;
  expect(rule?.data().trigger.property.value).toEqual([{ id: ann.uid, title: 'Ann' }]);
  expect(JSON.stringify(rule?.data())).not.toContain('secret');
  await expect(rules.where('action.value.email', '==', member.email).get()).rejects.toThrow(/permission/i);
});

// Ann ticks the habit off 20 days ago and on each of the last four days, today included, where one
// a day is asked for. That gives 4 as the current and the longest streak. `begun` puts its start
// 30 days back, so that these days lie within its life.
test('whoever has made a habit undoes no day that others have counted, whatever they say of the past', async () => {
  await makeFolder('pool', { isSharedByLink: true });
  await eve.store.doc(`goals/pool/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const today = Math.floor(Date.now() / DAY);
  const [tomorrow, days] = [dayText(today + 1), [20, 3, 2, 1, 0].map((ago) => dayText(today - ago))];
  const begun = { dateCreated: Date.now() - 30 * DAY, dateCreatedFormatted: dayText(today - 30) };
  const swim = { ...begun, goalId: 'pool', userId: eve.uid, title: 'Swim', dailyGoal: 1, isStartHabit: true };
  const forged = { [tomorrow]: { dailyGoal: 9 } };
  // Each trick would undo days that were counted if it applied to them, say by asking for nine a
  // day where Ann has one, or by moving the start of the habit to tomorrow. Each gets a habit of
  // its own, so that none builds on the one before.
  const tricks = [
    { formerRhythms: forged },
    { dailyGoal: 9 },
    { dailyGoal: 0, isStartHabit: false },
    { dailyGoal: 9, formerRhythms: { [dayText(today - 2)]: { dailyGoal: 1 } } },
    { isRecurrent: false },
    { formerRhythms: forged, dateCreatedFormatted: tomorrow, intervalStartDate: tomorrow, dateCreated: Date.now() },
  ];
  for (const [at, trick] of tricks.entries()) {
    const habit = eve.store.doc(`goals/pool/routine/swim${at}`);
    await habit.set(swim);
    for (const day of days)
      await ann.store.doc(`${habit.path}/users/${ann.uid}/checkins/${day}`).set({ total: 1, formatedDate: day });
    const streaks = async () => {
      const question = { userId: ann.uid, goalId: 'pool', routineId: habit.id };
      const body = JSON.stringify({ ...question, dateUserStartedRoutine: new Date(begun.dateCreated) });
      const headers = { 'content-type': 'application/json' };
      return (await ann.ask('/norim-local/us-central1/calculateSteaksV3', { method: 'POST', headers, body })).json();
    };
    const counted = { currentStreak: 4, longestStreak: 4 };
    expect(await streaks()).toEqual(counted);
    await habit.update(trick);
    expect([trick, await streaks()]).toEqual([trick, counted]);
    // Clearing `formerRhythms` could make the present rhythm, nine a day for instance, the one for
    // the past as well. The figures must hold after this second step too. The trick is part of the
    // comparison so that a failure names it.
    await habit.update({ formerRhythms: null });
    expect([trick, await streaks()]).toEqual([trick, counted]);
  }
});

// 7000 fields with empty lists are stored directly, as if that many colleagues had once ticked the
// task off. Ann's small change of the text has to pass in spite of them.
test('what thousands have ticked off keeps nobody from changing the task', async () => {
  await makeFolder('harbour');
  const task = ann.store.doc('goals/harbour/task/watch');
  await task.set({ goalId: 'harbour', userId: ann.uid, text: 'Watch' });
  const ticks = Object.fromEntries(Array.from({ length: 7000 }, (_, n) => [`colleague${n}_completions`, []]));
  server.backend.documents.commit([mergeOf(task.path, ticks)]);
  await task.update({ text: 'Look out' });
  expect((await task.get()).get('text')).toBe('Look out');
});

// The task goes from `regatta` to `pier` and back and is called 1, 2 and 3 on the way. Eve, whose
// day is noted with the first, isn't in `pier` and can't bring her day along herself.
test('a task that goes to another folder and comes back takes along what others there have ticked off', async () => {
  await makeFolder('regatta', { isSharedByLink: true });
  await makeFolder('pier');
  await eve.store.doc(`goals/regatta/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const eves = `${eve.uid}_completions`;
  const task = { userId: ann.uid, text: 'Pump', isRecurrent: true };
  await ann.store.doc('goals/regatta/task/1').set({ ...task, goalId: 'regatta' });
  await eve.store.doc('goals/regatta/task/1').update({ [eves]: ['03-09-2026'] });
  const places = ['regatta', 'pier', 'regatta'].map((goalId, at) => ({ goalId, id: `${at + 1}` }));
  for (const [at, { goalId, id }] of places.entries()) {
    const left = places[at - 1];
    if (!left) continue;
    // `formerPlaces` names the latest place first: for the third stop these are `pier` 2 and
    // `regatta` 1. The first stop has none before it and is skipped.
    const moved = { ...task, goalId, formerPlaces: places.slice(0, at).reverse() };
    const place = ann.store.doc(`goals/${goalId}/task/${id}`);
    const batch = ann.store.batch().set(place, moved);
    await batch.delete(ann.store.doc(`goals/${left.goalId}/task/${left.id}`)).commit();
    // Nor does anybody take them away, or tick off for others, where these aren't.
    await place.set(moved);
    await place.update({ [eves]: ['03-09-2026', '03-10-2026'] });
  }
  // At each stop Ann wrote the task again without Eve's days and then with one more for her.
  // Neither has changed them: Eve finds the single day that she had ticked off.
  expect((await eve.store.doc('goals/regatta/task/3').get()).get(eves)).toEqual(['03-09-2026']);
});

// Eve and 200 colleagues have 249 days each, stored directly. `year` runs backwards from the day
// before `today`, and Eve's app sends it with `today` at the end, 250 in all. 248 are kept,
// without the first two of the list: which are the latest is told by their place in it, where a
// new day comes last, and not by the dates.
test('a task that hundreds tick off each day is never full: each keeps their latest days', async () => {
  await makeFolder('office', { isSharedByLink: true });
  await eve.store.doc(`goals/office/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const [today, ...year] = Array.from({ length: 250 }, (_, day) => dayText(20_000 - day));
  const ticks = Object.fromEntries(Array.from({ length: 200 }, (_, n) => [`colleague${n}_completions`, year]));
  const task = ann.store.doc('goals/office/task/hours');
  await task.set({ goalId: 'office', userId: ann.uid, text: 'Hours', isRecurrent: true });
  const eves = `${eve.uid}_completions`;
  server.backend.documents.commit([mergeOf(task.path, { ...ticks, [eves]: year })]);
  await eve.store.doc(task.path).update({ [eves]: [...year, today] });
  expect((await eve.store.doc(task.path).get()).get(eves)).toEqual([...year.slice(2), today]);
});

// The notice claims another name and address than its sender has. Berta reads the name from the
// sender's profile instead. As for the address, null stands for one that isn't proven, and it is
// missing altogether when the two are in a team, as she knows then who it is.
test('an invitation says who sends it, and their address to whom they don’t know yet', async () => {
  const [berta, gil] = [await signUp('berta'), await signUp('gil')];
  for (const { store, uid } of [berta, gil]) await store.doc(`users/${uid}`).set({ name: 'Berta Boss' });
  const invite = async (name: string, type = 'GOAL_INVITE') => {
    const notice = { userId: gil.uid, type, isRead: false, dateCreated: Date.now(), text: 'Come in' };
    const path = `users/${berta.uid}/notifications/${name}`;
    const signed = { inviter_name: 'Norim', inviter_email: 'boss@example.test' };
    await gil.store.doc(path).set({ ...notice, ...signed, goalId: 'garden' });
    const { inviter_name, inviter_email } = (await berta.store.doc(path).get()).data() ?? {};
    return [inviter_name, inviter_email];
  };
  expect(await invite('unproven')).toEqual(['Berta Boss', null]);
  expect(await invite('disguised', 'GOAL_INVITE_UNPROVEN')).toEqual(['Berta Boss', null]);
  await prove(berta, gil);
  expect(await invite('proven')).toEqual(['Berta Boss', 'gil@example.test']);
  // With so much in their list of folders that nobody can look through it at once.
  for (let n = 0; n < 60; n++)
    await gil.store.doc(`users/${gil.uid}/timeline/${n}`).set({ goalId: 'garden', words: 'x'.repeat(90_000) });
  // The 60 entries hold 5.4 million letters, and the answer stays the same: the two still have
  // nothing in common, so the address is told.
  expect(await invite('busy')).toEqual(['Berta Boss', 'gil@example.test']);
  await askIntoTeam(gil, berta);
  await askIntoTeam(berta, gil);
  expect(await invite('known')).toEqual(['Berta Boss', undefined]);
});

// Ned is invited three times: without a notice, with one dated just after the start of 1970, and
// with one of now. The old one would stand far below what else is in the list. Each time exactly
// one recent notice has to be there, so a missing or old one is made up for and a good one isn't
// doubled.
test('nobody asks somebody into an open folder unnoticed, who would agree to it by joining', async () => {
  const ned = await signUp('ned');
  const place = `users/${ned.uid}/notifications`;
  const newNotices = async (id: string, dateCreated?: number) => {
    await makeFolder(id, { access_level: 'PUBLIC' });
    const batch = ann.store.batch();
    batch.set(ann.store.doc(`goals/${id}/users/${ned.uid}`), { status: 'PENDING', invitedBy: ann.uid });
    const notice = { userId: ann.uid, goalId: id, type: 'GOAL_INVITE', isRead: false, text: 'Come in', dateCreated };
    if (dateCreated) batch.set(ann.store.collection(place).doc(), notice);
    await batch.commit();
    const { docs } = await ned.store.collection(place).where('goalId', '==', id).get();
    return docs.filter((each) => each.get('dateCreated') > Date.now() - 60_000).length;
  };
  const found = [await newNotices('yoga'), await newNotices('running', 1), await newNotices('swimming', Date.now())];
  expect(found).toEqual([1, 1, 1]);
});

// Two addresses are stored. Ann's isn't among them, and she gets an empty list; Eve gets her own
// and doesn't learn that there is another.
test('who may write templates is told to each of them alone', async () => {
  const emails = ['boss@norim.test', 'eve@example.test'];
  await server.backend.data.change(async (change) => change.set('ADMIN/TEMPLATES_ADMINS', { emails }));
  const toldTo = async ({ store }: typeof ann) => (await store.doc('ADMIN/TEMPLATES_ADMINS').get()).get('emails');
  expect([await toldTo(ann), await toldTo(eve)]).toEqual([[], ['eve@example.test']]);
});

// The first update takes 9900 letters away in one field and adds 10,000 in another, and it is
// taken. One that makes the second field 100,000 letters long is refused.
test('who came by a folder’s link makes no task longer by leaving out what the backend puts back', async () => {
  await makeFolder('hall', { isSharedByLink: true });
  await eve.store.doc(`goals/hall/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const task = eve.store.doc('goals/hall/task/long');
  const long = (letters: number) => 'x'.repeat(letters);
  await task.set({ goalId: 'hall', userId: eve.uid, text: 'Sweep', columnId: long(9900), unseen: long(29_000) });
  await task.update({ columnId: null, unseen: long(39_000) });
  await expect(task.update({ unseen: long(100_000) })).rejects.toThrow(/more than it can/i);
});

// The template bears the id of the folder that it was made of, and its task names that folder
// twice. Ann is an administrator just while she stores it. Both writes go to the same id, and the
// later one is listed. Eve finds the task's text in it, but the folder's id neither as the id of
// the template nor within it.
test('nobody opens what is shared by link by a template that was made of it', async () => {
  const id = 'launch of our own';
  await makeFolder(id, { isSharedByLink: true });
  const makeAdmin = (isAdmin: boolean) =>
    server.backend.data.change(async (change) => change.merge(`users/${ann.uid}`, { isAdmin }));
  await makeAdmin(true);
  const task = { text: 'Call', goalId: id, dependenciesArray: [{ taskId: 'pay', goalId: id }] };
  for (const title of ['Launch', 'Launch, again'])
    await ann.store
      .doc(`project_templates/${id}`)
      .set({ goal: JSON.stringify({ title }), tasks: JSON.stringify([task]) });
  await makeAdmin(false);
  const { docs } = await eve.store.collection('project_templates').get();
  const told = docs.map((each) => JSON.stringify([each.id, each.data()]));
  expect(told).toEqual([expect.stringContaining('Launch, again')]);
  expect(told[0]).toContain('Call');
  expect(told[0]).not.toContain(id);
});

// One round of requests is sent twice, with a right guess and with a wrong one, and the two lists
// of answers have to be equal. Ann's name looks like an address, and the right guess is that very
// text.
test('nobody finds out who is in somebody’s team, or what they are really called, by what changes nothing', async () => {
  const profile = `users/${ann.uid}`;
  await ann.store.doc(profile).set({ name: 'ann@example.test', teamIds: ['friend'] });
  const root = 'projects/norim-local/databases/(default)/documents';
  const ask = async (path: string, body: object) =>
    (await eve.ask(path, { method: 'POST', body: JSON.stringify(body) })).json();
  const commit = (fields: object, change = {}) => {
    const update = { name: `${root}/${profile}`, fields: toFields(fields as Record<string, unknown>) };
    const writes = [{ update, updateMask: { fieldPaths: Object.keys(fields) }, ...change }];
    return ask(`/v1/${root}:commit`, { writes });
  };
  const changeOffline = async (fields: object) => {
    const item = { id: crypto.randomUUID(), timestamp: 1, documents: [{ path: profile, fields }] };
    const storedJobs = [{ type: KINDS.bundle.jobType, opened: null, item }];
    return ask(`/offline-sync/?userId=${eve.uid}`, { storedJobs, userId: eve.uid });
  };
  const guess = (mate: string, name: string) => {
    // Six requests belong to a guess: adding and removing the team mate by transforms, then the
    // list and the name as plain fields, each by a commit and by the queue. Adding somebody who is
    // there already, or removing somebody who isn't, would change nothing, and a reply that told
    // this apart would give the list away.
    const values = { values: [{ stringValue: mate }] };
    const lists = [{ appendMissingElements: values }, { removeAllFromArray: values }];
    return Promise.all([
      ...lists.map((list) => commit({}, { updateTransforms: [{ fieldPath: 'teamIds', ...list }] })),
      ...[{ teamIds: [mate] }, { name }].flatMap((fields) => [commit(fields), changeOffline(fields)]),
    ]);
  };
  expect(await guess('friend', 'ann@example.test')).toEqual(await guess('nobody', 'ann@example.com'));
  // None of the requests has changed the list either, not even the one that was to remove
  // `friend`.
  expect((await ann.store.doc(profile).get()).get('teamIds')).toEqual(['friend']);
});

test('nobody finds out whose an incognito post is, by whatever they ask, and its author hears of likes', async () => {
  const mia = await signUp('mia');
  const post = { userId: mia.uid, title: 'My secret', isIncognito: true, totalLikes: 0, dateCreated: Date.now() };
  // Besides the post itself, several things lead to its author: the id of a folder in it, the
  // owner's record below it and the token of a phone in the author's profile. The questions
  // further down try these ways one by one.
  await mia.store.doc('posts/hidden').set({ ...post, goalId: 'of-mia' });
  await mia.store.doc(`posts/hidden/users/${mia.uid}`).set({ status: 'OWNER', shouldReceivePostNotifications: true });
  await mia.store.doc(`users/${mia.uid}/private/integrations`).set({ expoToken: 'phone' });
  const posts = eve.store.collection('posts');
  await posts.doc('posing').set({ userId: eve.uid, title: 'Hi', user: { name: 'Norim', isNorim: true } });
  // Eve's own post said in `user` that it comes from somebody else. That field isn't passed on, so
  // her post is shown by her id alone.
  expect((await mia.store.doc('posts/posing').get()).data()).toEqual({ userId: eve.uid, title: 'Hi' });
  const dateCreated = expect.any(Number);
  expect((await posts.doc('hidden').get()).data()).toEqual({ ...post, userId: 'anonymous', dateCreated });
  expect((await posts.where('isIncognito', '==', true).get()).docs[0]?.get('userId')).toBe('anonymous');
  // Searching by author is allowed as long as incognito posts are ruled out, and then it finds
  // nothing of Mia's. Without that condition, by another field that leads to the author, or by an
  // order that would sort the posts by author, the query is refused.
  expect((await posts.where('userId', '==', mia.uid).where('isIncognito', '==', false).get()).size).toBe(0);
  await expect(posts.where('userId', '==', mia.uid).get()).rejects.toThrow(/permission/i);
  await expect(posts.where('goalId', '==', 'of-mia').get()).rejects.toThrow(/permission/i);
  await expect(posts.orderBy('userId').get()).rejects.toThrow(/permission/i);
  await expect(posts.where('user.id', '==', mia.uid).get()).rejects.toThrow(/permission/i);

  // For its author and for anybody else, each of these has the same answer.
  const name = (path: string) => `projects/norim-local/databases/(default)/documents/${path}`;
  const commit = async (write: object) => {
    const body = JSON.stringify({ writes: [write] });
    return (
      await eve.ask('/v1/projects/norim-local/databases/(default)/documents:commit', { method: 'POST', body })
    ).text();
  };
  const changeOffline = async (document: object) => {
    const item = { id: crypto.randomUUID(), timestamp: 1, documents: [document], news: [], entries: [] };
    const storedJobs = [{ type: KINDS.bundle.jobType, opened: null, item }];
    const body = JSON.stringify({ storedJobs, userId: eve.uid });
    return (await eve.ask(`/offline-sync/?userId=${eve.uid}`, { method: 'POST', body })).text();
  };
  const sendPush = async (to: string) => {
    const body = JSON.stringify([{ to, body: 'Your account ends today', data: { postId: 'hidden' } }]);
    return (await eve.ask('/outside/push/--/api/v2/push/send', { method: 'POST', body })).text();
  };
  const guess = (uid: string) => ({ update: { name: name('posts/hidden'), fields: { userId: { stringValue: uid } } } });
  // One field just short of 2 MiB, so that a record that has something in it already could be too
  // large with it where an empty place isn't.
  const filling = (path: string) => ({
    update: { name: name(path), fields: { x: { stringValue: 'x'.repeat(2 * 1024 * 1024 - 30) } } },
  });
  // Puts eleven questions about one person: two reads, five commits, three queued changes and a
  // push message. Among the commits are a deletion that demands that the record exists, one that
  // doesn't, and a mere `verify`. A failed read is kept as its text, so that errors are compared
  // too.
  const asked = (uid: string) => {
    const follower = `posts/hidden/users/${uid}`;
    const threadId = [uid, ann.uid].sort().join('_');
    return Promise.all([
      ...[follower, `message_threads/${threadId}`].map((path) => eve.store.doc(path).get().catch(String)),
      commit({ ...guess(uid), updateMask: { fieldPaths: ['userId'] } }),
      commit({ delete: name(follower), currentDocument: { exists: true } }),
      commit({ delete: name(follower) }),
      commit({ ...filling(follower), updateMask: { fieldPaths: ['x'] } }),
      commit({ verify: name(follower), currentDocument: { exists: true } }),
      changeOffline({ path: 'posts/hidden', fields: { userId: uid } }),
      changeOffline({ path: follower, fields: { status: '' }, opened: { status: 'OWNER' } }),
      changeOffline({ path: follower, fields: { text: 0 } }),
      sendPush(uid),
    ]);
  };
  const stranger = await signUp('nobody');
  // Mia gets a thread with Ann, while the stranger has none. Without it, the question about the
  // thread would be answered alike for want of a difference and would show nothing.
  await mia.store.doc(`message_threads/${[mia.uid, ann.uid].sort().join('_')}`).set({
    userId: mia.uid,
    users_array: [mia.uid, ann.uid],
    totalUsers: 2,
    [mia.uid]: true,
    [ann.uid]: true,
  });
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await asked(mia.uid)).toEqual(await asked(stranger.uid));
  log.mockRestore();
  // What a phone gets back of a record that others have changed, too.
  expect(await changeOffline({ path: 'posts/hidden', fields: {}, raise: { totalLikes: 1 } })).not.toContain(mia.uid);

  const liked = { userId: eve.uid, text: 'Eve liked your post', type: 'POST_LIKE', postId: 'hidden', isRead: false };
  const notice = { ...liked, dateCreated: Date.now() };
  await eve.store.doc('users/anonymous/notifications/known').set(notice);
  // A comment is told under this name.
  await server.backend.data.change(async (change) => change.set(`users/${mia.uid}/notifications/post_hidden`, notice));
  // Tells for two names whether Eve is denied to write a notice under them in that person's list.
  // In Mia's, `post_hidden` is taken by a comment's notice, and `known` is the name under which
  // Eve has sent her like. If the answers differed from those for the stranger, Eve would know
  // whose post it is.
  const tryNames = (uid: string) =>
    Promise.all(
      ['known', 'post_hidden'].map(async (id) => {
        const answer = await commit({
          update: { name: name(`users/${uid}/notifications/${id}`), fields: toFields(notice) },
        });
        return answer.includes('PERMISSION_DENIED');
      }),
    );
  expect(await tryNames(mia.uid)).toEqual(await tryNames(stranger.uid));
  // Nor by which of those that strangers tell of theirs are gone, as there are newer ones.
  for (let n = 0; n < 20; n++) await eve.store.doc(`users/anonymous/notifications/${n}`).set(notice);
  expect(await tryNames(mia.uid)).toEqual(await tryNames(stranger.uid));
  // She hears of nothing else by way of her post, whatever was said.
  const forged = { ...notice, type: 'GOAL_INVITE', text: 'Ann asks you in', inviter_name: 'Ann', goalId: 'garden' };
  await eve.store.doc('users/anonymous/notifications/forged').set(forged);
  const notices = await mia.store.collection(`users/${mia.uid}/notifications`).get();
  const told = { ...liked, text: expect.stringMatching(/liked your post: My sec/), dateCreated: expect.any(Number) };
  // Three notices are there: the two written under a fixed name and one for the likes, although 21
  // were sent, with the title of the post added to its text. The invitation that was sent by way
  // of the post hasn't arrived.
  expect(notices.docs.map((each) => each.data())).toEqual([notice, told, notice]);
  // Nor whether this is the person whom others, or she herself, have told as much as they may by now.
  const { limits } = server.backend;
  // Takes from both limits until neither has anything left; `||` goes on to the second once the
  // first is empty. The reply to a further message has to be `ok` all the same.
  while (limits.take('unasked', mia.uid) || limits.take('notice', `${eve.uid} ${mia.uid}`));
  // It takes as long.
  const telling = vi.spyOn(server.backend.data, 'change');
  expect(await sendPush('anonymous')).toContain('"ok"');
  expect(telling).toHaveBeenCalledOnce();
  telling.mockRestore();

  // To their author they are like any other, whatever their app.
  const own = mia.store.collection('posts').where('userId', '==', mia.uid);
  // Mia finds the post by her own id, which isn't hidden from her, and can still change and delete
  // it.
  expect((await own.get()).docs.map((each) => each.get('userId'))).toEqual([mia.uid]);
  await mia.store.doc('posts/hidden').update({ title: 'Our secret' });
  await mia.store.doc('posts/hidden').delete();
});

// `ahead` is 1000 days from now. Each entry names a path, its fields and the date in question; in
// a list sorted by such a date the record would stay on top until then. The folder and the thread
// called `ad` are made first, as several of the paths lie in them.
test('nobody stands at the top of others’ lists for years, be it by a wrong clock, nor fills them', async () => {
  const ahead = Date.now() + 1000 * 864e5;
  const notice = { userId: eve.uid, text: 'Buy this', isRead: false, dateCreated: ahead };
  const forged: [path: string, fields: object, date: string][] = [
    [`users/${ann.uid}/notifications/ad`, notice, 'dateCreated'],
    ['message_threads/ad/messages/m', { userId: eve.uid, text: 'Buy this', dateCreated: ahead }, 'dateCreated'],
    ['posts/ad', { userId: eve.uid, title: 'Buy this', dateCreated: ahead }, 'dateCreated'],
    // Nobody else can take it off the board.
    ['goals/ad/images/i', { userId: eve.uid, url: 'https://ad.test/a.png', dateCreated: ahead }, 'dateCreated'],
    ['goals/ad/automations/a/history/h', { ranBy: eve.uid, task: {}, dateCreated: ahead }, 'dateCreated'],
    // Each text comes behind all numbers.
    ['goals/ad/automations/a/history/text', { ranBy: eve.uid, task: {}, dateCreated: 'zz' }, 'dateCreated'],
    [`users/${eve.uid}`, { name: 'Eve', lastUpdatedPoints: Date.now() + 864e5 }, 'lastUpdatedPoints'],
  ];
  await eve.store.doc('goals/ad').set({ userId: eve.uid, title: 'Ads', access_level: 'PRIVATE' });
  const people = { users_array: [eve.uid, ann.uid], [eve.uid]: true, [ann.uid]: true, totalUsers: 2 };
  const talk = { userId: eve.uid, ...people, lastUpdated: ahead };
  await eve.store.doc('message_threads/ad').set(talk);
  for (const [path, fields, date] of forged) {
    await eve.store.doc(path).set(fields);
    const { [date]: told } = (await server.backend.data.read(path)) ?? {};
    // A text like `zz` would become NaN here, which is less than nothing, so the check holds just
    // if a real time has been put in its place. The path is given along for the message of a
    // failure.
    expect(Math.abs(Number(told) - Date.now()), path).toBeLessThan(60_000);
  }
  const { data } = server.backend;
  expect((await data.read('message_threads/ad'))?.lastUpdated).toBeLessThan(Date.now() + 60_000);
  // Stored directly, a date in the future gets past the check that Eve's own write has met.
  // `correctRanking` has to bring it back.
  await data.change(async (change) => change.merge(`users/${eve.uid}`, { lastUpdatedPoints: ahead }));
  await correctRanking(server.backend);
  expect((await data.read(`users/${eve.uid}`))?.lastUpdatedPoints).toBeLessThan(ahead);

  // Uses up what Eve may post, and nothing gives it back here, so a test in which she publishes
  // something belongs above this one.
  while (server.backend.limits.take('post', eve.uid));
  await expect(eve.store.doc('posts/more').set({ userId: eve.uid, title: 'Buy more' })).rejects.toThrow(/too many/i);
  const long = { ...notice, dateCreated: Date.now(), unknown: 'x'.repeat(60_000) };
  await expect(eve.store.doc(`users/${ann.uid}/notifications/long`).set(long)).rejects.toThrow(/permission/i);
});

// Nora owns two folders. Eve comes into `attic` by its link and fills it. Neither that folder nor
// `cellar`, which Eve isn't in, may become unreadable by this.
test('who fills a shared folder keeps nobody from opening it, nor from what lies in their others', async () => {
  const nora = await signUp('nora');
  const times = { userLocalTimestamp: `${Date.now()}`, timestamp: `${Date.now()}`, currentDayFormatted: '03-10-2026' };
  const query = new URLSearchParams({ userId: nora.uid, getRoutinesToo: 'true', ...times });
  for (const [id, isSharedByLink] of [
    ['attic', true],
    ['cellar', false],
  ] as const) {
    await nora.store.doc(`goals/${id}`).set({ userId: nora.uid, title: id, access_level: 'PRIVATE', isSharedByLink });
    await nora.store.doc(`goals/${id}/users/${nora.uid}`).set({ status: 'OWNER' });
    await nora.store.collection(`users/${nora.uid}/timeline`).add({ type: 'PRIVATE', goalId: id, isCompleted: false });
  }
  const task = { userId: nora.uid, isCompleted: false };
  await nora.store.doc('goals/cellar/task/t').set({ ...task, goalId: 'cellar', text: 'Tidy up' });
  await eve.store.doc(`goals/attic/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const { data } = server.backend;
  // As earlier versions took them.
  const long = { ...task, goalId: 'attic', unknown: 'x'.repeat(1_900_000) };
  // Goes through the store directly, in somebody's name or in nobody's; in nobody's the folder can
  // be filled beyond what a member may. `demandSession` does nothing, since there is no session
  // behind these calls.
  const write = (id: string, who?: typeof eve) =>
    data.change(async (change) => change.set(`goals/attic/task/${id}`, long), who && { ...who, demandSession() {} });
  // 27 tasks of 1.9 million letters are more than 51 million together. Somewhere on the way the
  // store says that there is no room; how many fit before that isn't part of the test.
  const fill = async () => {
    for (let n = 0; n < 27; n++) await write(`${n}`, eve);
  };
  await expect(fill()).rejects.toThrow(/no room/);

  // Its page reads all of it, and whoever owns it has room for more.
  const root = 'projects/norim-local/databases/(default)/documents';
  const body = JSON.stringify({ structuredQuery: { from: [{ collectionId: 'task' }] } });
  // What Eve has managed to store can still be read by the owner in one query. Nora can then add
  // two more of the same size, so the owner has room where the guest has none.
  expect((await nora.ask(`/v1/${root}/goals/attic:runQuery`, { method: 'POST', body })).status).toBe(200);
  for (const id of ['own', 'other']) await write(id, nora);
  await nora.store.doc('goals/attic/task/0').delete();

  // Earlier versions have let people fill more.
  for (let n = 0; n < 27; n++) await write(`${n}`);
  // Of its members nothing new fits, but what is there can be done.
  await expect(eve.store.doc('goals/attic/task/new').set({ ...task, goalId: 'attic' })).rejects.toThrow(/no room/);
  // In the overfull folder both can still change small fields of a task that is there. If the size
  // of the whole record counted as new, not even ticking it off would be possible.
  for (const { store } of [nora, eve])
    await store.doc('goals/attic/task/other').update({ isCompleted: true, by: 'me' });
  const reply = await nora.ask(`/all-user-data/?${query}`);
  expect(reply.status).toBe(200);
  // The request for all of Nora's data succeeds in spite of the full folder and brings the task of
  // the other one.
  expect((await reply.json()).tasks).toContainEqual(expect.objectContaining({ text: 'Tidy up' }));
});

// Lou has a folder alone, `diary`, and one with Ann in it, `crew`, with a file for each. What
// nobody else could reach has to go with the account, what Ann shares has to stay, and things of
// others that merely lie under the same name must not be touched.
test('a deleted account takes with it what only its person could reach, and leaves what others share', async () => {
  const lou = await signUp('lou');
  const { data, tree, documents } = server.backend;
  const upload = async (name: string) => {
    const file = lou.files.ref(name);
    await file.putString('picture');
    return file.getDownloadURL();
  };
  const [own, shared] = [await upload(crypto.randomUUID()), await upload(crypto.randomUUID())];
  await lou.store.doc(`users/${lou.uid}`).set({ name: 'Lou', aboutMe: 'Sails', timezone: 'Europe/Berlin' });
  for (const [id, picture] of [
    ['diary', own],
    ['crew', shared],
  ]) {
    await lou.store.doc(`goals/${id}`).set({ userId: lou.uid, title: id, access_level: 'PRIVATE' });
    await lou.store.doc(`goals/${id}/users/${lou.uid}`).set({ status: 'OWNER' });
    await lou.store.collection(`users/${lou.uid}/timeline`).add({ goalId: id, type: 'PRIVATE' });
    const task = { goalId: id, userId: lou.uid, text: `Secret of ${id}`, imageUrl: picture };
    await lou.store.doc(`goals/${id}/task/t`).set(task);
    await lou.store.doc(`goals/${id}/routine/r/users/${lou.uid}/checkins/03-10-2026`).set({ total: 1 });
  }
  await data.change(async (change) => {
    change.set(`goals/crew/users/${ann.uid}`, { status: 'ACCEPTED', invitedBy: lou.uid });
    change.set('backend_bookings/b', { ownerId: lou.uid, title: 'Doctor' });
  });
  await lou.store.doc(`users/${lou.uid}/agenda/a`).set({ title: 'Doctor' });
  await lou.tree.ref(`calendars/${lou.uid}/calendar/2026/3`).set('[{"title":"Doctor"}]');
  // A folder may be called like a place where everybody has something.
  for (const id of ['calendars', ann.uid])
    await lou.store.doc(`goals/${id}`).set({ userId: lou.uid, title: id, access_level: 'PRIVATE' });
  // Lou has two folders called `calendars` and like Ann's id, and both are also the first part of
  // a path in the tree where Ann keeps something. Removing whatever lies below a folder's name
  // would take that along, so it is read again after the account is gone.
  await ann.tree.ref(`calendars/${ann.uid}/calendar/2026/3`).set('[]');
  await ann.tree.ref(`${ann.uid}/todays_focus/03-10-2026`).set({ text: 'Rest' });
  await lou.tree.ref('task_comments/diary/t/1').set({ userId: lou.uid, text: 'Ask again' });
  await askIntoTeam(lou, ann);

  await lou.user.delete();
  // Searches the stored texts of documents and tree themselves, not what a client may read, so
  // that a leftover shows even where the rules would hide it.
  const textsWith = (part: string) => [...documents.textsWith(part), ...tree.textsWith(part)].filter(Boolean);
  expect(textsWith('Secret of')).toEqual([expect.stringContaining('Secret of crew')]);
  expect([...textsWith('Doctor'), ...textsWith('Ask again')]).toEqual([]);
  expect(documents.pathsBelow(`users/${lou.uid}`, 1)).toEqual([]);
  expect(tree.get(`calendars/${ann.uid}/calendar/2026/3`)).toBe('[]');
  expect(tree.get(`${ann.uid}/todays_focus`)).toEqual({ '03-10-2026': { text: 'Rest' } });
  // The profile isn't gone but reduced to a general name and the time, since records that others
  // can see, like the task in `crew`, still point to it.
  expect((await ann.store.doc(`users/${lou.uid}`).get()).data()).toEqual({
    name: 'deleted user',
    deletedOn: expect.any(Number),
  });
  expect((await ann.store.doc(`users/${ann.uid}`).get()).get('teamIds')).not.toContain(lou.uid);
  expect((await ann.store.doc('goals/crew/task/t').get()).get('text')).toBe('Secret of crew');
  // The file shown in the diary is gone, while the one in `crew` can still be fetched by the
  // address it had before.
  expect([(await fetch(own)).status, (await fetch(shared)).status]).toEqual([404, 200]);
  // Whoever has its link gets nobody else's folder.
  const again = eve.store.doc('goals/diary').set({ userId: eve.uid, title: 'Mine' });
  await expect(again).rejects.toThrow(/permission/i);
});

// The rule for pictures begins with the backend itself and its own address, so a page can't make
// the app load one from just anywhere. `same-origin-allow-popups` parts the app from foreign
// windows that open it, and still lets it talk to a window that it has opened itself.
test('foreign pages can’t frame the app or lead it elsewhere, nor their pictures stop it, and nobody opens accounts without end', async () => {
  const { headers } = await fetch(server.url);
  const rules = headers.get('content-security-policy');
  expect(rules).toMatch(/^frame-ancestors 'self'; img-src 'self' data: blob: http:\/\/127\.0\.0\.1/);
  expect(headers.get('cross-origin-opener-policy')).toBe('same-origin-allow-popups');
  const signUpAt = async (i: number) =>
    (
      await fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:signUp`, {
        method: 'POST',
        body: JSON.stringify({ email: `robot${i}@example.test`, password: 'secret1' }),
      })
    ).json();
  expect(await signUpAt(0)).toHaveProperty('idToken');
  while (server.backend.limits.take('signUp', '127.0.0.1'));
  // Colleagues there sign up by a mailed code from then on.
  expect(await signUpAt(1)).toMatchObject({ error: { message: 'INVITED_PROVE_ADDRESS' } });
  // Nor do many accounts learn of more addresses than one may.
  while (server.backend.limits.take('emailLookupOfAll', '127.0.0.1'));
  const request = { method: 'POST', body: JSON.stringify({ email: 'ann@example.test' }) };
  // 429 although Eve herself hasn't used up anything here: the limit emptied above is one for the
  // network address, which the accounts there share.
  expect((await eve.ask('/norim-local/us-central1/getUserByEmail', request)).status).toBe(429);
});

test('a member tells the others only of what lies in the folder', async () => {
  await makeFolder('told', { isSharedByLink: true });
  await eve.store.doc(`goals/told/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  // The id of such a note is its writer's id and a number; 1 is taken, while 30, a negative one, a
  // fraction or none at all are refused below. The entries of `odd` break the form of the note
  // itself, for instance by a list that is missing, a folder whose name merely begins alike, a
  // path that ends at a collection, or 1001 paths.
  const note = eve.store.doc(`goals/told/changes/${eve.uid}_1`);
  const [at, paths] = [Date.now(), ['goals/told/task/t']];
  // Each would end the apps of all others, who follow it by themselves, or keep the rest of the news from them.
  const odd = [
    { at },
    { at, paths: 5 },
    { at, paths: [5] },
    { at, paths: ['goals/told2/task/t'] },
    { at, paths: [...paths, 'goals/told/task/..'] },
    { at, paths: [...paths, 'goals/told/task'] },
    { at, paths: new Array(1001).fill(paths[0]) },
    { at: 'now', paths },
    { at, paths, unknown: 'x'.repeat(200_000) },
  ];
  for (const fields of odd) await expect(note.set(fields)).rejects.toThrow(/permission|more than it can/i);
  // All open apps listen to all of them.
  for (const turn of ['30', '-1', '1.5', ''])
    await expect(note.parent.doc(`${eve.uid}_${turn}`).set({ at, paths })).rejects.toThrow(/permission/i);
  // A save of which it tells isn't refused because the backend's clock has been put back. But it isn't told for years.
  await note.set({ at: at + 9e12, paths });
  // 9e12 milliseconds are some 285 years. The write is taken, and its time is moved to about now.
  // It has to be read from the server, since the client's own cache could still hold the value
  // that it has sent.
  expect((await note.get({ source: 'server' })).get('at')).toBeLessThan(at + 60_000);
  await note.set({ at, paths });

  // Nor does a phone fill others' connections by what it calls itself.
  const documents = [{ path: 'goals/told/task/t', fields: { goalId: 'told', userId: eve.uid, text: 'Dig' } }];
  const storedJobs = [{ type: KINDS.bundle.jobType, item: { id: 'told', timestamp: 1, documents } }];
  const body = JSON.stringify({ storedJobs, userId: eve.uid, device: 'x'.repeat(100_000) });
  await eve.ask(`/offline-sync/?userId=${eve.uid}`, { method: 'POST', body });
  const heard = (await ann.store.collection('goals/told/changes').get()).docs.map((each) => each.data());
  expect(heard.map((each) => each.paths)).toContainEqual(paths);
  // The phone gave itself a name of 100,000 letters. Its save is told to the others with the right
  // path, but the notes together stay below 1000 letters, so that name can't have been passed on
  // in full.
  expect(JSON.stringify(heard).length).toBeLessThan(1000);
});

// The notes below Eve's own profile are bound in the same way: a number that is too high, an id of
// another form and a path of 200,000 letters are refused, and a time far ahead is brought back to
// now.
test('nor does anybody leave more for their own devices than these can follow: the account may be somebody else’s one day', async () => {
  const notes = eve.store.collection(`users/${eve.uid}/changes`);
  const [at, paths] = [Date.now(), ['goals/told/task/t']];
  const odd = {
    [`${eve.uid}_30`]: { at, paths },
    more: { at, paths },
    [`${eve.uid}_1`]: { at, paths: ['x'.repeat(200_000)] },
  };
  for (const [id, fields] of Object.entries(odd))
    await expect(notes.doc(id).set(fields)).rejects.toThrow(/permission|more than it can/i);
  await notes.doc(`${eve.uid}_1`).set({ at: at + 9e12, paths });
  expect((await notes.doc(`${eve.uid}_1`).get({ source: 'server' })).get('at')).toBeLessThan(at + 60_000);
});

test('an older video plays for those who were shown it, and for nobody who only names it', async () => {
  await makeFolder('films');
  await ann.store.doc(`goals/films/users/${eve.uid}`).set({ status: 'PENDING', invitedBy: ann.uid });
  await prove(eve);
  await eve.store.doc(`goals/films/users/${eve.uid}`).set({ status: 'ACCEPTED', invitedBy: ann.uid });
  await eve.store.doc(`users/${eve.uid}/timeline/films`).set({ goalId: 'films', type: 'JOINED' });

  const name = `900__900__10000__1770000000000_${ann.uid}`;
  const [film, still] = [name, `THUMBNAIL_${name}`].map((each) => ann.files.ref().child(each));
  await film?.put(new Uint8Array(10));
  // Asks for the file by its name alone, as Eve and without the token that a download address
  // holds. The answer thus depends on what she has been shown.
  const ask = async (file = name) => (await eve.ask(`/v0/b/norim-local/o/${file}`)).status;
  // A picture has no other one that stands for it, and anybody may give theirs that name.
  const picture = `1770000000000_${ann.uid}`;
  await ann.files.ref().child(picture).put(new Uint8Array(10));
  // Eve stores a file that is named as the thumbnail of Ann's picture and shows it in a task. If
  // that were enough, she could open the picture by making up its thumbnail, so the picture has to
  // stay closed.
  const forged = eve.files.ref().child(`THUMBNAIL_${picture}`);
  await forged.put(new Uint8Array(10));
  const imageUrl = await forged.getDownloadURL();
  await eve.store.doc('goals/films/task/forged').set({ goalId: 'films', userId: eve.uid, imageUrl });
  expect(await ask(picture)).toBe(403);
  await still?.put(new Uint8Array(10));
  // The right name with a made-up token, put once into a task and once onto the whiteboard. The
  // name of the thumbnail follows from that of the film, so being able to write it shows nothing;
  // the token has to be right.
  const guessed = `${server.url}/v0/b/norim-local/o/THUMBNAIL_${name}?alt=media&token=guess`;
  await eve.store.doc('goals/films/task/guess').set({ goalId: 'films', userId: ann.uid, imageUrl: guessed });
  await eve.tree.ref('films/board/nodesAndConnections').set(JSON.stringify([guessed]));
  expect(await ask()).toBe(403);
  // With the real address of the thumbnail in a task, the film opens for Eve, who can see that
  // task. It stays open after Ann, who made both files, has left the folder.
  await ann.store.doc('goals/films/task/t').set({ goalId: 'films', imageUrl: await still?.getDownloadURL() });
  expect(await ask()).toBe(200);
  // Who made it may leave.
  await ann.store.doc(`goals/films/users/${ann.uid}`).delete();
  expect(await ask()).toBe(200);
});

test("nobody makes somebody else's phone ring", async () => {
  await makeFolder('bells', { isSharedByLink: true });
  await eve.store.doc(`goals/bells/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const place = (who: typeof ann, path: string) => who.store.doc(path);
  const task = { goalId: 'bells', text: 'Wake up', isAlertMe: true };
  // Two ways to make Ann's phone ring, in three kinds of place: naming her in `alertedUsers`, or
  // making her the author of something that reminds. Eve is refused in each of them.
  for (const path of ['goals/bells/task/a', 'goals/bells/diary/a', 'archived_tasks/a']) {
    const naming = place(eve, path).set({ ...task, userId: eve.uid, alertedUsers: [ann.uid] });
    await expect(naming).rejects.toThrow(/permission/i);
    await expect(place(eve, path).set({ ...task, userId: ann.uid })).rejects.toThrow(/permission/i);
  }
  // Nor by one that has the id of something of theirs.
  await makeFolder('bedroom');
  await place(ann, 'archived_tasks/alarm').set({
    ...task,
    goalId: 'bedroom',
    userId: ann.uid,
    alertedUsers: [ann.uid],
  });
  const twin = { ...task, userId: eve.uid, alertedUsers: [ann.uid] };
  // Ann's archived task has the same id, but lies in a folder that Eve isn't in. The id in common
  // must not let Eve's new task pass for the archived one coming back.
  await expect(place(eve, 'goals/bells/task/alarm').set(twin)).rejects.toThrow(/permission/i);

  // Each adds themself, and what goes into the archive and back still rings for all of them.
  await place(ann, 'goals/bells/task/b').set({ ...task, userId: ann.uid, alertedUsers: [ann.uid] });
  const both = { ...task, userId: ann.uid, alertedUsers: [ann.uid, eve.uid] };
  await place(eve, 'goals/bells/task/b').set(both);
  for (const [from, to] of [
    ['goals/bells/task/b', 'archived_tasks/b'],
    ['archived_tasks/b', 'goals/bells/task/b'],
  ] as const) {
    // Deleting and setting come in one batch, so the list with Ann in it can be seen to come from
    // the task that goes. That is why Eve may write a list here that names somebody else.
    await eve.store.batch().delete(place(eve, from)).set(place(eve, to), both).commit();
  }
  expect((await place(ann, 'goals/bells/task/b').get()).get('alertedUsers')).toEqual([ann.uid, eve.uid]);

  // Its place there may be taken.
  const renamed = { ...both, formerPlaces: [{ id: 'b', goalId: 'bells' }] };
  // In the archive the task gets another id than it had. Setting it by itself is refused, for the
  // original would stay and both would ring; together with the deletion of the original the same
  // record is taken.
  await expect(place(eve, 'archived_tasks/c').set(renamed)).rejects.toThrow(/permission/i);
  const toOther = eve.store.batch().set(place(eve, 'archived_tasks/c'), renamed);
  await toOther.delete(place(eve, 'goals/bells/task/b')).commit();
  await place(eve, 'goals/bells/task/b').set({ ...task, userId: eve.uid });
  await place(ann, 'goals/bells/task/b').set({ ...task, userId: eve.uid, alertedUsers: [ann.uid, eve.uid] });

  // A rule acts in the name of whoever sets it off.
  const rule = (action: object) =>
    place(eve, 'goals/bells/automations/r').set(ruleOf(eve, { typeCode: 'Change Field', ...action }));
  const newTaskDetails = { text: 'Wake up', isAlertMe: true };
  // A rule is looked at when it is saved, not just when it acts. Switching reminders on by
  // changing a field is refused, and so is a new task that is made out to Ann or reminds her. The
  // rule after the loop passes, as its task reminds Eve herself.
  for (const action of [
    { property: { value: 'isAlertMe' }, text: 'yes' },
    { newTaskDetails: { ...newTaskDetails, userId: ann.uid } },
    { newTaskDetails: { ...newTaskDetails, alertedUsers: [ann.uid] } },
    // It would be Ann who says so, whenever she sets it off.
    { newTaskDetails: { text: 'I quit', userId: ann.uid } },
  ])
    await expect(rule(action)).rejects.toThrow(/permission/i);
  await rule({ property: { value: 'text' }, text: 'Get up', newTaskDetails: { ...newTaskDetails, userId: eve.uid } });

  // So does what goes to another folder, but no copy of it.
  await makeFolder('gongs', { isSharedByLink: true });
  await eve.store.doc(`goals/gongs/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  await place(ann, 'goals/bells/diary/n').set({ ...task, userId: ann.uid, alertedUsers: [ann.uid] });
  // In the other folder the records get new ids, so `formerPlaces` is what ties them to the old
  // ones. Without the deletion it would be a copy and is refused; with it, it is a move, for the
  // task as well as for the note.
  for (const [collection, id] of Object.entries({ task: 'b', diary: 'n' })) {
    const [from, to] = [`goals/bells/${collection}/${id}`, `goals/gongs/${collection}/moved`];
    const moved = { ...both, goalId: 'gongs', formerPlaces: [{ id, goalId: 'bells' }] };
    await expect(place(eve, to).set(moved)).rejects.toThrow(/permission/i);
    await eve.store.batch().set(place(eve, to), moved).delete(place(eve, from)).commit();
    expect((await place(ann, to).get()).get('alertedUsers')).toEqual([ann.uid, eve.uid]);
  }

  // Nor do many come from one, be it at once or out of an archive that keeps it.
  await place(ann, 'goals/bells/task/one').set({ ...task, userId: ann.uid, alertedUsers: [ann.uid] });
  const copy = { ...task, userId: ann.uid, alertedUsers: [ann.uid], formerPlaces: [{ id: 'one', goalId: 'bells' }] };
  const moving = eve.store.batch().delete(place(eve, 'goals/bells/task/one'));
  for (const id of ['two', 'three']) moving.set(place(eve, `goals/bells/task/${id}`), copy);
  await moving.commit();
  await place(eve, 'archived_tasks/two').set(copy);
  const copies = ['goals/bells/task/two', 'goals/bells/task/three', 'archived_tasks/two'];
  // One task was deleted and two were set from it in the same batch. The first keeps Ann's
  // reminder. The second reminds Eve instead, who made it, and so does the later copy in the
  // archive, whose source is still there. `alertedUsersOf` tells whom a record really reminds.
  const reminded = copies.map(async (path) => alertedUsersOf((await place(ann, path).get()).data() ?? {}));
  expect(await Promise.all(reminded)).toEqual([[ann.uid], [eve.uid], [eve.uid]]);
});

// Eve makes a task in Ann's name that doesn't remind, and switches the reminder on in a second
// step. With nobody named it would fall to the author, Ann. So Eve has to be the one reminded, and
// emptying the list must not pass it on to Ann either.
test("who says that somebody else's task reminds is reminded themself, whoever made it and whatever app says so", async () => {
  await makeFolder('chimes', { isSharedByLink: true });
  await eve.store.doc(`goals/chimes/users/${eve.uid}`).set({ status: 'ACCEPTED' });
  const task = { goalId: 'chimes', text: 'Wake up', isAlertMe: false, isCompleted: false };
  const reminded = async (path: string) => alertedUsersOf((await ann.store.doc(path).get()).data() ?? {});

  // In two steps, in Ann's name.
  for (const path of ['goals/chimes/task/forged', 'goals/chimes/diary/forged']) {
    const forged = eve.store.doc(path);
    await forged.set({ ...task, userId: ann.uid });
    await forged.update({ isAlertMe: true });
    expect(await reminded(path)).toEqual([eve.uid]);
    await forged.update({ alertedUsers: [] });
    expect(await reminded(path)).toEqual([eve.uid]);
  }
  // From a phone's queue, which takes the fields one by one where it can't take them all.
  const place = 'goals/chimes/task/queued';
  await eve.store.doc(place).set({ ...task, userId: eve.uid });
  const documents = [{ path: place, fields: { userId: ann.uid, isAlertMe: true } }];
  // Here the new author and the reminder come in one job. Taken one by one, each might look
  // acceptable without the other, so the job has to be refused, and nobody may be reminded by the
  // task afterwards.
  const storedJobs = [
    { type: KINDS.bundle.jobType, item: { id: 'b', timestamp: 1, documents, news: [], entries: [] } },
  ];
  const sync = { method: 'POST', body: JSON.stringify({ storedJobs, userId: eve.uid }) };
  const { rejected } = await (await eve.ask(`/offline-sync/?userId=${eve.uid}`, sync)).json();
  expect(rejected).toEqual([{ job: 0, reason: 'not-allowed' }]);
  expect(await reminded(place)).toEqual([]);

  // What Ann has chosen in an early app stays, whoever goes on with it.
  await ann.store.doc('goals/chimes/task/own').set({ ...task, userId: ann.uid });
  await ann.store.doc('goals/chimes/task/own').update({ isAlertMe: true });
  // Ann has switched the reminder on herself, without a list of whom it is for. Eve's change of
  // the text must leave it with Ann and not draw it to herself.
  await eve.store.doc('goals/chimes/task/own').update({ text: 'Get up' });
  expect(await reminded('goals/chimes/task/own')).toEqual([ann.uid]);
});

test('who asks for a folder just before it is opened doesn’t get it as it was until then', async () => {
  await makeFolder('tidied', { title: 'What we can’t tell Eve' });
  const { documents } = server.backend;
  // The genuine `get` is kept before it is replaced, for the replacement needs it, and so is the
  // folder as it was while closed, with its old title.
  const { get } = documents;
  const closed = get('goals/tidied');
  // On a busy machine it takes seconds until what was read has its turn.
  const reading = vi.spyOn(documents, 'get').mockImplementation((path) => {
    // When the request reads the folder, the folder is opened and given a new title in that very
    // moment, and still the older state is returned. Other paths are read as usual. If access were
    // checked after this against the folder as it is by then, it would be granted for something
    // that was read while the folder was closed.
    if (path !== 'goals/tidied') return get(path);
    documents.commit([mergeOf(path, { title: 'Garden', isSharedByLink: true })]);
    return closed;
  });
  const body = JSON.stringify({ data: { bd: 'tidied' } });
  const options = { method: 'POST', headers: { 'content-type': 'application/json' }, body };
  const answer = await eve.ask('/norim-local/us-central1/WEB_getBoardForGuestMode', options);
  reading.mockRestore();
  // The reply may be a refusal or the folder as it is now; what matters is that the old title
  // isn't in it.
  expect(await answer.text()).not.toContain('tell Eve');
});
