/*
 * Checks that a kept query finds the same after its compiled form has been pushed out of the
 * shared memory, and that reading one stays quick beside others with nearly the same long text.
 */
import { expect, test } from 'vitest';
import { KeptQuery } from './KeptQuery';
import { compileQuery, type Query } from './queries';
import { StoredDocument } from './StoredDocument';
import { toFields, type Value } from './values';

const tasks = { parent: 'goals/g', collection: 'task' };
const rank = ['rank'];
const number = (n: number): Value => ({ integerValue: String(n) });
const documents = [null, Number.NaN, -0, 1, 2, 3, 'ö', ['a']].map(
  (value, i) => new StoredDocument(`goals/g/task/${i}`, JSON.stringify(toFields({ rank: value })), 1, 1, null),
);

test.each<[string, Query]>([
  ['all', tasks],
  ['one word', { ...tasks, filter: { field: rank, test: '==', value: { stringValue: 'ö' } } }],
  ['no number', { ...tasks, filter: { field: rank, test: '==', value: { doubleValue: 'NaN' } } }],
  ['more than one', { ...tasks, filter: { field: rank, test: '>', value: number(1) } }],
  [
    'a page from the end',
    {
      ...tasks,
      orderBy: [{ field: rank, isDescending: true }],
      start: { values: [number(3)], isBefore: false },
      limit: 2,
    },
  ],
])('a query that others have driven from memory still finds %s', (_, query) => {
  const compiled = compileQuery(query);
  const kept = new KeptQuery(compiled);
  // Each takes 300 letters beside its text, so 10,000 of them exceed the 3,000,000 that are kept.
  // The differing limit gives each a digest of its own.
  for (let limit = 0; limit < 10_000; limit++) new KeptQuery({ ...compiled, parent: 'goals/other', limit });
  // Another object means it was compiled anew from its text. Else the comparison below would prove
  // nothing.
  expect(kept.query).not.toBe(compiled);
  const find = ({ matches, compare }: typeof compiled) => documents.filter(matches).sort(compare);
  expect(find(kept.query)).toEqual(find(compiled));
  // Two empty results would be equal as well.
  expect(find(compiled)).not.toEqual([]);
});

test('among long queries that are alike each is at hand at once', () => {
  const like = 'ж'.repeat(90_000);
  // The parents differ only in the number at their end, and those from 0 to 9 are equally long.
  const [first] = Array.from({ length: 15 }, (_, n) => new KeptQuery(compileQuery({ ...tasks, parent: like + n })));
  const start = performance.now();
  for (let times = 0; times < 100_000; times++) void first?.query;
  expect(performance.now() - start).toBeLessThan(1000);
});
