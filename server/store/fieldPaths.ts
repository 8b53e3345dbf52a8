import { copyOf } from '@/data/rules/withoutRoom';
import { invalid } from './DocumentError';
import type { Fields, Value } from './values';

/** The name of a document, among its fields in filters and orders. */
export const NAME = '__name__';

/** Values lie in each other no deeper. Whoever walked through more might run out of stack. */
const MOST_PARTS = 20;

/**
 * Letters. The engine tells longer texts than 16,383 apart by their length alone: it would compare hundreds of such names with each
 * other, letter by letter.
 */
const MOST_LETTERS = 10_000;

/** Takes "a.`b.c`.d" apart: names that aren't plain stand between backticks, a backslash before the special letters. */
export function parseFieldPath(text: string): string[] {
  const parts: string[] = [];
  const part = /(?:`((?:[^`\\]|\\.)+)`|([^.`\\]+))(\.|$)/sy;
  while (text.length <= MOST_LETTERS && part.lastIndex < text.length && parts.length < MOST_PARTS) {
    const match = part.exec(text);
    if (!match) break;
    parts.push(match[1]?.replace(/\\(.)/gs, '$1') ?? (match[2] as string));
    if (!match[3]) return parts;
  }
  throw invalid(`"${text.slice(0, 200)}" is not the path of a field`);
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

/** Fields to be changed in many places. What lies beside them is shared, and each map on the way copied once. */
export class FieldsDraft {
  /** How many fields had to be copied: in wide maps this takes longer than all else. */
  copied = 0;
  private readonly copies = new Set<Fields>();

  constructor(public fields: Fields) {}

  /** Undefined removes. */
  set(path: string[], value: Value | undefined): void {
    if (!this.copies.has(this.fields)) this.fields = this.ownOf(this.fields);
    let within = this.fields;
    for (const name of path.slice(0, -1)) {
      const held = Object.hasOwn(within, name) ? within[name] : undefined;
      const isMap = !!held && 'mapValue' in held;
      if (!isMap && !value) return;
      const inner = (isMap && held.mapValue.fields) || {};
      const own = this.copies.has(inner) ? inner : this.ownOf(inner);
      within[name] = { mapValue: { fields: own } };
      within = own;
    }
    const name = path.at(-1) ?? '';
    if (value) within[name] = value;
    else delete within[name];
  }

  private ownOf(fields: Fields): Fields {
    const copy = copyOf(fields);
    this.copies.add(copy);
    this.copied += Object.keys(copy).length;
    return copy;
  }
}
