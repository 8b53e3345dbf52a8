import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { KnownStates } from './KnownStates';
import { setOf } from './writes';

test('what a phone has asked for before the process started anew is known as well', () => {
  const database = openDatabase(temporaryFolder());
  const documents = openDocuments(database, Date.now);
  const path = 'goals/home/diary/n';
  const write = (text: string) => documents.commit([setOf(path, { text })], { writer: 'ben' });
  write('Tea');
  const known = new KnownStates(documents);
  write('Tea, milk');
  write('Tea, milk, sugar');
  expect(known.of(path, 'ann', Date.now())).toEqual({ text: 'Tea' });
  database.close();
});
