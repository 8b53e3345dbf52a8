import { splitIntoWords } from '@/data/rules/search';

export interface TextPart {
  text: string;
  isFound: boolean;
}

/** A found text in pieces, so that the searched words can be marked. */
export function markWords(text: string, query: string): TextPart[] {
  const words = splitIntoWords(query).filter(Boolean);
  if (!words.length) return [{ text, isFound: false }];
  const pattern = words.map((word) => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|');
  return text
    .split(new RegExp(`(${pattern})`, 'gi'))
    .map((part, index) => ({ text: part, isFound: index % 2 === 1 }))
    .filter((part) => part.text);
}
