import { expect, test } from 'vitest';
import type { Plain } from '../access/caller';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { setOf } from '../store/writes';
import { temporaryFolder } from '../testing/temporaryFolder';
import { keepFirstRecord } from './firstRecord';

test('nobody’s record gives way to that of somebody new, which early phones put there before they had read it', () => {
  const documents = openDocuments(openDatabase(temporaryFolder()), Date.now);
  keepFirstRecord({ documents });
  const put = (fields: Plain) => {
    documents.commit([setOf('users/fay', fields)], { writer: 'fay' });
    return documents.get('users/fay')?.plain;
  };
  const begun = { name: 'fay', totalPoints: 0, dateJoined: 2, lastLogin: 2 };
  // Somebody has asked them by mail, and their phone has noted something else.
  put({ name: 'fay@norim.test', dateJoined: 1, timezone: 'UTC' });
  expect(put(begun)).toEqual(begun);
  const grown = { ...begun, name: 'Fay', totalPoints: 40, teamIds: ['ben'] };
  expect(put(grown)).toEqual(grown);
  expect(put({ ...begun, dateJoined: 3, lastLogin: 3 })).toEqual(grown);
});
