import { Refusal } from './Refusal';

/** As many as a browser sends at once. */
const MOST_AT_ONCE = 6;
/** Far more than any device sends before it is answered. Whoever hangs up leaves a request behind, too. */
const MOST_WAITING = 1000;

/** Those who wait, for each person who has sent so many. */
const lines = new Map<string, { running: number; waiting: (() => void)[] }>();

/**
 * Whoever asks for much at once keeps only themself waiting. Each request may be large and hold a large result, and
 * hundreds would fill the memory: so `work` also reads the request.
 */
export async function inLine<T>(
  person: string,
  work: () => Promise<T>,
  { atOnce = MOST_AT_ONCE, waiting = MOST_WAITING } = {},
): Promise<T> {
  const line = lines.get(person) ?? { running: 0, waiting: [] };
  lines.set(person, line);
  if (line.running < atOnce) line.running += 1;
  else if (line.waiting.length >= waiting) throw new Refusal(429, 'Too many requests wait already');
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

/** As many as there are threads for files. */
const PIECES = { atOnce: 4, waiting: Number.POSITIVE_INFINITY };

/**
 * For each piece of a file or a long request. The system hands over one new connection in each round of the event loop: with
 * hundreds of pieces in each, others would wait for seconds until they are let in.
 */
export const takePiece = <T>(network: string, work: () => Promise<T>): Promise<T> =>
  inLine(`pieces for ${network}`, work, PIECES);
