import { createHash } from 'node:crypto';
import { isBranch, type TreeValue } from './treeValues';

/** What the client computes over the value that it still has; both sides must agree to the letter. */
export function treeHash(value: TreeValue | null): string {
  if (value === null) return '';
  return createHash('sha1').update(hashedText(value)).digest('base64');
}

function hashedText(value: TreeValue): string {
  if (typeof value === 'string') return `string:${value}`;
  if (typeof value === 'boolean') return `boolean:${value}`;
  if (!isBranch(value)) return `number:${hexOfDouble(value)}`;
  return Object.keys(value)
    .sort(compareKeys)
    .map((key) => `:${key}:${treeHash(value[key] ?? null)}`)
    .join('');
}

function hexOfDouble(value: number): string {
  const bytes = Buffer.alloc(8);
  bytes.writeDoubleBE(value);
  return bytes.toString('hex');
}

function compareKeys(left: string, right: string): number {
  const [a, b] = [numberOfKey(left), numberOfKey(right)];
  if (a !== null && b !== null) return a - b || left.length - right.length;
  if (a !== null || b !== null) return a !== null ? -1 : 1;
  return left < right ? -1 : 1;
}

function numberOfKey(key: string): number | null {
  if (!/^-?\d+$/.test(key)) return null;
  const number = Number(key);
  return number >= -2147483648 && number <= 2147483647 ? number : null;
}
