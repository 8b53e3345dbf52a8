/** What counts as emoji. The sign that makes a character colourful and the one that joins several don't. */
const EMOJI =
  /^(?:[#-9]\uFE0F?\u20E3|[\u{10000}-\u{10FFFF}\u00A9\u00AE\u203C\u2049\u2122\u2139\u2190-\u21FF\u231A\u231B\u2328\u23CF\u23E9-\u23F3\u23F8-\u23FA\u24C2\u25AA\u25AB\u25B6\u25C0\u25FB-\u25FE\u2600-\u27BF\u2934\u2935\u2B05-\u2B07\u2B1B\u2B1C\u2B50\u2B55\u3030\u303D\u3297\u3299])+$/u;

/** A message of emoji alone ends with a full stop, which the apps on people's phones rely on. */
export const storedText = (text: string): string => (EMOJI.test(text) ? `${text}.` : text);
