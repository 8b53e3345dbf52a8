/*
 * Puts the heaviest requests for documents together, each in a function that nobodyWaitsWhile gets
 * with a title and a number. A function first writes what makes its request heavy, in commits
 * small enough to be accepted, and then returns the status of the request that matters. They write
 * under the same person, so they use folders and ids of their own, and some delete their long
 * records afterwards.
 */
import { expect } from 'vitest';
import {
  call,
  commit,
  entry,
  home,
  MOST_TEXT,
  makeFolder,
  makeLongFolders,
  me,
  nobodyWaitsWhile,
  numbers,
  post,
  root,
  signUp,
  write,
} from '../testing/heavyRequests';

/**
 * 35 commits of 100 bring in 3500 guests, which has to work. The 500 after them are well-formed
 * too, but would make it 4000, and the table expects 400 for them.
 */
async function inviteMany(): Promise<number> {
  await makeFolder('party');
  const invite = (first: number, count: number) =>
    commit(
      numbers(count, first).map((n) => write(`goals/party/users/guest${n}`, { status: 'PENDING', invitedBy: me() })),
    );
  for (const n of numbers(35)) expect(await invite(n * 100, 100)).toBe(200);
  return invite(3500, 500);
}

/** Each had perhaps asked others in, which is looked up in a long list of members. */
async function inviteAgain(): Promise<number> {
  // Twelve hundred people are asked in, a hundred in each commit, as every record carries 19,000
  // letters: 1.9 million for a commit.
  await makeFolder('revolving');
  const people = (first: number) => numbers(100, first).map((n) => `goals/revolving/users/guest${n}`);
  const unknown = MOST_TEXT.slice(0, 19_000);
  const invite = (first: number) =>
    commit(people(first).map((path) => write(path, { status: 'PENDING', invitedBy: me(), unknown })));
  for (const n of numbers(12)) expect(await invite(n * 100)).toBe(200);
  // Fields are learned by which somebody has searched, but only a few.
  for (const fieldPath of 'abcdef') {
    const where = { fieldFilter: { field: { fieldPath }, op: 'EQUAL', value: { stringValue: '' } } };
    const structuredQuery = { from: [{ collectionId: 'users' }], where };
    expect(await post(`${root}/goals/revolving:runQuery`, JSON.stringify({ structuredQuery }))).toBe(200);
  }
  // Puts out a hundred of the 1200, so that the last commit makes their records anew while 1100
  // long ones still lie beside them.
  expect(await commit(people(0).map((path) => ({ delete: `${root}/${path}` })))).toBe(200);
  return invite(0);
}

/** One person, who has an account. */
async function inviteIntoMany(): Promise<number> {
  const { localId } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  // The ids differ only in the number at their end, after the person's id and 400 equal letters.
  const folders = numbers(500).map((n) => `${localId}${'x'.repeat(400)}${n}`);
  const folder = { userId: me(), title: 'x'.repeat(3000), access_level: 'PUBLIC' };
  expect(await commit(folders.map((id) => write(`goals/${id}`, folder)))).toBe(200);
  return commit(folders.map((id) => write(`goals/${id}/users/${localId}`, { status: 'PENDING', invitedBy: me() })));
}

/** Whether two people know each other is looked up in the lists of their folders. */
async function notifyStranger(): Promise<number> {
  const entries = numbers(300).map((n) => ({ path: `users/${me()}/timeline/long${n}`, goalId: `${n}` }));
  // A record of this kind holds no more.
  const unknown = MOST_TEXT.slice(0, 99_000);
  // Fifteen records of 99,000 letters are about 1.5 million in a commit. All 300 at once would be
  // nearly 30 million.
  for (let at = 0; at < entries.length; at += 15)
    expect(await commit(entries.slice(at, at + 15).map(({ path, goalId }) => write(path, { goalId, unknown })))).toBe(
      200,
    );
  const notice = { userId: me(), toUserId: 'stranger', goalId: 'NONE', text: 'Hi', type: 'GENERIC' };
  // Kept before the long records are deleted, since the status of the notice is what counts and
  // not that of the cleanup.
  const status = await commit([write('generic_notifications/n', notice)]);
  for (const { path } of entries) await commit([{ delete: `${root}/${path}` }]);
  return status;
}

/**
 * The two lists have no team in common: the second commit takes the person out of 3000 teams and
 * puts them into 3000 others. The first must be accepted, or there would be nothing to leave.
 */
async function leaveTeams(): Promise<number> {
  const { localId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  // The new person writes their own record here, so the commit goes out with their token instead
  // of the usual one.
  const own = { authorization: `Bearer ${idToken}` };
  const isIn = (teams: string) =>
    commit([write(`users/${localId}`, { teamIds: numbers(3000).map((n) => `${teams}${n}`) })], own);
  expect(await isIn('a')).toBe(200);
  return isIn('b');
}

/**
 * Shows first that a notice with 60,000 letters is refused, so that those with 49,000 come near
 * the longest that can be stored. 150 of them hold 7.35 million letters, which one short write to
 * the trigger then sets in motion.
 */
async function readLongNotices(): Promise<number> {
  const notice = (length: number) => ({ userId: me(), isRead: false, text: 'Hi', unknown: 'x'.repeat(length) });
  const place = (n: number) => `users/${me()}/notifications/${n}`;
  expect(await commit([write(place(0), notice(60_000))])).toBe(400);
  for (const first of [0, 50, 100])
    expect(await commit(numbers(50, first).map((n) => write(place(n), notice(49_000))))).toBe(200);
  const status = await commit([write('clear_notifications_trigger/n', { userId: me() })]);
  const isRead = { fieldFilter: { field: { fieldPath: 'isRead' }, op: 'EQUAL', value: { booleanValue: false } } };
  const structuredQuery = { from: [{ collectionId: 'notifications' }], where: isRead, limit: 1 };
  // The answer to the trigger doesn't tell whether the notices are marked yet. The query asks for
  // a single unread one, and its reply names a document as long as there is any.
  await expect
    .poll(async () => JSON.stringify((await call(`/v1/${home}:runQuery`, { structuredQuery })).reply), {
      timeout: 60_000,
    })
    .not.toContain('document');
  return status;
}

/** In the archive lies one with the same id, and each of them could have come from there. */
async function takeOutOfArchive(): Promise<number> {
  const id = crypto.randomUUID();
  const folders = numbers(100).map((n) => `shelf${n}`);
  await commit(folders.map((folder) => write(`goals/${folder}`, { userId: me(), title: 'Shelf' })));
  // A thousand fields, each with a day, so that every one of the hundred new tasks is compared
  // with a large record.
  const ticks = Object.fromEntries(numbers(1000).map((n) => [`${n}_completions`, ['04-14-2026']]));
  const task = { userId: me(), text: 'Sow' };
  expect(await commit([write(`archived_tasks/${id}`, { ...task, ...ticks, goalId: 'shelf0' })])).toBe(200);
  // All have the id of the archived task and differ in their folder, in one commit.
  return commit(folders.map((goalId) => write(`goals/${goalId}/task/${id}`, { ...task, goalId })));
}

/** Each may be a member, who alone ticks off their days. */
async function tickOffForOthers(): Promise<number> {
  await makeFolder('ticked');
  const ticks = Object.fromEntries(numbers(1500).map((who) => [`${who}_completions`, []]));
  return commit([write('goals/ticked/task/1', { userId: me(), goalId: 'ticked', text: 'Sow', ...ticks })]);
}

/** Each letter of it stands for eighteen. */
async function tellByLongestName(): Promise<number> {
  const { localId: userId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  // 9999 letters become 179,982 once each is spelled out as eighteen. For 500 readers that would
  // be about 90 million, if it were done anew for each.
  expect(await commit([write(`users/${userId}`, { name: '\ufdfa'.repeat(9999) })], own)).toBe(200);
  const notice = { userId, isRead: false, text: 'Hi', type: 'GOAL_INVITE' };
  return commit(
    numbers(500).map((n) => write(`users/reader${n}/notifications/${userId}`, notice)),
    own,
  );
}

/**
 * The last commit sends only a number for each record. Its mask names `n` alone, so the text of
 * 1.9 million letters would stay and belong to the result: 16 times that is 30.4 million letters,
 * or twice as many bytes in UTF-8.
 */
async function nameLongest(): Promise<number> {
  const place = (n: number) => `users/${me()}/agenda/longest${n}`;
  for (const n of numbers(16)) expect(await commit([write(place(n), { text: 'я'.repeat(1_900_000) })])).toBe(200);
  const status = await commit(
    numbers(16).map((n) => ({ ...write(place(n), { n }), updateMask: { fieldPaths: ['n'] } })),
  );
  for (const n of numbers(16)) await commit([{ delete: `${root}/${place(n)}` }]);
  return status;
}

/** Each is read anew, as they have no room in memory beside each other. */
async function relyOnLongest(): Promise<number> {
  const places = numbers(12).map((n) => `users/${me()}/agenda/known${n}`);
  for (const place of places) expect(await commit([write(place, { text: MOST_TEXT })])).toBe(200);
  const currentDocument = { exists: true };
  // Goes round the twelve places, so that a record is asked for again only after the eleven
  // others: 500 checks come to each about 42 times.
  const status = await commit(numbers(500).map((n) => ({ verify: `${root}/${places[n % 12]}`, currentDocument })));
  for (const place of places) await commit([{ delete: `${root}/${place}` }]);
  return status;
}

/** Whether letters of the Tai scripts stand where nobody writes them takes time for each. */
async function changeTitles(): Promise<number> {
  await makeFolder('articles');
  const places = numbers(100).map((n) => `goals/articles/task/${n}`);
  // The mask leaves the other fields as they are. Without it the new title would replace the whole
  // task, and the long article would be gone.
  const change = (place: string, field: string, text: string) => ({
    ...write(place, { [field]: text }),
    updateMask: { fieldPaths: [field] },
  });
  for (const place of places) {
    expect(await commit([write(place, { userId: me(), goalId: 'articles' })])).toBe(200);
    // Four letters 4800 times are 19,200 for an article. Each goes in a commit of its own, while
    // the titles of all hundred change in one.
    expect(await commit([change(place, 'body', 'ᥐ, ᥐ'.repeat(4800))])).toBe(200);
  }
  return commit(places.map((place) => change(place, 'text', `Title ${Date.now()}`)));
}

/** Who reads nothing there doesn't hear why that fails. */
async function writeInLongFolders(): Promise<number> {
  const ids = await makeLongFolders();
  return commit(ids.map((id) => write(`goals/${id}/changes/${me()}_0`, { at: 1, paths: [] })));
}

// The number is the status that a function has to return: 200 where the work must be done although
// it is heavy, 400 where the request must be turned down. Either way others are served meanwhile.
nobodyWaitsWhile([
  ['makes a task in a hundred folders that lies in the archive with thousands of ticks', 200, takeOutOfArchive],
  ['ticks off a task for thousands of made-up people', 200, tickOffForOthers],
  ['tells hundreds of people something by the longest name', 200, tellByLongestName],
  ['changes many of the longest records by a short request', 400, nameLongest],
  ['demands hundreds of times that the longest records are as they were', 400, relyOnLongest],
  ['gives another title to tasks with long articles in a Tai script', 200, changeTitles],
  ['invites thousands', 400, inviteMany],
  ['asks a hundred people in again who were put out', 200, inviteAgain],
  ['asks somebody into hundreds of folders at once', 400, inviteIntoMany],
  ['has long lists of folders and notifies a stranger', 400, notifyStranger],
  ['is in other teams at once than before, by the thousand', 400, leaveTeams],
  ['has read many of the longest notices', 200, readLongNotices],
  ['sends too many writes', 400, () => commit(numbers(20_000).map((n) => entry(`x${n}`, {})))],
  ['sends the deepest JSON', 400, () => post(`${root}:commit`, '['.repeat(2_000_000))],
  ['writes in a hundred folders with long records at once', 200, writeInLongFolders],
]);
