import { expect, test } from 'vitest';
import { randomCalls } from '../testing/randomCalls';
import { type Call, startSecretWorld } from '../testing/secretWorld';

const CALLS = 1000;

/**
 * `SEEDS=100-999` tries others for an hour, `SEEDS=107` one of them again. Without it they are the same each time, so that a
 * failure is about what was changed last.
 */
const [first = 1, last = first] = (process.env.SEEDS ?? '1-2').split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, n) => first + n);

interface Fault {
  calls: Call[];
  answers: string[];
  harm: string[];
}

/** Up to the first call whose answer tells a secret, or which changes something of others. */
async function findFault(calls: Call[]): Promise<Fault | null> {
  const worlds = [await startSecretWorld('short'), await startSecretWorld('long')];
  try {
    for (const [at, call] of calls.entries()) {
      const outcomes = [];
      for (const world of worlds) outcomes.push(await world.ask(call));
      const answers = [...new Set(outcomes.map(({ answer }) => answer))];
      const harm = [...new Set(outcomes.flatMap((outcome) => outcome.harm))];
      if (answers.length > 1 || harm.length) return { calls: calls.slice(0, at + 1), answers, harm };
    }
    return null;
  } finally {
    for (const world of worlds) await world.close();
  }
}

/** Leaves out whatever the fault doesn't need. */
async function shorten(fault: Fault): Promise<Fault> {
  let shortest = fault;
  for (let size = fault.calls.length - 1; size >= 1; size = Math.floor(size / 2))
    for (let at = 0; at + size < shortest.calls.length; ) {
      const found = await findFault(shortest.calls.toSpliced(at, size));
      if (found) shortest = found;
      else at += size;
    }
  return shortest;
}

const accountOf = ({ calls, answers, harm }: Fault) =>
  [
    ...calls.map(({ who, path, body }) => `${who} asks ${path} ${JSON.stringify(body)}`),
    ...answers.map((answer) => `${answers.length > 1 ? 'One of two answers, by the secret' : 'Answer'}: ${answer}`),
    ...harm.map((what) => `Harm: ${what}`),
  ].join('\n');

test.each(seeds)('outsiders find out and change nothing, whatever they ask (seed %i)', async (seed) => {
  const calls = randomCalls(seed);
  const fault = await findFault(Array.from({ length: CALLS }, () => calls.next().value));
  if (fault) expect.fail(accountOf(await shorten(fault)));
});
