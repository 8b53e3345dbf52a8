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
  documents.commit([setOf('goals/home/users/ann', { status: 'ACCEPTED' })]);
  const older = 'goals/hers/users/kim';
  documents.commit([setOf(older, { status: 'OWNER' })]);
  const known = new KnownStates(documents);
  write('Tea, milk');
  write('Tea, milk, sugar');
  expect(known.of(path, 'ann', Date.now())).toEqual({ text: 'Tea' });
  // Who comes later never saw what had gone by then.
  documents.commit([setOf('goals/home/users/eve', { status: 'ACCEPTED' })]);
  expect(known.of(path, 'eve', Date.now())).toBeNull();
  // Nor by leaving a folder of their own with the same step.
  documents.commit([{ kind: 'delete', path: older }, setOf('goals/home/users/kim', { status: 'ACCEPTED' })]);
  expect(known.of(path, 'kim', Date.now())).toBeNull();
  known.noteLoad('eve');
  write('Tea, milk, honey');
  expect(known.of(path, 'eve', Date.now())).toEqual({ text: 'Tea, milk, sugar' });
  // Who was put out by mistake saw what was there until then, and not what came and went meanwhile.
  const member = 'goals/home/users/eve';
  documents.commit([{ kind: 'delete', path: member }]);
  write('Rum');
  write('Tea');
  documents.commit([setOf(member, { status: 'ACCEPTED' })]);
  expect(known.of(path, 'eve', Date.now())).toEqual({ text: 'Tea, milk, sugar' });
  known.noteLoad('eve');
  write('Coffee');
  expect(known.of(path, 'eve', Date.now())).toEqual({ text: 'Tea' });
  database.close();
});
