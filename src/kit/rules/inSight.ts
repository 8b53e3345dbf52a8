import { isTangled } from '@/data/rules/shapes';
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
  const shown = truncateString(text, lines ? lines * LETTERS_OF_LINE : LETTERS_WITHOUT_LINES);
  // The backend takes none such, but events come from calendars, into which anybody invites. Two lines are short enough.
  const isHard = (lines || Infinity) > 2 && isTangled(shown);
  const calm = isHard ? truncateString(shown, LETTERS_OF_LINE) : shown;
  return lines ? withFewTurns(calm, lines * TURNS_OF_LINE) : withFewTurns(calm);
};
