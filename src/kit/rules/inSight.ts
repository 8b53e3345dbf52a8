import { truncateString } from './truncateString';

/** Of the narrowest letters in the widest window. */
const LETTERS_OF_LINE = 500;

/**
 * What can be seen of a text that others may have written. Browsers and phones lay out all of it, also for one line: of
 * some scripts that takes them a minute. Without a number of lines it is three times what people may write at once.
 */
export const inSight = <Text>(text: Text, lines?: number): Text | string =>
  typeof text === 'string' ? truncateString(text, (lines || 20) * LETTERS_OF_LINE) : text;
