/**
 * How texts are compared wherever people search: capitals and accents make no difference. Some keyboards and all Macs'
 * file names write "é" as two signs. In Arabic few write the signs above and below letters, as in "أحمد".
 */
export function folded(text: string): string {
  const small = text.toLowerCase();
  // Taking letters apart is most of what a search costs.
  if (!/[^ -~]/.test(small)) return small;
  return small
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u064b-\u065f\u0670]/g, '')
    .normalize('NFC');
}

/** Two blanks in a row leave an empty word, which every text contains. */
export function splitIntoWords(text?: string | null): string[] {
  return text ? folded(text.trim()).split(' ') : [];
}

/** All words, in any order and also inside of others. */
function holdsWords(text: unknown, words: string[]): boolean {
  if (!text || typeof text !== 'string') return false;
  const plain = folded(text);
  return words.every((word) => plain.includes(word));
}

export const filterByWords = <T>(items: readonly T[], query: string, textOf: (item: T) => unknown): T[] => {
  const words = splitIntoWords(query);
  return items.filter((item) => holdsWords(textOf(item), words));
};

export function searchTemplates<T extends { title?: string; description?: string }>(
  templates: readonly T[] = [],
  text = '',
): T[] {
  const words = splitIntoWords(text);
  return templates.filter(({ title, description }) => holdsWords(title, words) || holdsWords(description, words));
}

/** Those whose text matches first. Whatever matches in both places is there twice. */
export function searchArrayGlobal<T extends { text?: string | null; details?: string | null }>(
  text = '',
  items: readonly T[] = [],
): T[] {
  if (!text.trim()) return [];
  return [...filterByWords(items, text, (item) => item.text), ...filterByWords(items, text, (item) => item.details)];
}
