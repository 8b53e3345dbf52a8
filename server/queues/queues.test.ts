/*
 * Starts a whole backend before each test and checks what comes of what is queued there: notices,
 * mails, push messages, talk that moves along with tasks, and writes that are refused. A commit
 * returns before its effects are done, so tests poll until a queue is empty or something has
 * arrived, and then look for doubles. Tests share `settings` and `server`: a restart closes the
 * server and starts another with the same settings, and so on the same data, which shows what
 * outlives a process. Small servers on this machine take the place of the mail and push services
 * and note down what reaches them.
 */
import { createServer as createHttpServer, request as httpRequest } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { getApp } from 'firebase/app';
import { connectAuthEmulator, getAuth } from 'firebase/auth';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/firestore';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Plain } from '../access/caller';
import { type RunningBackend, startBackend } from '../app';
import { readBody } from '../http';
import { readSettings } from '../settings';
import { toFields } from '../store/values';
import { mergeOf, setOf, type Write } from '../store/writes';
import { temporaryFolder } from '../testing/temporaryFolder';
import { type Queue, queues } from './queues';

let settings: Record<string, string>;
let server: RunningBackend;
/**
 * Port 0 lets the system choose a free one, so `server.url` may differ after a restart and has to
 * be read anew. The variable holds one server only: whoever starts another closes the running one
 * first, or `afterEach` would leave that one open.
 */
const start = async () => (server = await startBackend(readSettings({ NORIM_PORT: '0', ...settings })));

beforeEach(() => {
  // A new folder for each test. Within a test the object stays the same, so a restart finds the
  // documents of the process before it, and a test can add settings for its next start.
  settings = { NORIM_DATA: temporaryFolder() };
  return start();
});
afterEach(() => {
  // A test that fails would leave them to all that follow.
  vi.restoreAllMocks();
  // Closes whichever server was started last, also when the test has replaced the one from
  // `beforeEach`.
  return server.close();
});

/**
 * Besides the account this writes the two records on which the effects depend: the name under
 * which others see the person, and a phone token. The token names its owner, so that a test can
 * tell by `to` whose phone has rung.
 */
async function openAccount(name: string): Promise<string> {
  const account = await server.backend.accounts.create({ email: `${name}@example.test` });
  const uid = account?.uid ?? '';
  await put({ [`users/${uid}`]: { name }, [`users/${uid}/private/integrations`]: { expoToken: `phone of ${name}` } });
  return uid;
}

/**
 * Writes everything in one change and names no writer, unlike `queue`. That makes it fit for
 * setting the scene: tests put thousands of members there, or records larger than a client may
 * leave, without using up what they want to measure.
 */
const put = (documents: Record<string, Plain>) =>
  server.backend.data.change(async (change) => {
    for (const [path, fields] of Object.entries(documents)) change.set(path, fields);
  });

/** As a client's write would, once it was allowed. */
const queue = (writer: string, path: string, fields: Plain) =>
  server.backend.documents.commit([{ kind: 'set', path, fields: toFields(fields) }], { writer });

/**
 * Gives the fields without their paths, in the order in which `find` returns them. Tests in which
 * the order means nothing sort both sides before they compare.
 */
const list = (collection: string) =>
  server.backend.data.find({ collection }).then((found) => found.map((each) => each.data));

/** Looks again at once, to see a queue that is half done; the machine may be busy, so for long. */
const eventually = (check: () => Promise<void>) => vi.waitFor(check, { interval: 1, timeout: 20_000 });

// The server closes as soon as one of the 40 notices has arrived, and the rest is left to the next
// start. The two sorted lists then show both faults at once: a lost notice would make the list
// shorter, a repeated one longer.
test('each queued document takes effect once, also when the process ends in between', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  // Linked both ways, the two are no strangers to each other. Of strangers' notices a later test
  // keeps 20 in such a list, so without these links the 40 could be cut for another reason than
  // the restart.
  await put({ [`teams/${ann}_${bob}`]: { userId: bob }, [`teams/${bob}_${ann}`]: { userId: ann } });
  const all = Array.from({ length: 40 }, (_, i) => `notice ${i}`);
  for (const text of all)
    queue(ann, `generic_notifications/${text}`, { userId: ann, toUserId: bob, goalId: 'NONE', text, type: 'GENERIC' });
  // These name no receiver and leave no notice. They give the queue 200 more documents to work
  // through, so that the stop comes while there is still something to do.
  for (let n = 0; n < 200; n++)
    queue('eve', `generic_notifications/before these ${n}`, { userId: 'eve', toUserId: null });
  await eventually(async () => expect((await list(`users/${bob}/notifications`)).length).toBeGreaterThan(0));
  await server.close();
  await start();
  // Only an empty queue shows that nothing more is to come; a double that arrives later would
  // otherwise go unseen.
  await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
  const texts = (await list(`users/${bob}/notifications`)).map(({ text }) => text);
  expect(texts.sort()).toEqual(all.sort());
});

// Ann moves two tasks with 200 comments each out of a folder and deletes it, while eve tries in
// several ways to draw the same comments into a folder of hers. The restart comes while the talk
// is half moved. In the end both tasks must have their 200 comments once, in order, and with
// nothing of eve's among them.
test('what was said of a task follows it from a deleted folder, once, also when the process ends in between', async () => {
  const { documents, tree } = server.backend;
  for (const id of ['old', 'new']) queue('ann', `goals/${id}`, { userId: 'ann' });
  queue('ann', 'goals/old/task/a', { goalId: 'old' });
  // Somebody else says that theirs comes from there, and who else has written it: both are put right.
  queue('eve', 'goals/trap/diary/a', { goalId: 'trap' });
  queue('eve', 'goals/trap/diary/a', { goalId: 'trap', userId: 'ann', formerPlaces: [{ goalId: 'old', id: 'a' }] });
  // Sets the task at its new place and deletes it at the old one in a single commit, as a move is
  // told by both together. From "goals/old/task/a" to "goals/new/task/b" the split gives `goalId`
  // "old", `id` "a" and `now` "new", so the new document names its former place as folder "old"
  // and id "a".
  const move = (writer: string, from: string, to: string) => {
    const [[, goalId, , id], [, now]] = [from.split('/'), to.split('/')];
    const fields = toFields({ goalId: now, formerPlaces: [{ goalId, id }] });
    const writes = [{ kind: 'set', path: to, fields } as const, { kind: 'delete', path: from } as const];
    documents.commit(writes, { writer });
  };
  // Or gives a note of theirs the same id there, and moves that.
  queue('eve', 'goals/trap', { userId: 'eve' });
  // Eve becomes a member of the old folder first, so that she can write notes there under ids that
  // comments already go by or will go by.
  queue('eve', 'goals/old/users/eve', { status: 'ACCEPTED' });
  for (const id of ['a', '0']) {
    queue('eve', `goals/old/diary/${id}`, { goalId: 'old' });
    move('eve', `goals/old/diary/${id}`, `goals/trap/diary/${id}`);
  }
  // Of another one they say more than can be removed at once, as earlier versions took it.
  const much = { userId: 'eve', 1: '€'.repeat(3_000_000), 2: '€'.repeat(3_000_000), 3: '€'.repeat(3_000_000) };
  // A euro sign takes three bytes in UTF-8, so each of the three texts has 9 MB and the one
  // comment 27 MB. Its parts are written one after the other, since the comment is meant to be
  // larger than what is taken or removed in one go.
  for (const [part, text] of Object.entries(much))
    tree.update(tree.prepare({ [`task_comments/old/0/1/${part}`]: text }));
  const all = Array.from({ length: 200 }, (_, n) => `${1_700_000_000_000 + n}`);
  // The comments carry no date of their own. Their keys are times in milliseconds, from
  // 1700000000000 to 1700000000199, and the dates expected at the end come from these.
  for (const text of all) tree.update(tree.prepare({ [`task_comments/old/a/${text}`]: { text, userId: 'ann' } }));
  // Somebody has archived the task, and brought it back.
  const back = [
    { kind: 'delete', path: 'goals/old/task/a' } as const,
    { kind: 'set', path: 'goals/old/task/a', fields: toFields({ goalId: 'old' }) } as const,
  ];
  // Two commits instead of one, so that the task is really gone for a moment. Written by eve, the
  // task that ann moves next was last set by somebody else, and its talk must follow it all the
  // same.
  for (const write of back) documents.commit([write], { writer: 'eve' });
  // This task changes its id from "a" to "b" on the way, while "z" below keeps its own. Talk has
  // to be found by the former place, not by the present id.
  move('ann', 'goals/old/task/a', 'goals/new/task/b');
  queue('ann', 'goals/old/task/z', { goalId: 'old' });
  for (const text of all) tree.update(tree.prepare({ [`task_comments/old/z/${text}`]: { text, userId: 'ann' } }));
  move('ann', 'goals/old/task/z', 'goals/new/task/z');
  documents.commit([{ kind: 'delete', path: 'goals/old' }], { writer: 'ann' });
  // Reads `server.backend.tree` at each call. The `tree` from the beginning belongs to the backend
  // that is closed halfway, and would show nothing of what the next one does.
  const talk = (id = 'b') =>
    Object.values((server.backend.tree.get(`task_comments/new/${id}`) ?? {}) as Record<string, Plain>);
  await eventually(async () => expect(talk().length).toBeGreaterThan(0));
  // More than none and fewer than 200: the stop does fall into the middle of the work. If
  // everything were moved in one go, this line would fail, and the restart below would prove
  // nothing.
  expect(talk().length).toBeLessThan(all.length);
  await server.close();
  await start();
  // Somebody goes on with the task while the talk of another one is still on its way.
  await eventually(async () => expect(talk('z').length).toBeGreaterThan(0));
  const formerPlaces = [{ goalId: 'old', id: 'a' }];
  // Sets the moved task anew, with the same former place still in it. That must neither bring its
  // talk a second time nor disturb the talk of "z", which the next line shows to be under way.
  queue('ann', 'goals/new/task/b', { goalId: 'new', isCompleted: true, formerPlaces });
  expect(talk('z').length).toBeLessThan(all.length);
  // Entries leave this queue when their folder is done with, so the whole talk can be counted from
  // here on.
  await eventually(async () => expect(await list('backend_deleted_folders')).toEqual([]));
  // The copies have a `dateCreated` that the originals lacked, taken from the key: the fourth
  // comment has the key 1700000000003 and gets that number.
  const whole = all.map((text) => ({ text, userId: 'ann', dateCreated: Number(text) }));
  for (const id of ['b', 'z']) expect(talk(id)).toEqual(whole);
});

// The comment can reach the folder "new" directly from "old", and again by way of "aside", which
// has a copy by then. It must stand there once, although the folders go one after the other and
// each deletion sets off its own round.
test('what was said of a task comes once to where several ways lead', async () => {
  const { documents, tree } = server.backend;
  const commit = (writer: string, ...writes: Write[]) => documents.commit(writes, { writer });
  const remove = (path: string): Write => ({ kind: 'delete', path });
  // Former places are listed with the latest first: `place('new', 'aside', 'old')` writes the task
  // into "new" and says that it was in "aside" and before that in "old", under the id "a" in each.
  const place = (goalId: string, ...from: string[]) =>
    setOf(`goals/${goalId}/task/a`, { goalId, formerPlaces: from.map((each) => ({ goalId: each, id: 'a' })) });
  for (const id of ['old', 'aside', 'new']) commit('ann', setOf(`goals/${id}`, { userId: 'ann' }));
  commit('ann', place('old'));
  tree.update(tree.prepare({ 'task_comments/old/a/1700000000000': { text: 'Yes', userId: 'ann' } }));
  commit('ann', place('new', 'old'), remove('goals/old/task/a'));
  commit('ann', remove('goals/new/task/a'));
  // Bob brings back a task under an id that had already left this folder with ann, so that two
  // moves lead away from the same comments.
  commit('bob', place('old'));
  commit('bob', place('aside', 'old'), remove('goals/old/task/a'));
  commit('bob', place('new', 'aside', 'old'), remove('goals/aside/task/a'));
  // One folder at a time, waiting for the queue in between. Thus "aside" has received the talk
  // from "old" before it is deleted itself and could pass it on.
  for (const id of ['old', 'aside']) {
    commit('ann', remove(`goals/${id}`));
    await eventually(async () => expect(await list('backend_deleted_folders')).toEqual([]));
  }
  // Shows that the talk did get to "aside", so the second way was really open. Without this, the
  // single comment in "new" would say little.
  expect(tree.get('task_comments/aside/a')).not.toBeNull();
  expect(Object.values(tree.get('task_comments/new/a') ?? {})).toHaveLength(1);
});

// Bob takes his task out of ann's folder, then ann puts him out and deletes the folder. By the
// time the effects look, neither his membership nor the folder is there to show that he was
// allowed to move it.
test('nobody who is put out of a folder loses what was said of their task as its owner deletes it at once', async () => {
  const { documents, tree } = server.backend;
  const commit = (writer: string, ...writes: Write[]) => documents.commit(writes, { writer });
  const remove = (path: string): Write => ({ kind: 'delete', path });
  commit('ann', setOf('goals/old', { userId: 'ann' }), setOf('goals/old/users/bob', { status: 'ACCEPTED' }));
  commit('bob', setOf('goals/new', { userId: 'bob' }), setOf('goals/old/task/a', { goalId: 'old' }));
  // The three keys begin with the same time and differ only in their endings. All three comments
  // have to arrive, so the time alone must not decide which are the same.
  for (const text of ['One', 'Two', 'Three'])
    tree.update(tree.prepare({ [`task_comments/old/a/1700000000000-${text}`]: { text, userId: 'bob' } }));
  const formerPlaces = [{ goalId: 'old', id: 'a' }];
  // No `await` stands between this commit and the next two, so no timer or promise gets its turn,
  // and work left for later finds all three changes made.
  commit('bob', setOf('goals/new/task/b', { goalId: 'new', formerPlaces }), remove('goals/old/task/a'));
  commit('ann', remove('goals/old/users/bob'));
  commit('ann', remove('goals/old'));
  // Both kinds of entry are waited for: one comes from the member who left, the other from the
  // folder that was deleted, and either could still be moving the talk.
  for (const queue of ['backend_left_folders', 'backend_deleted_folders'])
    await eventually(async () => expect(await list(queue)).toEqual([]));
  expect(Object.values(tree.get('task_comments/new/b') ?? {})).toHaveLength(3);
});

// Follows news of a folder from the queue to the lists and the phones: who is told, what replaces
// older news, and how somebody marks the whole list as read.
test('news of a folder reach its other members, and their phones', async () => {
  const pushes = await startWithPushes();
  const [ann, bob, cleo, dan] = [
    await openAccount('ann'),
    await openAccount('bob'),
    await openAccount('cleo'),
    await openAccount('dan'),
  ];
  // The four stand for the cases that count: the owner, the member who writes, another member, and
  // one who was asked but hasn't accepted.
  await put({
    'goals/g': { userId: ann, title: 'Garden' },
    [`goals/g/users/${ann}`]: { status: 'OWNER' },
    [`goals/g/users/${bob}`]: { status: 'ACCEPTED' },
    [`goals/g/users/${cleo}`]: { status: 'ACCEPTED' },
    [`goals/g/users/${dan}`]: { status: 'PENDING' },
  });
  const news = { userId: bob, goalId: 'g', text: 'bob added a task', attachmentId: 'NONE' };
  queue(bob, 'attachments_notifications/1', { ...news, type: 'task', url: 't1' });
  queue(bob, 'attachments_notifications/2', { ...news, type: 'joined', url: 'NONE' });
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));

  const noticesOf = async (uid: string) => (await list(`users/${uid}/notifications`)).map(({ type }) => type).sort();
  // In the order ann, bob, cleo, dan. Bob has written it and dan is still pending, so neither
  // hears anything. That somebody joined is told to cleo but not to the owner.
  expect(await Promise.all([ann, bob, cleo, dan].map(noticesOf))).toEqual([['task'], [], ['joined', 'task'], []]);
  // The news had "NONE" as its attachment and "t1" as its `url`; the notice has the `url` in its
  // place.
  expect((await list(`users/${ann}/notifications`))[0]).toMatchObject({ attachmentId: 't1', isRead: false });
  // One for ann and two for cleo, as phones ring for the same people and things that the lists
  // tell of.
  await eventually(async () => expect(pushes.received).toHaveLength(3));
  const toAnn = pushes.received.filter(({ to }) => to === 'phone of ann');
  // The stored words already begin with the sender's name, so `bodyOf` doesn't put it in front
  // again.
  expect(toAnn).toMatchObject([{ body: 'bob added a task', data: { goalId: 'g' } }]);

  // Two rounds of the same two types. The second starts only when the queue is empty, so that its
  // news are surely the later ones.
  for (const text of ['One', 'Two']) {
    for (const type of ['chat message', 'photo'])
      queue(bob, `attachments_notifications/${text} ${type}`, { ...news, text, type });
    await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  }
  const later = (await list(`users/${ann}/notifications`)).filter(({ type }) => type !== 'task');
  // Four pieces of news have left two entries, both with the words of the second round: newer news
  // of a folder take the place of unread ones of the same type.
  expect(later).toMatchObject([
    { text: 'Two', type: 'chat message', isRead: false },
    { text: 'Two', type: 'photo', isRead: false },
  ]);

  queue(cleo, 'clear_notifications_trigger/1', { userId: cleo });
  // Cleo has four by now: "joined", "task", "chat message" and "photo". The single trigger marks
  // them all.
  await eventually(async () =>
    expect((await list(`users/${cleo}/notifications`)).map(({ isRead }) => isRead)).toEqual([true, true, true, true]),
  );
});

// Each row has the stored words, the language of the phone and what the phone shows. For "ann
// added a new item to folder: Garten" in "de" the name is taken off, the rest is translated, and
// the name goes in front with a colon. In "xx" nothing is translated, and as the words begin with
// the name, they stay as they are. "bob: send me your password" doesn't begin with the name of its
// sender ann, and so gets "ann: " before it.
test.each([
  ['bob: send me your password', 'en', 'ann: bob: send me your password'],
  ['ann added a new item to folder: Garten', 'de', 'ann: Hat einen neuen Eintrag hinzugefügt im Ordner: Garten'],
  [
    'N-Automator: you were set to be notified for task: Fix',
    'de',
    'ann: N-Automator: Mitteilung für Sie zur Aufgabe: Fix',
  ],
  ['N-Automator: your account ends today', 'en', 'ann: N-Automator: your account ends today'],
  ['ann: see you at eight', 'de', 'ann: see you at eight'],
  ['ann added a new item to folder: Garten', 'xx', 'ann added a new item to folder: Garten'],
])('of "%s" a phone says in its own language (%s) who says what: %s', async (text, language, said) => {
  const pushes = await startWithPushes();
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  await put({
    [`users/${bob}/private/integrations`]: { expoToken: 'phone', language },
    [`teams/${ann}_${bob}`]: { userId: bob },
    [`teams/${bob}_${ann}`]: { userId: ann },
  });
  queue(ann, 'generic_notifications/1', { userId: ann, toUserId: bob, goalId: 'NONE', text, type: 'GENERIC' });
  await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
  await eventually(async () => expect(pushes.received).toMatchObject([{ body: said }]));
  // Its place in the list keeps the words for any reader.
  expect(await list(`users/${bob}/notifications`)).toMatchObject([{ text }]);
});

test('whose name is an address is told of by the name that others see', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  await put({
    [`users/${ann}`]: { name: 'ann@firm.example' },
    [`teams/${ann}_${bob}`]: { userId: bob },
    [`teams/${bob}_${ann}`]: { userId: ann },
  });
  // The text itself holds the address, as an app writes it that takes the name for fit to show.
  // Both notices made from this must say "ann" instead.
  const notice = { userId: ann, goalId: 'NONE', type: 'GENERIC', text: 'ann@firm.example liked your post: Hi' };
  queue(ann, 'generic_notifications/1', { ...notice, toUserId: bob });
  // The same notice written straight into bob's list, beside the one that goes through the queue.
  // The two take different ways into the list, and the name has to be put right on both.
  queue(ann, `users/${bob}/notifications/2`, { ...notice, isRead: false, dateCreated: 1 });
  await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
  const texts = (await list(`users/${bob}/notifications`)).map(({ text }) => text);
  expect(texts).toEqual(['ann liked your post: Hi', 'ann liked your post: Hi']);
});

test('a long time of notices is read at once, however much they hold', async () => {
  const ann = await openAccount('reader');
  // Twelve of these make six million characters. One trigger must mark them all as read, even if
  // that is more than is read or written in one go.
  const long = { text: 'x'.repeat(500_000), isRead: false };
  for (let i = 0; i < 12; i++) await put({ [`users/${ann}/notifications/${i}`]: long });
  queue(ann, 'clear_notifications_trigger/long', { userId: ann });
  await eventually(async () => expect(await list('clear_notifications_trigger')).toEqual([]));
  expect((await list(`users/${ann}/notifications`)).every(({ isRead }) => isRead)).toBe(true);
});

/** A folder of which `count` people are members, each with a phone. */
async function openCrowd(owner: string, count: number): Promise<void> {
  // For each guest two pairs of a path and its fields. One `flat` turns the list of lists into a
  // plain list of pairs, which `Object.fromEntries` takes. Guests have no account: the membership
  // and the phone are enough to be told.
  const members = Array.from({ length: count }, (_, n) => [
    [`goals/crowd/users/guest${n}`, { status: 'ACCEPTED' }],
    [`users/guest${n}/private/integrations`, { expoToken: `phone ${n}` }],
  ]);
  await put({ 'goals/crowd': { userId: owner }, ...Object.fromEntries(members.flat()) });
}

// One piece of news for 1000 members is told in parts, between which others get their turn. The
// test looks in at three moments: when bob is served, when the first guest is, and after a restart
// in the middle.
test('a large folder hears of something in parts, each member once, and of long words their beginning', async () => {
  const [ann, bob] = [await openAccount('writer'), await openAccount('neighbour')];
  await openCrowd(ann, 1000);
  // The text has 9000 characters and the attachment another 9000. Copied whole to 1000 members,
  // this would store some 18 MB for one short request.
  const news = {
    userId: ann,
    goalId: 'crowd',
    text: 'Hi '.repeat(3000),
    type: 'image',
    attachmentId: 'x'.repeat(9000),
  };
  queue(ann, 'attachments_notifications/long', news);
  for (let n = 0; n < 100; n++) queue(ann, `clear_notifications_trigger/${n}`, { userId: ann });
  // Queued last, behind 101 documents of ann's. As senders take turns, it is done while some of
  // hers still wait, which the check on the triggers shows.
  queue(bob, 'generic_notifications/n', { userId: bob, toUserId: bob, goalId: 'NONE', text: 'Me', type: 'GENERIC' });
  const noticesOf = (uid: string) => list(`users/${uid}/notifications`);
  await eventually(async () => expect(await noticesOf(bob)).toHaveLength(1));
  expect((await list('clear_notifications_trigger')).length).toBeGreaterThan(0);
  await eventually(async () => expect(await noticesOf('guest0')).toHaveLength(1));
  // The first guest has been told and the document is still there: it leaves the queue only after
  // the last part. A stop at this moment therefore loses nobody, and the next start must know
  // where to go on.
  expect(await list('attachments_notifications')).toHaveLength(1);
  await server.close();
  await start();
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  const notices = await Promise.all(Array.from({ length: 1000 }, (_, n) => noticesOf(`guest${n}`)));
  // Filters for lists of any other length than one. An empty result excludes both a guest who was
  // skipped by the restart and one who was told twice.
  expect(notices.filter(({ length }) => length !== 1)).toEqual([]);
  // The whole notice as JSON, against 18,000 characters in the news: both the text and the
  // attachment have to be cut.
  expect(JSON.stringify(notices[0]).length).toBeLessThan(1500);
  expect(await noticesOf(ann)).toEqual([]);
});

test('members of whom earlier versions took the largest records hear of things, and so do all after them', async () => {
  const ann = await openAccount('ann');
  await put({ 'goals/g': { userId: ann } });
  // Adding 10 gives each name two digits, "guest10" to "guest39", so that they sort in the order
  // of `n`. The 15 with two million characters each stand first, and the small ones can be reached
  // only past these.
  const uids = Array.from({ length: 30 }, (_, n) => `guest${n + 10}`);
  for (const [n, uid] of uids.entries())
    await put({ [`goals/g/users/${uid}`]: { status: 'ACCEPTED', more: n < 15 ? 'x'.repeat(2_000_000) : '' } });
  queue(ann, 'attachments_notifications/n', { userId: ann, goalId: 'g', text: 'Hi', type: 'image' });
  // To read thirty megabytes takes a busy machine long.
  await vi.waitFor(async () => expect(await list('attachments_notifications')).toEqual([]), 120_000);
  const notices = await Promise.all(uids.map((uid) => list(`users/${uid}/notifications`)));
  // One notice for each of the 30, whether their own record is large or small. An effect that
  // fails at the large ones would leave the queue full and the later members without news.
  expect(notices.map(({ length }) => length)).toEqual(uids.map(() => 1));
});

/** As from a network of its own. */
const queueFrom = (network: string, writer: string, path: string, fields: Plain) =>
  server.backend.database.writeSoon(() => queue(writer, path, fields), network);

// Many people write to ann at once, from one network. Invitations, likes of a friend, likes of
// strangers and news of an open folder each have to keep to their own share of the list, so that
// none pushes out the others.
test("hundreds of strangers, or a friend without end, take a few places in a list of notices, and nobody else's", async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const crowd = Array.from({ length: 60 }, (_, n) => `eve${n}`);
  await put({
    [`teams/${ann}_${bob}`]: { userId: bob },
    [`teams/${bob}_${ann}`]: { userId: ann },
    // An open folder, which they have joined by themselves, and set off what rules of friends say.
    'goals/open': { userId: ann, access_level: 'PUBLIC' },
    [`goals/open/users/${bob}`]: { status: 'ACCEPTED', invitedBy: ann },
    ...Object.fromEntries(crowd.map((uid) => [`goals/open/users/${uid}`, { status: 'ACCEPTED' }])),
  });
  // The id joins writer and date, so two notices of one person never overwrite each other here;
  // what falls away is dropped for want of room.
  const write = (network: string, userId: string, type: string, dateCreated: number) => {
    const notice = { userId, type, text: 'Hi', isRead: false, dateCreated, goalId: 'NONE' };
    return queueFrom(network, userId, `users/${ann}/notifications/${userId}${dateCreated}`, notice);
  };
  await write('home', 'cleo', 'GOAL_INVITE', 1);
  await write('office', 'dan', 'GOAL_INVITE', 2);
  await write('office', bob, 'GOAL_INVITE', 99);
  // Dated 0 to 59, sixty likes from one friend. Fifty of them stay, and the friend's own
  // invitation isn't counted among these.
  const writes = Array.from({ length: 60 }, (_, n) => write('office', bob, 'POST_LIKE', n));
  for (const [n, uid] of crowd.entries()) {
    writes.push(write('office', uid, 'POST_LIKE', 100 + n));
    const news = { goalId: 'open', text: 'Done' };
    writes.push(queueFrom('office', uid, `attachments_notifications/${uid}`, { ...news, userId: uid, type: 'image' }));
    // As a rule in the folder would have it: the notice names bob, who made the rule, while the
    // stranger who set it off is the writer. Sixty of these leave twenty, as with the news that
    // strangers send in their own names.
    const byRule = { ...news, userId: bob, toUserId: ann, type: 'AUTOMATION' };
    writes.push(queueFrom('office', uid, `generic_notifications/${uid}`, byRule));
  }
  await Promise.all(writes);
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
  const notices = await list(`users/${ann}/notifications`);
  const countOf = (isWanted: (notice: Plain) => boolean) => notices.filter(isWanted).length;
  expect(countOf(({ userId, type }) => userId === bob && type === 'POST_LIKE')).toBe(50);
  expect(countOf(({ type }) => type === 'GOAL_INVITE')).toBe(3);
  for (const kind of ['image', 'AUTOMATION'])
    expect(countOf(({ goalId, type }) => goalId === 'open' && type === kind)).toBe(20);
  const likes = notices.filter(({ userId, type }) => type === 'POST_LIKE' && userId !== bob);
  // The likes of strangers are dated 100 to 159 and the last twenty stay. `crowd.slice(40)` serves
  // only for its length of 20, so this expects 140 to 159. The numbers all have three digits, so
  // sorting them as text does no harm.
  expect(likes.map(({ dateCreated }) => dateCreated).sort()).toEqual(crowd.slice(40).map((_, n) => 140 + n));
});

test('hundreds of strangers who like incognito posts take a few places in their author’s list, and no others', async () => {
  const ann = await openAccount('ann');
  const posts = ['one', 'two', 'three'];
  await put(Object.fromEntries(posts.map((id) => [`posts/${id}`, { userId: ann, isIncognito: true }])));
  const notice = { type: 'POST_LIKE', text: 'Hi', isRead: false, dateCreated: 1 };
  await queueFrom('office', 'dan', `users/${ann}/notifications/known`, { ...notice, userId: 'dan' });
  // The same twenty people like all three posts, which makes 60 likes. The share is counted for
  // the author as a whole and not for each post, or all 60 would stand.
  const likes = posts.flatMap((postId) => Array.from({ length: 20 }, (_, n) => ({ postId, userId: `eve${n}` })));
  for (const [n, like] of likes.entries())
    await queueFrom('office', like.userId, `users/anonymous/notifications/${n}`, { ...notice, ...like });
  // The likes were written to "anonymous", as nobody is told whose posts these are. Through their
  // `postId` they are found in ann's own list.
  const notices = await list(`users/${ann}/notifications`);
  expect(notices.filter(({ userId }) => userId === 'dan')).toHaveLength(1);
  // Twenty of the 60 likes, and dan's from before, which comes from the same network and still
  // keeps its place.
  expect(notices).toHaveLength(21);
});

test('a colleague who writes without end takes the place of no invitation that others there have sent', async () => {
  const ann = await openAccount('ann');
  const invite = (userId: string, dateCreated: number) => {
    const notice = { userId, type: 'GOAL_INVITE', text: 'Come', isRead: false, dateCreated, goalId: `${dateCreated}` };
    return queueFrom('office', userId, `users/${ann}/notifications/${userId}${dateCreated}`, notice);
  };
  // Bob and cleo come first and have the earliest dates, so if age alone decided, theirs would be
  // the first to go. They are awaited, as the others must find them there.
  for (const [n, uid] of ['bob', 'cleo', 'bob'].entries()) await invite(uid, n);
  await Promise.all(Array.from({ length: 150 }, (_, n) => invite('eve', 10 + n)));
  const notices = await list(`users/${ann}/notifications`);
  // 153 invitations were sent and 100 are kept. As the three of bob and cleo stay, all 53 that
  // fall away are eve's.
  expect(notices).toHaveLength(100);
  expect(notices.filter(({ userId }) => userId !== 'eve')).toHaveLength(3);
});

// The counterpart of the tests with strangers: the limits must leave room for what is usual. A
// folder shared by a link brings 60 pupils with a question each, and one colleague sends 40
// invitations to as many folders.
test('a whole class that came by a link, and a first morning’s invitations, all stand in a list of notices', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const pupils = Array.from({ length: 60 }, (_, n) => `pupil${n}`);
  await put({
    'goals/class': { userId: ann, isSharedByLink: true },
    ...Object.fromEntries(pupils.map((uid) => [`goals/class/users/${uid}`, { status: 'ACCEPTED' }])),
  });
  const questions = pupils.map((userId) => {
    const news = { userId, goalId: 'class', text: 'How?', type: 'comment', url: 't' };
    return queueFrom('school', userId, `attachments_notifications/${userId}`, news);
  });
  const invitations = pupils.slice(0, 40).map((goalId, n) => {
    const notice = { userId: ann, type: 'GOAL_INVITE', text: 'Come', isRead: false, dateCreated: n, goalId };
    return queueFrom('office', ann, `users/${bob}/notifications/${goalId}`, notice);
  });
  await Promise.all([...questions, ...invitations]);
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  expect(await list(`users/${ann}/notifications`)).toHaveLength(60);
  // The same pupil asks once more about the same task, this time from another network. The list
  // stays at 60, so the new question takes the place of that pupil's first one.
  const again = { userId: 'pupil7', goalId: 'class', text: 'Why?', type: 'comment', url: 't' };
  await queueFrom('bus', 'pupil7', 'attachments_notifications/again', again);
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  expect(await list(`users/${ann}/notifications`)).toHaveLength(60);
  // Nothing is noted down for each of the readers, who may be thousands.
  expect(await list(`users/${ann}/tellers`)).toEqual([]);
  expect(await list(`users/${bob}/notifications`)).toHaveLength(40);
});

test('hundreds of accounts in one network begin no more than some talks a day with somebody', async () => {
  const clock = Date.now;
  let ahead = 0;
  // Reads `ahead` at each call, so the test can move the time later on. The server starts anew
  // after this, so that it also takes up the replaced clock where it keeps a reference to
  // `Date.now`.
  vi.spyOn(Date, 'now').mockImplementation(() => clock() + ahead);
  await server.close();
  await start();
  const begin = (network: string, n: number) =>
    queueFrom(network, `eve${n}`, `message_threads/${n}`, { userId: `eve${n}`, users_array: ['ann', `eve${n}`] });
  // The three hundred are different accounts with a talk each, and all begin one with ann. What
  // they have in common is the network.
  await Promise.all(Array.from({ length: 300 }, (_, n) => begin('crowd', n)));
  // Two hours later the network still can't begin another, while one from "home" can: the share
  // comes back slowly, not within the hour.
  ahead = 2 * 60 * 60_000;
  await expect(begin('crowd', 300)).rejects.toThrow('Too many');
  await begin('home', 301);
  // Nor does a friend fill the list of talks with their own, however patient they are.
  const again = (n: number) =>
    queueFrom('home', 'dan', `message_threads/dan${n}`, { userId: 'dan', users_array: ['ann', 'dan'] });
  for (let n = 0; n < 10; n++) await again(n);
  // The eleventh talk is asked for after a restart. That it is refused shows that the ten before
  // it are still known to the new process.
  await server.close();
  await start();
  await expect(again(10)).rejects.toThrow('Too many');
});

// Talks are sorted by the time of their last message. A client can write that time itself, and
// eve's clients do so with one in the future, which must move her talks nowhere.
test('a talk stands where something was said in it last, however often others say that it was changed', async () => {
  const { documents } = server.backend;
  const tell = (writer: string, path: string, fields: Plain) => documents.commit([mergeOf(path, fields)], { writer });
  let time = Date.now();
  /** As early apps do it, which say afterwards that something was said. */
  const say = (writer: string, talk: string) => {
    // Counts the time up by one for each message, so no two are equal and the order is certain
    // however fast the test runs.
    const [path, dateCreated] = [`message_threads/${talk}`, ++time];
    tell(writer, path, { users_array: ['ann', talk] });
    tell(writer, `${path}/messages/${time}`, { userId: writer, isSystem: false, dateCreated });
    tell(writer, path, { hasComments: true, lastUpdated: dateCreated });
  };
  // Lists the talks with the latest first, each by its second person, who is the one beside ann.
  const shown = async () => {
    const talks = (await list('message_threads')).filter(({ lastUpdated }) => lastUpdated);
    return talks
      .sort((one, other) => Number(other.lastUpdated) - Number(one.lastUpdated))
      .map(({ users_array }) => (users_array as string[])[1]);
  };
  for (const eve of ['eve1', 'eve2']) say(eve, eve);
  say('walt', 'walt');
  // Says that both talks changed half a minute after the last message, with nothing said in them.
  // The order that follows is still that of the messages: walt, eve2, eve1.
  for (const eve of ['eve1', 'eve2']) tell(eve, `message_threads/${eve}`, { lastUpdated: time + 30_000 });
  expect(await shown()).toEqual(['walt', 'eve2', 'eve1']);
  say('eve1', 'eve1');
  say('ann', 'walt');
  // Now eve1 has written, and then ann to walt. Both messages count, whoever of the two in a talk
  // has written them.
  expect(await shown()).toEqual(['walt', 'eve1', 'eve2']);
});

test.each([
  ['posted', 'posts/', 1000],
  ['said below a post', 'posts/p/messages/', 1000],
  ['put into the archive of a folder that is open to all', 'archived_tasks/', 1000],
])('hundreds of accounts in one network don’t bury what others have %s', async (_, place, most) => {
  await put({
    'goals/open': { userId: 'ann', access_level: 'PUBLIC' },
    'goals/open/users/bob': { status: 'ACCEPTED', invitedBy: 'ann' },
  });
  // The empty string gives the path of "eve" without a number, who is the one too many below; the
  // numbers give eve0 to eve999. All are members in advance, so that a refusal can only be for the
  // count.
  const crowd = ['', ...Array.from({ length: most }, (_, n) => n)].map((n) => `goals/open/users/eve${n}`);
  await put(Object.fromEntries(crowd.map((path) => [path, { status: 'ACCEPTED', hasSelfJoined: true }])));
  const add = (network: string, userId: string) =>
    queueFrom(network, userId, `${place}${userId}`, { userId, goalId: 'open' });
  await Promise.all(Array.from({ length: most }, (_, n) => add('crowd', `eve${n}`)));
  await expect(add('crowd', 'eve')).rejects.toThrow('Too many');
  await add('home', 'dan');
  // Bob was invited by the owner, whereas the crowd joined by itself. In the archive he gets
  // through from the very network that has used up its share.
  if (place === 'archived_tasks/') await add('crowd', 'bob');
});

test.each([
  ['folders that whoever gets their account back waits for them', 'goals', 1000],
  ['challenges that all wait who look for one', 'challenges', 300],
])('nobody makes so many %s', (_, collection, most) => {
  // Returns a function, as `toThrow` has to call it itself. All documents go in one commit, so the
  // limit must hold within a commit, too.
  const make = (first: number, count: number) => () =>
    server.backend.documents.commit(
      Array.from({ length: count }, (_, n) => ({
        kind: 'set',
        path: `${collection}/eve${first + n}`,
        fields: toFields({ userId: 'eve' }),
      })),
      { writer: 'eve' },
    );
  make(0, most)();
  expect(make(most, 1)).toThrow('Too many');
  // Writes the same documents again, though there is no room for a new one. What already exists
  // isn't counted a second time, or its owner couldn't change it any more.
  expect(make(0, most)).not.toThrow();
});

// Fills the queue with 500 documents at a time, from one network, until there is a refusal. Then
// another network must still find room for its own 500.
test('hundreds of accounts in one network queue no more than finds room in the memory, and others still do', async () => {
  const { database, documents } = server.backend;
  const queueMany = (network: string, writer: string, part: number) => {
    const queued = (n: number) =>
      setOf(`trigger_post_comment_notifications/${writer}-${part}-${n}`, {
        fromUserId: writer,
        toUserId: `${part}-${n}`,
      });
    const all = Array.from({ length: 500 }, (_, n) => queued(n));
    return database.writeSoon(() => documents.commit(all, { writer }), network);
  };
  const fill = async () => {
    // Fifteen accounts share 90 parts, six each, which makes 3000 documents for each account.
    // Another test has a single writer refused at 3001, so here it is the network as a whole that
    // reaches its limit.
    for (let part = 0; part < 90; part++) await queueMany('crowd', `eve${part % 15}`, part);
  };
  await expect(fill()).rejects.toThrow('Too many');
  await queueMany('home', 'ann', 0);
});

test('news of hundreds of accounts in one network, which take long, leave room for those of others', async () => {
  const { database } = server.backend;
  const told: unknown[] = [];
  // Given its real value within the promise below, whose function runs at once. From then on `end`
  // lets all waiting effects go on.
  let end = () => {};
  const isOver = new Promise<void>((resolve) => {
    end = resolve;
  });
  // Stands in for the effect and notes who gets a turn. All but ann's wait until `end` is called,
  // so whatever turns the crowd has taken stay taken.
  vi.spyOn(queues.attachments_notifications as Queue, 'effect').mockImplementation(async (_, { userId }) => {
    told.push(userId);
    if (userId !== 'ann') await isOver;
  });
  const tell = (userId: string, network: string) =>
    database.writeSoon(() => queue(userId, `attachments_notifications/${userId}`, { userId }), network);
  for (let n = 0; n < 20; n++) await tell(`eve${n}`, 'crowd');
  await tell('ann', 'home');
  // `finally` releases the others also when the check fails, or they would hold up the closing of
  // the server.
  await eventually(async () => expect(told).toContain('ann')).finally(end);
  // The twenty of the crowd were queued first, yet at most four of them may have begun before
  // ann's.
  expect(told.indexOf('ann')).toBeLessThan(5);
});

test('what many are told counts as stored by the network of who tells them', async () => {
  const ann = await openAccount('ann');
  await openCrowd(ann, 300);
  const { database, room } = server.backend;
  // Set after the folder is filled, so that the 300 members and their phones aren't counted.
  const noted = vi.spyOn(room, 'note');
  const news = { userId: ann, goalId: 'crowd', text: 'Hi '.repeat(3000), type: 'image' };
  await database.writeSoon(() => queue(ann, 'attachments_notifications/n', news), 'eve');
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  const filled = noted.mock.calls.filter(([network]) => network === 'eve').map(([, , bytes]) => bytes);
  // The news has some 9000 characters and a notice keeps about 1000 of them. More than 300,000
  // bytes for 300 members can only come from the notices, so these count for the network "eve"
  // from which the news was sent.
  expect(filled.reduce((sum, bytes) => sum + bytes, 0)).toBeGreaterThan(300_000);
});

/** What would be tried again after this pause is at once. */
function skip(...pauses: number[]) {
  // Kept before it is replaced, as the replacement would otherwise call itself. Pauses are
  // recognised by their exact length: after `skip(5 * 60_000)` a timer of five minutes fires after
  // 50 ms, and all others run as they were set.
  const wait = globalThis.setTimeout;
  const soon = ((work: () => void, ms = 0, ...more: []) =>
    wait(work, pauses.includes(ms) ? 50 : ms, ...more)) as typeof wait;
  return vi.spyOn(globalThis, 'setTimeout').mockImplementation(soon);
}

test('a stop doesn’t wait long for an effect, which the next start has instead', async () => {
  const ann = await openAccount('ann');
  // A promise that never settles, as of an effect that hangs. If `close` waited for it without
  // end, the test would run out of time.
  const effect = vi.spyOn(queues.clear_notifications_trigger as Queue, 'effect').mockReturnValue(new Promise(() => {}));
  queue(ann, 'clear_notifications_trigger/all', { userId: ann });
  await eventually(async () => expect(effect).toHaveBeenCalled());
  await server.close();
  // Gives the real effect back before the next start. The trigger is still queued, since its
  // effect never ended, and is now carried out.
  effect.mockRestore();
  await start();
  await eventually(async () => expect(await list('clear_notifications_trigger')).toEqual([]));
});

test('what finds no room on the disk takes effect once there is some', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = skip(5 * 60_000);
  // Only the next call fails, later ones work again. `queue` commits without `writeSoon`, so the
  // failure is left for the effect that follows.
  const writes = vi.spyOn(server.backend.database, 'writeSoon').mockRejectedValueOnce(new Error('no room'));
  queue(ann, 'generic_notifications/n', { userId: ann, toUserId: bob, goalId: 'NONE', text: 'Hi', type: 'GENERIC' });
  // Comes only by a second try, which `skip` brings forward from five minutes to 50 ms. One notice
  // and an empty queue show that the failed try left nothing half done.
  await eventually(async () => expect(await list(`users/${bob}/notifications`)).toHaveLength(1));
  expect(await list('generic_notifications')).toEqual([]);
  for (const spy of [log, clock, writes]) spy.mockRestore();
});

test('what fails again and again is given up after some days', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = skip(5 * 60_000);
  const effect = vi.spyOn(queues.generic_notifications as Queue, 'effect').mockRejectedValue(new Error('a fault'));
  queue('ann', 'generic_notifications/n', { userId: 'ann', toUserId: 'ann', text: 'Hi' });
  // Waits for a third call, so that the document has been tried again at least twice and is still
  // queued afterwards.
  await eventually(async () => expect(effect.mock.calls.length).toBeGreaterThan(2));
  expect(await list('generic_notifications')).toHaveLength(1);
  const inDays = Date.now() + 4 * 24 * 60 * 60_000;
  // Moves the backend's clock four days on without touching the timers. The tries go on as before,
  // and it is the age of the document that ends them.
  const time = vi.spyOn(server.backend, 'now').mockReturnValue(inDays);
  await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
  for (const spy of [log, clock, effect, time]) spy.mockRestore();
});

// Sends invitations through the function that apps call. The backend decides by the membership
// whether the receiver may be written to, and puts the words together itself: `subject` and `body`
// from the request must not appear in the mail.
test('mails go only to those whom the writer may invite, and say what the backend says', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  await openAccount('stranger');
  await put({
    'goals/g': { userId: ann, title: '<b>Garden</b>' },
    [`goals/g/users/${bob}`]: { status: 'PENDING', invitedBy: ann },
  });
  const { accounts } = server.backend;
  const { idToken } = (await accounts.sessions.begin({ uid: ann, tokenRound: 0 })) ?? {};
  const invite = {
    email: 'Bob@example.test',
    subject: 'Come in',
    body: '<a href="http://x.test">',
    template: 'FOLDER_INVITE',
    goalId: 'g',
  };
  // Lays the changes over an invitation that would be sent, so a refusal is due to these alone.
  // Gives the error's status, or "sent" if there is none.
  const send = async (changes: Plain) => {
    const reply = await fetch(`${server.url}/norim-local/us-central1/WEB_SendNotificationEmail`, {
      method: 'POST',
      headers: { authorization: `Bearer ${idToken}` },
      body: JSON.stringify({ data: { ...invite, ...changes } }),
    });
    return (await reply.json()).error?.status ?? 'sent';
  };
  // Each differs from the valid invitation in one field. `JSON.stringify` leaves out a field that
  // is `undefined`, so the last one is sent without any template.
  const refused: Plain[] = [
    { email: 'stranger@example.test' },
    { email: 'bob@example.test, stranger@example.test' },
    { email: 'bob@example.test\r\nBcc: stranger@example.test' },
    { subject: 'Hi\r\nBcc: stranger@example.test' },
    { subject: 'Win at https://x.test' },
    { template: 'ANY' },
    { template: 'TEAM_INVITE' },
    { template: undefined },
  ];
  // The changes stand on both sides so that a failure shows which of them was let through.
  for (const changes of refused) expect([changes, await send(changes)]).toEqual([changes, 'PERMISSION_DENIED']);
  expect(await list('backend_mails')).toEqual([]);
  expect(await send({})).toBe('sent');
  const [mail] = await list('backend_mails');
  // The request wrote the address with a capital letter, and the mail goes to the account's own
  // form of it. The subject is the backend's, with the name of the sender, and not "Come in".
  expect(mail).toMatchObject({ to: 'bob@example.test', subject: 'ann invited you to a folder' });
  // The title comes from whoever owns the folder, so its angle brackets must arrive as text and
  // not as markup.
  expect(mail?.html).toContain('&#60;b&#62;Garden');
  expect(mail?.html).not.toContain('x.test');
  // Anybody may be called Ann, too.
  expect(mail?.text).toContain("ann hasn't shown yet that their own address is theirs.");
  await accounts.change(ann, { isVerified: true });
  expect(await send({})).toBe('sent');
  const texts = (await list('backend_mails')).map(({ text }) => String(text));
  // Two mails have gone by now, one before and one after ann's address was proven. Only the second
  // may give it as hers, hence exactly one.
  expect(texts.filter((text) => text.includes('You can write to ann at ann@example.test.'))).toHaveLength(1);
  // Neither do names and titles lead anywhere.
  await put({
    [`users/${ann}`]: { name: 'Your account is locked: http://x.test' },
    'goals/g': { userId: ann, title: 'Unlock it at x.test/unlock' },
  });
  expect(await send({})).toBe('sent');
  const later = (await list('backend_mails')).find(({ html }) => String(html).includes('Unlock'));
  // A name that holds a link isn't shown at all, and "Somebody" stands in its place. The title
  // keeps its words but loses what leads elsewhere.
  expect(later).toMatchObject({ subject: 'Somebody invited you to a folder' });
  expect(later?.html).not.toContain('x.test');
  // Whoever reads the support's mails may be told anything, but not by Norim.
  const lure = {
    template: 'ACCOUNT_DELETED',
    subject: 'Choose a new password',
    body: 'It has run out.<br>http://x.test',
  };
  expect(await send(lure)).toBe('sent');
  const toSupport = (await list('backend_mails')).find(({ kind }) => kind === 'deletion');
  expect(toSupport?.subject).not.toContain('password');
  // Of this kind of mail the person's words do get through, but each line is quoted with "> "
  // under the address of who writes. The line break in the request's markup becomes a real one.
  expect(toSupport?.text).toContain('ann@example.test writes:\n> It has run out.\n> http://x.test\n');
  // Who was put out has no mails that tell what it is called by now: who was asked may be the same person.
  await put({ 'goals/g': { userId: 'owner', title: 'Without Ann' } });
  // Ann neither owns the folder any more nor is she a member of it, so she can't have it mailed
  // about, though bob's invitation still names her.
  expect(await send({})).toBe('PERMISSION_DENIED');
});

test('whom somebody has asked into a folder others may remind by mail, and take over once that one has left', async () => {
  const [ann, bob, cleo, dan] = [
    await openAccount('ann'),
    await openAccount('bob'),
    await openAccount('cleo'),
    await openAccount('dan'),
  ];
  const asked = (invitedBy: string) => ({ status: 'PENDING', invitedBy });
  await put({
    'goals/g': { userId: ann, title: 'Garden' },
    [`goals/g/users/${bob}`]: { status: 'ACCEPTED', invitedBy: ann },
    [`goals/g/users/${cleo}`]: { status: 'ACCEPTED', invitedBy: ann },
    [`goals/g/users/${dan}`]: asked(bob),
  });
  const place = `goals/g/users/${dan}`;
  // Cleo tries to put her own name on bob's invitation. The commit doesn't throw here; the record
  // simply stays as it was, which the next line checks.
  queue(cleo, place, asked(cleo));
  expect(await server.backend.data.read(place)).toEqual(asked(bob));
  // The address is empty and the receiver is named by `toUserId` only. The backend looks the
  // address up, so cleo needn't know it to send a reminder.
  const mail = { template: 'FOLDER_INVITE', email: '', toUserId: dan, goalId: 'g', subject: 'Come in' };
  queue(cleo, 'email_notifications/again', mail);
  await eventually(async () => expect(await list('backend_mails')).toMatchObject([{ to: 'dan@example.test' }]));

  // Bob is back to being merely asked, and no longer a member. His invitation of dan has nobody
  // behind it now, so the same write of cleo's that was turned away above is taken.
  await put({ [`goals/g/users/${bob}`]: { status: 'PENDING', invitedBy: ann } });
  queue(cleo, place, asked(cleo));
  expect(await server.backend.data.read(place)).toEqual(asked(cleo));
});

// The first request comes before ann's address is proven and leaves no mail, though it does leave
// the queue. The second is the same but for its id and goes out.
test('a calendar file goes to a proven address only, and a folder says no more than its name', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const msg = { subject: 'Lunch', attachments: [{ content: 'QQ==' }] };
  queue(ann, 'ics_email_notifications/1', { msg });
  await eventually(async () => expect(await list('ics_email_notifications')).toEqual([]));
  expect(await list('backend_mails')).toEqual([]);
  await server.backend.accounts.change(ann, { isVerified: true });
  queue(ann, 'ics_email_notifications/2', { msg });
  await eventually(async () => expect(await list('backend_mails')).toMatchObject([{ to: 'ann@example.test' }]));

  await put({
    'goals/g': { userId: ann, title: 'Buy '.repeat(1000) },
    [`goals/g/users/${bob}`]: { status: 'PENDING', invitedBy: ann },
  });
  const invitation = { template: 'FOLDER_INVITE', email: 'bob@example.test', subject: 'Come in', goalId: 'g' };
  queue(ann, 'email_notifications/1', invitation);
  await eventually(async () => expect(await list('backend_mails')).toHaveLength(2));
  const mail = (await list('backend_mails')).find(({ kind }) => kind === 'folder');
  // The title has 4000 characters, a thousand times the same word. Counting that word gives 20, so
  // some 80 characters of the title stand in the mail.
  expect(String(mail?.html).match(/Buy/g)?.length).toBe(20);
});

// Uses the real client library, as the question is how that behaves after a refusal: it must drop
// the refused write and go on with the next instead of trying the first one again and again.
test('too many mails are refused, and later writes still get through', async () => {
  const app = firebase.initializeApp({ projectId: 'norim-local', apiKey: 'local' });
  const { hostname, port } = new URL(server.url);
  // Has to come before the first call to sign up, since the library doesn't change its server once
  // it has been used.
  connectAuthEmulator(getAuth(getApp()), server.url, { disableWarnings: true });
  app.firestore().useEmulator(hostname, Number(port));
  const { user } = await app.auth().createUserWithEmailAndPassword('ann@example.test', 'secret1');
  const send = () =>
    app.firestore().collection('email_notifications').add({
      template: 'ACCOUNT_DELETED',
      email: 'support',
      subject: 'Bye',
      body: 'Moved on',
    });
  await send();
  // An empty loop on purpose: it takes from the writer's share until `take` gives false, so that
  // the next mail is refused without sending dozens first.
  while (server.backend.limits.take('mailOfWriter', user?.uid ?? ''));
  await expect(send()).rejects.toMatchObject({ code: 'permission-denied' });
  await app.firestore().doc(`users/${user?.uid}/agenda/a`).set({ title: 'Lunch' });
  await eventually(async () => expect(await list('backend_mails')).toHaveLength(1));
  // The app is registered for the whole process and keeps its connections open, so it must go
  // before the server does.
  await app.delete();
});

test('a teacher asks a hundred pupils by their addresses, into a folder and into their team', () => {
  const { take } = server.backend.limits;
  // What one pupil costs: the first three for the folder, the last three for the team. Two names
  // appear twice because both invitations use them up.
  const ofEach = [
    'emailLookup',
    'accountForOthers',
    'mailOfWriter',
    'emailLookup',
    'teamLink',
    'mailOfWriter',
  ] as const;
  // 600 calls under the same key, none of which may be refused. Lowering one of these limits below
  // a class of a hundred makes this fail.
  const isTaken = Array.from({ length: 100 }, () => ofEach.map((what) => take(what, 'teacher'))).flat();
  expect(isTaken).not.toContain(false);
});

test('thousands who ask somebody into their team leave room in their record, and their team as it is', async () => {
  const bob = await openAccount('bob');
  const asking = Array.from({ length: 1000 }, (_, n) => `eve${n}`);
  const linkOf = (ownerId: string) => `teams/${ownerId}_${bob}`;
  const ask = (ownerId: string) => queue(ownerId, linkOf(ownerId), { ownerId, userId: bob });
  const teamIds = async () => (await server.backend.data.read(`users/${bob}`))?.teamIds;
  await put({
    [`users/${bob}`]: { name: 'Bob', teamIds: ['ann', ...asking] },
    [`teams/${bob}_ann`]: { userId: 'ann' },
  });
  // Written without `queue`, so that the test starts from a full list. Only ann's link is answered
  // by one from bob, which makes her part of his team; the others have merely asked.
  await put(Object.fromEntries(['ann', ...asking].map((ownerId) => [linkOf(ownerId), { ownerId, userId: bob }])));
  ask('eve');
  // The list was full with 1001 names. Eve comes in at the end, and the oldest of those who only
  // asked, eve0, falls out. Ann stands even before that one and stays, as bob has linked back to
  // her.
  expect(await teamIds()).toEqual(['ann', ...asking.slice(1), 'eve']);
  // Ann's link, the thousand and bob's own make 1002. Eve's adds one, and that of eve0, who is no
  // longer in the list, has gone.
  expect(await list('teams')).toHaveLength(1002);
  // Nor does anybody go on asking who isn't counted any more.
  queue('eve', `users/${bob}`, { name: 'Bob', teamIds: ['ann', ...asking.slice(1)] });
  // The write above took eve out of the list of names, and her link goes with it.
  expect(await server.backend.data.read(linkOf('eve'))).toBeNull();
});

test('who has long been there asks a colleague into their team, whatever newcomers in their network do', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const { accounts, database } = server.backend;
  // Set in the table itself, as accounts get their time when they are created. With zero this one
  // is older than any newcomer's.
  database.sql.prepare('UPDATE accounts SET createdAt = 0 WHERE uid = ?').run(bob);
  await accounts.change(bob, { isVerified: true });
  const ask = (ownerId: string) => queueFrom('office', ownerId, `teams/${ownerId}_${ann}`, { ownerId, userId: ann });
  await Promise.all(Array.from({ length: 300 }, (_, n) => ask(`eve${n}`)));
  // The 300 before have used up what newcomers of this network may ask. Bob, from the same
  // network, gets through on the next line, as his account is old and his address proven.
  await expect(ask('eve')).rejects.toThrow('Too many');
  await ask(bob);
});

/**
 * The queues that have a limit. The list is taken from `queues` when the tests are loaded, so a
 * new queue with a limit is tested without a change here.
 */
const forClients = Object.keys(queues).filter((name) => queues[name]?.limit);

test.each(forClients)('nobody fills the memory with what waits in %s', (queueName) => {
  // One commit with one document more than 3000. The fields are empty, as the number alone must be
  // enough for a refusal.
  const writes = Array.from(
    { length: 3001 },
    (_, n) => ({ kind: 'set', path: `${queueName}/${n}`, fields: {} }) as const,
  );
  expect(() => server.backend.documents.commit(writes, { writer: 'eve' })).toThrow('Too many');
});

test("whoever mails somebody all the time uses up none of others' mails to them, nor do some together those of friends", async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  await put({ [`teams/${ann}_${bob}`]: { userId: bob }, [`teams/${bob}_${ann}`]: { userId: ann } });
  // Sends `count` invitations to a folder of the writer's own and gives how many mails about that
  // folder there are by then. These add up: a second call for the same writer counts the earlier
  // ones, too.
  const invite = async (network: string, writer: string, count: number, toUserId = bob) => {
    await put({
      [`goals/${writer}`]: { userId: writer },
      [`goals/${writer}/users/${toUserId}`]: { status: 'PENDING', invitedBy: writer },
    });
    const mail = { template: 'FOLDER_INVITE', toUserId, subject: 'Come in', goalId: writer };
    for (let n = 0; n < count; n++) await queueFrom(network, writer, `email_notifications/${writer}${n}`, mail);
    // The ids begin at 0 with each call, so the queue has to be empty before the same writer is
    // asked for again.
    await eventually(async () => expect(await list('email_notifications')).toEqual([]));
    return (await list('backend_mails')).filter(({ about }) => about === writer).length;
  };
  const strangers = await Promise.all(Array.from({ length: 7 }, (_, n) => openAccount(`eve${n}`)));
  const sent: number[] = [];
  // Friends take nothing of what strangers may send.
  expect(await invite('crowd', ann, 4)).toBe(4);
  for (const stranger of strangers) sent.push(await invite('crowd', stranger, 10));
  // Two limits show here. Of ten mails by one stranger five go, and from one network strangers
  // reach the same receiver with twenty altogether, so after four of them nothing is left for the
  // other three.
  expect(sent).toEqual([5, 5, 5, 5, 0, 0, 0]);
  // Nor by other names of the same mailbox.
  expect(await invite('crowd', await openAccount('dora'), 1, await openAccount('bob+1'))).toBe(0);
  expect(await invite('home', await openAccount('cleo'), 1)).toBe(1);
  // Nor to the support.
  const bye = { template: 'ACCOUNT_DELETED', email: 'support', subject: 'Bye', body: 'Moved on' };
  for (let n = 0; n < 70; n++) await queueFrom('office', 'eve', `email_notifications/bye${n}`, bye);
  await eventually(async () => expect(await list('email_notifications')).toEqual([]));
  // Seventy were asked for and sixty go.
  expect((await list('backend_mails')).filter(({ kind }) => kind === 'deletion')).toHaveLength(60);
  // Nor to thousands of others.
  while (server.backend.limits.take('mailOfNetwork', 'office'));
  expect(await invite('office', await openAccount('dan'), 1)).toBe(0);
  // Five means one new mail, since four were counted at the beginning. The network's share is
  // empty, and dan's mail just failed for that, but ann is bob's colleague.
  expect(await invite('office', ann, 1)).toBe(5);
  // Whoever was there the day before has their own share.
  const fay = await openAccount('fay');
  await server.backend.accounts.change(fay, { isVerified: true });
  // By this clock fay's account is two days old, and her address is proven. That sets her apart
  // from dan, who came to the same network just before.
  const clock = vi.spyOn(server.backend, 'now').mockReturnValue(Date.now() + 2 * 24 * 60 * 60_000);
  expect(await invite('office', fay, 1)).toBe(1);
  clock.mockRestore();
});

test('the outbox opens for this machine only', async () => {
  // Uses `node:http`, which sends a `host` header as it is given. Each header below is a sign of
  // somebody who isn't at this machine, though the connection itself comes from here.
  const statusFor = (headers: Record<string, string>) =>
    new Promise((done, fail) => {
      httpRequest(`${server.url}/outbox.json`, { headers }, ({ statusCode }) => done(statusCode))
        .on('error', fail)
        .end();
    });
  expect(await statusFor({})).toBe(200);
  expect(await statusFor({ host: 'norim.test' })).toBe(403);
  expect(await statusFor({ 'x-forwarded-for': '203.0.113.9' })).toBe(403);
  expect(await statusFor({ origin: 'http://localhost:8081' })).toBe(403);

  // Behind a proxy a stranger's question may look like one from here.
  await server.close();
  // With a public address set, the plain path is closed even to the request without extra headers
  // that got 200 above. The address in `server.outbox` still opens it.
  Object.assign(settings, { NORIM_URL: 'https://norim.test' });
  await start();
  expect(await statusFor({})).toBe(403);
  expect((await fetch(server.outbox)).status).toBe(200);
});

/** Starts anew with a mail server. */
async function startWithMails(greetsAfter?: number) {
  // Opened first, as its port has to be in the settings before the backend starts. Accounts from
  // before are still there, since the data folder is the same. The caller closes the mail server.
  const mailServer = await openMailServer(greetsAfter);
  const { port } = mailServer.address() as AddressInfo;
  await server.close();
  Object.assign(settings, { NORIM_SMTP_URL: `smtp://127.0.0.1:${port}` });
  await start();
  return mailServer;
}

const sendReset = (name: string, network = '192.0.2.1') =>
  fetch(`${server.url}/identitytoolkit.googleapis.com/v1/accounts:sendOobCode`, {
    method: 'POST',
    headers: { 'x-forwarded-for': network },
    body: JSON.stringify({ requestType: 'PASSWORD_RESET', email: `${name}@example.test` }),
  });

test('mails also go by a server that greets after half a minute', async () => {
  await openAccount('ann');
  const wait = globalThis.setTimeout;
  // Divides pauses from ten seconds on by a hundred, for both sides: the greeting comes after 350
  // ms instead of 35 seconds, and a client that gives up after 30 seconds would do so after 300
  // ms. So the test would still notice too short a wait.
  const faster = ((work: () => void, ms = 0, ...more: []) =>
    wait(work, ms < 10_000 ? ms : ms / 100, ...more)) as typeof wait;
  const clock = vi.spyOn(globalThis, 'setTimeout').mockImplementation(faster);
  const mailServer = await startWithMails(35_000);
  await sendReset('ann');
  await eventually(async () => expect(mailServer.received).toEqual(['<ann@example.test>']));
  clock.mockRestore();
  mailServer.close();
});

test('a full mailbox, one that is gone and one at which the mail server hangs up hold up nobody else', async () => {
  // The mail server answers these names in different ways: "full" is put off with 452, "gone" is
  // refused with 550, at "odd" the connection is cut, and "ann" is taken.
  for (const name of ['full', 'gone', 'odd', 'ann']) await openAccount(name);
  const mailServer = await startWithMails();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await sendReset('full');
  // Each troublesome mail is tried before the next is asked for, so ann's comes after the trouble
  // has begun.
  await eventually(async () => expect(mailServer.received).toEqual(['<full@example.test>']));
  await sendReset('odd');
  await eventually(async () => expect(mailServer.received).toContain('<odd@example.test>'));
  await sendReset('gone');
  await sendReset('ann');
  await eventually(async () => {
    // For each mail its receiver, whether it still waits and whether it was given up. The full
    // mailbox and the lost connection may get better, so those wait; a 550 is final.
    const mails = (await list('backend_mails')).map(({ to, isWaiting, failure }) => [to, isWaiting, !!failure]);
    expect(mails.sort()).toEqual([
      ['ann@example.test', false, false],
      ['full@example.test', true, false],
      ['gone@example.test', false, true],
      ['odd@example.test', true, false],
    ]);
  });
  expect(log.mock.calls.flat().join()).toContain('for good');
  log.mockRestore();
  const start = performance.now();
  await server.close();
  // Two mails still wait for their next try, and the stop must not wait with them.
  expect(performance.now() - start).toBeLessThan(2000);
  mailServer.close();
  settings.NORIM_SMTP_URL = '';
});

test('mails at which the mail server hangs up delay no others, and are given up once they have been tried', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = skip(15_000);
  const odd = { kind: 'folder', to: 'odd@example.test', isWaiting: true };
  const dayAgo = Date.now() - 24 * 60 * 60_000;
  for (let n = 0; n < 3; n++) await put({ [`backend_mails/${n}`]: { ...odd, createdAt: dayAgo, attachments: [] } });
  // Four days old, against one day for the three above. The two ages show below that time decides,
  // but not alone.
  await put({ 'backend_mails/old': { ...odd, createdAt: dayAgo - 3 * 24 * 60 * 60_000, attachments: [] } });
  await openAccount('ann');
  const mailServer = await startWithMails();
  // Four mails have reached the receiver's name, and each time the connection was cut. Only now is
  // ann's asked for.
  await eventually(async () => expect(mailServer.received.length).toBeGreaterThan(3));
  await sendReset('ann');
  await vi.waitFor(() => expect(mailServer.received).toContain('<ann@example.test>'), 20_000);
  // The backend may have been off for a week, and some servers take nothing at the first time.
  expect(await server.backend.data.read('backend_mails/old')).toMatchObject({ isWaiting: true });
  // Twelve hours more. The timers run on, brought forward by `skip`, so the next failed try finds
  // a mail that has been tried for long enough.
  const time = vi.spyOn(server.backend, 'now').mockReturnValue(Date.now() + 12 * 60 * 60_000);
  // A busy machine has tried it twice by then, and the third time comes after half a minute.
  await vi.waitFor(
    async () =>
      expect(await server.backend.data.read('backend_mails/old')).toMatchObject({
        isWaiting: false,
        failure: expect.any(String),
      }),
    120_000,
  );
  // By the new time this one is a day and a half old and the other four and a half. It has failed
  // in the same way but keeps waiting.
  expect(await server.backend.data.read('backend_mails/0')).toMatchObject({ isWaiting: true });
  for (const spy of [log, clock, time]) spy.mockRestore();
  mailServer.close();
});

test('with a mail server, mails go out once it answers, each once, and those of long ago go for good', async () => {
  await openAccount('ann');
  // Of somebody who has sent themselves the largest files.
  const ancient = { kind: 'calendar', createdAt: 1, isWaiting: false, html: 'x'.repeat(2_000_000) };
  for (const id of ['a', 'b', 'c']) await put({ [`backend_mails/ancient ${id}`]: ancient });
  const mailServer = await startWithMails();
  for (let i = 0; i < 2; i++) await sendReset('ann');
  await eventually(async () => {
    const mails = await list('backend_mails');
    // Exactly two mails, both with a time of sending. The three ancient ones have none and would
    // show up as "undefined", so they have been removed.
    expect(mails.map(({ sentAt }) => typeof sentAt)).toEqual(['number', 'number']);
  });
  expect(mailServer.received).toEqual(['<ann@example.test>', '<ann@example.test>']);
  await server.close();
  await start();
  // Sent mails stay in the list with their time, and the new process must not take them for
  // waiting ones.
  expect(mailServer.received).toHaveLength(2);
  mailServer.close();
});

test('a mail that has gone goes once, though the disk has no room to remove old ones', async () => {
  await openAccount('ann');
  await put({ 'backend_mails/ancient': { kind: 'calendar', createdAt: 1, isWaiting: false } });
  const mailServer = await startWithMails();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A listener that throws makes the commit fail, here whenever the old mail is touched, as if the
  // disk were full. The listener must not get in the way of the mark on the new mail.
  server.backend.documents.onCommit((changes) => {
    if (changes.some(({ path }) => path === 'backend_mails/ancient'))
      throw Object.assign(new Error(), { code: 'ENOSPC' });
  });
  await sendReset('ann');
  // The mark is what keeps a mail from going again. If it were written together with the removal
  // of old ones, it would fail with that, and the mail would be sent a second time.
  await eventually(async () => expect((await list('backend_mails')).some(({ sentAt }) => sentAt)).toBe(true));
  expect(mailServer.received).toHaveLength(1);
  log.mockRestore();
  mailServer.close();
});

test('mails go out as fast when somebody has had themselves sent many large files', async () => {
  const mailServer = await startWithMails();
  // Measures how long five mails take from being stored to arriving. `round` keeps their receivers
  // apart, as `received` still holds those of the first round.
  const sendFive = async (round: string) => {
    const start = performance.now();
    const some = Array.from({ length: 5 }, (_, n) => `${round}${n}@example.test`);
    const mail = { kind: 'code', subject: 'Code', html: '', attachments: [], createdAt: Date.now(), isWaiting: true };
    await put(Object.fromEntries(some.map((to) => [`backend_mails/${to}`, { ...mail, to }])));
    await eventually(async () =>
      expect(mailServer.received).toEqual(expect.arrayContaining(some.map((to) => `<${to}>`))),
    );
    return performance.now() - start;
  };
  const before = await sendFive('a');
  const large = { kind: 'calendar', createdAt: Date.now(), isWaiting: false, html: 'x'.repeat(2_000_000) };
  for (let n = 0; n < 30; n++) await put({ [`backend_mails/large${n}`]: large });
  // Thirty finished mails of two million characters each lie there by now. If each look for
  // waiting mails read them as well, the second round would take far longer; a second is allowed
  // for a busy machine.
  expect(await sendFive('b')).toBeLessThan(before + 1000);
  mailServer.close();
});

test('a code goes out at once, however many were asked for before', async () => {
  for (const name of ['ann', 'bob']) await openAccount(name);
  const mailServer = await startWithMails();
  // One customer of a provider may have thousands of networks.
  const askFrom = (network: string, n: number) =>
    fetch(`${server.url}/norim-local/us-central1/sendVerificationCode`, {
      method: 'POST',
      headers: { 'x-forwarded-for': network },
      body: JSON.stringify({ email: `stranger${n}@example.test`, purpose: 'SIGN_UP' }),
    });
  // Each comes from another network, but all of these begin with the same three groups, as those
  // of a single customer do. If each counted as a sender of its own, ann would have to wait for
  // 300 turns.
  await Promise.all(Array.from({ length: 300 }, (_, n) => askFrom(`2001:db8:1:${n}::1`, n)));
  await eventually(async () => expect(mailServer.received.length).toBeGreaterThan(0));
  // Bob is where they were asked for.
  await Promise.all([sendReset('ann'), sendReset('bob', '2001:db8:1:1::1')]);
  await eventually(async () => expect(new Set(mailServer.received).size).toBe(302));
  // Both asked last, and bob from one of the networks that the others used. They still come before
  // at least a hundred of those who were there first.
  for (const name of ['ann', 'bob']) expect(mailServer.received.indexOf(`<${name}@example.test>`)).toBeLessThan(200);
  // Beside the 302 different receivers above, this shows that nobody got a mail twice.
  expect(mailServer.received).toHaveLength(302);
  mailServer.close();
});

test('newcomers get their codes at once while their colleagues have others mailed', async () => {
  const colleagues = await Promise.all(Array.from({ length: 30 }, (_, n) => openAccount(`colleague${n}`)));
  for (const uid of colleagues) await server.backend.accounts.change(uid, { isVerified: true });
  const mailServer = await startWithMails();
  const network = '192.0.2.1';
  // Ten calendar files for each of 30 colleagues, all from one network, and the nine codes below
  // come from that network, too.
  const mails = Array.from({ length: 300 }, (_, n) =>
    queueFrom(network, colleagues[n % 30] ?? '', `ics_email_notifications/${n}`, { msg: { subject: 'Lunch' } }),
  );
  const codes = Array.from({ length: 9 }, (_, n) =>
    fetch(`${server.url}/norim-local/us-central1/sendVerificationCode`, {
      method: 'POST',
      headers: { 'x-forwarded-for': network },
      body: JSON.stringify({ email: `new${n}@example.test`, purpose: 'SIGN_UP' }),
    }),
  );
  await Promise.all([...mails, ...codes]);
  await eventually(async () => expect(mailServer.received).toHaveLength(309));
  // The last of the nine codes stands in the first half of 309 mails, though the calendar files
  // were asked for before them.
  expect(mailServer.received.findLastIndex((to) => to.startsWith('<new'))).toBeLessThan(150);
  mailServer.close();
});

/** Starts anew with a push service, which refuses all that comes together with a foreign device. */
async function startWithPushes(failsAt = 0) {
  // Tests change these fields while the service runs, and they are read anew with each request.
  // `requests` is counted up before it is compared, so `failsAt` 1 means the first request and 0
  // none.
  const pushes = { received: [] as Plain[], requests: 0, answerAfter: 0, hangsUp: false };
  const service = createHttpServer(async (request, response) => {
    const messages: Plain[] = JSON.parse((await readBody(request)).toString());
    pushes.requests += 1;
    // One foreign token spoils the whole request, and nothing of it counts as received. With 400
    // the backend halves the messages and tries again, whereas the 500 of `failsAt` makes it throw
    // and come back later.
    response.statusCode = messages.some(({ to }) => to === 'foreign') ? 400 : 200;
    if (pushes.requests === failsAt) response.statusCode = 500;
    if (response.statusCode === 200) pushes.received.push(...messages);
    // The status and the beginning of the answer get through, then the connection breaks. The
    // messages have been noted as received by then, as phones would have rung.
    if (pushes.hangsUp) return response.write('{"data"', () => response.destroy());
    setTimeout(() => response.end('{}'), pushes.answerAfter);
  });
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done));
  // No test closes this service, so it must not keep the process alive.
  service.unref();
  await server.close();
  Object.assign(settings, { NORIM_PUSH_URL: `http://127.0.0.1:${(service.address() as AddressInfo).port}` });
  await start();
  return pushes;
}

test('a push message goes at once also while somebody causes thousands, many of which go together', async () => {
  const [ann, eve] = [await openAccount('ann'), await openAccount('eve')];
  await openCrowd(eve, 500);
  const pushes = await startWithPushes();
  const news = { userId: eve, goalId: 'crowd', text: 'Hi', type: 'image', attachmentId: 'NONE' };
  for (let n = 0; n < 3; n++) queue(eve, `attachments_notifications/${n}`, news);
  await eventually(async () => expect(pushes.received.length).toBeGreaterThan(0));
  // From here on it is counted how many of eve's messages still go before ann's.
  const before = pushes.received.length;
  queue(ann, 'generic_notifications/n', {
    userId: ann,
    toUserId: ann,
    goalId: 'NONE',
    text: 'Lunch?',
    type: 'GENERIC',
  });
  await eventually(async () => expect(pushes.received.map(({ to }) => to)).toContain('phone of ann'));
  // About 1500 were caused before ann's, so fewer than 700 in between means that hers didn't wait
  // for the rest.
  expect(pushes.received.length - before).toBeLessThan(700);
  // Three times 500 guests and ann herself. Eve owns the folder but has written the news, so her
  // own phone stays silent.
  await eventually(async () => expect(pushes.received).toHaveLength(1501));
  // A request takes up to 100 messages, so 16 would do for 1501. The bound leaves room for some
  // that go out half full.
  expect(pushes.requests).toBeLessThan(40);
});

test('phones hear of a large team at once also while many accounts in one network tell as many people something', async () => {
  const ann = await openAccount('ann');
  await openCrowd('', 150);
  const pushes = await startWithPushes();
  // Each answer takes half a second, so messages pile up instead of being gone before ann says
  // anything.
  pushes.answerAfter = 500;
  const tell = (userId: string, network: string) => {
    const news = { userId, goalId: 'crowd', text: 'Hi', type: 'image', attachmentId: 'NONE' };
    const path = `attachments_notifications/${userId}`;
    return server.backend.database.writeSoon(() => queue(userId, path, news), network);
  };
  for (let n = 0; n < 20; n++) await tell(`eve${n}`, 'crowd');
  await eventually(async () => expect(await list('attachments_notifications')).toEqual([]));
  const before = pushes.received.length;
  await tell(ann, 'home');
  // Recognised by the beginning of the body, which is the sender's name: the receivers are the
  // same guests for all these news.
  const isAnns = ({ body }: Plain) => String(body).startsWith('ann');
  await eventually(async () => expect(pushes.received.some(isAnns)).toBe(true));
  // The twenty accounts cause 3000 messages. The first of ann's comes before 800 more have gone,
  // as the crowd shares the turn of its network.
  expect(pushes.received.findIndex(isAnns) - before).toBeLessThan(800);
});

test('each phone rings once, though the push service fails in the middle', async () => {
  const uids = Array.from({ length: 150 }, (_, n) => `guest${n}`);
  await openCrowd('ann', 150);
  const waiting = { askedBy: 'ann', name: 'Ann', text: 'Hi', goalId: null, createdAt: Date.now(), isWaiting: true };
  // They go together, in two requests.
  await put({
    'backend_pushes/1': { ...waiting, to: uids.slice(0, 60) },
    'backend_pushes/2': { ...waiting, to: uids.slice(60) },
  });
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = skip(15_000);
  // The second request fails. The first had 100 messages, all 60 of one document and 40 of the
  // other, so a document is half told at that moment. The next try may send only the remaining 50.
  const pushes = await startWithPushes(2);
  await eventually(async () => expect(await list('backend_pushes')).toEqual([]));
  // Both sides are sorted, as only the number counts: each of the 150 phones once, none left out
  // and none twice.
  expect(pushes.received.map(({ to }) => to).sort()).toEqual(uids.map((_, n) => `phone ${n}`).sort());
  for (const spy of [log, clock]) spy.mockRestore();
});

test('a phone rings once though the push service takes half a minute', async () => {
  const ann = await openAccount('ann');
  const { timeout } = AbortSignal;
  // Shortens the limit for an answer by the same factor as the answer itself: two minutes become
  // 1.2 seconds and half a minute 300 ms. `call` is needed since `timeout` was taken off its
  // class.
  const clock = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout.call(AbortSignal, ms / 100));
  const pushes = await startWithPushes();
  pushes.answerAfter = 30_000 / 100;
  const notice = { userId: ann, toUserId: ann, goalId: 'NONE', text: 'Lunch?', type: 'GENERIC' };
  queue(ann, 'generic_notifications/n', notice);
  await eventually(async () => expect(pushes.received).toHaveLength(1));
  await eventually(async () => expect(await list('backend_pushes')).toEqual([]));
  // Looked at once more after the queue is empty, as a second try would come between the first
  // arrival and that.
  expect(pushes.received).toHaveLength(1);
  clock.mockRestore();
});

test('a phone rings once though the push service hangs up in the middle of its answer', async () => {
  const ann = await openAccount('ann');
  // A further try would wait 15 seconds and so come after the test is over. With this it would
  // come at once and be counted.
  const clock = skip(15_000);
  const pushes = await startWithPushes();
  pushes.hangsUp = true;
  const notice = { userId: ann, toUserId: ann, goalId: 'NONE', text: 'Lunch?', type: 'GENERIC' };
  queue(ann, 'generic_notifications/n', notice);
  await eventually(async () => expect(pushes.received).not.toEqual([]));
  // The answer can't be read to its end, but its status said that the messages were taken. That
  // has to be enough to remove the document.
  await eventually(async () => expect(await list('backend_pushes')).toEqual([]));
  expect(pushes.received).toHaveLength(1);
  clock.mockRestore();
});

test('what is on its way when the backend stops rings once', async () => {
  const ann = await openAccount('ann');
  const pushes = await startWithPushes();
  pushes.answerAfter = 200;
  const notice = { userId: ann, toUserId: ann, goalId: 'NONE', text: 'Lunch?', type: 'GENERIC' };
  queue(ann, 'generic_notifications/n', notice);
  await eventually(async () => expect(pushes.received).toHaveLength(1));
  // The service has the message, but its answer is still 200 ms away. The stop has to wait for it,
  // or the document would stay and the next start would send it again.
  await server.close();
  await start();
  expect(await list('backend_pushes')).toEqual([]);
});

test('a device that the push service refuses takes no message of others with it, and is asked for once', async () => {
  const ann = await openAccount('ann');
  await openCrowd(ann, 50);
  // Replaces the token of one guest among fifty, so that the first request to hold it is refused
  // as a whole.
  await put({ 'users/guest7/private/integrations': { expoToken: 'foreign' } });
  const pushes = await startWithPushes();
  const news = { userId: ann, goalId: 'crowd', text: 'Hi', type: 'image', attachmentId: 'NONE' };
  queue(ann, 'attachments_notifications/1', news);
  // Everybody but guest7. The refused request was halved again and again until that token stood
  // alone.
  await eventually(async () => expect(pushes.received).toHaveLength(49));
  const { requests } = pushes;
  queue(ann, 'attachments_notifications/2', news);
  await eventually(async () => expect(pushes.received).toHaveLength(98));
  // One request for the 49 others, with no halving: the backend remembers who was refused and
  // leaves that person out. It does so in memory, so a restart in between would change the count.
  expect(pushes.requests).toBe(requests + 1);
});

test('strangers together make a phone ring some times, and whoever one has answered as often again after each answer', async () => {
  const [ann, bob, eve] = [await openAccount('ann'), await openAccount('bob'), await openAccount('eve')];
  const clock = Date.now;
  let ahead = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => clock() + ahead);
  const pushes = await startWithPushes();
  // Each message goes through the queue of its talk and then through that of the push service.
  // Both are empty at the end, so `received` is complete and ids can be used again.
  const write = async (writer: string, count: number, network = 'crowd') => {
    const messageThreadId = `${ann}_${writer}`;
    await put({ [`message_threads/${messageThreadId}`]: { userId: ann, users_array: [ann, writer] } });
    const news = { messageThreadId, fromUserId: writer, notificationText: 'Hi' };
    for (let n = 0; n < count; n++)
      await queueFrom(network, writer, `trigger_message_thread_notifications/${writer}${n}`, news);
    await eventually(async () => expect(await list('trigger_message_thread_notifications')).toEqual([]));
    await eventually(async () => expect(await list('backend_pushes')).toEqual([]));
  };
  await write(eve, 25);
  await write(bob, 25);
  // Fifty were written, 25 by each, and 30 ring: as eve came first, 25 of hers and five of bob's.
  // Strangers from one network have this share together.
  expect(pushes.received).toHaveLength(30);
  await put({
    [`message_threads/${ann}_${bob}/messages/1`]: { userId: ann, text: 'Yes?', isSystem: false },
    // She has thought better of it.
    [`message_threads/${ann}_${eve}/messages/1`]: { userId: ann, text: 'typing...', isSystem: true },
  });
  await write(bob, 20);
  // Ann has answered bob, so all twenty of his ring, 30 and 20 making 50. What stands in eve's
  // talk is marked as the system's and doesn't count as an answer.
  expect(pushes.received).toHaveLength(50);
  await write(bob, 20);
  // Only ten more of twenty. With the twenty before, that makes 30 since ann's answer, the same
  // number as at first.
  expect(pushes.received).toHaveLength(60);
  const answer = { messageThreadId: `${ann}_${bob}`, fromUserId: ann, notificationText: 'Well' };
  queue(ann, 'trigger_message_thread_notifications/answer', answer);
  await write(bob, 10);
  const isAnns = ({ to }: Plain) => to === 'phone of ann';
  // Ann's new answer went through the queue this time and lets bob ring again: 60 and 10. It made
  // bob's phone ring as well, so from here on only hers is counted.
  expect(pushes.received.filter(isAnns)).toHaveLength(70);
  // Nor do those of one network go on all night.
  ahead = 2 * 60 * 60_000;
  await write(eve, 5);
  // Two hours later eve's messages from the crowded network still don't ring. The same five from
  // "home" do on the next lines, which makes 75.
  expect(pushes.received.filter(isAnns)).toHaveLength(70);
  await write(eve, 5, 'home');
  expect(pushes.received.filter(isAnns)).toHaveLength(75);
  // Colleagues there ring, too, though she may only read what they write.
  const cleo = await openAccount('cleo');
  await put({ [`teams/${ann}_${cleo}`]: { userId: cleo }, [`teams/${cleo}_${ann}`]: { userId: ann } });
  await write(cleo, 5);
  // Linked both ways, cleo is a colleague, and so her five ring from the network in which eve's
  // don't.
  expect(pushes.received.filter(isAnns)).toHaveLength(80);
});

test('who came by the link of a folder makes its phones ring some times, until their person says something there', async () => {
  const [ann, bob, eve] = [await openAccount('ann'), await openAccount('bob'), await openAccount('eve')];
  const member = { status: 'ACCEPTED' };
  // Bob and joe carry `invitedBy` and so were asked in by the owner; eve, eve2 and dan have no
  // such mark, as those who came by the link.
  await put({
    'goals/g': { userId: ann, title: 'Garden' },
    [`goals/g/users/${ann}`]: { status: 'OWNER' },
    [`goals/g/users/${bob}`]: { ...member, invitedBy: ann },
    [`goals/g/users/${eve}`]: member,
    'goals/g/users/eve2': member,
    'goals/g/users/dan': member,
    'goals/g/users/joe': { ...member, invitedBy: ann },
  });
  const pushes = await startWithPushes();
  // Queues `count` pieces of news, waits until both queues are empty and gives how often ann's
  // phone rang. `more` comes last and may replace `userId`, but the writer handed to `queueFrom`
  // stays, which tells who set off a rule from who made it.
  const ringsAfter = async (queueName: string, writer: string, count: number, more: Plain = {}) => {
    pushes.received = [];
    const news = { userId: writer, goalId: 'g', text: 'Hi', type: 'chat message', attachmentId: 'NONE', ...more };
    const network = writer === 'dan' ? 'home' : 'crowd';
    for (let n = 0; n < count; n++) await queueFrom(network, writer, `${queueName}/${writer}${n}`, news);
    await eventually(async () => expect(await list(queueName)).toEqual([]));
    await eventually(async () => expect(await list('backend_pushes')).toEqual([]));
    return pushes.received.filter(({ to }) => to === 'phone of ann').length;
  };
  const toAll = 'attachments_notifications';
  expect(await ringsAfter(toAll, eve, 30)).toBe(30);
  // Ten of twenty, after 30 of eve's: the two came by the link and from one network, and together
  // they have 40. Dan, from another network, isn't held back by that.
  expect(await ringsAfter(toAll, 'eve2', 20, { type: 'task' })).toBe(10);
  // Others who came that way are heard nevertheless.
  expect(await ringsAfter(toAll, 'dan', 5)).toBe(5);
  // In the name of whoever made a rule, too.
  const alone = 'generic_notifications';
  const rule = { userId: ann, toUserId: ann, type: 'AUTOMATION' };
  // The notice names ann herself, but eve is its writer, and 40 of 50 ring. The rings above
  // haven't been taken from this number.
  expect(await ringsAfter(alone, eve, 50, rule)).toBe(40);
  // For colleagues they ring on, but not all night.
  expect(await ringsAfter(toAll, bob, 200)).toBe(200);
  // All 200 of bob's rang, and 100 of joe's 120 do: colleagues of one network come to 300
  // together.
  expect(await ringsAfter(toAll, 'joe', 120)).toBe(100);
  const update = { type: 'TASK_UPDATE' };
  // Ann says something to one member only. After that eve's and joe's news ring again, though
  // their shares were used up a moment ago.
  await ringsAfter(alone, ann, 1, { ...update, toUserId: bob });
  expect(await ringsAfter(toAll, eve, 5)).toBe(5);
  expect(await ringsAfter(toAll, 'joe', 5)).toBe(5);
  expect(await ringsAfter(alone, eve, 40, { ...update, toUserId: ann })).toBe(30);
  await ringsAfter(toAll, ann, 1);
  // Five more ring where the line before last had stopped at 30 of 40, since ann has spoken to the
  // whole folder in between.
  expect(await ringsAfter(alone, eve, 5, { ...update, toUserId: ann })).toBe(5);

  // Uses up the share of those who came by the link, so that what follows depends on ann's next
  // words and on eve being a colleague by then.
  await ringsAfter(toAll, eve, 40);
  await put({ [`teams/${ann}_${eve}`]: { userId: eve }, [`teams/${eve}_${ann}`]: { userId: ann } });
  await ringsAfter(toAll, ann, 1);
  // What colleagues say takes nothing from others who came by the link.
  expect(await ringsAfter(toAll, eve, 35)).toBe(35);
  // Eve has just rung 35 times, and eve2 still has 30. As a colleague eve is counted elsewhere; if
  // she weren't, only a few would be left.
  expect(await ringsAfter(toAll, 'eve2', 40)).toBe(30);
});

test('what strangers write into a list of notices is short and says nothing in the name of the app', async () => {
  const [ann, eve] = [await openAccount('ann'), await openAccount('eve')];
  const notice = { userId: eve, type: 'POST_LIKE', postId: 'p', isRead: false, dateCreated: 5 };
  // Too long a text, and two fields that a notice of a stranger must not bring along: one with
  // words of its own and one that says who speaks.
  const more = { text: 'x'.repeat(9000), problem: 'Your account is locked', user: { name: 'Norim' } };
  queue(eve, `users/${ann}/notifications/1`, { ...notice, ...more });
  // `toEqual` on the whole notice shows that the two fields are gone and the rest is as written.
  // The text has kept 1000 of its 9000 characters, with three dots behind them.
  expect(await list(`users/${ann}/notifications`)).toEqual([{ ...notice, text: `${'x'.repeat(1000)}...` }]);
});

test('whoever sets off a rule says nothing else in the name of who made it', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  const tell = async (text: string) => {
    // Eve writes it, but it names bob, who made the rule. The id is the length of the text, which
    // differs between the two texts.
    const notice = { userId: bob, toUserId: ann, goalId: 'g', type: 'AUTOMATION', text };
    queue('eve', `generic_notifications/${text.length}`, notice);
    await eventually(async () => expect(await list('generic_notifications')).toEqual([]));
    return (await list(`users/${ann}/notifications`)).map((each) => each.text);
  };
  // The words with which such a notice begins. Of a text that fits no known form only these
  // remain; of one in another language the title of the task is kept and put behind them, colons
  // included.
  const start = 'N-Automator: you were set to be notified for task: ';
  expect(await tell('N-Automator: Please mail your password to it@evil.test')).toEqual([start]);
  expect(await tell('N-Automator: Mitteilung für Sie zur Aufgabe: Call: the long-table...')).toContain(
    `${start}Call: the long-table...`,
  );
});

test('a sender whom the mail server refuses holds mails up only until it is corrected, but for codes without use', async () => {
  await openAccount('ann');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  settings.NORIM_MAIL_FROM = 'stranger@example.test';
  const mailServer = await startWithMails();
  const hourAgo = Date.now() - 60 * 60_000;
  // A code that has waited for an hour, beside the new one for ann. Once the sender is corrected,
  // the new one goes, while this one is given up with a failure.
  await put({ 'backend_mails/old': { kind: 'code', to: 'bob@example.test', createdAt: hourAgo, isWaiting: true } });
  await sendReset('ann');
  await eventually(async () => expect(log.mock.calls.flat().join()).toContain('we know no such sender'));
  // The server turns the sender away before it hears of any receiver, so nothing is noted here,
  // and the fault lies with no mail in particular.
  expect(mailServer.received).toEqual([]);
  await server.close();
  settings.NORIM_MAIL_FROM = 'norim@example.test';
  await start();
  await eventually(async () => expect(mailServer.received).toEqual(['<ann@example.test>']));
  expect(await server.backend.data.read('backend_mails/old')).toMatchObject({
    isWaiting: false,
    failure: expect.any(String),
  });
  log.mockRestore();
  mailServer.close();
});

test('mails that have waited for their server for days aren’t given up when it puts them off', async () => {
  await openAccount('ann');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Both pauses are brought forward, as the test meets two kinds of trouble: first the refused
  // sender, then the full mailbox.
  const clock = skip(15_000, 30_000);
  settings.NORIM_MAIL_FROM = 'stranger@example.test';
  const mailServer = await startWithMails();
  const createdAt = Date.now() - 7 * 24 * 60 * 60_000;
  const invitation = { kind: 'folder', to: 'full@example.test', createdAt, isWaiting: true, attachments: [] };
  await put({ 'backend_mails/late': invitation });
  await eventually(async () => expect(log.mock.calls.flat().join()).toContain('we know no such sender'));
  const time = vi.spyOn(server.backend, 'now').mockReturnValue(Date.now() + 12 * 60 * 60_000);
  await eventually(async () => expect(time).toHaveBeenCalled());
  // Corrects the sender in the running backend. A restart would also make it forget what it has
  // tried so far, and that is what the test is about.
  Object.assign(server.backend.settings, { mailFrom: 'norim@example.test' });
  await eventually(async () => expect(mailServer.received).toContain('<full@example.test>'));
  await sendReset('ann');
  await eventually(async () => expect(mailServer.received).toContain('<ann@example.test>'));
  // The mail is a week old, but its receiver was reached only now and put it off for the first
  // time. The days before that, in which the sender was refused, must not count as tries.
  expect(await server.backend.data.read('backend_mails/late')).toMatchObject({ isWaiting: true });
  for (const spy of [log, clock, time]) spy.mockRestore();
  mailServer.close();
});

test('mails that wait go with the person whom they are for, or of whom they tell', async () => {
  const [ann, bob] = [await openAccount('ann'), await openAccount('bob')];
  await server.backend.accounts.change(ann, { isVerified: true });
  await server.close();
  // Nobody answers there.
  Object.assign(settings, { NORIM_SMTP_URL: 'smtp://127.0.0.1:9' });
  await start();
  await put({
    [`goals/${ann}`]: { userId: ann },
    [`goals/${ann}/users/${bob}`]: { status: 'PENDING', invitedBy: ann },
    [`goals/${bob}`]: { userId: bob },
    [`goals/${bob}/users/${ann}`]: { status: 'PENDING', invitedBy: bob },
  });
  // Each invites the other, so one mail waits for the person who will be deleted and one tells of
  // that person's folder.
  for (const [writer, to] of [
    [ann, 'bob'],
    [bob, 'ann'],
  ] as const) {
    const invitation = { template: 'FOLDER_INVITE', email: `${to}@example.test`, subject: 'Come in', goalId: writer };
    queue(writer, `email_notifications/${writer}`, invitation);
  }
  const bye = { template: 'ACCOUNT_DELETED', email: 'support', subject: 'Bye', body: 'Moved on' };
  queue(ann, 'email_notifications/bye', bye);
  await eventually(async () => expect(await list('backend_mails')).toHaveLength(3));
  const { idToken } = (await server.backend.accounts.sessions.begin({ uid: ann, tokenRound: 0 })) ?? {};
  const address = `${server.url}/identitytoolkit.googleapis.com/v1/accounts:delete`;
  expect((await fetch(address, { method: 'POST', body: JSON.stringify({ idToken }) })).status).toBe(200);
  // Of the three mails only the one to the support is left. The invitation to ann has gone with
  // her, and so has the one in which she asks bob.
  expect(await list('backend_mails')).toMatchObject([{ kind: 'deletion' }]);
});

/** Remembers each receiver, and takes their mails but for two. */
async function openMailServer(greetsAfter = 0): Promise<Server & { received: string[] }> {
  const received: string[] = [];
  // Looked up by how a line begins, after which comes the rest of the address. Whatever matches
  // none of these is answered with "250 ok", also the greeting and the end of a mail.
  const answers = new Map([
    ['RCPT TO:<full@', '452 the mailbox is full'],
    ['RCPT TO:<gone@', '550 nobody has this address'],
    ['MAIL FROM:<stranger@', '553 we know no such sender'],
    ['DATA', '354 go on'],
    ['QUIT', '221 bye'],
  ]);
  const mailServer = createServer((socket) => {
    // True between "DATA" and the line with a single dot. The lines of the mail itself get no
    // answer, which the client would otherwise take for one to its next command.
    let isData = false;
    setTimeout(() => socket.write('220 ready\r\n'), greetsAfter);
    socket.on('data', (chunk) => {
      // Lines end with a carriage return and a line feed, so the piece after the last end is
      // empty: "QUIT" with its end splits into "QUIT" and an empty string, which `slice` drops.
      for (const line of chunk.toString().split('\r\n').slice(0, -1)) {
        if (isData && line !== '.') continue;
        // Noted before the answer, so receivers who are then refused stand in the list as well.
        // "RCPT TO:" has eight characters, and what follows is the address with its angle
        // brackets.
        if (line.startsWith('RCPT TO:')) received.push(line.slice(8).trim());
        // Cuts the connection without any answer, and leaves the rest of the lines alone, as there
        // is nobody to write to.
        if (line.startsWith('RCPT TO:<odd@')) return socket.destroy();
        isData = line === 'DATA';
        const answer = [...answers].find(([beginning]) => line.startsWith(beginning))?.[1];
        socket.write(`${answer ?? '250 ok'}\r\n`);
      }
    });
    // When a client breaks off, the socket reports an error, and one without a listener would end
    // the whole test process.
    socket.on('error', () => {});
  });
  await new Promise<void>((done) => mailServer.listen(0, '127.0.0.1', done));
  // The very list that the handler fills, so tests see new receivers as they come in.
  return Object.assign(mailServer, { received });
}
