import { truncateString } from './truncateString';

/** Here are the scripts, and the signs, for which every device has a font. */
const COMMON = /^[\0-\u06ff\u1d00-\u2bff\u2e80-\u9fff\uac00-\ud7ff\uf900-\uffff]*$/;
const LETTER = /\p{L}/u;
/** Tibetan, Burmese, Ethiopic, the syllables of Canada, Mongolian, Yi, emoji and rare ideographs. Others have 128 places or less. */
const WIDE = [
  [0xf00, 0xfff],
  [0x1000, 0x109f],
  [0x1200, 0x139f],
  [0x1400, 0x167f],
  [0x1800, 0x18af],
  [0xa000, 0xa4cf],
  [0x1f000, 0x1ffff],
  [0x20000, 0x3ffff],
] as const;

/** Null: it belongs to whatever stands around it. */
function scriptOf(letter: string): number | null {
  if (COMMON.test(letter)) return LETTER.test(letter) ? -1 : null;
  const code = letter.codePointAt(0) as number;
  const wide = WIDE.findIndex(([first, last]) => code >= first && code <= last);
  return wide < 0 ? code >> 7 : wide;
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
