/*
 * Sends requests whose lists, filters, sorts or field paths are very long, and hands them to
 * nobodyWaitsWhile as a table of what somebody does, the status expected and the work itself.
 * Before that, beforeAll fills the agenda with 20,000 numbered entries and one long list, which
 * the shorter rows search and change directly. The longer ones call a function that gives back the
 * status of the request that matters, often after storing what it needs. The rows share one
 * account, so what one leaves behind is there for those after it.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { beforeAll, expect } from 'vitest';
import { toFields } from '../store/values';
import {
  commit,
  entry,
  home,
  makeFolder,
  makeLongFolders,
  me,
  nobodyWaitsWhile,
  numbers,
  post,
  root,
  write,
} from '../testing/heavyRequests';

/**
 * The wire format carries whole numbers as decimal strings, so listOf(3, 5) gives '5', '6' and
 * '7'. The same shape serves as the values of an IN filter and as the elements of a transform.
 */
const listOf = (count: number, first = 0) => ({
  values: numbers(count, first).map((n) => ({ integerValue: String(n) })),
});

const search = (more: object) =>
  post(`${home}:runQuery`, JSON.stringify({ structuredQuery: { from: [{ collectionId: 'agenda' }], ...more } }));
const listed = (count: number) => ({
  where: { fieldFilter: { field: { fieldPath: 'n' }, op: 'IN', value: { arrayValue: listOf(count) } } },
});

/** Somebody may follow what they find. Then all of it is compared with each of hundreds of documents that one request writes. */
const eitherOf = (...all: { where: object }[]) => ({
  where: { compositeFilter: { op: 'OR', filters: all.map(({ where }) => where) } },
});

/** Each entry of the list is compared with what is looked for. */
async function lookForWideMap(): Promise<number> {
  // An entry matches only if it equals the map looked for. An empty map never equals one of 3000
  // names, so no entry ends the search and nothing is found, which is still a 200.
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
  // Each filter has a single candidate, the number n, so the 28 of them stay below the 30
  // alternatives that a query may have. The rows with listed(31), or with 16 and 15 values, go one
  // beyond it and expect 400.
  const isIn = (n: number) => ({ field: { fieldPath: 'list' }, op: 'IN', value: { arrayValue: listOf(1, n) } });
  const filters = numbers(28).map((n) => ({ fieldFilter: isIn(n) }));
  return search({ where: { compositeFilter: { op: 'OR', filters } } });
}

/** An index is asked for each of them, and all thousand are found each time. */
async function lookForTheSameInManyWays(): Promise<number> {
  const notice = { userId: me(), isRead: false, text: 'Hi' };
  for (const first of [0, 500])
    await commit(numbers(500, first).map((n) => write(`users/${me()}/notifications/same${n}`, notice)));
  const value = { arrayValue: { values: [{ booleanValue: false }] } };
  // Joined by AND, filters with one value each multiply to a single alternative, however many they
  // are, so the limit that applies to OR isn't reached.
  const filters = numbers(29).map(() => ({ fieldFilter: { field: { fieldPath: 'isRead' }, op: 'IN', value } }));
  const where = { compositeFilter: { op: 'AND', filters } };
  return post(
    `${home}:runQuery`,
    JSON.stringify({ structuredQuery: { from: [{ collectionId: 'notifications' }], where } }),
  );
}

/** To see whether it is there already, it is compared with all of them, each of which has three hundred digits. */
async function addToLargestNumbers(): Promise<number> {
  const places = numbers(2).map((n) => `users/${me()}/focus_history/numbers${n}`);
  const list = numbers(80_000).map(() => 1e300);
  for (const place of places) expect(await commit([write(place, { list })])).toBe(200);
  const updateTransforms = [{ fieldPath: 'list', appendMissingElements: listOf(1) }];
  // The empty mask says that no field is replaced. Without it the write would put an empty
  // document in place of the stored one, and the 80,000 numbers would be gone before the transform
  // is applied.
  const status = await commit(places.map((place) => ({ ...write(place, {}), updateMask: {}, updateTransforms })));
  for (const place of places) await commit([{ delete: `${root}/${place}` }]);
  return status;
}

/** Once somebody has waited for it, an index tells their order: it is made but once. */
async function sortLongest(): Promise<number> {
  // A name not used before, so that a further run can't profit from an index made for an earlier
  // one.
  const fieldPath = `map${Date.now()}`;
  const map = { list: numbers(48_000).map(() => ({})) };
  for (const n of numbers(60))
    expect(await commit([write(`users/${me()}/focus_history/${n}`, { [fieldPath]: map })])).toBe(200);
  const orderBy = [{ field: { fieldPath }, direction: 'DESCENDING' }];
  const structuredQuery = { from: [{ collectionId: 'focus_history' }], orderBy, limit: 1 };
  const sort = () => post(`${home}:runQuery`, JSON.stringify({ structuredQuery }));
  expect(await sort()).toBe(200);
  await pause(2000);
  return sort();
}

async function searchInLongFolders(): Promise<number> {
  for (const goalId of await makeLongFolders())
    expect(await commit([write(`archived_tasks/${goalId}`, { userId: me(), goalId, isCompleted: true })])).toBe(200);
  return post(`${root}:runQuery`, JSON.stringify({ structuredQuery: { from: [{ collectionId: 'archived_tasks' }] } }));
}

/** Each letter of a name between backticks may have a backslash in front of it. */
function spellInManyWays(): Promise<number> {
  // The bits of way say which letters get a backslash: 5 is 101 in binary, so the first and the
  // third do, which gives \lo\ng_list. All hundred spellings name the same field.
  const spell = (way: number) =>
    [...'long_list'].map((letter, at) => ((way >> at) & 1 ? `\\${letter}` : letter)).join('');
  const updateTransforms = numbers(100).map((way) => ({
    fieldPath: `\`${spell(way)}\``,
    appendMissingElements: listOf(1, -way),
  }));
  const list = write(`users/${me()}/agenda/spelled`, { long_list: numbers(20_000) });
  return commit([{ ...list, updateTransforms }]);
}

/** After each time a part of the map would be put into a copy of it. */
function nameMapAgainAndAgain(): Promise<number> {
  const map = Object.fromEntries(numbers(2000).map((n) => [`n${n}`, null]));
  // The map has no part, and a path in the mask without a value in the document asks for that
  // field to be removed.
  const fieldPaths = numbers(2000).flatMap(() => ['map', 'map.part']);
  return commit([{ ...write(`users/${me()}/agenda/named`, { map }), updateMask: { fieldPaths } }]);
}

/** The backend makes another one of each second one. */
async function addSameSteps(): Promise<number> {
  await makeFolder('steps');
  const names = Object.fromEntries(numbers(3, 1).map((n) => [1000 * n, null]));
  const subTasks = numbers(500).map(() => ({ id: 1, ...names }));
  return commit([write('goals/steps/task/t', { userId: me(), goalId: 'steps', subTasks })]);
}

// Three rows change the same document. The first adds 9000 to 28,999, of which 9000 to 19,999 are
// there since beforeAll, and the next takes 0 to 19,999 away.
nobodyWaitsWhile([
  ['adds thousands of steps with the same id, and numbers for names', 200, addSameSteps],
  ['adds to a long list by a hundred spellings of its name', 400, spellInManyWays],
  ['names a wide map thousands of times, and a part of it in between', 200, nameMapAgainAndAgain],
  ['sorts the longest records', 200, sortLongest],
  ['adds much to a long list', 200, () => commit([entry('long', {}, { appendMissingElements: listOf(20_000, 9000) })])],
  ['adds something to the largest numbers', 200, addToLargestNumbers],
  ['takes much from a long list', 200, () => commit([entry('long', {}, { removeAllFromArray: listOf(20_000) })])],
  [
    'changes a long list 500 times',
    400,
    () => commit(numbers(500).map((n) => entry('long', {}, { appendMissingElements: listOf(1, -n) }))),
  ],
  ['sorts a large collection', 200, () => search({ orderBy: [{ field: { fieldPath: 'n' } }] })],
  [
    'sorts by far too many fields',
    400,
    () => search({ orderBy: numbers(28).map(() => ({ field: { fieldPath: 'n' } })) }),
  ],
  ['looks for too many values', 400, () => search(listed(31))],
  ['looks for too many values in several lists', 400, () => search(eitherOf(listed(16), listed(15)))],
  ['looks for a wide map in a long list', 200, lookForWideMap],
  ['looks for long lists in many ways at once', 200, lookForManyLists],
  ['looks for a thousand that are alike in hundreds of ways', 200, lookForTheSameInManyWays],
  ['looks for far too many values', 400, () => search(listed(50_000))],
  ['looks for what lies in the archive, in a hundred folders with long records', 200, searchInLongFolders],
]);

// Forty commits of 500 entries each. The transform then creates the document long, as there is
// none yet to append to.
beforeAll(async () => {
  for (let start = 0; start < 20_000; start += 500) await commit(numbers(500, start).map((n) => entry(`e${n}`, { n })));
  await commit([entry('long', {}, { appendMissingElements: listOf(20_000) })]);
});
