/*
 * Loads the tree with very large, very long or very many things, and states how much of that is
 * accepted. The functions send their requests through `askTree`, `sync`, `call`, open tree clients
 * or bare sockets, and return a count or a status that the table at the end compares. Where
 * requests are refused on purpose, the number is smaller than the count of requests, down to 0.
 * Most functions work below the same `todays_focus` of one person, so what they have stored there
 * is removed before the next one begins.
 */
import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { expect } from 'vitest';
import { WebSocket } from 'ws';
import { DAY, dayText } from '@/dates/rules/days';
import {
  askTree,
  backend,
  call,
  commit,
  functions,
  headers,
  home,
  MOST_TEXT,
  makeFolder,
  me,
  nobodyWaitsWhile,
  numbers,
  sync,
  tokenNow,
  write,
} from '../testing/heavyRequests';
import { openTreeClient } from '../testing/treeClient';

/**
 * Five days of 20,000 leaves are written, read as a whole by a get and a listen, and removed. That
 * makes 5 + 2 + 5 = 12 requests that count; the thirteenth is the refused one.
 */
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

/** A whiteboard may have as many letters, but in a single text. */
const writeLongTexts = () => {
  // The first write holds 1150 × 9990, about 11.5 million letters, the second about 12.5 million.
  // Only the second is too much, so with the removal two of three requests count.
  const day = `/${me()}/todays_focus/texts`;
  const texts = (count: number) => Object.fromEntries(numbers(count).map((n) => [`n${n}`, 'x'.repeat(9990)]));
  return askTree(headers, ['p', day, texts(1150)], ['p', day, texts(1250)], ['p', day, null]);
};

/** Texts that hold lists, and of which nobody looks at the whole before it is read. */
async function readBrackets(): Promise<number> {
  // About nine million characters that parse into a list of three million empty lists and a 1.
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
  // The calls are awaited one by one within the list, so the second starts when the first has its
  // reply. Both must come before the places are emptied below.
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
  // `more` is spread last, so its `documents` replace the empty list where a bundle brings its
  // own.
  const bundle = (id: string, more: object) => ({ type: 9, item: { id, timestamp: 1, documents: [], ...more } });
  // The first bundle names the whole of `todays_focus` ninety times, with 80,000 leaves below it:
  // looking through it anew for each entry would mean 7.2 million leaves. All three bundles are
  // rejected, yet the request itself answers 200.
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
  // 32 parts of 1250 names make 40,000 names of about 695 letters. The table expects 64, which is
  // 32 writes and 32 removals: neither the get nor the listen counts.
  const day = `/${me()}/todays_focus/names`;
  const names = (part: number) => Object.fromEntries(numbers(1250).map((n) => [`${'x'.repeat(690)}${part}_${n}`, 1]));
  const parts = numbers(32).map((part): [string, string, object] => ['p', `${day}/${part}`, names(part)]);
  const gone = parts.map(([, part]): [string, string, null] => ['p', part, null]);
  return askTree(headers, ...parts, ['g', day], ['q', day], ...gone);
};

/** The engine would make as much room for each as for a thousand entries. */
async function readFarBehind(): Promise<number> {
  const day = `/${me()}/todays_focus/far`;
  // With `/999` below it, a path creates a list whose only entry has the index 999. With nothing
  // below and null as the value, the same function names the list itself and so removes it whole.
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
  // Thirty texts of 298,003 characters go in a single merge, so they are taken or refused
  // together. The table expects 0.
  return askTree(headers, ['m', '/pending_events/bob/pending_events', events]);
}

/** The engine tells the longest texts apart letter by letter. */
const nameByLongTexts = () => {
  const day = `/${me()}/todays_focus/day`;
  // Counting from 10,000 gives each name five digits, so the names of one write are equally long:
  // 16,380 letters and five digits are 16,385. They differ only at their very end.
  const names = (count: number, letters: number) =>
    Object.fromEntries(numbers(count, 10_000).map((n) => ['x'.repeat(letters) + n, 1]));
  return askTree(
    headers,
    ['m', day + `/${'x'.repeat(760)}`.repeat(23), names(1000, 0)],
    ['p', day, names(1450, 16_380)],
  );
};

/** Each letter would pass for a value or a field of its own. */
async function sendTextsForMaps(): Promise<number> {
  const text = 'x'.repeat(1_000_000);
  await makeFolder('texts');
  const raised = { id: 'a', timestamp: 1, documents: [{ path: `users/${me()}/agenda/a`, fields: {}, raise: text }] };
  const opened = { id: 'b', timestamp: 1, goalId: 'texts', imageUrl: 'file:///b.jpg' };
  // The long text stands for `raise` in one bundle and for `opened` in the other. Both must come
  // back as invalid, and none of the three tree writes after them may count.
  const { reply } = await sync({ type: 9, item: raised }, { type: 2, item: opened, opened: text });
  expect(reply.rejected).toMatchObject([{ reason: 'invalid' }, { reason: 'invalid' }]);
  return askTree(
    headers,
    ['p', '/texts/board', text],
    ['p', `/texts/mouse_events/${me()}`, text],
    ['p', `/task_comments/texts/t/${Date.now()}`, { userId: me(), text: 'a', array: text }],
  );
}

/** As when their network fails, or a page is left that listens to many things. */
async function hangUpTogether(): Promise<number> {
  const trees = await Promise.all(numbers(40).map(() => openTreeClient(backend.url, tokenNow(), undefined, headers)));
  const place = (n: number) => numbers(30).map((level) => `${n} ${level}`.padEnd(160));
  const listen = async ({ ask }: (typeof trees)[0], tree: number) => {
    // Each client takes its own range, 0 to 98 for the first and 99 to 197 for the second, so 40
    // clients listen to 3960 different places. A path has thirty levels of 160 characters.
    for (const n of numbers(99, tree * 99)) await ask('q', { p: `/${me()}/todays_focus/${place(n).join('/')}`, h: '' });
  };
  await Promise.all(trees.map(listen));
  for (const { close } of trees) close();
  // Leaves the server time to deal with the closed connections while this load still counts as
  // running.
  await pause(500);
  return trees.length;
}

/** Without an account. Each has lacked only its last letters. */
async function endLongMessages(): Promise<number> {
  const frame = 'x'.repeat(16_384);
  // The first frame announces 1400 parts. One opening part and 1398 fillers follow, 1399 in all,
  // so the message stays open until one more frame is sent.
  const frames = ['1400', '{"t":"d","d":{"r":7,"ä–":'.padEnd(16_384), ...Array(1398).fill(frame)];
  const begin = async () => {
    const socket = new WebSocket(`${backend.url.replace('http', 'ws')}/.ws?v=5&ns=norim-local`, { headers });
    await once(socket, 'message');
    await Promise.all(frames.map((each) => new Promise((sent) => socket.send(each, sent))));
    return socket;
  };
  const sockets = await Promise.all(numbers(8).map(begin));
  await pause(500);
  // The listeners are attached before the last frames go out, as `once` would miss an answer that
  // came earlier.
  const answers = sockets.map((socket) => once(socket, 'message'));
  for (const socket of sockets) socket.send(frame);
  const denied = (await Promise.all(answers)).filter(([answer]) => `${answer}`.includes('permission_denied'));
  for (const socket of sockets) socket.terminate();
  return denied.length;
}

nobodyWaitsWhile([
  ['writes a thousand long texts at once, and too many', 2, writeLongTexts],
  ['ends many of the longest messages at the same moment', 8, endLongMessages],
  ['listens to thousands of places, and hangs up', 40, hangUpTogether],
  ['sends long texts where maps belong', 0, sendTextsForMaps],
  ['names a thousand things by texts of sixteen thousand letters', 0, nameByLongTexts],
  ['reads thousands of the longest names', 64, longestNames],
  ['reads thousands of lists with a single entry far behind', 63, readFarBehind],
  ['invites somebody to many of the longest events', 0, inviteToLongestEvents],
  ['stores the longest lists as texts that others have read', 200, readBrackets],
  ['names large places again and again in one request', 200, nameLargePlaces],
  ['fills a part of the tree with leaves, reads and removes it', 12, leavesOfTree],
]);
