/*
 * Checks that inTime ends work that takes too long, hands on results and errors unchanged, and
 * refuses with 503 when it can’t get its files.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { inTime } from './inTime';

/** As long as what may take long. */
const words = ['a'.repeat(30_000)];

// Each further letter doubles the ways to split the a’s before the b fails them.
test('a comparison that would never end is given up, and the next one goes on', () => {
  expect(() => inTime(() => /^(a+)+$/.test(`${'a'.repeat(60)}b`), words)).toThrow('too long');
  expect(() => inTime(() => JSON.parse('}'), words)).toThrow(SyntaxError);
  expect(inTime(() => JSON.parse('{"a":1}'), words)).toEqual({ a: 1 });
});

test('the process goes on when it has all files open that it may', () => {
  const program = `
    const { openSync } = require('node:fs');
    const { inTime } = require('./server/store/inTime.ts');
    const fill = () => { try { for (;;) openSync('/dev/null'); } catch {} };
    fill();
    const words = ['a'.repeat(30_000)];
    console.log(inTime(() => 'compared', words));
    try {
      inTime(fill, words);
      inTime(fill, words);
    } catch (error) {
      console.log(error.status);
    }`;
  // The limit holds for a whole process, so a shell sets it and then becomes Node.
  const start = ['-c', 'ulimit -n 200; exec "$0" --import tsx -e "$1"', process.execPath, program];
  // The second result comes because the first `fill` has taken the files that were given free.
  expect(`${execFileSync('sh', start)}`).toBe('compared\n503\n');
});
