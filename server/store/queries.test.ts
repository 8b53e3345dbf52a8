import { expect, test } from 'vitest';
import { compileQuery } from './queries';
import { StoredDocument } from './StoredDocument';
import { toFields } from './values';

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
  expect(named.sort(compare).map(({ id }) => id)).toEqual(['e', 'd', 'c', 'a', 'b']);

  const many = Array.from({ length: 300 }, (_, i) => documentOf(`${i}`, [...alike, (i * 7) % 300]));
  // Of the processor: a busy machine lets tests wait.
  const start = process.cpuUsage();
  many.sort(compare);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});
