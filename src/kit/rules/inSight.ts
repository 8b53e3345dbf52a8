import { truncateString } from './truncateString';
import { withFewTurns } from './withFewTurns';

/** More than the widest column has room for. */
const LETTERS_OF_LINE = 200;
/** More than people write in one. */
const TURNS_OF_LINE = 20;
const LETTERS_WITHOUT_LINES = 10_000;

/**
 * What can be seen of a text that others may have written. Browsers and phones lay out all of it, also for one line: of
 * some scripts that takes them a minute. Without a number of lines it is three times what people may write at once.
 */
export const inSight = <Text>(text: Text, lines?: number): Text | string => {
  if (typeof text !== 'string') return text;
  if (!lines) return withFewTurns(truncateString(text, LETTERS_WITHOUT_LINES));
  return withFewTurns(truncateString(text, lines * LETTERS_OF_LINE), lines * TURNS_OF_LINE);
};
