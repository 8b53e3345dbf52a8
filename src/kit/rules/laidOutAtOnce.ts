/** Where each letter is of another script than the one before, browsers take two seconds for so many. */
const LETTERS = 6000;
/** Of one, at most. */
const LONGEST = 1000;
/** All but Latin, Greek and Cyrillic ones, which take a tenth of that at most. */
const SLOW = /[\u0460-\uffff]/g;

/**
 * The first ones of what people have written, as many as a page can show at once. Others may have filled each with as much
 * as it takes. `times`: how often somebody has asked for more, and once.
 */
export function laidOutAtOnce<Item>(items: readonly Item[], times: number): Item[] {
  let room = times * LETTERS;
  return items.filter((item) => {
    const fits = room > 0;
    const { text, title } = Object(item) as { text?: unknown; title?: unknown };
    const written = text || title || item;
    const words = fits && typeof written === 'string' ? written.slice(0, LONGEST) : '';
    room -= words.length / 10 + (words.match(SLOW)?.length ?? 0);
    return fits;
  });
}
