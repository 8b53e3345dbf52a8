import { expect, test } from 'vitest';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { openLocalData } from '../store/localData';
import { openTree } from '../store/tree';
import { toFields } from '../store/values';
import { temporaryFolder } from '../testing/temporaryFolder';
import { correctRanking, keepOrder } from './keepingOrder';

test('on a machine that knows the time only some minutes after its start nobody’s words or points are as of long ago', async () => {
  const folder = temporaryFolder();
  const open = (now: number) => {
    const database = openDatabase(folder);
    const documents = openDocuments(database, () => now);
    keepOrder({ documents });
    const data = openLocalData({ database, documents, tree: openTree(database) });
    const say = (path: string, fields: object) =>
      documents.commit([{ kind: 'set', path, fields: toFields({ ...fields }) }], { writer: 'ann' });
    return { database, documents, data, say };
  };
  const now = Date.UTC(2026, 2, 10);
  const before = open(now);
  before.say('users/ann', { lastUpdatedPoints: now });
  before.database.close();

  const { documents, data, say } = open(60_000);
  await correctRanking({ documents, data });
  expect(documents.look('users/ann')).toEqual({ lastUpdatedPoints: now });
  say('goals/home/messages/m', { dateCreated: now + 5000 });
  expect(documents.look('goals/home/messages/m')).toEqual({ dateCreated: now + 5000 });
});
