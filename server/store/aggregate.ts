/*
 * Counts, sums or averages documents in a generator. A count returns at once; the other two pause
 * before each document and share one running sum.
 */
import { valueAt } from './fieldPaths';
import type { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';
import { exactNumber, type Value } from './values';
import { addValues, doubleValue, isNumber } from './writes';

export type Aggregation = { kind: 'count' } | { kind: 'sum' | 'avg'; field: string[] };

/** Documents without a number in the field don't count for its sum and average. */
export function* aggregate(documents: StoredDocument[], aggregation: Aggregation): Sliced<Value> {
  if (aggregation.kind === 'count') return { integerValue: String(documents.length) };
  let sum: Value = { integerValue: '0' };
  let count = 0;
  for (const document of documents) {
    yield;
    const value = valueAt(document.fields, aggregation.field);
    if (!isNumber(value)) continue;
    sum = addValues(sum, value);
    count += 1;
  }
  if (aggregation.kind === 'sum') return sum;
  // Where no document had a number, a sum stays 0 but an average is null, as nothing can be
  // divided by 0. 2 and 4 give 6 / 2 = 3.
  return count ? doubleValue(Number(exactNumber(sum)) / count) : { nullValue: null };
}
