/*
 * Commits people's records in turn and reads each back as keepFirstRecord leaves it. Both people
 * start from an invitation, one with a login stored before the new record comes, the other
 * without.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Plain } from '../access/caller';
import { startBackend } from '../app';
import { readSettings } from '../settings';
import { mergeOf, setOf } from '../store/writes';
import { temporaryFolder } from '../testing/temporaryFolder';

test('nobody’s record gives way to that of somebody new, which early phones put there before they had read it', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { backend, close } = await startBackend(settings);
  onTestFinished(close);
  const { documents } = backend;
  const write = (kind: typeof setOf, uid: string, fields: Plain) => {
    // Only a commit with a writer is corrected, and the correction is stored before commit
    // returns.
    documents.commit([kind(`users/${uid}`, fields)], { writer: uid });
    return documents.get(`users/${uid}`)?.plain;
  };
  const invited = { name: 'fay@norim.test', dateJoined: 1, totalPoints: 0 };
  const begun = { name: 'fay', dateJoined: 2, totalPoints: 0, lastLogin: 2 };
  const life = { name: 'Fay', totalPoints: 40, teamIds: ['ben'] };
  const team = ['teams/fay_ben', 'teams/ben_fay'];
  documents.commit(team.map((path) => setOf(path, {})));
  write(setOf, 'fay', invited);
  // No lastLogin is known and begun has every invited field, so dateJoined may go from 1 to 2.
  expect(write(mergeOf, 'fay', begun)).toEqual(begun);
  write(mergeOf, 'fay', life);
  // Now lastLogin is known, so the earlier record is merged back and both 3s return to 2.
  expect(write(setOf, 'fay', { ...begun, dateJoined: 3, lastLogin: 3 })).toEqual({ ...begun, ...life });
  expect(team.map((path) => !!documents.get(path))).toEqual([true, true]);

  // With a new password whoever was invited comes in without signing up.
  write(setOf, 'gus', { ...invited, ...life });
  // Here the missing teamIds gives it away. The login stays, as the earlier record has none to put
  // over it.
  expect(write(setOf, 'gus', begun)).toEqual({ ...invited, ...life, lastLogin: 2 });
});
