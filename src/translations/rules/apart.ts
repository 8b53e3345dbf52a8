const RIGHT_TO_LEFT = /[\u0590-\u08ff]/;

/**
 * For a name in a sentence that runs the other way: unless it is kept apart, what stands beside it, such as a quotation
 * mark, goes to its wrong end.
 */
export const apart = (name: string, sentence: string): string =>
  RIGHT_TO_LEFT.test(sentence) && /\p{L}/u.test(name) && !RIGHT_TO_LEFT.test(name) ? `\u2068${name}\u2069` : name;
