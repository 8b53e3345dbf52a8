/*
 * Takes one task through two writes in a row, the second building on the document that the first
 * gave.
 */
import { expect, test } from 'vitest';
import { StoredDocument } from './StoredDocument';
import { toFields, toValue } from './values';
import { mergeOf, writeDocument } from './writes';

test('a task that somebody has ticked off for long texts until it was full is worded anew, and has only days by then', () => {
  const path = 'goals/garden/task/dig';
  const days = ['03-10-2026', '03-11-2026'];
  // 210 texts of 10,000 letters are 2,100,000, more than the 2,097,152 a document may have, so the
  // new wording would be refused if they stayed.
  const filled = { text: 'Dig', eve_completions: [...days, ...new Array(210).fill('x'.repeat(10_000))] };
  const before = new StoredDocument(path, JSON.stringify(toFields(filled)), 1, 1, 'eve');
  const { document } = writeDocument(before, mergeOf(path, { text: 'Dig deeper' }), 2, { writer: 'ann' });
  expect(document.plain).toEqual({ text: 'Dig deeper', eve_completions: days });

  const field = ['eve_completions'];
  // The append adds all three; 'soon' is no day and 7 no text, so both drop out afterwards.
  const added = { field, change: 'append', value: toValue(['03-12-2026', 'soon', 7]) } as const;
  const tick = { ...mergeOf(path, {}), transforms: [added] };
  expect(writeDocument(document, tick, 3, { writer: 'eve' }).document.plain.eve_completions).toEqual([
    ...days,
    '03-12-2026',
  ]);
});
