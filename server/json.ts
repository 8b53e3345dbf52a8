/**
 * More than anybody's day, board or queue holds. Reading JSON takes its time for each value, and all others wait
 * meanwhile.
 */
const MOST_VALUES = 200_000;

const [QUOTE, COMMA, BACKSLASH] = [34, 44, 92];
const [LIST, MAP] = [91, 123];

/** Looks only at the text, which is much quicker than reading it. */
export function hasTooManyValues(text: string): boolean {
  // Each value takes a letter and a comma.
  if (text.length < 2 * MOST_VALUES) return false;
  let values = 0;
  for (let i = 0; i < text.length; i++) {
    const letter = text.charCodeAt(i);
    if (letter === QUOTE) i = endOfText(text, i);
    else if ((letter === COMMA || letter === LIST || letter === MAP) && ++values > MOST_VALUES) return true;
  }
  return false;
}

function endOfText(text: string, start: number): number {
  for (let end = text.indexOf('"', start + 1); end > 0; end = text.indexOf('"', end + 1)) {
    let first = end;
    while (text.charCodeAt(first - 1) === BACKSLASH) first--;
    if ((end - first) % 2 === 0) return end;
  }
  return text.length;
}

/** Whoever walks through such a value would run out of stack. */
export function isDeeperThan(levels: number, value: unknown): boolean {
  if (!value || typeof value !== 'object') return false;
  return levels === 0 || Object.values(value).some((each) => isDeeperThan(levels - 1, each));
}
