/*
 * Reduces a tree value to one SHA-1 text from the leaves up: a branch is hashed over its sorted
 * keys and its children's hashes. Pauses of nested branches reach the caller through `yield*`.
 */
import { hash } from 'node:crypto';
import type { Sliced } from './slices';
import { isBranch, type TreeBranch, type TreeValue } from './treeValues';

/** Others come in between after so many parts. */
const PORTION = 500;

/** What the client computes over the value that it still has; both sides must agree to the letter. */
export function* treeHash(value: TreeValue | null): Sliced<string> {
  if (value === null) return '';
  if (!isBranch(value)) return hashOf(value);
  const parts: string[] = [];
  for (const key of Object.keys(value).sort(compareKeys)) {
    const child = value[key] as TreeValue;
    parts.push(`:${key}:${isBranch(child) ? yield* treeHash(child) : hashOf(child)}`);
    if (parts.length % PORTION === 0) yield;
  }
  return hash('sha1', parts.join(''), 'base64');
}

function hashOf(value: Exclude<TreeValue, TreeBranch>): string {
  const text = typeof value === 'number' ? hexOfDouble(value) : value;
  return hash('sha1', `${typeof value}:${text}`, 'base64');
}

/**
 * The eight bytes, highest first, so 1 gives "3ff0000000000000" and no decimal spelling can
 * differ.
 */
function hexOfDouble(value: number): string {
  const bytes = Buffer.alloc(8);
  bytes.writeDoubleBE(value);
  return bytes.toString('hex');
}

/**
 * Keys that are 32-bit whole numbers come first, by value: "9" before "10". Equal ones, as "1" and
 * "01", go by length. The others follow as texts.
 */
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
