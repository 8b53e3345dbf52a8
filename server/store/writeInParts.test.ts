/*
 * Measures how far writeInParts leaves the thread to others, by counting the parts that run while
 * a loop waits for the disk a hundred times.
 */
import { stat } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { openDatabase } from './database';
import { writeInParts } from './writeInParts';

test('who waits for the disk again and again waits for few parts of what somebody else deletes', async () => {
  const folder = temporaryFolder();
  const database = openDatabase(folder);
  let [parts, isOver] = [0, false];
  const deleting = writeInParts(database, () => {
    for (const end = performance.now() + 10; performance.now() < end; );
    parts += 1;
    return !isOver;
  });
  const steps = 100;
  for (let step = 0; step < steps; step++) {
    await stat(folder);
    // As a line brings the next piece.
    await new Promise((done) => setTimeout(done, 1));
  }
  expect(parts).toBeGreaterThan(0);
  // Parts of 10 ms without pauses between them could come in at nearly each step, for a count near
  // 100.
  expect(parts).toBeLessThan(steps / 4);
  isOver = true;
  await deleting;
  database.close();
});
