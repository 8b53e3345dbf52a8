/** As many as a browser sends at once. */
const MOST_AT_ONCE = 6;

/** Those who wait, for each person who has sent so many. */
const lines = new Map<string, { running: number; waiting: (() => void)[] }>();

/**
 * Whoever asks for much at once keeps only themself waiting. Each request may be large and hold a large result, and
 * hundreds would fill the memory: so `work` also reads the request.
 */
export async function inLine<T>(person: string, work: () => Promise<T>, most = MOST_AT_ONCE): Promise<T> {
  const line = lines.get(person) ?? { running: 0, waiting: [] };
  lines.set(person, line);
  if (line.running < most) line.running += 1;
  else await new Promise<void>((start) => line.waiting.push(start));
  try {
    return await work();
  } finally {
    const next = line.waiting.shift();
    if (next) next();
    else line.running -= 1;
    if (!line.running) lines.delete(person);
  }
}
