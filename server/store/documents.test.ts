/*
 * Tests the documents on a real SQLite file, above all that searches are right and don't keep
 * others waiting. `search` is a generator: between two steps others may write, a step can tell how
 * many letters the search holds, and the last value is the result, which `find` gives at once. So
 * many tests count steps, or take the largest of those numbers, instead of measuring time. Most
 * share the database opened here and keep apart by the names of their collections; those that need
 * a restart or a date of their own open another.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Plain } from '../access/caller';
import { inMemory } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { newDocumentId, openDocuments } from './documents';
import { evidenceIn } from './evidence';
import { Moments } from './Moment';
import { compileQuery, type Filter, type Query, type Test } from './queries';
import { StoredDocument } from './StoredDocument';
import { atOnce } from './slices';
import { Reference, toFields, toValue } from './values';
import { mergeOf, type Write } from './writes';

const database = openDatabase(temporaryFolder());
const documents = openDocuments(database, Date.now);
/**
 * Rows with a `reached` are indexes that are still being built. Waiting for them keeps that work
 * out of the steps and the memory that the tests count.
 */
const unfinished = database.sql.prepare('SELECT field FROM indexedFields WHERE reached IS NOT NULL');
beforeAll(() => vi.waitFor(() => expect(unfinished.all()).toEqual([])));
afterAll(() => {
  database.close();
});

const set = (path: string, plain: Record<string, unknown>): Write => ({ kind: 'set', path, fields: toFields(plain) });

test('the first of a large collection are right, whatever was written since they were last asked for', async () => {
  const ranks = [1, 2, 2.5, '3', null, undefined];
  const any = (most: number) => Math.floor(Math.random() * most);
  const write = () => set(`notes/n${any(3000)}`, { rank: ranks[any(6)], kind: any(3) });
  documents.commit(Array.from({ length: 6000 }, write));
  const queries: Partial<Query>[] = [
    {},
    { orderBy: [{ field: ['rank'], isDescending: false }] },
    { orderBy: [{ field: ['rank'], isDescending: true }], offset: 7 },
    { orderBy: [{ field: ['rank'], isDescending: false }], filter: { field: ['kind'], test: '==', value: toValue(1) } },
    { filter: { field: ['rank'], test: '>', value: toValue(1) } },
  ];
  for (let round = 0; round < 30; round++) {
    for (const query of queries) {
      // The whole result, cut by the test, is what the search with a limit must equal. They would
      // differ if the first ones were remembered from an earlier round and a write since then went
      // unnoticed.
      const whole = compileQuery({ parent: '', collection: 'notes', ...query, offset: 0 });
      const expected = documents.find(whole).slice(query.offset ?? 0, (query.offset ?? 0) + 40);
      const found = documents.find(compileQuery({ parent: '', collection: 'notes', ...query, limit: 40 }));
      expect(found.map(({ path }) => path)).toEqual(expected.map(({ path }) => path));
    }
    documents.commit([...Array.from({ length: any(200) }, write), { kind: 'delete', path: `notes/n${any(3000)}` }]);
    // A write that is thrown away must also undo what was noted of it in memory, or the next round
    // compares with documents that were never stored.
    const undone = () =>
      database.write(() => {
        documents.commit([write(), write()]);
        throw new Error('undone');
      });
    expect(undone).toThrow('undone');
    await pause(1);
  }
});

test('among very many documents searches find what a look at each of them would find', async () => {
  const any = <T>(list: T[]) => list[Math.floor(Math.random() * list.length)] as T;
  const people = Array.from({ length: 40 }, (_, i) => `person${i}`);
  const numbers = Array.from({ length: 300 }, (_, i) => i - 150);
  // Values whose order or equality is easily mistaken once they lie in an index: an integer beyond
  // the range where doubles hold every one, text with a zero character, half a surrogate pair, a
  // digit as text.
  const odd = [
    2.5,
    -0,
    2 ** 60,
    Number.NaN,
    Number.NEGATIVE_INFINITY,
    '',
    '3',
    'a\0b',
    '\ud800',
    null,
    true,
    undefined,
  ];
  // The last two are ordinary maps that look like encoded values, and must not be taken for the
  // number or the text.
  const strange = [new Date(5), [], [1, 2, 'person1'], {}, { integerValue: 1 }, { stringValue: 'person1' }];
  const values = [...numbers, ...odd, ...strange];
  const place = () => any(['posts', 'posts', 'posts', 'goals/a/task', 'goals/b/task', 'goals/b/deep/c/task']);
  const fields = () => ({
    userId: Math.random() < 0.9 ? any(people) : any(values),
    dateCreated: any(values),
    // Each entry of a short list is indexed.
    categoryId: any([any(people), people.slice(0, 3), [...people, ...numbers.slice(140, 155)], any(values)]),
    text: any(['a', 'b', 'c']),
  });
  const write = () => set(`${place()}/n${Math.floor(Math.random() * 50_000)}`, fields());
  const more = (count: number) => documents.commit(Array.from({ length: count }, write));
  for (let i = 0; i < 15; i++) more(1000);
  // Once it was too large for the memory, a collection is searched for on the disk.
  const large = Array.from({ length: 35 }, (_, n) => `posts/large${n}`);
  for (const path of large) documents.commit([set(path, { text: 'x'.repeat(1_900_000) })]);
  documents.find(compileQuery({ parent: '', collection: 'posts' }));
  for (const path of large) documents.commit([{ kind: 'delete', path }]);

  const isAsked = (field: string): Filter => {
    const test = any<Test>(['==', '==', 'array-contains', 'in', 'array-contains-any', '<', '>=', '!=', 'not-in']);
    const value = () => any<unknown>([...values, ...people, ...people]);
    const list = [value(), value(), any(people)].filter((each) => !Array.isArray(each) && each !== undefined);
    // Tests that end in `in` or `any` take a list, the others a single value, where null and
    // undefined are replaced.
    return { field: [field], test, value: toValue(/in$|any$/.test(test) ? list : (value() ?? 'person1')) };
  };
  const filter = (): Filter => {
    // Array.from cuts the length to a whole number, so there are one or two conditions.
    const some = Array.from({ length: 1 + Math.random() * 2 }, () =>
      isAsked(any(['userId', 'dateCreated', 'categoryId'])),
    );
    const named = Array.from({ length: 3 }, () => new Reference(write().path));
    some.push(...any<Filter[]>([[], [], [{ field: ['__name__'], test: 'in', value: toValue(named) }]]));
    return any<Filter>([{ all: some }, { any: some }, { all: [isAsked('userId'), { any: some }] }]);
  };
  const cursor = () => ({ values: [toValue(any(numbers))], isBefore: any([true, false]) });
  const queries = (): Partial<Query> => ({
    ...any([{ collection: 'posts' }, { collection: 'task', isGroup: true, parent: any(['', 'goals/b']) }]),
    ...any([{}, { filter: filter() }, { filter: filter() }]),
    ...any([
      {},
      { orderBy: [{ field: ['dateCreated'], isDescending: any([true, false]) }], start: any([undefined, cursor()]) },
    ]),
    ...any([{}, { limit: 1 + Math.floor(Math.random() * 30), offset: any([0, 3]) }]),
  });
  for (let round = 0; round < 6; round++) {
    // Everything is read once without a filter, and each query is then worked out over that list
    // by its own `matches` and `compare`. So this shows whether an index leaves something out or
    // adds it, not whether these two functions are right.
    const all = ['posts', 'task'].flatMap((collection) =>
      documents.find(compileQuery({ parent: '', collection, isGroup: true })),
    );
    for (let i = 0; i < 30; i++) {
      const query = compileQuery({ parent: '', collection: '', ...queries() });
      const { collection, parent, limit = Number.POSITIVE_INFINITY, offset = 0 } = query;
      const expected = all
        .filter(({ path }) => path.startsWith(parent) && path.split('/').at(-2) === collection)
        .filter(query.matches)
        .sort(query.compare)
        .slice(offset, offset + limit);
      // The query is given as the message, since it is random and a failure couldn't be understood
      // without it.
      expect(
        documents.find(query).map(({ path }) => path),
        JSON.stringify(query),
      ).toEqual(expected.map(({ path }) => path));
    }
    more(300);
    const gone = Array.from({ length: 100 }, (): Write => ({ kind: 'delete', path: write().path }));
    documents.commit(gone);
    const undone = () =>
      database.write(() => {
        more(100);
        throw new Error('undone');
      });
    expect(undone).toThrow('undone');
    await pause(1);
  }
});

test('a search answers with the state of one moment, whatever is written while it goes on', () => {
  const places = ['messages', 'goals/c/diary', 'goals/d/diary'];
  const size = 3000;
  const at = new Map(places.flatMap((place) => Array.from({ length: size }, (_, n) => [`${place}/n${n}`, n])));
  const store = (path: string) => set(path, { userId: 'everybody', dateCreated: at.get(path) });
  for (const place of places)
    documents.commit([...at.keys()].filter((path) => path.startsWith(`${place}/`)).map(store));
  // Exchanges the numbers of two documents in each place. At any moment all numbers from 0 to 2999
  // are there once, so a search that mixed two moments would show one of them twice and miss
  // another.
  const swap = () => {
    for (const place of places) {
      const [one, other] = [0, 0].map(() => `${place}/n${Math.floor(Math.random() * size)}`) as [string, string];
      const [a, b] = [at.get(one) ?? 0, at.get(other) ?? 0];
      at.set(one, b).set(other, a);
      documents.commit([store(one), store(other)]);
    }
  };
  // The index has each twice.
  documents.commit(
    Array.from({ length: 50 }, (_, n) => set(`messages/odd${n}`, { dateCreated: [60 * n, 60 * n + 50] })),
  );
  const orderBy = [{ field: ['dateCreated'], isDescending: false }];
  // The group must consist of just the two folders above, so this test has to run before those
  // below that add diaries elsewhere.
  const diaries = { collection: 'diary', isGroup: true, orderBy };
  const filter: Filter = { field: ['userId'], test: '==', value: toValue('everybody') };
  const queries: Record<string, Partial<Query>> = {
    'in the order of an index': { collection: 'messages', orderBy, filter, limit: 2000 },
    'a whole collection': { parent: 'goals/c', collection: 'diary', orderBy },
    'found by an index': { ...diaries, filter },
    'all that there is': diaries,
  };
  for (const [name, query] of Object.entries(queries)) {
    const search = documents.search(compileQuery({ parent: '', collection: '', ...query }));
    let step = search.next();
    let writes = 0;
    for (; !step.done; step = search.next(), writes++) swap();
    expect(writes, name).toBeGreaterThan(5);
    const found = step.value.map(({ plain }) => plain.dateCreated);
    // Both folders hold the same numbers, so in the group each comes twice: 0, 0, 1, 1 and so on,
    // which is floor(n / 2).
    const copies = query.isGroup ? 2 : 1;
    const expected = Array.from({ length: found.length }, (_, n) => Math.floor(n / copies));
    expect([found.length, found], name).toEqual([query.limit ?? size * copies, expected]);
  }
});

test('a search finds also what is changed before it has come so far in an index', () => {
  const write = (userId: string) =>
    documents.commit(Array.from({ length: 5000 }, (_, n) => set(`goals/moved/diary/n${n}`, { userId })));
  write('here');
  const filter: Filter = { field: ['userId'], test: '==', value: toValue('here') };
  const search = documents.search(compileQuery({ parent: '', collection: 'diary', isGroup: true, filter }));
  // The search has begun with this one step. Then all 5000 leave the place in the index where it
  // would have come upon them, and it still owes them as they were.
  search.next();
  write('elsewhere');
  expect(atOnce(search)).toHaveLength(5000);
});

test('a search that is given up keeps nothing of what it has read', () => {
  for (const collection of ['givenUp', 'fresh'])
    documents.commit(Array.from({ length: 2000 }, (_, n) => set(`${collection}/${n}`, {})));
  const begin = (collection: string) => documents.search(compileQuery({ parent: '', collection }));
  const search = begin('givenUp');
  // After four steps the collection is partly read. If that part were kept, the next search would
  // need fewer steps than one in a collection of the same size that nobody has read.
  for (let step = 0; step < 4; step++) search.next();
  search.return([]);
  expect([...begin('givenUp')]).toHaveLength([...begin('fresh')].length);
});

test('a search tells what it holds, also while it only looks through a long record', () => {
  const orderBy = [{ field: ['n'], isDescending: false }];
  const filter: Filter = { field: ['n'], test: '==', value: toValue(2) };
  documents.commit([set('held/long', { n: 1, text: 'x'.repeat(500_000) })]);
  // Neither query finds anything, as the record has n = 1. Its 500,000 letters are held all the
  // same while it is looked at, and that has to be told.
  for (const query of [{ filter }, { filter, orderBy, limit: 5 }]) {
    const steps = documents.search(compileQuery({ parent: '', collection: 'held', ...query }));
    expect(Math.max(...Array.from(steps, (letters) => letters ?? 0))).toBeGreaterThan(500_000);
  }
});

test('a folder that a guest has filled is read once for all its members', () => {
  // 17 times 1.9 million letters, some 32 MB. The second search must give the very same objects,
  // which shows that they weren't read again.
  const details = 'x'.repeat(1_900_000);
  for (let n = 0; n < 17; n++) documents.commit([set(`goals/filled/task/${n}`, { details })]);
  const find = () => documents.find(compileQuery({ parent: 'goals/filled', collection: 'task' }));
  const [first, second] = [find(), find()];
  expect(first).toHaveLength(17);
  expect(second.every((document, n) => document === first[n])).toBe(true);
});

test('a search tells what it holds of a collection that it reads as a whole, whatever it finds there', () => {
  documents.commit(Array.from({ length: 1500 }, (_, n) => set(`readWhole/${n}`, { n, text: 'x'.repeat(1000) })));
  const orderBy = [{ field: ['n'], isDescending: false }];
  // A limit of 1 doesn't make this cheap: 1.5 million letters are read to find the first one, and
  // the number told has to cover them.
  const steps = documents.search(compileQuery({ parent: '', collection: 'readWhole', orderBy, limit: 1 }));
  expect(Math.max(...Array.from(steps, (letters) => letters ?? 0))).toBeGreaterThan(1_500_000);
});

test('colleagues who read a collection together each hold a part of it: else they would do so one after the other', () => {
  documents.commit(Array.from({ length: 1500 }, (_, n) => set(`readTogether/${n}`, { n, text: 'x'.repeat(1000) })));
  const orderBy = [{ field: ['n'], isDescending: false }];
  const query = compileQuery({ parent: '', collection: 'readTogether', orderBy, limit: 1 });
  let most = 0;
  // Takes one step of each search in turn and drops those that are done. If each counted the whole
  // collection, one would tell 1.5 million letters; the bound is a third of that.
  for (let left = Array.from({ length: 10 }, () => documents.search(query)); left.length; )
    left = left.filter((search) => {
      const { done, value } = search.next();
      if (!done) most = Math.max(most, value ?? 0);
      return !done;
    });
  expect(most).toBeLessThan(500_000);
});

test('who has a long text is found by it, though it isn’t in the index: hundreds would take seconds to pass there', () => {
  const categoryId = 'x'.repeat(5000);
  // The two differ in their last letter only, so nothing short of the whole text tells them apart.
  documents.commit([set('posts/long', { categoryId }), set('posts/other', { categoryId: `${categoryId}x` })]);
  const filter: Filter = { field: ['categoryId'], test: '==', value: toValue(categoryId) };
  const found = documents.find(compileQuery({ parent: '', collection: 'posts', filter }));
  expect(found.map(({ id }) => id)).toEqual(['long']);
  const longest = database.sql.prepare('SELECT max(length(value)) FROM documentsByField').pluck();
  expect(longest.all()).not.toContain(`${categoryId}x`.length);
});

test('who asks for the latest open folders reads none of the long ones that aren’t among them', () => {
  const over = { access_level: 'PUBLIC', isCompleted: true };
  const closed = { access_level: 'PRIVATE', isCompleted: false };
  const write = (n: number) => set(`goals/g${n}`, { ...(n % 2 ? over : closed), lastUpdated: n });
  documents.commit(Array.from({ length: 2400 }, (_, n) => write(n + 1)));
  const open = { access_level: 'PUBLIC', isCompleted: false };
  // The last two only look like one in the index.
  for (const [n, other] of [over, { ...open, isCompleted: 'false' }, { ...open, access_level: ['PUBLIC'] }].entries())
    documents.commit([set(`goals/long${n}`, { ...other, lastUpdated: 3000, text: 'x'.repeat(1_900_000) })]);
  // The one that is asked for has the lowest date, so all others written here come before it.
  // Reading a single long one of 1.9 million letters on the way would break the bound of a
  // million.
  documents.commit([set('goals/open', { ...open, lastUpdated: 0 })]);
  const is = (field: string, value: unknown): Filter => ({ field: [field], test: '==', value: toValue(value) });
  const filter = { all: [is('access_level', 'PUBLIC'), is('isCompleted', false)] };
  const orderBy = [{ field: ['lastUpdated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'goals', filter, orderBy, limit: 8 });
  expect(Math.max(...Array.from(documents.search(query), (letters) => letters ?? 0))).toBeLessThan(1_000_000);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['open']);
});

test('who opens a category of older posts passes none of the thousands that others have written since', () => {
  // The 1100 posts of the category are the oldest. Going back by date alone, a search would pass
  // 2900 others before it came to p1099.
  const write = (n: number) => set(`posts/p${n}`, { dateCreated: n, categoryId: n < 1100 ? 'HEALTH' : 'GENERAL' });
  documents.commit(Array.from({ length: 4000 }, (_, n) => write(n)));
  const filter: Filter = { field: ['categoryId'], test: '==', value: toValue('HEALTH') };
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'posts', filter, orderBy, limit: 2 });
  expect(documents.find(query).map(({ id }) => id)).toEqual(['p1099', 'p1098']);
  expect([...documents.search(query)].length).toBeLessThan(30);
});

test('who asks for what is left to do in a project reads none of the thousands of tasks that are done', () => {
  // The three tasks still open have the lowest dates, behind 2997 that are done. Reading those
  // would show in the number of steps.
  const write = (n: number) =>
    set(`goals/busy/task/t${n}`, { dateCreated: n, isCompleted: n > 2, text: 'x'.repeat(700) });
  documents.commit(Array.from({ length: 3000 }, (_, n) => write(n)));
  const filter: Filter = { field: ['isCompleted'], test: '==', value: toValue(false) };
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const query = compileQuery({ parent: 'goals/busy', collection: 'task', filter, orderBy, limit: 20 });
  expect([...documents.search(query)].length).toBeLessThan(10);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['t2', 't1', 't0']);
});

test('who looks for their own notes, or the latest, reads no others, whatever somebody has searched for there', () => {
  const notes = Array.from({ length: 36 }, (_, n) => `goals/huge/diary/n${n}`);
  for (const [n, path] of notes.entries())
    documents.commit([set(path, { userId: 'eve', dateCreated: n, text: 'x'.repeat(1_900_000) })]);
  documents.commit([set('goals/huge/diary/own', { userId: 'ann', dateCreated: 50 })]);
  const searchFor = (query: Partial<Query>) =>
    compileQuery({ parent: 'goals/huge', collection: 'diary', limit: 1, ...query });
  const by = (field: string): Filter => ({ field: [field], test: '==', value: toValue('ann') });
  // Searches by four fields that no note here has. Whatever they leave behind, the two queries
  // below must still find their way by an index.
  for (const field of ['a', 'b', 'c', 'd']) documents.find(searchFor({ filter: by(field) }));
  for (const query of [{ filter: by('userId') }, { orderBy: [{ field: ['dateCreated'], isDescending: true }] }]) {
    expect([...documents.search(searchFor(query))].length).toBeLessThan(10);
    expect(documents.find(searchFor(query)).map(({ id }) => id)).toEqual(['own']);
  }
  for (const path of notes) documents.commit([{ kind: 'delete', path }]);
});

test('who asks for the latest open folders passes none of the thousands that somebody has just made for themself', () => {
  const open = { access_level: 'PUBLIC', isCompleted: false, isMarkedCompletedByOwner: false };
  // Each of the 6000 fails one of the three conditions and fits the other two, and all are newer
  // than those asked for. So an index of a single field can't skip them.
  const others = [{ access_level: 'PRIVATE' }, { isCompleted: true }, { isMarkedCompletedByOwner: true }];
  for (let from = 0; from < 6000; from += 300)
    documents.commit(
      Array.from({ length: 300 }, (_, n) =>
        set(`goals/made${from + n}`, { ...open, ...others[n % 3], lastUpdated: 9000 }),
      ),
    );
  documents.commit([1, 2, 3].map((n) => set(`goals/open${n}`, { ...open, lastUpdated: n })));
  // It was stored as open a moment ago, so an entry left over from then would bring it into the
  // result.
  documents.commit([set('goals/open2', { ...open, isCompleted: true, lastUpdated: 2 })]);
  const all = Object.entries(open).map(([field, value]) => ({
    field: [field],
    test: '==' as const,
    value: toValue(value),
  }));
  const orderBy = [{ field: ['lastUpdated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'goals', filter: { all }, orderBy, limit: 2 });
  expect(documents.find(query).map(({ id }) => id)).toEqual(['open3', 'open1']);
  expect([...documents.search(query)].length).toBeLessThan(30);
});

test('who opens the archive of a folder reads what came there last, however much somebody has put into it', () => {
  const write = (n: number, goalId: unknown, dateArchived: unknown = n) =>
    set(`archived_tasks/t${n}`, { goalId, dateArchived, text: 'x'.repeat(5000) });
  for (let from = 0; from < 3000; from += 300)
    documents.commit(Array.from({ length: 300 }, (_, n) => write(from + n, n % 2 ? 'full' : 'other')));
  // Entries that must move or go: t2999 to another folder, t2998 to an old date, t10 to the
  // highest number, t2995 away. The list in t2996 isn't equal to the text in it. A text sorts
  // after all numbers, so t2997 comes first in descending order.
  documents.commit([
    write(2999, 'other'),
    write(2998, 'full', 5),
    write(2997, 'full', '2997'),
    write(2996, ['full'], 9000),
    write(10, 'full', 4000),
    { kind: 'delete', path: 'archived_tasks/t2995' },
  ]);
  const filter: Filter = { field: ['goalId'], test: '==', value: toValue('full') };
  const orderBy = [{ field: ['dateArchived'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'archived_tasks', filter, orderBy, limit: 4 });
  expect(Math.max(...Array.from(documents.search(query), (letters) => letters ?? 0))).toBeLessThan(1_000_000);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['t2997', 't10', 't2993', 't2991']);
});

test('who asks for somebody’s latest posts lets others in while thousands of other ones are passed in the index', () => {
  const write = (n: number) => set(`passed/all/posts/${n}`, { dateCreated: n, userId: n < 1100 ? 'ann' : 'others' });
  documents.commit(Array.from({ length: 6000 }, (_, n) => write(n)));
  const filter: Filter = { field: ['userId'], test: '==', value: toValue('ann') };
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const query = compileQuery({ parent: 'passed/all', collection: 'posts', filter, orderBy, limit: 1 });
  // Here 4900 newer posts are passed before ann's latest. With more than 45 steps, others get in
  // about every hundred of them.
  expect([...documents.search(query)].length).toBeGreaterThan(45);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['1099']);
});

test.each<[string, Partial<Query>]>([
  ['challenges', { filter: { field: ['isPublished'], test: '==', value: toValue(true) } }],
  ['help', { limit: 8 }],
])('whoever opens the list of %s has no long one read that isn’t in it', (collection, asked) => {
  // The long record is outside both lists: it isn't published, and its date is the lowest, so
  // eight others come before it.
  const shown = Array.from({ length: 8 }, (_, n) =>
    set(`${collection}/${n}`, { isPublished: true, dateCreated: n + 1 }),
  );
  documents.commit([...shown, set(`${collection}/long`, { dateCreated: 0, text: 'x'.repeat(1_900_000) })]);
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const steps = documents.search(compileQuery({ parent: '', collection, orderBy, ...asked }));
  expect(Math.max(...Array.from(steps, (letters) => letters ?? 0))).toBeLessThan(1_000_000);
});

test('who opens their chats reads the latest alone, however many strangers have written to them', () => {
  const write = (n: number, to = 'ann') =>
    set(`message_threads/t${n}`, {
      users_array: [to, `stranger${n}`],
      lastUpdated: n,
      latestComment: 'x'.repeat(40_000),
    });
  for (let n = 0; n < 200; n++) documents.commit([write(n)]);
  const filter: Filter = { field: ['users_array'], test: 'array-contains', value: toValue('ann') };
  const orderBy = [{ field: ['lastUpdated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'message_threads', filter, orderBy, limit: 3 });
  // The three threads asked for hold 120,000 letters, all 200 of them eight million.
  expect(Math.max(...Array.from(documents.search(query), (letters) => letters ?? 0))).toBeLessThan(500_000);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['t199', 't198', 't197']);

  const old = Array.from({ length: 900 }, (_, n) =>
    set(`message_threads/old${n}`, { users_array: ['ann'], lastUpdated: 1 }),
  );
  documents.commit(old);
  for (let n = 1000; n < 1100; n++) documents.commit([write(n, 'bob')]);
  expect([...documents.search(query)].length).toBeLessThan(10);
  // A long list of 61 entries together with the newest date: the thread has to come to the front
  // all the same.
  documents.commit([
    set('message_threads/t198', { users_array: ['ann', ...Array.from({ length: 60 }, String)], lastUpdated: 300 }),
  ]);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['t198', 't199', 't197']);
});

test('who asks for the latest posts reads no others, though somebody has made all of them as long as can be', () => {
  const write = (n: number) => set(`help/p${n}`, { dateCreated: n, text: 'x'.repeat(250_000) });
  for (let n = 0; n < 40; n++) documents.commit([write(n)]);
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const filter: Filter = { field: ['dateCreated'], test: '<=', value: toValue(38) };
  const query = compileQuery({ parent: '', collection: 'help', filter, orderBy, limit: 2 });
  // It lets others in with each long one.
  expect([...documents.search(query)].length).toBeLessThan(20);
  expect(documents.find(query).map(({ id }) => id)).toEqual(['p38', 'p37']);
});

test('hundreds of searches that let each other in hold little of what they look through', async () => {
  const text = 'x'.repeat(9000);
  const write = (n: number) => set(`looked/${n}`, { deep: { n }, text });
  for (let n = 0; n < 3000; n += 300) documents.commit(Array.from({ length: 300 }, (_, i) => write(n + i)));
  const filter: Filter = { field: ['deep', 'n'], test: '==', value: toValue(-1) };
  const begin = () => documents.search(compileQuery({ parent: '', collection: 'looked', filter }));
  // A first search runs to its end, so that what is kept once for all isn't counted for the fifty
  // below.
  expect(atOnce(begin())).toEqual([]);
  const before = await inMemory();
  const searches = Array.from({ length: 50 }, begin);
  // Advances the fifty side by side through 27 million letters. No record matches, so none of them
  // has a reason to keep what it has passed.
  for (const search of searches) for (let step = 0; step < 30; step++) search.next();
  expect(((await inMemory()) - before) / searches.length).toBeLessThan(1_500_000);
  for (const search of searches) search.return([]);
});

test('a search that goes on keeps little of what is removed meanwhile', async () => {
  const large = Array.from({ length: 45 }, (_, n) => `letters/n${n}`);
  for (const path of large) documents.commit([set(path, { text: 'x'.repeat(1_900_000) })]);
  documents.commit([set('letters/small', {})]);
  const search = documents.search(compileQuery({ parent: '', collection: 'letters' }));
  search.next();
  const before = await inMemory();
  // To answer as all was at the beginning, the search would have to keep these 85 MB. It gives a
  // later state instead, as the last check shows: the one small document.
  for (const path of large) documents.commit([{ kind: 'delete', path }]);
  expect((await inMemory()) - before).toBeLessThan(30_000_000);
  expect(atOnce(search).map(({ id }) => id)).toEqual(['small']);
});

test('a search begins anew before what is changed meanwhile below the longest names fills the memory', () => {
  const place = `goals/${'語'.repeat(490)}/posts`;
  const moments = new Moments(database.folder);
  const moment = moments.begin(place);
  // Each name has nearly a thousand letters, so 20,000 of them come to some 20 million, though no
  // document is kept with them. The moment has to be given up on the way, which `isLost` tells.
  for (let n = 0; n < 20_000; n++) moments.noteChange(`${place}/${'語'.repeat(490)}${n}`, null);
  expect(moment.isLost).toBe(true);
});

test('others come in between while somebody changes one document without end, between two searches each time', () => {
  const moments = new Moments(database.folder);
  const [place, path] = ['users/ann/agenda', 'users/ann/agenda/1'];
  // A moment begins and ends before each change, so every change is the first one after some
  // beginning.
  const change = (version: number) => {
    moments.begin(place).end();
    moments.noteChange(path, new StoredDocument(path, '{}', 1, version, null));
  };
  const first = moments.begin(place);
  for (let n = 0; n < 40_000; n++) change(n);
  const second = moments.begin(place);
  for (let n = 0; n < 40_000; n++) change(40_000 + n);
  // Processor time, given in microseconds, instead of the clock on the wall: other work on the
  // machine hardly counts in it.
  const start = process.cpuUsage();
  const restored = [
    ...second.restore(
      [],
      () => 0,
      () => true,
    ),
  ];
  second.end();
  first.end();
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
  // What is noted is the document before a change. The second moment began after version 39,999
  // was noted, so the first one noted after it, 40,000, is how the document was then. The later
  // ones must not show.
  expect(restored.filter(Boolean).map((document) => document?.updated)).toEqual([40_000]);
});

test('those who write at the same time share a commit, and none suffers from the others', async () => {
  // However busy the machine is.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const told: string[][] = [];
  documents.onStored((changes) => told.push(changes.map(({ path }) => path)));
  const add = (id: string, more: Write[] = []) =>
    database.writeSoon(() => documents.commit([set(`shared/${id}`, { id }), ...more]));
  const refuse = () =>
    database.writeSoon(() => {
      // Changes what another write of the same commit has stored, and then fails. Its part must be
      // undone alone, so that `a` is again as its own writer left it.
      documents.commit([set('shared/a', { id: 'spoilt' }), set('shared/refused', {})]);
      throw new Error('refused');
    });
  // The last one asks for what the refused write had stored. It must not find it, though both take
  // part in the same commit.
  const outcomes = await Promise.allSettled([
    add('a'),
    refuse(),
    add('b', [{ kind: 'verify', path: 'shared/a', mustBe: { exists: true } }]),
    add('c', [{ kind: 'verify', path: 'shared/refused', mustBe: { exists: true } }]),
  ]);
  clock.mockRestore();
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'rejected']);
  // One message for the one commit, naming just what stayed.
  expect(told).toEqual([['shared/a', 'shared/b']]);
  const stored = database.sql.prepare("SELECT id FROM documents WHERE collection = 'shared'").pluck().all();
  expect([stored, documents.look('shared/a'), documents.look('shared/refused')]).toEqual([
    ['a', 'b'],
    { id: 'a' },
    null,
  ]);
});

test('a commit holds no more lists than others can wait for, and the next one is taken', () => {
  const list = (n: number) => Array.from({ length: 50 }, (_, at) => `${n} ${at}`);
  const folder = (n: number) =>
    set(`goals/listed${n}`, { userId: list(n), access_level: list(n), lastUpdated: list(n) });
  const folders = Array.from({ length: 50 }, (_, n) => folder(n));
  // 50 folders with three lists of 50 make 7500 entries. Below, two commits of 2250 each are both
  // taken, so the count begins anew with each commit.
  expect(() => documents.commit(folders)).toThrow('too many lists');
  // Each entry is stored with all of the document's name.
  const named = Array.from({ length: 40 }, (_, n) =>
    set(`goals/${'ก'.repeat(490)}${n}`, { userId: list(n).slice(0, 6) }),
  );
  // Just 240 entries, but each name has almost 1500 bytes: the length of the names counts as well
  // as the number of entries.
  expect(() => documents.commit(named)).toThrow('too many lists');
  documents.commit(folders.slice(0, 15));
  documents.commit(folders.slice(15, 30));
  // One by itself can always be deleted.
  const path = `goals/${'ก'.repeat(490)}/goals/${'ก'.repeat(490)}`;
  for (const field of ['userId', 'access_level', 'lastUpdated'])
    documents.commit([mergeOf(path, { [field]: list(0) })]);
  // This removes 150 entries under a name of nearly 3000 bytes, more than the 240 refused above
  // come to. They could be written because they came in three commits.
  documents.commit([{ kind: 'delete', path }]);
});

test('who looks for those who name them in long lists reads none of the other long ones, as strangers may have any number', () => {
  const people = (n: number, more: string[] = []) => [...Array.from({ length: 60 }, (_, at) => `${n} ${at}`), ...more];
  const write = (n: number, more?: string[]) =>
    documents.commit([set(`crowd/all/users/u${n}`, { teamIds: people(n, more) })]);
  for (let n = 0; n < 250; n++) write(n, n % 100 === 7 ? ['me'] : []);
  const filter: Filter = { field: ['teamIds'], test: 'array-contains', value: toValue('me') };
  const query = compileQuery({ parent: 'crowd/all', collection: 'users', filter });
  let compared = 0;
  // Counts the documents that are compared in full, which shows how far the index narrows the 250
  // long lists down.
  const matches: typeof query.matches = (document) => {
    compared += 1;
    return query.matches(document);
  };
  const find = () => documents.find({ ...query, matches }).map(({ id }) => id);
  // In the order of the names as text, where u7 comes after u207.
  expect(find()).toEqual(['u107', 'u207', 'u7']);
  expect(compared).toBeLessThan(10);
  // Earlier versions have noted no more than that a list is long.
  const former = "UPDATE documentsByField SET value = ? WHERE place = 'crowd/all/users' AND path LIKE ? AND value < ?";
  database.sql.prepare(former).run('\u{10fffe}', '%/u7', '\u{10ffff}');
  expect(find()).toEqual(['u107', 'u207', 'u7']);
  // Both are written again without `me` and must leave the index, so that the one document still
  // compared is the one that fits.
  for (const n of [7, 107]) write(n);
  compared = 0;
  expect([find(), compared]).toEqual([['u207'], 1]);
});

test('a list below the longest names is found by its entries, and fills the disk with none of these names for each', () => {
  const parent = `channels/${'語'.repeat(490)}`;
  const list = Array.from({ length: 50 }, (_, n) => n);
  documents.commit([set(`${parent}/posts/long`, { categoryId: list })]);
  const filter: Filter = { field: ['categoryId'], test: 'array-contains', value: toValue(7) };
  expect(documents.find(compileQuery({ parent, collection: 'posts', filter }))).toHaveLength(1);
  // The parent's name alone has more than 1470 bytes. Repeated for each of the 50 entries it would
  // take over 73,000, while 10,000 are the bound.
  const rows = database.sql.prepare('SELECT sum(octet_length(path)) AS bytes FROM documentsByField WHERE place = ?');
  expect(rows.get(`${parent}/posts`)).toMatchObject({ bytes: expect.toSatisfy((bytes) => bytes < 10_000) });
});

test('nobody fills a record bit by bit so that all who open its folder wait until it is read', () => {
  const path = 'goals/g/task/t';
  // Each entry is a map with a key of its own, so the record grows in its number of parts and not
  // just in letters. A writer of null isn't held to the limit, as the third call shows.
  const bring = (part: string, count: number, writer: string | null = 'eve') =>
    documents.commit([mergeOf(path, { [part]: Array.from({ length: count }, (_, i) => ({ [part + i]: 1 })) })], {
      writer,
    });
  bring('a', 5000);
  expect(() => bring('b', 6000)).toThrow('too many');
  // Earlier versions took it, and its people go on with it.
  bring('b', 6000, null);
  // Adds one field to a record that is past the limit already. This has to be taken, or its people
  // could no longer finish the task.
  documents.commit([mergeOf(path, { isCompleted: true })], { writer: 'ann' });
  expect(documents.look(path)?.isCompleted).toBe(true);
});

test('rights are decided without a look at all that somebody stored', () => {
  const people = Array.from({ length: 50 }, (_, n) => `eve${n}`);
  for (const [at, uid] of people.entries()) {
    const count = at ? 1000 : 3000;
    documents.commit(Array.from({ length: count }, (_, n) => set(`users/${uid}/timeline/${n}`, { goalId: `g${n}` })));
  }
  const evidence = evidenceIn(documents);
  // Of 3000 entries a look gives 1000, so a list from here need not be complete. Asking for a
  // field with its value gets the entry that fits.
  expect(evidence.find('users/eve0/timeline')).toHaveLength(1000);
  expect(evidence.find('users/eve0/timeline', 'goalId', 'g0')).toEqual([{ goalId: 'g0' }]);
  const lookOnAndOn = () => people.map((uid) => evidence.find(`users/${uid}/timeline`));
  // A single look at 1000 passes, but fifty of them come to more than one evidence may look at in
  // all.
  expect(lookOnAndOn).toThrow('too much');
});

test('how much rights may look at tells nobody what is closed to them', () => {
  documents.commit([set('message_threads/ann_ben', { latestComment: 'I’m ill' }), set('users/ann/timeline/a', {})]);
  // Does what is asked and then counts the looks that are left until the refusal. If something
  // that exists cost more than something missing, this count would tell a stranger that it exists.
  const placesLeft = (ask: (evidence: ReturnType<typeof evidenceIn>) => unknown) => {
    const evidence = evidenceIn(documents);
    ask(evidence);
    let places = 0;
    expect(() => {
      for (; ; places++) evidence.look(`goals/g${places}`);
    }).toThrow('too much');
    return places;
  };
  const nothing = placesLeft(({ look }) => look('message_threads/ann_kim'));
  expect(placesLeft(({ look }) => look('message_threads/ann_ben'))).toBe(nothing);
  const noFolder = placesLeft(({ find }) => find('users/kim/timeline'));
  expect(placesLeft(({ find }) => find('users/ann/timeline'))).toBe(noFolder);
});

test('a day after very many were removed, nobody waits until all of that is forgotten', () => {
  let time = Date.now();
  const own = openDatabase(temporaryFolder());
  const notes = openDocuments(own, () => time);
  const removeNew = (count: number) => {
    const paths = Array.from({ length: count }, () => `notes/${newDocumentId()}`);
    notes.commit(paths.map((path) => set(path, {})));
    notes.commit(paths.map((path) => ({ kind: 'delete', path })));
  };
  const known = () => Number(own.sql.prepare('SELECT count(*) FROM removedDocuments').pluck().all()[0]);
  removeNew(1000);
  // 25 hours by the test's own clock, so the thousand were removed more than a day ago.
  time += 25 * 60 * 60_000;
  removeNew(1);
  // One small write forgets just a part of the thousand, and the next ones do the rest. In the end
  // 1 + 20 are known, those of the new day.
  expect(known()).toBeGreaterThan(500);
  removeNew(20);
  expect(known()).toBe(21);
  own.close();
});

test('a search that would like an index ends nobody’s work while the disk is full', async () => {
  const own = openDatabase(temporaryFolder());
  const cards = openDocuments(own, Date.now);
  cards.commit(Array.from({ length: 6000 }, (_, n) => set(`boards/b/cards/${n}`, {})));
  await pause(50);
  own.sql.exec('VACUUM');
  // SQLite takes no limit below the present size, so this forbids any further page. The VACUUM
  // before has given back the free ones that could be filled instead.
  own.sql.exec('PRAGMA max_page_count = 1');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A name of 10,000 letters finds no place on the pages that are there, so noting an index for it
  // must fail. The search answers regardless, and the failure is logged.
  const field = ['shade'.repeat(2000)];
  const filter = { field, test: '==', value: toValue('red') } as const;
  expect(cards.find(compileQuery({ parent: '', collection: 'cards', isGroup: true, filter }))).toEqual([]);
  await vi.waitFor(() => expect(log.mock.calls.flat().join()).toContain('disk is full'));
  log.mockRestore();
  own.close();
});

test('one write that the disk has no room for does not take the others with it', async () => {
  // Else there is room where something was removed.
  database.sql.exec('VACUUM');
  const { page_count: pages } = database.sql.prepare('PRAGMA page_count').get() as { page_count: number };
  // 150 pages are some 614,000 bytes: enough for the two small texts, too few for the million
  // letters of the other.
  database.sql.exec(`PRAGMA max_page_count = ${pages + 150}`);
  const add = (id: string, text: string) =>
    database.writeSoon(() => documents.commit([set(`full/${id}`, { text })]).version);
  const outcomes = await Promise.allSettled([add('a', 'small'), add('b', 'x'.repeat(1_000_000)), add('c', 'small')]);
  // The database is shared with the tests below, so the limit is lifted before a check can fail.
  database.sql.exec('PRAGMA max_page_count = 1000000');
  expect(outcomes).toMatchObject([
    { status: 'fulfilled' },
    { reason: { code: 'SQLITE_FULL' } },
    { status: 'fulfilled' },
  ]);
  const stored = database.sql.prepare("SELECT id FROM documents WHERE collection = 'full'").pluck().all();
  expect([stored, documents.look('full/b')]).toEqual([['a', 'c'], null]);
});

test('what earlier versions stored is found by its fields, however often the process stops before it can be', async () => {
  const folder = temporaryFolder();
  const open = () => {
    const earlier = openDatabase(folder);
    const { find, commit } = openDocuments(earlier, Date.now);
    const notReady = earlier.sql.prepare('SELECT * FROM indexedFields WHERE reached IS NOT NULL').all().length;
    return { sql: earlier.sql, find, commit, notReady, close: earlier.close };
  };
  const first = open();
  first.commit(Array.from({ length: 900 }, (_, n) => set(`goals/g${n % 7}/task/t${n}`, { userId: `person${n % 9}` })));
  first.commit([
    set('archived_tasks/t', { goalId: 'g1', dateArchived: 7 }),
    set('archived_tasks/u', { dateArchived: 8 }),
  ]);
  // They write without a word to the index.
  first.sql.exec("UPDATE documentsByField SET value = 'person5'; UPDATE documentVersion SET version = version + 1");
  first.close();

  // Each look at the clock finds that it is time to let others work.
  let time = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 100));
  let starts = 0;
  let last = open();
  // Closes after a single write, again and again, until an opening finds nothing left to index.
  // This ends because each start goes on from where the last one came to.
  for (; last.notReady; last = open()) {
    last.commit([set('goals/g1/task/t1', { userId: `person${starts % 5}` })]);
    last.close();
    starts += 1;
  }
  clock.mockRestore();
  expect(starts).toBeGreaterThan(4);
  const isTheirs = "SELECT count(*) FROM documentsByField WHERE place = '*/task' AND value = 'person5'";
  // Every ninth of 900 tasks is theirs, so 100. The loop gives t1 to person0 up to person4 only,
  // which doesn't alter this.
  expect(last.sql.prepare(isTheirs).pluck().all()).toEqual([100]);
  // The second document has no goalId, so it has no place in the order within a folder and no
  // entry here.
  const inArchive = 'SELECT field, path FROM documentsByField WHERE value IN (7, 8)';
  const archived = [['dateArchived in g1', 'archived_tasks/t']];
  expect(last.sql.prepare(inArchive).raw().all()).toEqual(archived);

  // Some of them keep the index, but know no order within a folder.
  last.sql.exec(
    "DELETE FROM documentsByField WHERE field LIKE '% in %'; UPDATE indexedVersion SET version = abs(version)",
  );
  last.close();
  const again = open();
  await vi.waitFor(() => expect(again.sql.prepare(inArchive).raw().all()).toEqual(archived));
  again.close();
});

test('who searches right after an update looks at all documents only until there is an index', async () => {
  const folder = temporaryFolder();
  const earlier = openDatabase(folder);
  const tasks = Array.from({ length: 9000 }, (_, n) =>
    set(`goals/g${n % 7}/task/t${n}`, { userId: `person${n % 900}` }),
  );
  openDocuments(earlier, Date.now).commit(tasks);
  // Looks like a write by a version that doesn't know the index, so the next opening has to build
  // it again.
  earlier.sql.exec('UPDATE documentVersion SET version = version + 1');
  earlier.close();

  const updated = openDatabase(folder);
  const filter: Filter = { field: ['userId'], test: '==', value: toValue('person5') };
  const search = openDocuments(updated, Date.now).search(
    compileQuery({ parent: '', collection: 'task', isGroup: true, filter }),
  );
  search.next();
  const unready = updated.sql.prepare('SELECT * FROM indexedFields WHERE reached IS NOT NULL');
  await vi.waitFor(() => expect(unready.all()).toEqual([]), 10_000);
  // Counts the step made before the index was there as well. Of 9000 tasks 10 fit, and the search
  // must turn to the index finished meanwhile instead of going on through all.
  let steps = 1;
  let step = search.next();
  for (; !step.done; step = search.next()) steps++;
  expect(step.value).toHaveLength(10);
  expect(steps).toBeLessThan(10);
  updated.close();
});

test('a long search ends as all was when it began, also while somebody changes large documents without end', () => {
  const large = Array.from({ length: 40 }, (_, n) => `goals/eve/step/large${n}`);
  for (const path of large) documents.commit([set(path, { text: 'x'.repeat(1_000_000) })]);
  documents.commit(Array.from({ length: 5000 }, (_, n) => set(`goals/ann/step/n${n}`, { isMine: true })));
  const filter: Filter = { field: ['isMine'], test: '==', value: toValue(true) };
  const search = documents.search(compileQuery({ parent: '', collection: 'step', isGroup: true, filter }));
  let steps = 0;
  let step = search.next();
  // The bound of 200 steps ends the loop if the search never comes to an end. The last value is
  // then no list, and the check of its length fails.
  for (; !step.done && steps < 200; step = search.next()) {
    const some = [0, 1, 2].map((i) => large[(3 * steps + i) % large.length] as string);
    // The large ones now fit the filter, and one small one no longer does. Neither may show, as
    // the result is that of the beginning.
    documents.commit([
      ...some.map((path) => mergeOf(path, { steps, isMine: true })),
      set(`goals/ann/step/n${steps}`, {}),
    ]);
    steps++;
  }
  expect(steps).toBeGreaterThan(20);
  expect(step.value).toHaveLength(5000);
});

test('others come in between while a search looks how the longest records were that somebody has changed meanwhile', () => {
  const all = Array.from({ length: 60 }, (_, n) => `stalled/n${n}`);
  for (const path of all) documents.commit([set(path, { text: 'x'.repeat(1_000_000) })]);
  const filter: Filter = { field: ['far', 'below'], test: '==', value: toValue(1) };
  const search = documents.search(compileQuery({ parent: '', collection: 'stalled', filter }));
  for (let step = 0; step < 30; step++) search.next();
  // All 60 change, also those that the search has passed. Each was a million letters long, so
  // looking at many former ones within a step would keep others waiting.
  for (const path of all) documents.commit([mergeOf(path, { isChanged: true })]);
  let steps = 0;
  while (!search.next().done) steps++;
  expect(steps).toBeGreaterThan(40);
});

test('who searches below one folder lets others in while it passes what lies in thousands of others', () => {
  documents.commit(Array.from({ length: 5000 }, (_, n) => set(`goals/g${n}/card/c`, {})));
  const search = documents.search(compileQuery({ parent: 'goals/none', collection: 'card', isGroup: true }));
  // Nothing lies below that folder, so all 5000 are passed for an empty result, and the steps are
  // the pauses on the way.
  let steps = 0;
  while (!search.next().done) steps++;
  expect(steps).toBeGreaterThan(20);
});

test('who decides on hundreds of long records for the first time holds none of them', async () => {
  // Short as text, but 18,000 objects once it is parsed. A hundred such records held together
  // would be 1.8 million.
  const map = { list: Array.from({ length: 18_000 }, () => ({})) };
  const paths = Array.from({ length: 100 }, (_, n) => `goals/long${n}`);
  for (const path of paths) documents.commit([set(path, { userId: path, map })]);
  // As an earlier version has left them.
  database.sql.exec('DELETE FROM glances');
  const justOpened = openDocuments(database, Date.now);
  const before = await inMemory();
  const seen = paths.map((path) => justOpened.look(path));
  expect((await inMemory()) - before).toBeLessThan(30_000_000);
  expect(seen.map((each) => each?.userId)).toEqual(paths);
});

test('whether long records are as they were is known without reading them, however many there are', () => {
  const paths = Array.from({ length: 40 }, (_, n) => `goals/vast${n}`);
  for (const path of paths) documents.commit([set(path, { more: 'x'.repeat(900_000) })]);
  // Anybody may have more of them than the memory holds.
  const { get, versionOf } = openDocuments(database, Date.now);
  const timeFor = (read: (path: string) => unknown) => {
    const start = performance.now();
    for (const path of paths) read(path);
    return performance.now() - start;
  };
  // The quickest of three runs, so that a pause of the machine doesn't count against it.
  expect(Math.min(...[1, 2, 3].map(() => timeFor(versionOf)))).toBeLessThan(timeFor(get) / 4);
  // 15,000 letters that take 45,000 bytes, and below a path where nothing is. Both must give what
  // a full read gives, which is null for the second.
  documents.commit([set('goals/wide', { more: '€'.repeat(15_000) })]);
  const all = [...paths, 'goals/wide', 'goals/none'];
  expect(all.map(versionOf)).toEqual(all.map((path) => get(path)?.updated ?? null));
});

test('what decides on rights is known of a long record without reading it, as it stands', async () => {
  const path = 'goals/named';
  const write = (access_level: unknown) =>
    documents.commit([set(path, { access_level, userId: 'ann', more: 'x'.repeat(300_000) })]);
  // Uses the `look` it is given, else that of the shared documents, so the same check serves for
  // freshly opened ones.
  const seen = ({ look } = documents) => {
    const { access_level, userId, isSharedByLink } = look(path) ?? {};
    return [access_level, userId, isSharedByLink];
  };
  expect(documents.look(path)).toBe(null);
  write('PUBLIC');
  await inMemory();
  const parse = vi.spyOn(JSON, 'parse');
  // Anybody may have more of them than the memory holds.
  for (const each of [documents, openDocuments(database, Date.now)])
    expect(seen(each)).toEqual(['PUBLIC', 'ann', undefined]);
  // The longest text parsed stays below 100,000 letters while the record has over 300,000, so it
  // wasn't parsed as a whole.
  expect(Math.max(0, ...parse.mock.calls.map(([text]) => text.length))).toBeLessThan(100_000);
  parse.mockRestore();
  const whole = documents.look(path) as Plain;
  // Asked for everything, the answer must be like the complete record: a field that isn't stored
  // is not among its keys, though it was asked for before.
  expect([{ ...whole }, Object.keys(whole).length, 'isSharedByLink' in whole]).toEqual([
    { access_level: 'PUBLIC', userId: 'ann', more: 'x'.repeat(300_000) },
    3,
    false,
  ]);
  const undone = () =>
    database.write(() => {
      write('PRIVATE');
      expect(seen()[0]).toBe('PRIVATE');
      throw new Error('undone');
    });
  // Within the write its own change was seen, and after the failure the former value counts again.
  // What is remembered of a record has to go back with the transaction.
  expect(undone).toThrow('undone');
  expect(seen()[0]).toBe('PUBLIC');
  // Whoever fills such a field only makes it long.
  write('PUBLIC'.repeat(50_000));
  // 300,000 letters come back as less than 5000, and what comes back must not equal the value that
  // they begin with.
  expect([seen()[0] === 'PUBLIC', String(seen()[0]).length < 5000]).toEqual([false, true]);
  // By earlier versions, of which the first ones put a new record in its place.
  const others = 'collection, id, collectionGroup, created, updated, writer';
  const isOthers = "replace(fields, 'ann', 'eve')";
  for (const [level, change] of [
    ['PUBLIC', `UPDATE documents SET fields = ${isOthers} WHERE id = 'named'`],
    [
      'PRIVATE',
      `INSERT OR REPLACE INTO documents (${others}, fields) SELECT ${others}, ${isOthers} FROM documents WHERE id = 'named'`,
    ],
  ] as const) {
    // Writes through the documents first, so that what decides on rights is noted, and then
    // changes the table without them. Documents opened afterwards must go by the table and not by
    // that note.
    write(level);
    database.sql.exec(change);
    expect(seen(openDocuments(database, Date.now))).toEqual([level, 'eve', undefined]);
  }
  documents.commit([{ kind: 'delete', path }]);
  expect(documents.look(path)).toBe(null);
});

test('what follows from a large write takes no longer the more of the file has changed by then', async () => {
  const writeAll = (at: number) => {
    for (let first = 0; first < 4000; first += 1000)
      documents.commit(
        Array.from({ length: 1000 }, (_, n) =>
          set(`users/u${first + n}/notifications/n`, { at, text: 'x'.repeat(3000) }),
        ),
      );
  };
  writeAll(0);
  const quickest = () => {
    // The quickest of 30 rounds keeps pauses of the machine out of the comparison.
    const times = Array.from({ length: 30 }, () => {
      const start = performance.now();
      for (let n = 0; n < 20; n++) documents.commit([]);
      return performance.now() - start;
    });
    return Math.min(...times);
  };
  // Both measurements lie within one write, before and after 12 million letters are changed in it.
  // The commits measured are empty, so their time shows what each pays for changes already made.
  const [before, after] = await database.writeSoon(() => {
    const first = quickest();
    writeAll(1);
    return [first, quickest()] as const;
  });
  expect(after).toBeLessThan(8 * before);
});

test('whoever asks for what takes too long within one write is refused, nothing of it is stored, and it is no fault', async () => {
  const place = (n: number) => `patience/${n}`;
  documents.commit([set(place(1), { is: 'kept' })]);
  const all = compileQuery({ parent: '', collection: 'patience' });
  const looks = [documents.get, documents.look, () => documents.find(all)];
  const writing = (look: (path: string) => unknown, asker?: string) =>
    database.writeSoon(() => {
      documents.commit([set(place(1), { is: 'gone' })]);
      // With an asker the loop would last a minute, so it ends by the refusal. Without one it goes
      // on for 2.5 seconds and is let through.
      for (const end = performance.now() + (asker ? 60_000 : 2500); performance.now() < end; ) look(place(1));
    }, asker);
  for (const [n, look] of looks.entries()) {
    await expect(writing(look, `eve@${n}`)).rejects.toThrow('too long');
    // The change was made before the refusal and has to be undone with it.
    expect(documents.get(place(1))?.plain).toEqual({ is: 'kept' });
  }
  await writing(documents.get);
  expect(documents.get(place(1))?.plain).toEqual({ is: 'gone' });
});

test('who looks through all texts also finds what moves meanwhile to where they have looked already', () => {
  const others = Array.from({ length: 100 }, (_, n) => set(`zoo/ape${n}`, { url: '/o/ape' }));
  documents.commit([...others, set('zoo/bear', { url: '/o/bear' })]);
  const found: string[] = [];
  for (const text of documents.textsWith('/o/')) {
    // Moved once the first text was given. `ark` sorts before `zoo`, so the new place lies behind
    // where the look has come to, and the old one is gone.
    if (!found.length) documents.commit([{ kind: 'delete', path: 'zoo/bear' }, set('ark/bear', { url: '/o/bear' })]);
    found.push(text);
  }
  expect(found.join()).toContain('/o/bear');
});

test("somebody's folders are found without a look at everybody else's", () => {
  const others = Array.from({ length: 3000 }, (_, n) => set(`goals/g${n}/users/eve`, { status: 'OWNER' }));
  // Four memberships, of which those below a routine and a post are left out: just the ones
  // directly in a folder under `goals` count.
  const mine = ['goals/g1/users/ann', 'goals/g1/routine/r/users/ann', 'goals/g2/users/ann', 'posts/p/users/ann'];
  documents.commit([...others, ...mine.map((path) => set(path, {}))]);
  expect([...documents.membershipsOf('ann')]).toEqual(['', 'goals/g1/users/ann', 'goals/g2/users/ann']);
});
