import { folded } from '@/data/rules/search';

/** Also those of several signs: skin tones, families, flags, digits in a box. What has a plain look, as "©", is text. */
const EMOJI =
  /(?:(?:\p{Emoji_Presentation}|\p{Emoji}\uFE0F\u20E3?|\p{Emoji_Modifier_Base}(?=\p{Emoji_Modifier}))[\p{Emoji_Modifier}\u{E0020}-\u{E007F}]*\u200D?)+/gu;

/** Titles are searched and spoken, so they hold words only. Blanks that stood around an emoji stay. */
export function cleanTextFromEmojis(text: string | null = ''): string {
  return text?.trim() ? text.replace(EMOJI, '') : '';
}

export function matchingSuggestions(suggestions: readonly string[], typed: string): string[] {
  const wanted = folded(typed.trim());
  return suggestions.filter((suggestion) => folded(suggestion).includes(wanted));
}

/** A suggestion as it is shown and taken over. */
export function suggestedTitle(suggestion: string): string {
  const text = cleanTextFromEmojis(suggestion);
  return text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}
