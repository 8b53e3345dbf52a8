/*
 * Checks that the backend goes on answering others while somebody sends it very heavy requests.
 * beforeAll starts it, signs a person up with a mailed code, sets home and headers, which most
 * helpers read, and stores the entries that the list tests work on. Each row of the table holds
 * the work and the number it has to give back, a status or a count. The test runs it beside
 * besideOthers, which keeps asking for small things, and measures the longest turn, up to TRIES
 * times. Most rows share one account, so folders and documents left by one are there for the next.
 */
import { availableParallelism, loadavg } from 'node:os';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DAY, dayText } from '@/dates/rules/days';
import { withTicket } from '@/users/rules/signUpTicket';
import { PlainClient } from '../../scripts/plainClient';
import { toFields } from '../store/values';
import { type MeasuredBackend, startMeasuredBackend } from '../testing/measuredBackend';
import { openTreeClient } from '../testing/treeClient';

/**
 * mostNow multiplies this by 1 to 3, so the limit lies between 200 and 600 milliseconds. A load of
 * 12 on 8 processors gives 1.5 and thus 300; a load of 0, or none at all, gives 200.
 */
const MOST_MILLISECONDS = 200;
/** Where more runs side by side than there are processors, each of them takes longer for the same. */
const mostNow = () => MOST_MILLISECONDS * Math.min(3, Math.max(1, (loadavg()[0] ?? 0) / availableParallelism()));
/** Other work on the machine makes some turns long, a fault makes it so each time. */
const TRIES = 4;

const root = 'projects/norim-local/databases/(default)/documents';
let backend: MeasuredBackend;
let home: string;
/**
 * Empty until somebody has signed up. Helpers take it as the default of own, which is read anew at
 * each call, so they send the token as soon as it is set.
 */
let headers: Record<string, string> = {};

// The steps build on one another: the code from the mail earns a ticket, the ticket goes into the
// sign-up with the password, and the account gives home and headers. Those must be set before the
// commits, since entry puts home into names and commit sends headers. Constants further down, such
// as functions, are there already, as the hook runs after the whole module has been evaluated.
beforeAll(async () => {
  backend = await startMeasuredBackend();
  const email = 'ann@norim.test';
  // Mails go to proven addresses alone.
  await call(`${functions}sendVerificationCode`, { email, purpose: 'SIGN_UP' });
  const [{ html }] = await (await fetch(`${backend.url}/outbox.json`)).json();
  // Six digits that fill an element by themselves, blanks aside, so that a number within a
  // sentence or an attribute isn't taken for the code.
  const code = />\s*(\d{6})\s*</.exec(html)?.[1];
  const { ticket } = (await call(`${functions}checkVerificationCode`, { email, code })).reply;
  const { localId, idToken } = await signUp(email, withTicket('secret1', ticket));
  home = `${root}/users/${localId}`;
  headers = { authorization: `Bearer ${idToken}` };
  for (let start = 0; start < 20_000; start += 500) await commit(numbers(500, start).map((n) => entry(`e${n}`, { n })));
  await commit([entry('long', {}, { appendMissingElements: listOf(20_000) })]);
});
afterAll(async () => {
  await backend.stop();
});

async function signUp(email: string, password: string): Promise<{ localId: string; idToken: string }> {
  const address = `${backend.url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  return (await fetch(address, { method: 'POST', body: JSON.stringify({ email, password }) })).json();
}

/**
 * fetch resolves as soon as the head of the answer has come. Reading the body makes the wait last
 * until the answer is complete.
 */
const post = async (address: string, body: string, own = headers) => {
  const answer = await fetch(`${backend.url}/v1/${address}`, { method: 'POST', headers: own, body });
  await answer.text();
  return answer.status;
};
const commit = (writes: object[], own = headers) => post(`${root}:commit`, JSON.stringify({ writes }), own);

/**
 * numbers(3, 5) gives 5, 6 and 7, and numbers(1, -4) just -4: the first may be below zero.
 */
const numbers = (count: number, first = 0) => Array.from({ length: count }, (_, i) => first + i);
const listOf = (count: number, first = 0) => ({
  values: numbers(count, first).map((n) => ({ integerValue: String(n) })),
});
/**
 * Stores numbers with the sign turned: entry('e7', { n: 7 }) writes n = -7, so sorting by n goes
 * from the last entry to the first. Given a change, the empty mask keeps the stored fields and the
 * transform works on list alone; without one the write replaces the document.
 */
const entry = (id: string, values: Record<string, number>, change?: object) => ({
  update: {
    name: `${home}/agenda/${id}`,
    fields: Object.fromEntries(Object.entries(values).map(([name, n]) => [name, { integerValue: String(-n) }])),
  },
  ...(change && { updateMask: {}, updateTransforms: [{ fieldPath: 'list', ...change }] }),
});
const search = (more: object) =>
  post(`${home}:runQuery`, JSON.stringify({ structuredQuery: { from: [{ collectionId: 'agenda' }], ...more } }));
const listed = (count: number) => ({
  where: { fieldFilter: { field: { fieldPath: 'n' }, op: 'IN', value: { arrayValue: listOf(count) } } },
});

async function openAccounts(): Promise<number> {
  const address = `${backend.url}/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local`;
  const open = async (n: number) => {
    const body = JSON.stringify({ email: `guest${n}@norim.test`, password: 'secret1' });
    return (await fetch(address, { method: 'POST', body })).status;
  };
  // All 80 are asked for at once. The highest status is returned, as an error is above 200 and
  // would be lost among the successes.
  return Math.max(...(await Promise.all(numbers(80).map(open))));
}

/** Signed out: everybody who has the link may ask. */
async function openFullCalendar(): Promise<number> {
  const text = (stringValue: string) => ({ stringValue });
  const daily = { frequency: text('daily'), isRecurrent: { booleanValue: true }, startDate: text('2026-01-01') };
  const event = (n: number) => ({ ...daily, eventTime: text('09:00 AM'), duration: { integerValue: String(n + 1) } });
  const write = (path: string, fields: object) => ({ update: { name: path, fields } });
  // 499 events and the person's own document make 500 writes. The events differ in duration alone,
  // from 1 to 499, and each recurs daily.
  const events = numbers(499).map((n) => write(`${home}/agenda/daily${n}`, event(n)));
  await commit([write(home, { name: text('Ann') }), ...events]);
  const body = JSON.stringify({ email: 'ann@norim.test', d: new Date().toISOString(), timezone: 'Europe/Berlin' });
  const answer = await fetch(`${backend.url}/norim-local/us-central1/c_open`, { method: 'POST', body });
  // Each taken minute once: there is something on every day of the year.
  expect((await answer.json()).es.length).toBeGreaterThan(300);
  return answer.status;
}

async function openFullDay(): Promise<number> {
  // The other tests' person has more than one answer holds.
  const email = `${crypto.randomUUID()}@norim.test`;
  const { localId: userId, idToken } = await signUp(email, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  const goalId = `busy ${userId}`;
  await makeFolder(goalId, userId, own);
  const task = {
    userId,
    goalId,
    isCompleted: false,
    isRecurrent: true,
    time: '10:00 am',
    dateCreated: 1,
  };
  for (let first = 0; first < 60_000; first += 500)
    await commit(
      numbers(500, first).map((n) => write(`goals/${goalId}/task/${n}`, task)),
      own,
    );
  await commit([write(`users/${userId}`, { name: 'Ann', timezone: 'Europe/Berlin' })], own);
  const { status, reply } = await call(`${functions}c_open`, { email, timezone: 'UTC' });
  expect(reply.u.name).toBe('Ann');
  return status;
}

/** The most that a record takes, of what others have to read, count or merge. */
const MOST_SIGNS = '<'.repeat(100_000);
const MOST_RHYTHMS = Object.fromEntries(
  numbers(1000).map((n) => [dayText(19_000 - n), { recurrenceInterval: 'WEEKLY', chosenDays: ['MONDAY'] }]),
);

const call = async (path: string, request: object) => {
  const answer = await fetch(backend.url + path, { method: 'POST', headers, body: JSON.stringify(request) });
  return { status: answer.status, reply: await answer.json() };
};
/**
 * The order of the jobs matters: accepted and rejected in the reply name them by position, from 0.
 */
const sync = (...storedJobs: object[]) => call('/offline-sync/', { storedJobs });

async function openPost(): Promise<number> {
  const [, uid] = home.split('/users/');
  const post = { userId: uid, title: 'Hi', body: MOST_SIGNS, isHTML: true, dateCreated: Date.now() };
  expect(await commit([{ update: { name: `${root}/posts/signs`, fields: toFields(post) } }])).toBe(200);
  const open = async () => {
    const answer = await fetch(`${backend.url}/getCommunityPostOgShare?curr=signs`);
    await answer.text();
    return answer.status;
  };
  // Together, by connections that are there already.
  await Promise.all(numbers(80).map(open));
  return Math.max(...(await Promise.all(numbers(80).map(open))));
}

async function mergeLargest(): Promise<number> {
  const [folder, task] = [
    { id: 'OFFLINE_f', title: 'Garden' },
    { id: 'OFFLINE_t', goalId: 'OFFLINE_f', text: 'Dig' },
  ];
  const people = (name: string) => numbers(5000).map((n) => `${name}${n}`);
  const labels = (text: string, innerHTML = '') => [{ id: '1', text, innerHTML }];
  const { reply } = await sync(
    { type: 6, item: { ...folder, typeCode: 4 } },
    { type: 2, item: { ...task, usersArray: people('a'), labelsArray: labels('a') } },
  );
  const ids = { id: reply.ids.OFFLINE_t, goalId: reply.ids.OFFLINE_f };
  let timestamp = Date.now() - 1000;
  // opened is laid over the defaults of the version started from, the other fields over the
  // version sent. Where a field isn't given, both hold the same value, so this person hasn't
  // changed it.
  const edit = ({ opened = {}, ...changes }: { opened?: object; [field: string]: unknown }) => ({
    type: 2,
    isUpdate: true,
    opened: { ...task, ...ids, usersArray: ['a1'], labelsArray: labels('b'), ...opened },
    item: { ...task, ...ids, usersArray: ['a1'], labelsArray: labels('b'), timestamp: timestamp++, ...changes },
  });
  // Job 0 has 4999 names and a1, thus 5000; job 2 has 10,001. Job 1 fills a label with exactly
  // MOST_SIGNS and is taken, job 3 has one sign more. Job 4 has its 1.5 million signs in opened,
  // not in the version it wants stored.
  const merged = await sync(
    edit({ usersArray: [...people('b').slice(1), 'a1'] }),
    edit({ labelsArray: labels('c', MOST_SIGNS) }),
    edit({ usersArray: [...people('b'), ...people('c'), 'd'] }),
    edit({ labelsArray: labels('c', `${MOST_SIGNS}<`) }),
    edit({ labelsArray: labels('d'), opened: { labelsArray: labels('b', '<'.repeat(1_500_000)) } }),
  );
  expect(merged.reply.rejected).toEqual([2, 3].map((job) => ({ job, reason: 'invalid' })));
  return merged.status;
}

/** Each of them was written anew by two people. */
async function mergeLabels(): Promise<number> {
  const labels = (word: string) =>
    numbers(9000).map((n) => ({ id: n, text: `${word} ${n}`, innerHTML: `<b>${word}</b> ${n}` }));
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_l', title: 'Names', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_n', goalId: 'OFFLINE_l', text: 'Name them', labelsArray: labels('their') } },
  );
  const ids = { id: reply.ids.OFFLINE_n, goalId: reply.ids.OFFLINE_l };
  const item = { ...ids, labelsArray: labels('my'), timestamp: Date.now() };
  return (await sync({ type: 2, isUpdate: true, opened: { ...ids, labelsArray: labels('old') }, item })).status;
}

async function sendFiles(): Promise<number> {
  const file = { content: 'QQ=='.repeat(24_000) };
  for (const n of numbers(8)) {
    const mail = write(`ics_email_notifications/${n}`, { msg: { subject: 'Lunch', attachments: [file] } });
    expect(await commit([mail])).toBe(200);
  }
  const sent = async () => {
    const mails: { subject: string }[] = await (await fetch(`${backend.url}/outbox.json`)).json();
    return mails.filter(({ subject }) => subject === 'Lunch').length;
  };
  // The answer to a commit doesn't tell whether the mail has gone out, so the outbox is asked
  // until eight are there. More are fine, since an earlier try may have sent some too.
  await expect.poll(sent).toBeGreaterThanOrEqual(8);
  return 8;
}

/** Whoever sets off a folder's rules comments in the name of who made them. */
async function commentByRule(): Promise<number> {
  await makeFolder('rules');
  const rule = {
    trigger: { property: {} },
    action: { typeCode: '1' },
    humanReadableString: 'Say so',
    unknown: MOST_TEXT,
  };
  for (const n of numbers(16)) await commit([write(`goals/rules/automations/${n}`, { createdBy: me(), ...rule })]);
  // makeFolder has made the folder private; this replaces it by one that is public by link, before
  // the second person adds themselves to its users.
  await commit([write('goals/rules', { userId: me(), title: 'Rules', access_level: 'PUBLIC', isSharedByLink: true })]);
  const bob = await signUp('bob@norim.test', 'secret1');
  const own = { authorization: `Bearer ${bob.idToken}` };
  const joined = await commit([write(`goals/rules/users/${bob.localId}`, { status: 'ACCEPTED' })], own);
  const comment = { text: 'Done', userId: me(), dateCreated: 1 };
  // Gives 201: the status 200 of joining, and one of the two requests to the tree granted. Both
  // granted, or none, would give another number.
  return joined + (await askTree(own, ['p', '/task_comments/rules/t/1', comment], ['q', '/task_comments/rules/t']));
}

/** How many requests were granted. */
async function askTree(
  own: typeof headers,
  ...requests: [action: string, path: string, value?: unknown, hash?: string][]
): Promise<number> {
  const tree = await openTreeClient(backend.url, own.authorization?.slice('Bearer '.length) ?? '');
  let answered = 0;
  // One after the other on the same connection, so a read sees what the requests before it have
  // written. Refusals are just not counted, which lets a caller mix requests that should and
  // shouldn't be granted.
  for (const [action, path, value, hash] of requests) {
    // For q, which listens, the hash is one that no stored value has, so the data is sent and not
    // taken as known. For p a hash makes the write depend on what stands there.
    const status = await tree.ask(action, { p: path, d: value, h: action === 'q' ? 'unknown' : hash });
    if (status === 'ok') answered += 1;
  }
  tree.close();
  return answered;
}

const leavesOfTree = () => {
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
  // Twelve are granted: five writes, g, q and five removals. The write with the hash unknown is
  // the thirteenth and is refused.
  const days = numbers(5).map((n) => `/${me()}/todays_focus/day${n}`);
  return askTree(
    headers,
    ...days.map((day): [string, string, object] => ['p', day, leaves]),
    ['g', `/${me()}/todays_focus`],
    ['q', `/${me()}/todays_focus`],
    // Refused, as something else is stored there.
    ['p', `/${me()}/todays_focus`, 1, 'unknown'],
    ...days.map((day): [string, string, null] => ['p', day, null]),
  );
};

const textsOfTree = () => {
  const [one, other] = ['one', 'other'].map((name) => `/${me()}/todays_focus/${name}`) as [string, string];
  // The history of a whiteboard has no more.
  const text = '"x":12.5,"y":7,'.repeat(330_000);
  // The text has 15 signs repeated 330,000 times, 4.95 million. Its quotes are escaped when it is
  // sent as JSON, so it is longer still on the way.
  return askTree(
    headers,
    ['p', one, text],
    ['p', other, text],
    ['q', `/${me()}/todays_focus`],
    ['p', one, null],
    ['p', other, null],
  );
};

/** They listen to a part of what is written, as whoever looks at the whiteboard does. */
async function tellMany(): Promise<number> {
  const token = headers.authorization?.slice('Bearer '.length) ?? '';
  const place = `/${me()}/todays_focus/day`;
  const listeners = await Promise.all(numbers(100).map(() => openTreeClient(backend.url, token)));
  // All must be listening before the write, or they would get the text as a first answer and not
  // as a change. They follow part, while the write goes to the place above it, so their share has
  // to be cut out of the whole.
  await Promise.all(listeners.map(({ ask }) => ask('q', { p: `${place}/part`, h: '' })));
  const told = await askTree(headers, ['p', place, { part: '"x":12.5,'.repeat(200_000) }], ['p', place, null]);
  for (const { close } of listeners) close();
  return told;
}

/** Signed out: everybody who has the link may look. */
async function openBoardTogether(): Promise<number> {
  await makeFolder('open');
  const open = { userId: me(), title: 'Plan', access_level: 'PUBLIC', isSharedByLink: true };
  await commit([write('goals/open', open)]);
  const board = '/open/board';
  const parts = ['nodes', 'history'].map((part) => `${board}/${part}`);
  for (const part of parts) await askTree(headers, ['p', part, '"x":12.5,"y":7,'.repeat(250_000)]);
  const visitors = await Promise.all(numbers(40).map(() => openTreeClient(backend.url)));
  // Visitor n asks for the board itself, its nodes or its history by n % 3, so of the 40 there are
  // 14, 13 and 13. Those who ask for the board get both texts at once, 7.5 million signs.
  const answers = await Promise.all(visitors.map(({ ask }, n) => ask('q', { p: [board, ...parts][n % 3], h: '' })));
  for (const { close } of visitors) close();
  return answers.filter((answer) => answer === 'ok').length;
}

/** Each of them has as many values as one write may hold. */
async function readFilledComments(): Promise<number> {
  await makeFolder('talk');
  const more = Object.fromEntries(numbers(19_000).map((n) => [`n${n}`, n]));
  const comment = { userId: me(), text: 'Hi', more };
  const place = '/task_comments/talk/t';
  // Six writes and two reads make the 8 of the table. The time in the name gives each try comments
  // of its own, besides those that are there.
  return askTree(
    headers,
    ...numbers(6).map((n): [string, string, object] => ['p', `${place}/${Date.now()}${n}`, comment]),
    ['g', place],
    ['q', place],
  );
}

/** Neither a line nor a word is as it was. */
async function rewriteAll(): Promise<number> {
  const { reply } = await sync(
    { type: 6, item: { id: 'OFFLINE_r', title: 'Letters', typeCode: 4 } },
    { type: 2, item: { id: 'OFFLINE_w', goalId: 'OFFLINE_r', text: 'Write', details: 'x' } },
  );
  const ids = { id: reply.ids.OFFLINE_w, goalId: reply.ids.OFFLINE_r };
  const text = (by: number, end: string) =>
    numbers(48_000)
      .map((n) => `${(n * by) % 9}${end}`)
      .join('');
  const edits = [' ', '\n'].flatMap((end) =>
    [2, 4].map((by) => {
      const item = { ...ids, details: text(by, end), timestamp: Date.now() - by };
      return { type: 2, isUpdate: true, opened: { ...ids, details: text(by + 3, end) }, item };
    }),
  );
  return (await sync(...edits)).status;
}

async function readHistory(): Promise<number> {
  const habit = { title: 'Run', recurrenceInterval: 'DAILY', dailyGoal: 1, dateCreatedFormatted: '01-01-2000' };
  // The habits go into OFFLINE_f, the folder that mergeLargest has added, so this row of the table
  // needs that one to have run before.
  const items = numbers(6).map((n) => ({
    ...habit,
    id: `OFFLINE_h${n}`,
    goalId: 'OFFLINE_f',
    formerRhythms: MOST_RHYTHMS,
  }));
  const { reply } = await sync(...items.map((item) => ({ type: 1, item })));
  expect(reply.rejected).toEqual([]);
  const [end, start] = [Date.now(), Date.now() - 790 * DAY].map((time) => new Date(time).toISOString());
  const [, userId] = home.split('/users/');
  const { status } = await call('/norim-local/us-central1/getRoutinesCheckinHistoryForDatesV5', { userId, start, end });
  return status;
}

/**
 * Unlike entry it starts at the root and takes plain values, which toFields turns into the wire
 * format. There is no mask, so a document that is there already is replaced as a whole.
 */
const write = (path: string, fields: object) => ({
  update: { name: `${root}/${path}`, fields: toFields({ ...fields }) },
});
const me = () => home.split('/users/')[1];
const functions = '/norim-local/us-central1/';

/**
 * The folder, its owner and the entry in the person's timeline go into one commit, so none is
 * there without the others. Called again for the same id it makes the folder private again, so
 * callers who want it public have to open it afterwards.
 */
async function makeFolder(id: string, uid = me(), own = headers): Promise<void> {
  const entry = { goalId: id, userId: uid, type: 'PRIVATE', isCompleted: false };
  const owner = write(`goals/${id}/users/${uid}`, { status: 'OWNER' });
  const folder = write(`goals/${id}`, { userId: uid, title: id, access_level: 'PRIVATE' });
  expect(await commit([folder, owner, write(`users/${uid}/timeline/${id}`, entry)], own)).toBe(200);
}

/** As long as a document may be, in a field that nobody reads. */
const MOST_TEXT = 'x'.repeat(1_900_000);

async function readLongRecords(): Promise<number> {
  await makeFolder('long');
  for (const n of numbers(12)) {
    const item = { goalId: 'long', userId: me(), isCompleted: false, unknown: MOST_TEXT };
    // The remainder picks the collection: 0, 3, 6 and 9 are tasks, then come diary and routine,
    // four records of each.
    expect(await commit([write(`goals/long/${['task', 'diary', 'routine'][n % 3]}/${n}`, item)])).toBe(200);
  }
  const request = { userId: me(), isTasks: true, email: 'ann@norim.test', data: { bd: 'long' } };
  const names = ['getAllUserTasksOrNotesV4', 'getUserGoals', 'getWidgetDataV15', 'WEB_getBoardForGuestMode', 'c_open'];
  const paths = [...names.map((name) => functions + name), '/all-user-data/'];
  const replies: number[] = [];
  // One body serves all six paths. They are called in turn, and as the highest status is returned,
  // an error from one of them shows.
  for (const path of paths) replies.push((await call(path, request)).status);
  return Math.max(...replies);
}

/** What they may read is decided anew. */
async function changeMember(): Promise<number> {
  await makeFolder('followed');
  const member = `goals/followed/users/${me()}`;
  await commit([write('goals/followed', { userId: me(), title: 'Followed', access_level: 'PUBLIC' })]);
  // makeFolder has made the person its owner. The membership is deleted and written anew as
  // ACCEPTED, so that the later OWNER is a real change of role while pages are listening.
  await commit([{ delete: `${root}/${member}` }]);
  expect(await commit([write(member, { status: 'ACCEPTED' })])).toBe(200);
  for (const n of numbers(12)) {
    const item = { goalId: 'followed', userId: me(), isCompleted: false, unknown: MOST_TEXT };
    await commit([write(`goals/followed/task/${n}`, item)]);
  }
  const ends = await Promise.all(numbers(2).map(() => listenTo('goals/followed', 'task')));
  const status = await commit([write(member, { status: 'OWNER' })]);
  // The half second keeps the listeners open after the answer, so that what is still sent to them
  // falls into the measured time.
  await pause(500);
  for (const end of ends) end();
  return status;
}

/** Resolves once all has come. */
async function listenTo(parent: string, collectionId: string): Promise<() => void> {
  const database = 'projects/norim-local/databases/(default)';
  const query = { parent: `${root}/${parent}`, structuredQuery: { from: [{ collectionId }] } };
  const body = new URLSearchParams({
    count: '1',
    ofs: '0',
    headers: `Authorization: ${headers.authorization}`,
    req0___data__: JSON.stringify({ database, addTarget: { targetId: 2, query } }),
  });
  const address = `${backend.url}/google.firestore.v1.Firestore/Listen/channel?VER=8`;
  const opened = await (await fetch(`${address}&RID=1`, { method: 'POST', body })).text();
  // The first answer opens a session; its id goes into the requests that follow as SID.
  const id = /"c","([^"]+)"/.exec(opened)?.[1];
  const line = new AbortController();
  const { signal } = line;
  // Asks until the backend reports the target as CURRENT, which means that the documents there at
  // the start have been sent. An answer may end before that; then the next is asked for with
  // heard, the highest number seen, as the last one received. From [3,[ and [4,[ in the text heard
  // becomes 4.
  for (let heard = 0, text = ''; !text.includes('"CURRENT"'); ) {
    const answer = await fetch(`${address}&SID=${id}&RID=rpc&TYPE=xmlhttp&AID=${heard}`, { signal });
    const reader = answer.body?.pipeThrough(new TextDecoderStream()).getReader();
    for (text = ''; !text.includes('"CURRENT"'); ) {
      const { done, value = '' } = (await reader?.read()) ?? { done: true };
      if (done) break;
      text += value;
    }
    for (const [, number] of text.matchAll(/\[(\d+),\[/g)) heard = Math.max(heard, Number(number));
  }
  // The last answer may still be open at this point, so it goes on listening until the caller ends
  // it.
  return () => line.abort();
}

/** Each search takes a moment alone. */
async function listenToThousands(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  for (let first = 0; first < 4500; first += 500)
    await client.write(numbers(500, first).map((n) => ({ id: `${n}`, number: n })));
  // Eight times 600 are 4800 searches. The documents are stored before, so the searches have them
  // to go through when they begin.
  await Promise.all(numbers(8).map(() => client.listen(600, () => {})));
  return 200;
}

/** In thousands of ways, in which each change of each document is looked at. */
async function changeWhatTheyFollow(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  // Twelve times 1200 are 14,400 searches, all begun before the write, so its 500 documents meet
  // them as changes: 7.2 million pairs.
  await Promise.all(numbers(12).map(() => client.listen(1200, () => {})));
  await client.write(numbers(500).map((n) => ({ id: `${n}`, number: n })));
  return 200;
}

/** To see whether it belongs to what they follow, all of a long list is gone through each time. */
async function storeLongListTheyFollow(): Promise<number> {
  const eve = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const client = new PlainClient(backend.url, eve.localId, eve.idToken);
  // Looks for numbers below zero, -1 for i = 0 and -2 for i = 1, while those written are 0 to
  // 39,999. So no search finds its value early in the list, or at all.
  await client.listen(
    1000,
    () => {},
    (i) => ['list', 'array-contains', -i - 1],
  );
  await client.write([{ id: 'long', number: 1, added: numbers(40_000) }]);
  return 200;
}

async function inviteMany(): Promise<number> {
  await makeFolder('party');
  const invite = (first: number) =>
    commit(
      numbers(500, first).map((n) => write(`goals/party/users/guest${n}`, { status: 'PENDING', invitedBy: me() })),
    );
  const replies: number[] = [];
  for (const n of numbers(7)) replies.push(await invite(n * 500));
  return Math.max(...replies);
}

/** Whether two people know each other is looked up in the lists of their folders. */
async function notifyStranger(): Promise<number> {
  const entries = numbers(300).map((n) => ({ path: `users/${me()}/timeline/long${n}`, goalId: `${n}` }));
  // A record of this kind holds no more.
  const unknown = MOST_TEXT.slice(0, 99_000);
  for (let at = 0; at < entries.length; at += 15)
    expect(await commit(entries.slice(at, at + 15).map(({ path, goalId }) => write(path, { goalId, unknown })))).toBe(
      200,
    );
  const notice = { userId: me(), toUserId: 'stranger', goalId: 'NONE', text: 'Hi', type: 'GENERIC' };
  const status = await commit([write('generic_notifications/n', notice)]);
  for (const { path } of entries) await commit([{ delete: `${root}/${path}` }]);
  return status;
}

/** Gives its address. */
async function upload(idToken: string): Promise<string> {
  const address = `${backend.url}/v0/b/norim-local/o`;
  const name = `${Date.now()}_eve`;
  const kind = { 'content-type': 'multipart/related; boundary=b', 'x-goog-upload-protocol': 'multipart' };
  // Two parts between lines of --b, the boundary named in the header: {} for what describes the
  // file, then Hi, its content.
  const body = '--b\r\n\r\n{}\r\n--b\r\n\r\nHi\r\n--b--';
  const stored = await fetch(`${address}?name=${name}`, {
    method: 'POST',
    headers: { ...kind, authorization: `Bearer ${idToken}` },
    body,
  });
  expect(stored.status).toBe(200);
  return `${address}/${name}`;
}

/** Its name is made as in early versions: it is shown to those who work where it lies. */
async function askForOldFile(): Promise<number> {
  // The file belongs to another person, while the request at the end carries the first person's
  // headers; the table expects 403 for it.
  const file = await upload((await signUp(`eve${Date.now()}@norim.test`, 'secret1')).idToken);
  for (const n of numbers(12)) {
    await makeFolder(`drawn${n}`);
    expect(await askTree(headers, ['p', `/drawn${n}/board/text`, 'x'.repeat(9_900_000)])).toBe(1);
  }
  return (await fetch(file, { headers })).status;
}

/** Whether others still show the person's files is looked for in all that everybody has stored. */
async function deleteFullAccount(): Promise<number> {
  const { localId, idToken } = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  await upload(idToken);
  // Each /o/a looks like the start of a stored file's address, as upload gives it, so the text
  // holds 475,000 places to look at.
  const links = write(`users/${me()}/focus_history/links`, { unknown: '/o/a'.repeat(475_000) });
  expect(await commit([links])).toBe(200);
  const places = numbers(4).map((n) => `/${me()}/todays_focus/links${n}`);
  await askTree(headers, ...places.map((place): [string, string, string] => ['p', place, '/o/a'.repeat(1_500_000)]));
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
  const days = numbers(15).map((n): [string, string, object] => ['p', `/${localId}/todays_focus/day${n}`, leaves]);
  expect(await askTree({ authorization: `Bearer ${idToken}` }, ...days)).toBe(days.length);
  const { status } = await call('/identitytoolkit.googleapis.com/v1/accounts:delete', { idToken });
  await askTree(headers, ...places.map((place): [string, string, null] => ['p', place, null]));
  return status;
}

async function readManyHabits(): Promise<number> {
  await makeFolder('habits');
  const habit = { title: 'Run', userId: me(), goalId: 'habits', recurrenceInterval: 'YEARLY', chosenDays: [] };
  for (const first of [0, 500, 1000, 1500])
    await commit(numbers(500, first).map((n) => write(`goals/habits/routine/${n}`, habit)));
  // Two thousand habits times 790 days: an answer worked out day by day for each would take 1.58
  // million steps.
  const [end, start] = [Date.now(), Date.now() - 790 * DAY].map((time) => new Date(time).toISOString());
  return (await call(`${functions}getRoutinesCheckinHistoryForDatesV5`, { userId: me(), start, end })).status;
}

/** In a request there is room for a hundred thousand names. */
async function nameMuch(): Promise<number> {
  await makeFolder('chores');
  for (let first = 0; first < 10_000; first += 500) {
    const task = { userId: me(), goalId: 'chores', isCompleted: false };
    await commit(numbers(500, first).map((n) => write(`goals/chores/task/${n}`, task)));
  }
  await commit([write('goals/chores/routine/r', { title: 'Run', userId: me(), goalId: 'chores', dateCreated: 1 })]);
  const [end, start] = [Date.now(), Date.now() - 700 * DAY].map((time) => new Date(time).toISOString());
  const ask = (more: object) =>
    call(`${functions}getRoutinesCheckinHistoryForDatesV5`, { userId: me(), start, end, ...more });
  // The first names 90,000 folders that don't exist, the second one habit 50,000 times. They are
  // sent one after the other, so the two don't add to each other's load.
  const replies = [
    await ask({ goalIds: numbers(90_000).map((n) => `folder${n}`) }),
    await ask({ routines: numbers(50_000).map(() => ({ id: 'r', goalId: 'chores' })) }),
  ];
  return Math.max(...replies.map(({ status }) => status));
}

async function readManyReminders(): Promise<number> {
  for (let first = 0; first < 20_000; first += 500)
    await commit(numbers(500, first).map((n) => write(`users/${me()}/alarms/${n}`, { goalId: `${n}` })));
  return (await call('/all-user-data/', { userId: me() })).status;
}

async function leaveTeams(): Promise<number> {
  const { localId, idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const own = { authorization: `Bearer ${idToken}` };
  // The write replaces the person's document, so the second call puts b0 to b19999 in place of a0
  // to a19999. No team stays, which makes 20,000 left and 20,000 joined in a single write, and the
  // table expects it to be refused.
  const isIn = (teams: string) =>
    commit([write(`users/${localId}`, { teamIds: numbers(20_000).map((n) => `${teams}${n}`) })], own);
  expect(await isIn('a')).toBe(200);
  return isIn('b');
}

async function readLongNotices(): Promise<number> {
  const notice = (length: number) => ({ userId: me(), isRead: false, text: 'Hi', unknown: 'x'.repeat(length) });
  const place = (n: number) => `users/${me()}/notifications/${n}`;
  // A notice of 60,000 signs is refused and one of 49,000 taken, so those below are near the
  // longest there can be.
  expect(await commit([write(place(0), notice(60_000))])).toBe(403);
  for (const first of [0, 50, 100])
    expect(await commit(numbers(50, first).map((n) => write(place(n), notice(49_000))))).toBe(200);
  const status = await commit([write('clear_notifications_trigger/n', { userId: me() })]);
  const isRead = { fieldFilter: { field: { fieldPath: 'isRead' }, op: 'EQUAL', value: { booleanValue: false } } };
  const structuredQuery = { from: [{ collectionId: 'notifications' }], where: isRead, limit: 1 };
  // The work counts as done once no unread notice is found. An answer without a hit has no
  // document in it, and a limit of 1 is enough to tell.
  await expect
    .poll(async () => JSON.stringify((await call(`/v1/${home}:runQuery`, { structuredQuery })).reply), {
      timeout: 60_000,
    })
    .not.toContain('document');
  return status;
}

/** Texts that hold lists, and of which nobody looks at the whole before it is read. */
async function readBrackets(): Promise<number> {
  // Three million empty lists in a text of 9 million signs. It is put into the tree as a string,
  // so nothing shows how many lists come out until it is parsed.
  const brackets = `[${'[],'.repeat(3_000_000)}1]`;
  const now = new Date();
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth() + 1];
  const today = dayText(Math.floor(now.getTime() / DAY));
  const places = [
    ...numbers(3).map((n) => `/calendars/${me()}/calendar/${year}/${((month + n - 1) % 12) + 1}`),
    `/completed_tasks/${me()}/completed_tasks/${today}/t`,
  ];
  // Null removes what stands in a place, so the same helper fills and clears all four. The
  // clearing has to wait until both replies are there.
  const put = (value: string | null) =>
    askTree(headers, ...places.map((place): [string, string, string | null] => ['p', place, value]));
  expect(await put(brackets)).toBe(places.length);
  const request = { email: 'ann@norim.test', d: now.toISOString(), timezone: 'Europe/Berlin' };
  const replies = [
    await call(`${functions}c_open`, request),
    await call(`${functions}getWidgetDataV15`, { userId: me() }),
  ];
  await put(null);
  return Math.max(...replies.map(({ status }) => status));
}

/** Each entry of the list is compared with what is looked for. */
async function lookForWideMap(): Promise<number> {
  const list = numbers(20_000).map(() => ({}));
  expect(await commit([write(`users/${me()}/agenda/maps`, { list })])).toBe(200);
  const map = Object.fromEntries(numbers(3000).map((n) => [`n${n}`, null]));
  const contains = {
    field: { fieldPath: 'list' },
    op: 'ARRAY_CONTAINS',
    value: { mapValue: { fields: toFields(map) } },
  };
  return search({ where: { fieldFilter: contains } });
}

/** Of each document, all is compared with all that is looked for. */
async function lookForManyLists(): Promise<number> {
  const list = numbers(45_000).map(() => ({}));
  for (const n of numbers(3)) expect(await commit([write(`users/${me()}/agenda/list${n}`, { list })])).toBe(200);
  // Filter n looks for n to n + 29, so the filters overlap and together cover 0 to 56. The field
  // holds a list, not a number, so none of them matches.
  const isIn = (n: number) => ({ field: { fieldPath: 'list' }, op: 'IN', value: { arrayValue: listOf(30, n) } });
  const filters = numbers(28).map((n) => ({ fieldFilter: isIn(n) }));
  return search({ where: { compositeFilter: { op: 'OR', filters } } });
}

async function countFromStoneAge(): Promise<number> {
  await makeFolder('stones');
  const place = 'goals/stones/routine/r';
  // The days 20,002 and 20,003 follow each other, which makes the longest streak of 2 that is
  // expected below.
  const days = [2, 3].map((n) => write(`${place}/users/${me()}/checkins/${dayText(20_000 + n)}`, { total: 1 }));
  await commit([write(place, { userId: me(), goalId: 'stones', title: 'Run', isStartHabit: true }), ...days]);
  // Close to the earliest time that a JavaScript Date can hold, -8.64e15, and some 99.5 million
  // days before 1970. Counting from there day by day would take that many steps.
  const habit = { userId: me(), goalId: 'stones', routineId: 'r', dateUserStartedRoutine: -8.6e15 };
  const { status, reply } = await call(`${functions}calculateSteaksV3`, habit);
  expect(reply).toMatchObject({ longestStreak: 2 });
  return status;
}

/** Before anything is written, a look is taken at what stands in each place. */
async function nameLargePlaces(): Promise<number> {
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
  const day = (n: number) => `/${me()}/todays_focus/day${n}`;
  await askTree(headers, ...numbers(4).map((n): [string, string, object] => ['p', day(n), leaves]));
  for (const n of numbers(40)) await commit([write(`users/${me()}/agenda/large${n}`, { unknown: MOST_TEXT })]);
  const bundle = (id: string, more: object) => ({ type: 9, item: { id, timestamp: 1, documents: [], ...more } });
  // Bundle a names the same place 90 times, b four large places within it, c forty documents of
  // 1.9 million signs. All three are expected to be refused, so what takes time is looking at the
  // places, not writing.
  const { status, reply } = await sync(
    bundle('a', { entries: numbers(90).map(() => ({ path: `${me()}/todays_focus`, value: null })) }),
    bundle('b', { entries: numbers(4).map((n) => ({ path: day(n), value: n })) }),
    bundle('c', { documents: numbers(40).map((n) => ({ path: `users/${me()}/agenda/large${n}`, fields: {} })) }),
  );
  expect(reply.rejected).toHaveLength(3);
  for (const n of numbers(40)) await commit([{ delete: `${home}/agenda/large${n}` }]);
  await askTree(headers, ...numbers(4).map((n): [string, string, null] => ['p', day(n), null]));
  return status;
}

async function syncEvent(): Promise<number> {
  const item = { id: 'phone', title: 'Lunch', date: '2026-03-10', notes: `x${' '.repeat(3_000_000)}x` };
  const { status, reply } = await sync({ type: 4, item });
  expect(reply.rejected.length + reply.accepted.length).toBe(1);
  return status;
}

// The number is a status in most rows, but a count in others: 8 mails, 12 granted requests, 40
// visitors. The rows run in this order and some build on others: the history of habits needs the
// folder of mergeLargest, and the row that takes much from the list finds 0 to 28,999 in it, as
// the one before has added to it.
test.each<[string, number, () => Promise<number>]>([
  ['reads the longest records by all functions', 200, readLongRecords],
  ['gets another role in a folder whose longest records many pages listen to', 200, changeMember],
  ['listens to thousands of searches', 200, listenToThousands],
  ['changes hundreds of records at once that they follow in thousands of ways', 200, changeWhatTheyFollow],
  ['stores a long list where they follow a thousand searches for its entries', 200, storeLongListTheyFollow],
  ['invites thousands', 200, inviteMany],
  ['has long lists of folders and notifies a stranger', 400, notifyStranger],
  ['asks for an old file and has the largest whiteboards', 403, askForOldFile],
  ['deletes an account with very much in it', 200, deleteFullAccount],
  ['reads the history of thousands of habits', 200, readManyHabits],
  ['names the same things thousands of times', 200, nameMuch],
  ['has reminders in thousands of folders', 200, readManyReminders],
  ['is in other teams at once than before, by the ten thousand', 400, leaveTeams],
  ['has read many of the longest notices', 200, readLongNotices],
  ['stores the longest lists as texts that others have read', 200, readBrackets],
  ['asks for their streak since the Stone Age', 200, countFromStoneAge],
  ['names large places again and again in one request', 200, nameLargePlaces],
  ['sends the longest notes of an event', 200, syncEvent],
  ['opens a post of nothing but signs', 200, openPost],
  ['merges the longest lists and words', 200, mergeLargest],
  ['names thousands of labels anew that others have named anew', 200, mergeLabels],
  ['mails the longest files', 8, sendFiles],
  ['comments by the longest rules of a folder', 201, commentByRule],
  ['fills a part of the tree with leaves, reads and removes it', 12, leavesOfTree],
  ['writes the longest whiteboards into the tree and reads them', 5, textsOfTree],
  ['writes a long whiteboard that many look at', 2, tellMany],
  ['looks at a long whiteboard together with many others', 40, openBoardTogether],
  ['reads comments of far too many values', 8, readFilledComments],
  ['writes long texts anew that others have written anew', 200, rewriteAll],
  ['reads the history of habits that were changed each day', 200, readHistory],
  ['adds much to a long list', 200, () => commit([entry('long', {}, { appendMissingElements: listOf(20_000, 9000) })])],
  ['takes much from a long list', 200, () => commit([entry('long', {}, { removeAllFromArray: listOf(20_000) })])],
  [
    'changes a long list 500 times',
    400,
    () => commit(numbers(500).map((n) => entry('long', {}, { appendMissingElements: listOf(1, -n) }))),
  ],
  ['opens a full calendar', 200, openFullCalendar],
  ['opens many accounts', 200, openAccounts],
  ['sorts a large collection', 200, () => search({ orderBy: [{ field: { fieldPath: 'n' } }] })],
  ['looks for too many values', 400, () => search(listed(31))],
  ['looks for a wide map in a long list', 200, lookForWideMap],
  ['looks for long lists in many ways at once', 200, lookForManyLists],
  ['looks for far too many values', 400, () => search(listed(50_000))],
  ['sends too many writes', 400, () => commit(numbers(20_000).map((n) => entry(`x${n}`, {})))],
  ['sends the deepest JSON', 400, () => post(`${root}:commit`, '['.repeat(2_000_000))],
  ['opens the page of somebody with thousands of tasks', 200, openFullDay],
])('nobody waits long while somebody %s', async (_, status, work) => {
  const turns: number[] = [];
  // A try below the limit ends the loop, so a good first run is enough. Turns of 350 and 180
  // against 200 make two tries and pass; four tries above the limit fail. The work is thus done up
  // to four times, and a function may find what its last run left behind.
  while (turns.length < TRIES && !turns.some((turn) => turn < mostNow()))
    turns.push(await backend.longestTurn(() => besideOthers(async () => expect(await work()).toBe(status))));
  expect(Math.min(...turns)).toBeLessThan(mostNow());
});

/** Who ask for little and are answered all the time. */
async function besideOthers(work: () => Promise<void>): Promise<void> {
  let isOver = false;
  const others = async () => {
    while (!isOver) {
      // e1 comes from beforeAll. These expectations count as well: if the others get something
      // else than 200, the test fails whatever the time.
      expect(await post(`${root}:batchGet`, JSON.stringify({ documents: [`${home}/agenda/e1`] }))).toBe(200);
      expect((await fetch(`${backend.url}/logo.png`)).status).toBe(200);
      await pause(1);
    }
  };
  // finally sets isOver even when the work fails; otherwise the others would go on asking. The
  // flag is looked at between rounds, so one that has begun is finished first.
  await Promise.all([
    others(),
    work().finally(() => {
      isOver = true;
    }),
  ]);
}
