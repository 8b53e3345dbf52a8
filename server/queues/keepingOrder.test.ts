/*
 * Checks how dates that people write are corrected before they order a list. Each test opens a
 * real database in a temporary folder with a fixed clock, writes through `say` and compares what
 * `look` then finds. Opening the same folder twice with different clocks plays a restart, as the
 * time of the last write stays in the database.
 */
import { expect, test } from 'vitest';
import { openDatabase } from '../store/database';
import { openDocuments } from '../store/documents';
import { openLocalData } from '../store/localData';
import { openTree } from '../store/tree';
import { toFields } from '../store/values';
import { temporaryFolder } from '../testing/temporaryFolder';
import { correctRanking, keepOrder } from './keepingOrder';

function open(folder: string, now: number) {
  const database = openDatabase(folder);
  const documents = openDocuments(database, () => now);
  keepOrder({ documents, now: () => now });
  const data = openLocalData({ database, documents, tree: openTree(database) });
  // A `set` replaces the whole record, so fields left out are gone unless the correction puts them
  // back. The writer marks it as a person's words.
  const say = (path: string, fields: object) =>
    documents.commit([{ kind: 'set', path, fields: toFields({ ...fields }) }], { writer: 'ann' });
  return { database, documents, data, say };
}

test('on a machine that knows the time only some minutes after its start nobody’s words or points are as of long ago', async () => {
  const folder = temporaryFolder();
  const now = Date.UTC(2026, 2, 10);
  const before = open(folder, now);
  before.say('users/ann', { lastUpdatedPoints: now });
  before.database.close();

  const { documents, data, say } = open(folder, 60_000);
  // Measured by the clock of 60,000 ms, Ann's points would lie far more than a day ahead and be
  // set back.
  await correctRanking({ documents, data });
  expect(documents.look('users/ann')).toEqual({ lastUpdatedPoints: now });
  say('goals/home/messages/m', { dateCreated: now + 5000 });
  expect(documents.look('goals/home/messages/m')).toEqual({ dateCreated: now + 5000 });
});

test('what people write is of today again once a machine whose clock was a year ahead knows the time', () => {
  const folder = temporaryFolder();
  const now = Date.UTC(2026, 2, 10);
  open(folder, now + 365 * 86_400_000).database.close();
  // The last write seems a year ahead, but the told date is within a day of the clock, so the
  // clock counts.
  const { documents, say } = open(folder, now);
  say('posts/p', { dateCreated: now - 1700 });
  expect(documents.look('posts/p')).toEqual({ dateCreated: now });
});

test('nobody finds out by whose clock is as far off who hides behind a post or a comment', () => {
  const now = Date.UTC(2026, 2, 10);
  const { documents, say } = open(temporaryFolder(), now);
  for (const [path, date] of [
    ['posts/p', 'dateCreated'],
    ['posts/q', 'lastUpdated'],
    ['posts/p/messages/m', 'dateCreated'],
  ] as const) {
    // Even 1.7 seconds behind is replaced, as that offset would give the device away.
    say(path, { [date]: now - 1700 });
    expect(documents.look(path)).toEqual({ [date]: now });
  }
});

test('nobody brings a post of theirs up again, above all that others have written since', () => {
  const now = Date.UTC(2026, 2, 10);
  const { documents, say } = open(temporaryFolder(), now);
  const old = { dateCreated: now - 86_400_000 };
  // Without a writer the day-old date is stored as it stands.
  documents.commit([{ kind: 'set', path: 'posts/p', fields: toFields(old) }]);
  for (const told of [{ dateCreated: now }, {}, { dateCreated: null }]) {
    say('posts/p', told);
    expect(documents.look('posts/p')).toEqual(old);
  }
});

test.each([null, 'x', -1e300, 1e300, Date.UTC(2026, 2, 10, 23)])(
  'lists that begin with the newest have their order whatever date somebody tells: %s',
  (told) => {
    const now = Date.UTC(2026, 2, 10);
    const { documents, say } = open(temporaryFolder(), now);
    for (const [path, date] of [
      ['posts/p', 'dateCreated'],
      ['goals/g', 'lastUpdated'],
      ['goals/g/messages/m', 'dateCreated'],
    ] as const) {
      say(path, { [date]: told });
      // Zero comes from null in the folder's paths, since `Number(null)` is 0; posts get `now`
      // even then.
      expect([0, now]).toContain(documents.look(path)?.[date]);
    }
  },
);

test('nobody buries a folder by saying that it was changed long ago', () => {
  const now = Date.UTC(2026, 2, 10);
  const { documents, say } = open(temporaryFolder(), now);
  for (const [told, is] of [
    [now - 5000, now - 5000],
    [1, now - 5000],
    [now, now],
  ]) {
    // The rows build on each other: 1 is raised to the `now - 5000` stored just before.
    say('goals/g', { lastUpdated: told });
    expect(documents.look('goals/g')).toEqual({ lastUpdated: is });
  }
});
