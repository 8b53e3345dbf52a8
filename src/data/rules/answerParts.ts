/** Ends each entry. Within a text the quotes would be escaped, and a field of that name would hold a map. */
const END_OF_ENTRY = /"readTime":\s*"[^"]*"\s*}\s*,/g;

/** The answer to a query, which is a list in JSON, as several lists of about so many letters. */
export function answerParts(answer: string, letters: number): string[] {
  const parts: string[] = [];
  const ends = new RegExp(END_OF_ENTRY);
  let start = answer.indexOf('[') + 1;
  for (;;) {
    ends.lastIndex = start + letters;
    if (!ends.test(answer)) return [...parts, `[${answer.slice(start)}`];
    parts.push(`[${answer.slice(start, ends.lastIndex - 1)}]`);
    start = ends.lastIndex;
  }
}
