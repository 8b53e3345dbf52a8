import { expect, test } from 'vitest';
import { pathsFor } from './candidates';
import type { FieldIndex } from './fieldIndex';
import { compileQuery, type Filter } from './queries';

test('nobody is refused a search as there are too many long names in the index, which may be others’', () => {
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
