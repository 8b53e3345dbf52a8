import { truncateString } from './truncateString';

/** For all other scripts and signs every device has a font. Where no letter is yet, none has, and browsers look for one. */
const COMMON = /^[^\p{Cn}\u0700-\u1cff\u2c00-\u2e7f\ua000-\uabff\ud800-\uf8ff\u{10000}-\u{10ffff}]*$/u;
const LETTER = /\p{L}/u;
/** Tibetan, Burmese, parts of Korean letters, Ethiopic, the syllables of Canada, Mongolian, Yi, Vai, emoji and rare ideographs. */
const WIDE = [
  [0xf00, 0xfff],
  [0x1000, 0x109f],
  [0x1100, 0x11ff],
  [0x1200, 0x139f],
  [0x1400, 0x167f],
  [0x1800, 0x18af],
  [0xa000, 0xa4cf],
  [0xa500, 0xa63f],
  [0x1f000, 0x1ffff],
  [0x20000, 0x3ffff],
] as const;
/** All others have 128 places or less. These begin within so many, behind one or more: by sixteens. */
const BEHIND_OTHERS = new Set(
  (
    '75 7c 84 86 87 16a 172 174 176 195 1a2 1bc 1c5 1c9 2c6 2d3 2de a64 a6a a72 a84 a8e a93 a96 a9e aa6 aae ab3 ab7 abc ' +
    '102a 1033 1035 103a 1045 104b 1053 1057 1084 1086 108e 1092 109a 10a6 10ac 10b4 10b6 10ec 10f3 10f7 10fb 10fe 110d ' +
    '1115 112b 118a 119a 11a5 11ab 11ac 11b6 11c7 11d6 11ee 11fb 12f9 16a4 16a7 16ad 16e4 16fe 1b13 1b17 1e03 1e29 1e2c'
  )
    .split(' ')
    .map((sixteen) => Number.parseInt(sixteen, 16)),
);

/** Null: it belongs to whatever stands around it. */
function scriptOf(letter: string): number | null {
  if (COMMON.test(letter)) return LETTER.test(letter) ? -1 : null;
  const code = letter.codePointAt(0) as number;
  const wide = WIDE.findIndex(([first, last]) => code >= first && code <= last);
  if (wide >= 0) return wide;
  let first = code >> 4;
  while (first % 8 && !BEHIND_OTHERS.has(first)) first--;
  return first;
}

/** Playful texts have a turn at every third letter, and short ones more. Nobody goes on like that for pages. */
const mostIn = (text: string): number => 20 + Math.min(1000, text.length / 3);

/**
 * Up to where it has changed too often from one script to another. Each time browsers look for a font anew, which takes a
 * part of a millisecond if there is none: of dozens of texts with a turn at each letter, ten seconds.
 */
export function withFewTurns(text: string, most = mostIn(text)): string {
  if (text.length <= most || COMMON.test(text)) return text;
  let [at, last, turns] = [0, -1, 0];
  for (const letter of text) {
    const script = scriptOf(letter) ?? last;
    if (script !== last) turns++;
    if (turns > most) return truncateString(text, at);
    last = script;
    at += letter.length;
  }
  return text;
}
