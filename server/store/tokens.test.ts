/*
 * Checks that the tokens a signer remembers stay bounded in memory, with a new `iat` making each
 * token a different one.
 */
import { expect, test } from 'vitest';
import { memoryTaken } from '../testing/inMemory';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { openTokenSigner } from './tokens';

test('of thousands of long tokens few are at hand', async () => {
  const database = openDatabase(temporaryFolder());
  const signer = openTokenSigner(database);
  // JSON writes this letter as six, so each token exceeds 8000 letters, and 5000 of them pass the
  // signer's limit several times.
  const name = '\u0001'.repeat(1000);
  const taken = await memoryTaken(() => {
    for (let iat = 0; iat < 5000; iat++) expect(signer.read(signer.sign({ iat, name }))).toEqual({ iat, name });
  });
  database.close();
  expect(taken).toBeLessThan(25_000_000);
});
