import { withoutRoom } from '@/data/rules/withoutRoom';

/** A request that the tree can't store, with the reason for its sender. */
export class TreeFault extends Error {}

export type TreeValue = string | number | boolean | TreeBranch;
/** Without a prototype, because "constructor" is a lawful key. */
export interface TreeBranch {
  [key: string]: TreeValue;
}

/** Letters of memory that a map takes, and each value beside its text. Somebody may have stored ten thousands that hold next to nothing. */
export const [ROOM_OF_BRANCH, ROOM_OF_LEAF] = [160, 40];

const MOST_BYTES_OF_TEXT = 10 * 1024 * 1024;
const MOST_LEVELS = 32;
const MOST_BYTES_OF_KEY = 768;
/** Apps have no place with more than some hundred. A thousand of over 16,383 take half a second to be told apart. */
const MOST_LETTERS_OF_PATH = 5000;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what no key may hold
const BAD_KEY = /[.#$/[\]\u0000-\u001f\u007f]/;

export const newBranch = (): TreeBranch => withoutRoom(Object.create(null));

export function isBranch(value: unknown): value is TreeBranch {
  return typeof value === 'object' && value !== null;
}

/** "/a//b/" and "a/b" are the same place. */
export function keysOf(path: string): string[] {
  // To look for keys between millions of slashes takes seconds.
  const keys = path.length > MOST_LETTERS_OF_PATH ? null : path.split('/').filter(Boolean);
  if (!keys || keys.length > MOST_LEVELS) throw new TreeFault('The path is too deep');
  for (const key of keys) checkKey(key);
  return keys;
}

/** "/a/b": how the stores name a place. The root is "". */
export const placeOf = (path: string): string =>
  keysOf(path)
    .map((key) => `/${key}`)
    .join('');

/** "/a/b" → "", "/a", "/a/b" */
export function placesTo(place: string): string[] {
  const keys = place.split('/');
  return keys.map((_, index) => keys.slice(0, index + 1).join('/'));
}

/**
 * Clients make objects of what they read. "__proto__" would give them fields that nobody has checked: no list could be
 * sorted any more in which there is such an entry. And they ask each object for its "hasOwnProperty": with a value of that
 * name in it they fail, and whoever reads the place never gets an answer.
 */
const POISON = ['__proto__', 'hasOwnProperty'];
export const isPoison = (key: string): boolean => POISON.includes(key);

const isKey = (key: string): boolean =>
  !isPoison(key) && !BAD_KEY.test(key) && key.isWellFormed() && Buffer.byteLength(key) <= MOST_BYTES_OF_KEY;

/** Documents have ids that no place here can have. */
export const canBePlace = (path: string): boolean => path.split('/').every(isKey);

function checkKey(key: string): void {
  if (!key || !isKey(key)) throw new TreeFault(`"${key.slice(0, 80)}" can't be a key`);
}

/**
 * Half a letter is hashed in another way by each side, or not at all: nobody could write over the value any more, and
 * who has it would hear nothing after a cut.
 */
export const withWholeLetters = (value: TreeValue): TreeValue =>
  typeof value === 'string' ? value.toWellFormed() : value;

/** As it will be stored: lists become maps, and what holds nothing becomes null. */
export function cleanValue(value: unknown, level = 0): TreeValue | null {
  if (value === null || value === undefined) return null;
  if (typeof value === 'boolean') return value;
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new TreeFault('A number must be finite');
    return value;
  }
  if (typeof value === 'string') {
    // Three bytes are the most that one character takes, so short texts needn't be counted.
    if (value.length * 3 > MOST_BYTES_OF_TEXT && Buffer.byteLength(value) > MOST_BYTES_OF_TEXT)
      throw new TreeFault('A text holds at most 10 MB');
    return withWholeLetters(value);
  }
  if (typeof value !== 'object') throw new TreeFault('The value has no place in the tree');
  if (level >= MOST_LEVELS) throw new TreeFault('The value is too deep');
  const branch = newBranch();
  let isEmpty = true;
  for (const [key, child] of Object.entries(value)) {
    checkKey(key);
    const clean = cleanValue(child, level + 1);
    if (clean === null) continue;
    branch[key] = clean;
    isEmpty = false;
  }
  return isEmpty ? null : branch;
}

interface Parts {
  leaves: number;
  branches: number;
  /** Letters of the places of all leaves, and of the longest one. */
  letters: number;
  longest: number;
  /** Letters in which they were sent, without texts. */
  sent: number;
  /** Of all texts. */
  bytes: number;
}

export const noParts = (): Parts => ({ leaves: 0, branches: 0, letters: 0, longest: 0, sent: 0, bytes: 0 });

/** Letters: two quotes, a colon, a comma or bracket, and a digit. */
const BESIDE_NAME = 5;

/** Adds them to `sum`. `letters`: of the value's own place. */
export function measureTree(value: TreeValue | null, letters = 0, sum = noParts()): Parts {
  if (!isBranch(value)) {
    sum.leaves += 1;
    sum.letters += letters;
    sum.longest = Math.max(sum.longest, letters);
    if (typeof value === 'string') sum.bytes += Buffer.byteLength(value);
  } else {
    sum.branches += 1;
    for (const [key, child] of Object.entries(value)) {
      sum.sent += BESIDE_NAME + key.length;
      measureTree(child, letters + 1 + key.length, sum);
    }
  }
  return sum;
}

export function valueAt(value: TreeValue | null, keys: string[]): TreeValue | null {
  let found = value;
  for (const key of keys) {
    if (!isBranch(found)) return null;
    found = found[key] ?? null;
  }
  return found;
}
