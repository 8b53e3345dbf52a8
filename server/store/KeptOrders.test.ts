/*
 * Tests that a large collection is given in a query's order without long pauses or needless
 * comparisons, and that deleted documents don't stay in memory. The first question only starts the
 * sorting and gets null, hence the polling. The steps of the first test build on each other, as
 * each changes the same collection.
 */
import { expect, test, vi } from 'vitest';
import { inMemory } from '../testing/inMemory';
import { compileQuery } from './queries';
import { StoredDocument } from './StoredDocument';
import { toFields } from './values';
import { WholeCollection } from './WholeCollections';

const documentOf = (n: number, rank: number, text = '') =>
  new StoredDocument(`c/${n}`, JSON.stringify(toFields({ rank, text })), 1, 1, null);
const query = compileQuery({ parent: '', collection: 'c', orderBy: [{ field: ['rank'], isDescending: false }] });

test('nobody waits while a changed collection is put in order, and to ask for its first again compares little', async () => {
  const whole = new WholeCollection();
  const { documents, orders } = whole;
  const change = (n: number, rank: number, text?: string) => whole.set(`${n}`, documentOf(n, rank, text));
  for (let n = 0; n < 3000; n++) change(n, n);
  const compare = vi.fn((a: StoredDocument, b: StoredDocument) => {
    // As with the longest names.
    for (const end = performance.now() + 0.01; performance.now() < end; );
    return query.compare(a, b);
  });
  const first = () => {
    // Orders are kept by orderBy alone, so the replaced compare shares its order with the plain
    // query.
    const [one, next] = orders.documentsFor({ ...query, compare }) ?? [];
    return [one?.id, next?.id];
  };
  await expect.poll(first).toEqual(['0', '1']);
  // The ranks are 5000 to 6999, each once and mixed. Two thirds changed is more than a quarter of
  // the weight, so the old order is dropped.
  for (let n = 0; n < 2000; n++) change(n, 5000 + ((n * 7919) % 2000));
  compare.mockClear();
  first();
  // Sorting all 3000 may take some 30,000 comparisons; one question may do only a small part.
  expect(compare.mock.calls.length).toBeLessThan(3000);
  await expect.poll(first).toEqual(['2000', '2001']);
  compare.mockClear();
  for (let times = 0; times < 20; times++) expect(first()).toEqual(['2000', '2001']);
  expect(compare.mock.calls.length).toBeLessThan(1000);

  // Nor does each who asks look through all of it while a whole company writes there.
  for (let n = 0; n < 100; n++) change(2500 + n, -n);
  // 100 changes are over 50, so a new order is begun, but not over 200, so the old one still
  // answers with them merged in.
  expect(first()).toEqual(['2599', '2598']);
  const ordered = [...(orders.documentsFor(query) ?? [])].map((each) => each?.id);
  expect(ordered).toEqual([...documents.values()].sort(query.compare).map(({ id }) => id));

  // Nor until all long ones have been read that have changed since: others come in between.
  for (let n = 0; n < 20; n++) change(2500 + n, -n, 'x'.repeat(30_000));
  let [read, most] = [0, 0];
  const hasOrder = (document: StoredDocument) => {
    read += 1;
    return query.hasOrder(document);
  };
  await expect
    .poll(() => {
      // Stays 0 while no order is kept. By the old order, 80 short changed documents are read
      // without a pause; the new one leaves only the 20 long ones, with a null after each.
      most = 0;
      for (const _ of orders.documentsFor({ ...query, hasOrder }) ?? []) {
        most = Math.max(most, read);
        read = 0;
      }
      return most;
    })
    .toBe(1);
});

test('what was deleted stays in no order: whoever fills one collection after the other would fill the memory', async () => {
  const whole = new WholeCollection();
  const before = await inMemory();
  for (let n = 0; n < 2000; n++) whole.set(`${n}`, documentOf(n, n, `${n}`.padEnd(10_000)));
  // Without a kept order the deletions would have nothing to clear.
  await expect.poll(() => !!whole.orders.documentsFor(query)).toBe(true);
  // After about 400 the deleted ones outweigh a quarter of what is left, and the order goes.
  for (let n = 0; n < 2000; n++) whole.set(`${n}`, null);
  expect((await inMemory()) - before).toBeLessThan(5_000_000);
  expect(whole.documents.size).toBe(0);
});
