/*
 * Two searches read one collection in turns, and the ids from which they read on show what they
 * share and when it is dropped.
 */
import { expect, test } from 'vitest';
import { StoredDocument } from './StoredDocument';
import { WholeCollections } from './WholeCollections';

test('what a search has read of a collection goes when it is given up', () => {
  const asked: string[] = [];
  const wholes = new WholeCollections((place, last) => {
    asked.push(last);
    return [new StoredDocument(`${place}/${asked.length}`, '{}', 1, 1, null)];
  });
  const [one, other] = [wholes.read('c'), wholes.read('c')];
  for (const search of [one, other]) search.next();
  // The other one still counts as a reader, so it goes on behind '2'. Once it returns too, the
  // next search begins at '' again.
  one.return(null);
  other.next();
  other.return(null);
  wholes.read('c').next();
  expect(asked).toEqual(['', '1', '2', '']);
});
