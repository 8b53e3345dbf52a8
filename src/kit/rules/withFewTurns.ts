import { endOfTurns } from '@/data/rules/shapes';
import { truncateString } from './truncateString';

/** For all other scripts and signs every device has a font. Where no letter is yet, none has, and browsers look for one. */
const COMMON = /^[^\p{Cn}\u0700-\u1cff\u2c00-\u2e7f\ua000-\uabff\ud800-\uf8ff\u{10000}-\u{10ffff}]*$/u;
const LETTER = /\p{L}/u;
/**
 * Tibetan, Burmese, parts of Korean letters, Ethiopic, the syllables of Canada, Mongolian, Yi, Vai, Chakma, mathematical
 * letters, Adlam, emoji and rare ideographs.
 */
const WIDE = [
  [0xf00, 0xfff],
  [0x1000, 0x109f],
  [0x1100, 0x11ff],
  [0x1200, 0x139f],
  [0x1400, 0x167f],
  [0x1800, 0x18af],
  [0xa000, 0xa4cf],
  [0xa500, 0xa63f],
  [0x11100, 0x1114f],
  [0x1d400, 0x1d7ff],
  [0x1e900, 0x1e95f],
  [0x1f000, 0x1ffff],
  [0x20000, 0x3ffff],
] as const;
/** All others have 128 places or less. These begin within so many, behind one or more: by sixteens. */
const BEHIND_OTHERS = new Set([
  0x75, 0x7c, 0x84, 0x86, 0x87, 0x16a, 0x172, 0x174, 0x176, 0x195, 0x1a2, 0x1bc, 0x1c5, 0x1c9, 0x2c6, 0x2d3, 0x2de,
  0xa64, 0xa6a, 0xa72, 0xa84, 0xa8e, 0xa93, 0xa96, 0xa9e, 0xaa6, 0xaae, 0xab3, 0xab7, 0xabc,
]);

/** Null: it belongs to whatever stands around it. */
function scriptOf(letter: string): number | null {
  if (COMMON.test(letter)) return LETTER.test(letter) ? -1 : null;
  const code = letter.codePointAt(0) as number;
  const wide = WIDE.findIndex(([first, last]) => code >= first && code <= last);
  if (wide >= 0) return wide;
  let first = code >> 4;
  // Further on stand those that hardly anybody writes any more.
  while (code < 0x10000 && first % 8 && !BEHIND_OTHERS.has(first)) first--;
  return first;
}

/** Playful texts have a turn at every third letter, and short ones more. Nobody goes on like that for pages. */
const mostIn = (text: string): number => 20 + Math.min(1000, text.length / 3);

/** How often it changes from one script to another, and where it does so once too often. */
export function turnsIn(text: string, most: number): { turns: number; at: number } {
  let [at, last, turns] = [0, -1, 0];
  if (COMMON.test(text)) return { turns, at };
  for (const letter of text) {
    const script = scriptOf(letter) ?? last;
    if (script !== last) turns++;
    if (turns > most) break;
    last = script;
    at += letter.length;
  }
  return { turns, at };
}

/**
 * Up to where it has changed too often from one script to another. Each time browsers look for a font anew, which takes a
 * part of a millisecond if there is none: of dozens of texts with a turn at each letter, ten seconds. So does Safari where
 * the direction changes within a word.
 */
export function withFewTurns(text: string, most = mostIn(text)): string {
  if (text.length <= most) return text;
  const { turns, at } = turnsIn(text, most);
  const end = Math.min(turns > most ? at : text.length, endOfTurns(text, most / 2));
  return end < text.length ? truncateString(text, end) : text;
}
