import { valueAt } from './fieldPaths';
import type { StoredDocument } from './StoredDocument';
import { exactNumber, type Value } from './values';
import { addValues, doubleValue, isNumber } from './writes';

export type Aggregation = { kind: 'count' } | { kind: 'sum' | 'avg'; field: string[] };

/** Documents without a number in the field don't count for its sum and average. */
export function aggregate(documents: StoredDocument[], aggregation: Aggregation): Value {
  if (aggregation.kind === 'count') return { integerValue: String(documents.length) };
  const numbers = documents.map((document) => valueAt(document.fields, aggregation.field)).filter(isNumber);
  const sum = numbers.reduce(addValues, { integerValue: '0' });
  if (aggregation.kind === 'sum') return sum;
  if (!numbers.length) return { nullValue: null };
  return doubleValue(Number(exactNumber(sum)) / numbers.length);
}
