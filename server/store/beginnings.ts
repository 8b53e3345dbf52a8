import { compareText, type Fields, type Value } from './values';

/** Hosted databases look no further, either. */
const MOST_LETTERS = 1500;
/** What comparing one more value costs, in letters. */
const VALUE = 30;

/** Lists and maps have to be walked for it. */
const known = new WeakMap<Value, Value>();

/**
 * What a value is sorted by: itself, or the beginning of a long one. Sorting compares each document a dozen times, and
 * everybody else would wait while lists that are alike for thousands of values are gone through.
 */
export function beginningOf(value: Value): Value {
  if ('arrayValue' in value || 'mapValue' in value) {
    const beginning = known.get(value) ?? cut(value, { letters: MOST_LETTERS });
    known.set(value, beginning);
    return beginning;
  }
  const text = 'stringValue' in value ? value.stringValue : 'bytesValue' in value ? value.bytesValue : '';
  return text.length > MOST_LETTERS ? cut(value, { letters: MOST_LETTERS }) : value;
}

/** Values that begin alike are cut at the same place, so their order never depends on the way of comparing. */
function cut(value: Value, left: { letters: number }): Value {
  left.letters -= VALUE;
  const take = (text: string) => {
    const part = text.slice(0, Math.max(0, left.letters));
    left.letters -= part.length;
    return part;
  };
  if ('stringValue' in value) return { stringValue: take(value.stringValue) };
  if ('bytesValue' in value) return { bytesValue: take(value.bytesValue) };
  if ('arrayValue' in value) {
    const values: Value[] = [];
    for (const each of value.arrayValue.values ?? []) {
      if (left.letters <= 0) break;
      values.push(cut(each, left));
    }
    return { arrayValue: { values } };
  }
  if ('mapValue' in value) {
    const all = value.mapValue.fields ?? {};
    const fields: Fields = {};
    for (const name of Object.keys(all).sort(compareText)) {
      if (left.letters <= 0) break;
      left.letters -= name.length;
      fields[name] = cut(all[name] as Value, left);
    }
    return { mapValue: { fields } };
  }
  return value;
}
