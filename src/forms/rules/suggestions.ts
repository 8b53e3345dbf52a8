/** The planes above the first two ranges come as pairs of units. Typographic punctuation goes too. */
const SYMBOLS = /[\u2011-\u27BF\uE000-\uF8FF]|[\uD83C\uD83D][\uDC00-\uDFFF]|\uD83E[\uDD10-\uDDFF]/g;

/** Titles are searched and spoken, so they hold words only. Blanks that stood around a symbol stay. */
export function cleanTextFromEmojis(text: string | null = ''): string {
  return text?.trim() ? text.replace(SYMBOLS, '') : '';
}

export function matchingSuggestions(suggestions: readonly string[], typed: string): string[] {
  const wanted = typed.trim().toLowerCase();
  return suggestions.filter((suggestion) => suggestion.toLowerCase().includes(wanted));
}

/** A suggestion as it is shown and taken over. */
export function suggestedTitle(suggestion: string): string {
  const text = cleanTextFromEmojis(suggestion);
  return text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}
