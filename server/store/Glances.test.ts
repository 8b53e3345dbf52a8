import { expect, test } from 'vitest';
import { memoryTaken } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openDocuments } from './documents';
import { Glances } from './Glances';
import { StoredDocument } from './StoredDocument';

test('of long records that hold tiny things by which no right is decided nothing stays in memory', async () => {
  const database = openDatabase(temporaryFolder());
  openDocuments(database, Date.now);
  const glances = new Glances(database);
  const values = Array.from({ length: 50 }, () => ({ mapValue: { fields: {} } }));
  const text = JSON.stringify({
    status: { arrayValue: { values } },
    userId: { arrayValue: { values } },
    title: { stringValue: 'x'.repeat(20_000) },
  });
  const taken = await memoryTaken(() => {
    for (let n = 0; n < 3000; n++) glances.store(`users/eve/agenda/${n}`, new StoredDocument('', text, 1, n, null));
  });
  expect(taken).toBeLessThan(5_000_000);
  expect(glances.read('users/eve/agenda/7')?.seen.status).toContainEqual({});
  // From before there were any on the disk.
  glances.note('users/ann/agenda/old', new StoredDocument('', text, 1, 1, null));
  expect(glances.get('users/ann/agenda/old')?.seen.status).toContainEqual({});
  database.close();
});
