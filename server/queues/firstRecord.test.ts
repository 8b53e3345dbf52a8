import { expect, test } from 'vitest';
import type { Plain } from '../access/caller';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { mergeOf, setOf } from '../store/writes';
import { temporaryFolder } from '../testing/temporaryFolder';
import { keepFirstRecord } from './firstRecord';

test('nobody’s record gives way to that of somebody new, which early phones put there before they had read it', () => {
  const documents = openDocuments(openDatabase(temporaryFolder()), Date.now);
  keepFirstRecord({ documents });
  const write = (kind: typeof setOf, uid: string, fields: Plain) => {
    documents.commit([kind(`users/${uid}`, fields)], { writer: uid });
    return documents.get(`users/${uid}`)?.plain;
  };
  const invited = { name: 'fay@norim.test', dateJoined: 1, totalPoints: 0 };
  const begun = { name: 'fay', dateJoined: 2, totalPoints: 0, lastLogin: 2 };
  const life = { name: 'Fay', totalPoints: 40, teamIds: ['ben'] };
  write(setOf, 'fay', invited);
  expect(write(mergeOf, 'fay', begun)).toEqual(begun);
  write(mergeOf, 'fay', life);
  expect(write(setOf, 'fay', { ...begun, dateJoined: 3, lastLogin: 3 })).toEqual({ ...begun, ...life });

  // With a new password whoever was invited comes in without signing up.
  write(setOf, 'gus', { ...invited, ...life });
  expect(write(setOf, 'gus', begun)).toEqual({ ...invited, ...life, lastLogin: 2 });
});
