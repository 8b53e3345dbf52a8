import { expect, test, vi } from 'vitest';
import { KeptOrders } from './KeptOrders';
import { compileQuery } from './queries';
import { StoredDocument } from './StoredDocument';
import { toFields } from './values';

test('who asks again and again for the first of a changed collection has little compared', async () => {
  const documentOf = (n: number, rank: number) => new StoredDocument(`c/${n}`, '{}', 1, 1, null, toFields({ rank }));
  const documents = new Map(Array.from({ length: 1500 }, (_, n) => [`${n}`, documentOf(n, n)]));
  const orders = new KeptOrders(documents);
  const query = compileQuery({ parent: '', collection: 'c', orderBy: [{ field: ['rank'], isDescending: false }] });
  const compare = vi.fn(query.compare);
  const first = () => {
    const [one, next] = orders.documentsFor({ ...query, compare }) ?? [];
    return [one?.id, next?.id];
  };
  await expect.poll(first).toEqual(['0', '1']);
  for (let n = 0; n < 400; n++) {
    documents.set(`${n}`, documentOf(n, 5000 + ((n * 7919) % 400)));
    orders.noteChange(`${n}`);
  }
  compare.mockClear();
  for (let times = 0; times < 20; times++) expect(first()).toEqual(['400', '401']);
  expect(compare.mock.calls.length).toBeLessThan(10_000);
});
