import { expect, test } from 'vitest';
import { inTime } from './inTime';

test('a comparison that would never end is given up, and the next one goes on', () => {
  expect(() => inTime(() => /^(a+)+$/.test(`${'a'.repeat(60)}b`))).toThrow('too long');
  expect(() => inTime(() => JSON.parse('}'))).toThrow(SyntaxError);
  expect(inTime(() => JSON.parse('{"a":1}'))).toEqual({ a: 1 });
});
