import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { inTime } from './inTime';

test('a comparison that would never end is given up, and the next one goes on', () => {
  expect(() => inTime(() => /^(a+)+$/.test(`${'a'.repeat(60)}b`))).toThrow('too long');
  expect(() => inTime(() => JSON.parse('}'))).toThrow(SyntaxError);
  expect(inTime(() => JSON.parse('{"a":1}'))).toEqual({ a: 1 });
});

test('the process goes on when it has all files open that it may', () => {
  const program = `
    const { openSync } = require('node:fs');
    const { inTime } = require('./server/store/inTime.ts');
    const fill = () => { try { for (;;) openSync('/dev/null'); } catch {} };
    fill();
    console.log(inTime(() => 'compared'));
    try {
      inTime(fill);
      inTime(fill);
    } catch (error) {
      console.log(error.status);
    }`;
  const start = ['-c', 'ulimit -n 200; exec "$0" --import tsx -e "$1"', process.execPath, program];
  expect(`${execFileSync('sh', start)}`).toBe('compared\n503\n');
});
