/*
 * Checks when the objects made of a record's text may be collected, with heap figures that the
 * test sets itself.
 */
import { expect, test, vi } from 'vitest';
import { inMemory } from '../testing/inMemory';
import { StoredDocument } from './StoredDocument';

/**
 * With a limit of 100 the bound is 25: at 10 the document holds what it made, at 40 only weakly.
 */
const memory = { used_heap_size: 0, heap_size_limit: 100 };
vi.mock('node:v8', async (real) => ({ ...(await real<object>()), getHeapStatistics: () => memory }));

test.each([
  ['stays while there is room', 10, true],
  ['goes with whoever used it once others need the room', 40, false],
])('what was made of a record %s', async (_, used, stays) => {
  memory.used_heap_size = used;
  const document = new StoredDocument('posts/1', '{"text":{"stringValue":"short"}}', 1, 1, null);
  // Only weak references are kept here, as the test itself would otherwise keep the objects alive.
  const made = [document.fields, document.plain].map((each) => new WeakRef(each));
  await inMemory();
  expect(made.map((each) => !!each.deref())).toEqual([stays, stays]);
  expect(document.plain).toEqual({ text: 'short' });
});
