/*
 * Joins the pieces that are made of a value and compares them with `JSON.stringify`, then has
 * texts read that lie on either side of the limit on parts. The last test holds the reading of
 * broken texts to a time.
 */
import { expect, test } from 'vitest';
import { jsonPieces, parsedOrNull } from './json';

// Only the last value exceeds the 50,000 letters made at once, so it alone is taken apart: its
// 20,000 numbers count 5 each. `undefined` must vanish from objects, but become null in lists.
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
  [
    {
      tasks: [
        { list: new Array(20_000).fill(1), text: 'x'.repeat(60_000) },
        { none: undefined, on: new Date(0) },
        undefined,
      ],
    },
  ],
])('pieces of JSON make the same text: %j', (value) => {
  expect([...jsonPieces(value)].join('')).toBe(JSON.stringify(value));
});

const namesFrom = (first: number, count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [`name ${first + i}`, 1]));

/** Each has so many of a thousand names, in an order of its own. */
const ordersOf = (objects: number, count: number) =>
  Array.from({ length: objects }, (_, step) =>
    Object.fromEntries(
      Array.from({ length: count }, (_, i) => [`name ${((i + 1) * (step + 1)) % 1009}`, { integerValue: '1' }]),
    ),
  );
/**
 * Numbers with gaps, up to 339,983 for 20,000 of them: six digits still count as a number, so each
 * new one costs 3 parts instead of 8.
 */
const farApart = (count: number, value: unknown = 1) =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [17 * i, value]));

// The first comes close: 20,000 new names cost 160,000 parts, commas and brackets 20,001, of
// 200,000 allowed. In the last, names beyond the thousandth of an object cost 8 even when known,
// so its second object goes over.
test.each([
  ['a record with the most fields', true, [namesFrom(0, 20_000)]],
  ['a long list of what is alike', true, new Array(3000).fill(namesFrom(0, 50))],
  ['a long list as clients write it', true, { ...new Array(30_000).fill(1) }],
  ['hundreds of records, each with its fields in another order', true, ordersOf(500, 60)],
  ['a thousand names in ever new orders', false, ordersOf(95, 950)],
  ['notes of a thousand events by their numbers', true, new Array(20).fill(farApart(1000, { color: 1, category: 1 }))],
  ['months by their days', true, new Array(2000).fill({ 7: 1, 14: 1, 31: 1 })],
  ['thousands of changes with the one event that their person has noted', true, new Array(5000).fill({ 999: 1 })],
  ['all events of ten years', true, farApart(20_000)],
  ['ever new names', false, Array.from({ length: 150 }, (_, i) => namesFrom(900 * i, 900))],
  ['the same thousands of names again and again', false, new Array(8).fill(namesFrom(0, 20_000))],
])('what takes long to read is refused before: %s', (_, isTaken, value) => {
  expect(parsedOrNull(JSON.stringify(value)) !== null).toBe(isTaken);
});

// The 24,900 colons cost some 194,000 parts, so the count runs to the end before parsing fails.
// Outside any object, colons are no names.
test.each([
  ['each letter of what was sent is looked at once', `{"a"${':'.repeat(24_900)}1}`],
  ['what is no JSON at all takes no time for names', ':'.repeat(5_000_000)],
])('%s', (_, text) => {
  const times = Array.from({ length: 20 }, () => {
    const start = performance.now();
    expect(parsedOrNull(text)).toBeNull();
    return performance.now() - start;
  });
  // Other work on the machine makes some long, a fault all of them.
  expect(Math.min(...times)).toBeLessThan(70);
});
