import { folded, splitIntoWords } from './search';

export interface TextPart {
  text: string;
  isFound: boolean;
}

/** A found text in pieces, so that the searched words can be marked. */
export function markWords(text: string, query: string): TextPart[] {
  const words = splitIntoWords(query).filter(Boolean);
  if (!words.length) return [{ text, isFound: false }];
  const letters = [...text.normalize('NFC')];
  // A letter may become two when it is folded, or none.
  const plain = letters.map(folded);
  const pattern = words.map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|');
  const found = [...plain.join('').matchAll(new RegExp(pattern, 'g'))].map(({ 0: word, index }) => ({
    start: index,
    end: index + word.length,
  }));
  const parts: TextPart[] = [];
  let place = 0;
  for (const [at, letter] of letters.entries()) {
    const end = place + (plain[at]?.length ?? 0);
    const last = parts.at(-1);
    const isFound = end === place ? !!last?.isFound : found.some((word) => word.start < end && word.end > place);
    place = end;
    if (last?.isFound === isFound) last.text += letter;
    else parts.push({ text: letter, isFound });
  }
  return parts;
}
