/*
 * Signs two people in with the same phone token and checks that just the later one keeps it, then
 * that the tokens "true" and "false" set off no search.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { setOf } from '../store/writes';
import { temporaryFolder } from '../testing/temporaryFolder';
import { tellLatestOfPhone } from './phones';

const database = openDatabase(temporaryFolder());
afterAll(() => {
  database.close();
});

test('a phone tells its latest person, and nobody has all phones looked through by a name that no index knows', () => {
  const documents = openDocuments(database, Date.now);
  tellLatestOfPhone({ documents });
  const place = (name: string) => `users/${name}/private/integrations`;
  const signIn = (name: string, expoToken: string) => documents.commit([setOf(place(name), { expoToken })]);
  for (const name of ['ann', 'bob']) signIn(name, 'phone');
  expect(['ann', 'bob'].map((name) => documents.get(place(name))?.plain.expoToken)).toEqual([null, 'phone']);
  // Set only now, as ann and bob do cause searches; `isPhone` must turn both words away before
  // `find` is reached.
  const find = vi.spyOn(documents, 'find');
  for (const token of ['true', 'false']) signIn('eve', token);
  expect(find).not.toHaveBeenCalled();
});
