/*
 * Holds identityOf to compareValues, and the conversions between stored and plain values to limits
 * of memory and time. The limits are set against the size of the input or the time to parse it.
 * Heap and processor time are read for the whole process, so what is measured stands directly
 * between two readings, and the texts and values for it are made before the first.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  checkedFields,
  compareValues,
  harmlessText,
  identityOf,
  Point,
  Reference,
  toFields,
  toPlain,
  toValue,
  type Value,
} from './values';

test('values have the same identity exactly when they are equal', () => {
  const large = '9007199254740993';
  const values: Value[] = [
    null,
    true,
    0,
    1,
    1.5,
    Number.NaN,
    '1',
    '',
    'text1:a',
    new Date(0),
    new Point(1, 2),
    new Reference('a/b'),
    new Reference('projects/p/databases/(default)/documents/a/b'),
    new Reference('a/c'),
    [],
    {},
    [1, '1'],
    ['1', 1],
    ['a', 'b'],
    ['ab', ''],
    { a: 1, b: 2 },
    { b: 2, a: 1 },
    { ab: 1 },
    { a: { b: 1 } },
  ].map(toValue);
  values.push({ bytesValue: 'AQ==' }, { bytesValue: 'AQD/' }, { bytesValue: 'AQD/AA==' });
  // Equal across kinds: 1 and 1.0, 0 and -0, and 2 ** 62 as double and as integer, since
  // writtenNumber turns both into a BigInt.
  values.push({ doubleValue: 1 }, { doubleValue: '-0' }, { doubleValue: 2 ** 62 }, { integerValue: String(2n ** 62n) });
  // As a double, `large` becomes 9007199254740992, one less. The two stay apart only because
  // exactNumber makes a bigint of the integer.
  values.push({ integerValue: large }, { doubleValue: Number(large) }, { doubleValue: 1e300 });
  for (const a of values)
    for (const b of values) expect([a, b, identityOf(a) === identityOf(b)]).toEqual([a, b, compareValues(a, b) === 0]);
});

test('no lawful name has a long record read over and over for what earlier versions took', () => {
  // In JSON a backslash stands before each quote within a name, so HARMFUL finds no bare `{"` or
  // `,"` in front of the reserved words.
  const text = JSON.stringify(
    checkedFields({ '"__a__': { nullValue: null }, '{"toString': { stringValue: ',"__b__":' } }),
  );
  const parse = vi.spyOn(JSON, 'parse');
  onTestFinished(() => parse.mockRestore());
  expect(harmlessText(text)).toBe(text);
  expect(parse).not.toHaveBeenCalled();
  // Has to come last, as this text does get parsed.
  expect(harmlessText('{"a":{"nullValue":null},"__b__":{"nullValue":null}}')).toBe('{"a":{"nullValue":null}}');
});

test('lists with a few entries far apart take no room for what lies between', () => {
  const lists = JSON.parse(JSON.stringify({ lists: toValue(new Array(200).fill({ 990: 1, 2480: 1 })) }));
  const before = process.memoryUsage().heapUsed;
  const made = Array.from({ length: 50 }, () => {
    const plain = toPlain(checkedFields(lists));
    return [plain, toFields(plain)];
  });
  // `made` holds 20,000 maps, which leaves 5,000 bytes for each. Room for 2,481 entries, at only
  // four bytes each, would take nearly twice that.
  const bytes = process.memoryUsage().heapUsed - before;
  expect(made).toHaveLength(50);
  expect(bytes).toBeLessThan(100_000_000);
});

test('thousands of empty bytes take little more room than their text, and stay what they are', () => {
  const values = Array.from({ length: 200_000 }, () => ({ bytesValue: '' }));
  const fields = { list: { arrayValue: { values } } };
  const before = process.memoryUsage().heapUsed;
  const plain = toPlain(fields);
  expect(process.memoryUsage().heapUsed - before).toBeLessThan(20_000_000);
  // Each empty one is written as two quotes and a comma, except that the last has no comma.
  expect(JSON.stringify(plain)).toHaveLength('{"list":[]}'.length + 3 * values.length - 1);
  expect(toFields(plain)).toEqual(fields);
});

test('thousands of long texts that begin alike are told apart in no time', () => {
  const texts = Array.from({ length: 3000 }, (_, at) => `${'a'.repeat(16_384)}${1000 + at}`);
  const start = process.cpuUsage();
  // Each text has 16,388 letters, more than LONG, so its digest goes into the identity and the set
  // compares short texts.
  const known = new Set(texts.map((stringValue) => identityOf({ mapValue: { fields: { a: { stringValue } } } })));
  expect(known.size).toBe(texts.length);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(2000);
});

test('thousands of names that nobody has used before take little longer than to read their text', () => {
  const values = ['{"nullValue":null}', '{"integerValue":"5"}', '{"stringValue":"a"}'];
  const timeOf = (work: () => unknown) => {
    const start = process.cpuUsage();
    work();
    return process.cpuUsage(start).user;
  };
  // Each round has its own first letter, or its 27,000 names would be known from the round before.
  const ratios = ['a', 'b', 'c'].map((once) => {
    // As text: the engine would know the names from whatever it is made of.
    const mapOf = (_: unknown, map: number) => {
      const fields = Array.from({ length: 900 }, (_, at) => `"${once}${map}_${at}":${values[at % 3]}`);
      return `{"mapValue":{"fields":{${fields.join()}}}}`;
    };
    const text = `{"list":{"arrayValue":{"values":[${Array.from({ length: 30 }, mapOf).join()}]}}}`;
    let fields = {};
    const reading = timeOf(() => {
      fields = JSON.parse(text);
    });
    return timeOf(() => toPlain(fields)) / reading;
  });
  // The best of three counts, so that one disturbed round fails nothing.
  expect(Math.min(...ratios)).toBeLessThan(4);
});
