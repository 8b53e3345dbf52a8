/*
 * Starts small programs that fail in different ways and counts their starts by the dots that each
 * appends to a file. This shows when a backend is started anew and when its end is reported.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { keepRunning } from '../scripts/keepRunning.mjs';
import { temporaryFolder } from './testing/temporaryFolder';

// `test.for` hands over each row as one array. The faults run inside the program below, which
// defines `isSecond`.
test.for([
  ['stands still', "process.send('at work'); setTimeout(() => { for (;;); }, 100);"],
  ['dies', "process.send('at work'); setTimeout(() => process.exit(1), 100);"],
  // As while the disk is full.
  [
    'dies, and fails once it starts anew,',
    "if (isSecond) process.exit(1); process.send('at work'); setTimeout(() => process.exit(1), 100);",
  ],
])('a backend that %s is started anew, until somebody stops it', async ([, fault]) => {
  const starts = join(temporaryFolder(), 'starts');
  writeFileSync(starts, '');
  const said = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => said.mockRestore());
  const program = `const { appendFileSync, statSync } = require('node:fs');
    const starts = ${JSON.stringify(starts)};
    appendFileSync(starts, '.');
    const isSecond = statSync(starts).size === 2;
    ${fault}`;
  const onEnd = vi.fn();
  const running = keepRunning(['-e', program], {}, onEnd, 1);
  // The file only grows, so a fourth dot before the poll looks would fail this for good.
  await expect.poll(() => readFileSync(starts, 'utf8'), { timeout: 20_000 }).toBe('...');
  expect(onEnd).not.toHaveBeenCalled();
  // A program caught in its endless loop can't handle a signal, but SIGKILL needs no handling.
  running.stop('SIGKILL');
  await expect.poll(() => onEnd.mock.calls.length, { timeout: 20_000 }).toBe(1);
});

// Unlike above, it was never at work before it failed.
test('one that fails at its start ends with its own code', async () => {
  const code = await new Promise((end) => keepRunning(['-e', 'process.exit(3)'], {}, end));
  expect(code).toBe(3);
});
