import { expect } from 'vitest';
import { DAY, dayText } from '@/dates/rules/days';
import { toFields } from '../store/values';
import {
  backend,
  call,
  commit,
  functions,
  headers,
  home,
  MOST_SIGNS,
  MOST_TEXT,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  root,
  signUp,
  sync,
  write,
} from '../testing/heavyRequests';
import { openTreeClient } from '../testing/treeClient';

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
  await commit([write('goals/rules', { userId: me(), title: 'Rules', access_level: 'PUBLIC', isSharedByLink: true })]);
  const bob = await signUp('bob@norim.test', 'secret1');
  const own = { authorization: `Bearer ${bob.idToken}` };
  const joined = await commit([write(`goals/rules/users/${bob.localId}`, { status: 'ACCEPTED' })], own);
  const comment = { text: 'Done', userId: me(), dateCreated: 1 };
  return joined + (await askTree(own, ['p', '/task_comments/rules/t/1', comment], ['q', '/task_comments/rules/t']));
}

/** How many requests were granted. */
async function askTree(
  own: typeof headers,
  ...requests: [action: string, path: string, value?: unknown, hash?: string][]
): Promise<number> {
  const tree = await openTreeClient(backend.url, own.authorization?.slice('Bearer '.length) ?? '', undefined, own);
  let answered = 0;
  for (const [action, path, value, hash] of requests) {
    const status = await tree.ask(action, { p: path, d: value, h: action === 'q' ? 'unknown' : hash });
    if (status === 'ok') answered += 1;
  }
  tree.close();
  return answered;
}

const leavesOfTree = () => {
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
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
  return askTree(
    headers,
    ['p', one, text],
    ['p', other, text],
    ['q', `/${me()}/todays_focus`],
    ['p', one, null],
    ['p', other, null],
  );
};

const tokenNow = () => headers.authorization?.slice('Bearer '.length) ?? '';

/** They listen to a part of what is written, as whoever looks at the whiteboard does. */
async function tellMany(): Promise<number> {
  const place = `/${me()}/todays_focus/day`;
  const listeners = await Promise.all(numbers(100).map(() => openTreeClient(backend.url, tokenNow())));
  await Promise.all(listeners.map(({ ask }) => ask('q', { p: `${place}/part`, h: '' })));
  const told = await askTree(headers, ['p', place, { part: '"x":12.5,'.repeat(200_000) }], ['p', place, null]);
  for (const { close } of listeners) close();
  return told;
}

/** Each page that shows the latest of a talk may ask for another number of entries. */
async function addToTalk(): Promise<number> {
  await makeFolder('busy');
  const place = '/task_history/busy/t';
  const pages = await Promise.all(numbers(10).map(() => openTreeClient(backend.url, tokenNow())));
  const listen = (l: number) =>
    pages.map(({ ask }) => ask('q', { p: place, q: { l, vf: 'r', i: '.key' }, t: l, h: '' }));
  await Promise.all(numbers(100, 1).flatMap(listen));
  const entries = numbers(300).map((n) => [Date.now() + n, { text: 'Hi', userId: me() }]);
  const added = await askTree(headers, ['m', place, Object.fromEntries(entries)]);
  for (const { close } of pages) close();
  return added;
}

/** Signed out: everybody who has the link may look. */
async function openBoardTogether(): Promise<number> {
  await makeFolder('open');
  const open = { userId: me(), title: 'Plan', access_level: 'PUBLIC', isSharedByLink: true };
  await commit([write('goals/open', open)]);
  const board = '/open/board/nodesAndConnections';
  await askTree(headers, ['p', board, '"x":12.5,"y":7,'.repeat(330_000)]);
  const visitors = await Promise.all(numbers(40).map(() => openTreeClient(backend.url)));
  const answers = await Promise.all(visitors.map(({ ask }) => ask('q', { p: board, h: '' })));
  for (const { close } of visitors) close();
  return answers.filter((answer) => answer === 'ok').length;
}

/** Whether each of them may still listen there is asked anew. */
async function changeFoldersThatPagesFollow(): Promise<number> {
  const folders = numbers(100).map((n) => `followed${n}`);
  const item = (goalId: string) => write(`goals/${goalId}/diary/n`, { userId: me(), goalId, text: 'Hi' });
  const change = (title: string) =>
    commit(folders.map((id) => write(`goals/${id}`, { userId: me(), title, access_level: 'PUBLIC' })));
  expect([await change('Old'), await commit(folders.map(item))]).toEqual([200, 200]);
  const { idToken } = await signUp(`${crypto.randomUUID()}@norim.test`, 'secret1');
  const pages = await Promise.all(numbers(250).map(() => openTreeClient(backend.url, idToken)));
  const latest = { q: { l: 1, vf: 'r', i: '.key' }, t: 1, h: '' };
  const listen = (id: string) => pages.map(({ ask }) => ask('q', { p: `/task_comments/${id}/n`, ...latest }));
  expect(new Set(await Promise.all(folders.flatMap(listen)))).toEqual(new Set(['ok']));
  const status = await change('New');
  for (const { close } of pages) close();
  return status;
}

/** Each of them has as many values as one write may hold. */
async function readFilledComments(): Promise<number> {
  await makeFolder('talk');
  const more = Object.fromEntries(numbers(19_000).map((n) => [`n${n}`, n]));
  const comment = { userId: me(), text: 'Hi', more };
  const place = '/task_history/talk/t';
  return askTree(
    headers,
    ...numbers(6).map((n): [string, string, object] => ['p', `${place}/${Date.now()}${n}`, comment]),
    ['g', place],
    ['q', place],
  );
}

/** Gives its address. */
async function upload(idToken: string): Promise<string> {
  const address = `${backend.url}/v0/b/norim-local/o`;
  const name = `${Date.now()}_eve`;
  const kind = { 'content-type': 'multipart/related; boundary=b', 'x-goog-upload-protocol': 'multipart' };
  const body = '--b\r\n\r\n{}\r\n--b\r\n\r\nHi\r\n--b--';
  const stored = await fetch(`${address}?name=${name}`, {
    method: 'POST',
    headers: { ...kind, authorization: `Bearer ${idToken}` },
    body,
  });
  expect(stored.status).toBe(200);
  return `${address}/${name}`;
}

let areDrawn = false;

/**
 * Its name is made as in early versions: it is shown to those who work where it lies. The boards are stored at the first
 * try alone, as a busy machine takes longer for one of them than for the search.
 */
async function askForOldFile(): Promise<number> {
  const file = await upload((await signUp(`eve${Date.now()}@norim.test`, 'secret1')).idToken);
  for (const n of areDrawn ? [] : numbers(12)) {
    await makeFolder(`drawn${n}`);
    expect(await askTree(headers, ['p', `/drawn${n}/board/text`, 'x'.repeat(9_900_000)])).toBe(1);
  }
  areDrawn = true;
  return (await fetch(file, { headers })).status;
}

/** Whether others still show the person's files is looked for in all that everybody has stored. */
async function deleteFullAccount(): Promise<number> {
  const { localId, idToken } = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  await upload(idToken);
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

/** Texts that hold lists, and of which nobody looks at the whole before it is read. */
async function readBrackets(): Promise<number> {
  const brackets = `[${'[],'.repeat(3_000_000)}1]`;
  const now = new Date();
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth() + 1];
  const today = dayText(Math.floor(now.getTime() / DAY));
  const places = [
    ...numbers(3).map((n) => `/calendars/${me()}/calendar/${year}/${((month + n - 1) % 12) + 1}`),
    `/completed_tasks/${me()}/completed_tasks/${today}/t`,
  ];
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

/** Before anything is written, a look is taken at what stands in each place. */
async function nameLargePlaces(): Promise<number> {
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
  const day = (n: number) => `/${me()}/todays_focus/day${n}`;
  await askTree(headers, ...numbers(4).map((n): [string, string, object] => ['p', day(n), leaves]));
  for (const n of numbers(40)) await commit([write(`users/${me()}/agenda/large${n}`, { unknown: MOST_TEXT })]);
  const bundle = (id: string, more: object) => ({ type: 9, item: { id, timestamp: 1, documents: [], ...more } });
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

/** Together they would be an answer of thirty megabytes, with hardly a value in it. */
const longestNames = () => {
  const day = `/${me()}/todays_focus/names`;
  const names = (part: number) => Object.fromEntries(numbers(1250).map((n) => [`${'x'.repeat(690)}${part}_${n}`, 1]));
  const parts = numbers(32).map((part): [string, string, object] => ['p', `${day}/${part}`, names(part)]);
  const gone = parts.map(([, part]): [string, string, null] => ['p', part, null]);
  return askTree(headers, ...parts, ['g', day], ['q', day], ...gone);
};

/** The engine would make as much room for each as for a thousand entries. */
async function readFarBehind(): Promise<number> {
  const day = `/${me()}/todays_focus/far`;
  const lists = (part: number, below: string, value: 1 | null) =>
    Object.fromEntries(numbers(1000).map((n) => [`${part}_${n}${below}`, value]));
  const parts = numbers(30).map((part): [string, string, object] => ['m', day, lists(part, '/999', 1)]);
  const gone = numbers(30).map((part): [string, string, object] => ['m', day, lists(part, '', null)]);
  return askTree(headers, ...parts, ['g', day], ['g', day], ['g', day], ...gone);
}

/** Anybody may try, also with people whom they don't know. */
async function inviteToLongestEvents(): Promise<number> {
  const event = `[${'0,'.repeat(149_000)}0]`;
  const events = Object.fromEntries(numbers(30).map((n) => [Date.now() + n, event]));
  return askTree(headers, ['m', '/pending_events/bob/pending_events', events]);
}

/** A look at each tells whether pages could read it. */
async function drawManyParts(): Promise<number> {
  await makeFolder('parts');
  const quotes = `"${'\\"'.repeat(500)}`;
  return askTree(headers, ['m', '/parts/board', Object.fromEntries(numbers(1000).map((n) => [`n${n}`, quotes]))]);
}

/** As the engine does it: by the last digits of this a number has its place in a map. */
function placeOf(number: number): number {
  let place = (~number + (number << 15)) >>> 0;
  place = (place ^ (place >>> 12)) >>> 0;
  place = Math.imul(place, 5) >>> 0;
  place = Math.imul(place ^ (place >>> 4), 2057) >>> 0;
  return ((place ^ (place >>> 16)) >>> 0) % 4096;
}

/** Their order is known by numbers that can be foretold. Here most of these would belong in one place. */
async function drawOrdersForOnePlace(): Promise<number> {
  await makeFolder('orders');
  const names = numbers(3500, 1);
  const orders = numbers(4690, 3500).map((order, at) => {
    const before = at ? order : 0;
    return names.find((name) => name > 1 && placeOf(before * 200_000 + name) === 77) ?? 2 + (order % 50);
  });
  const thing = (some: number[]) => `{${some.map((name) => `"n${name}":0`).join()}}`;
  const drawn = `[${thing(names)},${new Array(80).fill(thing(orders)).join()}]`;
  return askTree(headers, ['p', '/orders/board/nodesAndConnections', drawn]);
}

/** The engine tells the longest texts apart letter by letter. */
const nameByLongTexts = () => {
  const day = `/${me()}/todays_focus/day`;
  const names = (count: number, letters: number) =>
    Object.fromEntries(numbers(count, 10_000).map((n) => ['x'.repeat(letters) + n, 1]));
  return askTree(
    headers,
    ['m', day + `/${'x'.repeat(760)}`.repeat(23), names(1000, 0)],
    ['p', day, names(1450, 16_380)],
  );
};

nobodyWaitsWhile([
  ['names a thousand things by texts of sixteen thousand letters', 0, nameByLongTexts],
  ['draws things whose fields stand in orders that belong in one place of a map', 1, drawOrdersForOnePlace],
  ['writes a thousand parts of a whiteboard at once', 1, drawManyParts],
  ['reads thousands of the longest names', 64, longestNames],
  ['reads thousands of lists with a single entry far behind', 63, readFarBehind],
  ['invites somebody to many of the longest events', 0, inviteToLongestEvents],
  ['asks for an old file and has the largest whiteboards', 403, askForOldFile],
  ['deletes an account with very much in it', 200, deleteFullAccount],
  ['stores the longest lists as texts that others have read', 200, readBrackets],
  ['names large places again and again in one request', 200, nameLargePlaces],
  ['opens a post of nothing but signs', 200, openPost],
  ['comments by the longest rules of a folder', 201, commentByRule],
  ['fills a part of the tree with leaves, reads and removes it', 12, leavesOfTree],
  ['writes the longest whiteboards into the tree and reads them', 5, textsOfTree],
  ['writes a long whiteboard that many look at', 2, tellMany],
  ['adds much to a talk to which many listen, each in their way', 1, addToTalk],
  ['looks at a long whiteboard together with many others', 40, openBoardTogether],
  ['changes a hundred folders that many pages follow', 200, changeFoldersThatPagesFollow],
  ['reads comments of far too many values', 8, readFilledComments],
]);
