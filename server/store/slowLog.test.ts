/*
 * Checks that writes to the log are held back for whoever fills it while the helper thread doesn't
 * answer, and go on once it does.
 */
import type { MessagePort } from 'node:worker_threads';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';

/**
 * Ports on which an answer is awaited. Nothing answers them until the test does.
 */
const asked: MessagePort[] = [];
vi.mock('../helperThread', () => ({
  helperThread: () => () => ({ postMessage: ({ port }: { port: MessagePort }) => asked.push(port) }),
}));

test('who fills the log quicker than the disk can take it waits until it has, and nobody else does', async () => {
  const { sql, writeSoon, close } = openDatabase(temporaryFolder());
  sql.exec('CREATE TABLE notes (text TEXT)');
  let stored = 0;
  const add = async () => {
    // In hex each of these is a million letters, so a hundred soon outgrow the log.
    await writeSoon(() => void sql.exec('INSERT INTO notes VALUES (hex(randomblob(500000)))'), 'eve@attic');
    stored += 1;
  };
  const save = () => writeSoon(() => void sql.exec("INSERT INTO notes VALUES ('Buy milk')"), 'ann@home');
  await save();
  const all = Promise.all(Array.from({ length: 100 }, add));
  const saveSome = async () => {
    for (let n = 0; n < 20; n++) await save();
    return stored;
  };
  await expect.poll(saveSome).toBeGreaterThan(30);
  // What had begun by then is told.
  const before = await saveSome();
  // Twenty more saves of Ann's went through, and not one of Eve's.
  expect(await saveSome()).toBe(before);
  expect(before).toBeLessThan(100);
  // One answer every 10 milliseconds, until all hundred are stored.
  const answer = setInterval(() => asked.shift()?.postMessage(9000), 10);
  await all;
  clearInterval(answer);
  close();
});
