import { invalid } from './DocumentError';
import type { Fields, Value } from './values';

/** The name of a document, among its fields in filters and orders. */
export const NAME = '__name__';

/** Takes "a.`b.c`.d" apart: names that aren't plain stand between backticks, a backslash before the special letters. */
export function parseFieldPath(text: string): string[] {
  const parts: string[] = [];
  const part = /(?:`((?:[^`\\]|\\.)+)`|([^.`\\]+))(\.|$)/sy;
  while (part.lastIndex < text.length) {
    const match = part.exec(text);
    if (!match) break;
    parts.push(match[1]?.replace(/\\(.)/gs, '$1') ?? (match[2] as string));
    if (!match[3]) return parts;
  }
  throw invalid(`"${text}" is not the path of a field`);
}

export function valueAt(fields: Fields, path: string[]): Value | undefined {
  let within: Fields | undefined = fields;
  let value: Value | undefined;
  for (const name of path) {
    if (!within || !Object.hasOwn(within, name)) return undefined;
    value = within[name];
    within = value && 'mapValue' in value ? value.mapValue.fields : undefined;
  }
  return value;
}

/** Gives a copy in which one value is changed, or removed by undefined. What lies beside it is shared, not copied. */
export function withValueAt(fields: Fields, [name = '', ...rest]: string[], value: Value | undefined): Fields {
  const changed = { ...fields };
  const held = Object.hasOwn(fields, name) ? fields[name] : undefined;
  const inner = held && 'mapValue' in held ? (held.mapValue.fields ?? {}) : null;
  if (!rest.length) {
    if (value) changed[name] = value;
    else delete changed[name];
  } else if (inner || value) {
    changed[name] = { mapValue: { fields: withValueAt(inner ?? {}, rest, value) } };
  }
  return changed;
}
