import { expect, test } from 'vitest';
import { inOrder, pathsFor } from './candidates';
import type { FieldIndex } from './fieldIndex';
import { compileQuery, type Filter } from './queries';
import { StoredDocument } from './StoredDocument';
import { atOnce } from './slices';
import { toFields } from './values';

test('nobody is refused a search as there are too many long names in the index, which may be others’', () => {
  // Ninety pages of 1000 names with over 600 letters each make more than 54 million letters, but
  // only 90,000 paths. That is under the 100,000 allowed, so it has to be the limit on letters
  // that ends the search.
  function* equal(): Iterable<string[]> {
    for (let page = 0; page < 90; page++)
      yield Array.from({ length: 1000 }, (_, n) => `goals/g/task/${page}_${n}_${'x'.repeat(600)}`);
  }
  const index = { has: () => true, equal } as unknown as FieldIndex;
  const filter: Filter = { field: ['userId'], test: '==', value: { stringValue: 'me' } };
  const search = pathsFor(compileQuery({ parent: '', collection: 'task', isGroup: true, filter }), index, 100_000);
  let most = 0;
  for (let step = search.next(); !step.done; step = search.next()) most = Math.max(most, step.value ?? 0);
  // What a request may hold at most.
  expect(most).toBeLessThan(50_000_000);
});

test('a search by texts holds few of the longest records at a time, as many may go on side by side', () => {
  const text = JSON.stringify(toFields({ title: 'Sow', words: 'x'.repeat(1_900_000) }));
  let read = 0;
  function* documentsAt(paths: string[]): Iterable<StoredDocument> {
    for (const path of paths) {
      read += 1;
      yield new StoredDocument(path, text, 1, 1, null);
    }
  }
  // Ninety paths are less than a first page, so `inOrder` begins to read them. At about 1.9
  // million letters a record the third one passes MOST_WITHOUT_NUMBERS, 5.7 million against 5, and
  // null comes back.
  const others = () => [Array.from({ length: 90 }, (_, n) => `users/me/notes/${n}`)];
  const index = { has: () => true, groupsFor: () => [], others } as unknown as FieldIndex;
  const orderBy = [{ field: ['title'], isDescending: true }];
  const query = compileQuery({ parent: 'users/me', collection: 'notes', orderBy, limit: 1 });
  expect(atOnce(inOrder(query, index, documentsAt))).toBeNull();
  expect(read).toBeLessThan(10);
});

test('whoever asks for the latest lets others in while a thousand of the longest names are looked up', () => {
  const lookedUp: number[] = [];
  const index = {
    has: () => true,
    groupsFor: () => [],
    others: () => [[]],
    numbers: () => [Array.from({ length: 1000 }, (_, n) => ({ key: -n, path: `goals/${n}` }))],
    among(paths: string[]) {
      lookedUp.push(paths.length);
      return paths;
    },
  } as unknown as FieldIndex;
  const open: Filter = { field: ['isCompleted'], test: '==', value: { booleanValue: false } };
  // The same filter thirty times still leaves one pair of field and key, so each path goes through
  // `among` once and not thirty times.
  const filter = { all: Array.from({ length: 30 }, () => open) };
  const orderBy = [{ field: ['lastUpdated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'goals', filter, orderBy, limit: 8 });
  expect([...(atOnce(inOrder(query, index, () => [])) ?? [])]).toEqual([]);
  expect(Math.max(...lookedUp)).toBeLessThan(200);
  // However often somebody asks for the same.
  expect(lookedUp.reduce((sum, count) => sum + count)).toBe(1000);
  // Of those that aren't found only a few are looked at.
  expect([...(atOnce(inOrder(query, index, () => [], [])) ?? [])]).toHaveLength(10);
});

test('a long list of numbers is read once, and not for each of them', () => {
  const numbers = Array.from({ length: 50 }, (_, n) => n);
  const path = 'help/odd';
  const index = {
    has: () => true,
    groupsFor: () => [],
    // The path stands here and also under each of its 50 numbers. `inOrder` reads it from here and
    // leaves it out of the pages of numbers, so it comes up once.
    others: () => [[path]],
    numbers: () => [numbers.map((key) => ({ key, path }))],
  } as unknown as FieldIndex;
  const read: string[] = [];
  function* documentsAt(paths: string[]): Iterable<StoredDocument> {
    for (const each of paths) {
      read.push(each);
      yield new StoredDocument(each, JSON.stringify(toFields({ dateCreated: numbers })), 1, 1, null);
    }
  }
  const orderBy = [{ field: ['dateCreated'], isDescending: true }];
  const query = compileQuery({ parent: '', collection: 'help', orderBy, limit: 8 });
  expect([...(atOnce(inOrder(query, index, documentsAt)) ?? [])]).toHaveLength(1);
  expect(read).toEqual([path]);
});
