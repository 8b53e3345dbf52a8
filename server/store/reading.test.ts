/*
 * Runs one search by hand, step by step, and changes rights and documents between the steps.
 */
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { readerFor } from '../wire/firestoreReader';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { compileQuery } from './queries';
import { findFor } from './reading';
import { mergeOf, setOf } from './writes';

test('a long search finds nothing that stood in a folder while it was closed, once that is open again', () => {
  const folder = temporaryFolder();
  const before = openDatabase(folder);
  const tasks = Array.from({ length: 100 }, (_, n) => setOf(`goals/g/task/${n}`, { text: 'Dig' }));
  openDocuments(before, Date.now).commit([setOf('goals/g', { access_level: 'PUBLIC' }), ...tasks]);
  before.close();

  // After a start all of it is on the disk, and read bit by bit.
  const documents = openDocuments(openDatabase(folder), Date.now);
  const eve = readerFor({ uid: 'eve', email: 'eve@example.test', isVerified: true }, documents);
  const search = findFor(eve, documents, compileQuery({ parent: 'goals/g', collection: 'task' }));
  const own = 'goals/g/task/own';
  let step = search.next();
  // The task comes in the same commit that closes the folder and goes in the one that opens it
  // again, so it never stands in a public folder.
  documents.commit([mergeOf('goals/g', { access_level: 'PRIVATE' }), setOf(own, { text: 'of Ann alone' })]);
  for (let steps = 0; steps < 4; steps++) step = search.next();
  documents.commit([{ kind: 'delete', path: own }, mergeOf('goals/g', { access_level: 'PUBLIC' })]);
  while (!step.done) step = search.next();
  // A refused search ends with null, and a generator asked again after its end gives undefined;
  // both count as nothing found.
  expect(step.value?.map(({ path }) => path) ?? []).not.toContain(own);
});
