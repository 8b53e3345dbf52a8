import { expect, test } from 'vitest';
import { readSettings } from '../settings';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openAccounts } from './accounts';
import { openDatabase } from './database';

test('a token tells at once what became of its account', async () => {
  const database = openDatabase(temporaryFolder());
  const accounts = openAccounts(database, readSettings(), Date.now);
  const { sessions } = accounts;
  const uid = (await accounts.create({ email: 'ann@norim.test' }))?.uid ?? '';
  const { idToken } = sessions.begin(uid);
  const nameNow = () => sessions.check(idToken)?.account.name;

  expect(nameNow()).toBeNull();
  accounts.change(uid, { name: 'Ann' });
  expect(nameNow()).toBe('Ann');
  const undone = () =>
    database.write(() => {
      accounts.change(uid, { name: 'Bob' });
      expect(nameNow()).toBe('Bob');
      throw new Error('undone');
    });
  expect(undone).toThrow('undone');
  expect(nameNow()).toBe('Ann');

  await accounts.setPassword(uid, 'secret1');
  expect(sessions.check(idToken)).toBeNull();
  const later = sessions.begin(uid).idToken;
  expect(sessions.check(later)?.account.uid).toBe(uid);
  accounts.remove(uid);
  expect(sessions.check(later)).toBeNull();
  database.close();
});
