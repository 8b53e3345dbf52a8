import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startBackendProcess } from '../testing/backendProcess';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';

const SIGN_IN = '/identitytoolkit.googleapis.com/v1/accounts';

test('after a clean stop, a copy of the one file is whole', async () => {
  const [folder, copy] = [temporaryFolder(), temporaryFolder()];
  const account = JSON.stringify({ email: 'ann@norim.test', password: 'secret-word' });
  const first = await startBackendProcess(folder);
  await fetch(`${first.url}${SIGN_IN}:signUp`, { method: 'POST', body: account });
  await first.stop();
  copyFileSync(join(folder, 'norim.db'), join(copy, 'norim.db'));

  const second = await startBackendProcess(copy);
  const { status } = await fetch(`${second.url}${SIGN_IN}:signInWithPassword`, { method: 'POST', body: account });
  await second.stop();
  expect(status).toBe(200);
});

test('a full disk is named as the reason, and undoes the write', () => {
  const database = openDatabase(temporaryFolder());
  const { sql } = database;
  sql.exec('CREATE TABLE notes (text TEXT)');
  const insert = sql.prepare('INSERT INTO notes VALUES (?)');
  sql.exec('PRAGMA max_page_count = 10');
  const write = () =>
    database.write(() => {
      insert.run('short');
      insert.run('long'.repeat(100_000));
    });
  expect(write).toThrow('disk is full');
  expect(sql.prepare('SELECT * FROM notes').all()).toEqual([]);
  database.close();
});
