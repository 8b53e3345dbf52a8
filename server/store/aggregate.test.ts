/*
 * Steps through the generator of a sum by hand, to pin down its pauses as well as its result.
 */
import { expect, test } from 'vitest';
import { aggregate } from './aggregate';
import { StoredDocument } from './StoredDocument';

test('a sum lets others in before it reads each document, also where there is no number', () => {
  const texts = ['{}', '{"n":{"integerValue":"2"}}', '{}'];
  const documents = texts.map((text, i) => new StoredDocument(`c/${i}`, text, 0, 0, null));
  const sum = aggregate(documents, { kind: 'sum', field: ['n'] });
  // One pause for each document, the two empty ones included; the fourth step returns 2.
  for (const _ of documents) expect(sum.next().done).toBe(false);
  expect(sum.next()).toEqual({ done: true, value: { integerValue: '2' } });
});
