import { expect, test } from 'vitest';
import { jsonPieces } from './json';

test.each([
  [
    {
      result: {
        tasks: { items: [{ id: 'a', on: new Date(0), none: undefined, deep: [[{ b: [1] }]] }, null, undefined] },
      },
    },
  ],
  [[]],
  [{}],
  [{ none: undefined }],
  ['text'],
  [null],
])('pieces of JSON make the same text: %j', (value) => {
  expect([...jsonPieces(value)].join('')).toBe(JSON.stringify(value));
});
