/*
 * Calls `compare` and `matches` of compiled queries directly on documents built by hand, without a
 * search around them. The first test hands over ready fields, the second JSON text and no fields.
 */
import { expect, test, vi } from 'vitest';
import { inMemory } from '../testing/inMemory';
import { compileQuery } from './queries';
import { StoredDocument } from './StoredDocument';
import { toFields, type Value } from './values';

test('documents are sorted by the beginning of their values, so the longest lists take no time', () => {
  const { compare } = compileQuery({
    parent: '',
    collection: 'c',
    orderBy: [{ field: ['tags'], isDescending: false }],
  });
  const alike = Array(20_000).fill('tag');
  const lists = { a: [...alike, 2], b: [...alike, 1], c: ['tag', 'tab'], d: ['tag'], e: 'a text' };
  const documentOf = (id: string, tags: unknown) => new StoredDocument(`c/${id}`, '', 0, 0, null, toFields({ tags }));
  const named = Object.entries(lists).map(([id, tags]) => documentOf(id, tags));
  // Texts precede lists, `d` ends where the others go on, and 'tab' precedes 'tag'. `a` and `b`
  // differ only in their last entry, beyond the beginning, so their names decide; whole lists
  // would put `b`, with 1, before `a`, with 2.
  expect(named.sort(compare).map(({ id }) => id)).toEqual(['e', 'd', 'c', 'a', 'b']);

  const many = Array.from({ length: 300 }, (_, i) => documentOf(`${i}`, [...alike, (i * 7) % 300]));
  // Of the processor: a busy machine lets tests wait.
  const start = process.cpuUsage();
  many.sort(compare);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});

test('a long record is taken apart once, however often people search by what is short in it', async () => {
  const text = JSON.stringify(toFields({ day: 3, text: 'x'.repeat(30_000) }));
  const document = new StoredDocument('tasks/t', text, 1, 1, null);
  const isFound = (value: Value) =>
    compileQuery({
      parent: '',
      collection: 'tasks',
      filter: { field: ['day'], test: '==', value },
      orderBy: [{ field: ['day'], isDescending: true }],
      start: { values: [{ integerValue: '4' }], isBefore: false },
    }).matches(document);
  expect(isFound({ integerValue: '3' })).toBe(true);
  await inMemory();
  const read = vi.spyOn(JSON, 'parse');
  // Each call compiles a new query, yet `readValue` finds the copy of `day` that the first call
  // kept for this document.
  expect([isFound({ integerValue: '3' }), isFound({ integerValue: '2' })]).toEqual([true, false]);
  expect(read).not.toHaveBeenCalled();
  read.mockRestore();
});
