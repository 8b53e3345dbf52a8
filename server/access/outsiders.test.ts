/*
 * Puts the same random calls to two worlds that differ in a secret, and fails once their answers
 * differ or a call does harm. The calls that led there are then shortened by running them through
 * the same search, and told as text.
 */
import { expect, test } from 'vitest';
import { randomCalls } from '../testing/randomCalls';
import { seedsOr, shorten } from '../testing/randomSteps';
import { type Call, startSecretWorld } from '../testing/secretWorld';

const CALLS = 1000;

interface Fault {
  steps: Call[];
  answers: string[];
  harm: string[];
}

/** Up to the first call whose answer tells a secret, or which changes something of others. */
async function findFault(calls: Call[]): Promise<Fault | null> {
  // Each run has worlds of its own, so a shortened list of calls meets nothing left by an earlier
  // run.
  const worlds = [await startSecretWorld('short'), await startSecretWorld('long')];
  try {
    for (const [at, call] of calls.entries()) {
      const outcomes = [];
      for (const world of worlds) outcomes.push(await world.ask(call));
      // Equal answers fall into one, so two left over mean that the secret shows.
      const answers = [...new Set(outcomes.map(({ answer }) => answer))];
      const harm = [...new Set(outcomes.flatMap((outcome) => outcome.harm))];
      if (answers.length > 1 || harm.length) return { steps: calls.slice(0, at + 1), answers, harm };
    }
    return null;
  } finally {
    for (const world of worlds) await world.close();
  }
}

const accountOf = ({ steps, answers, harm }: Fault) =>
  [
    ...steps.map(({ who, path, body }) => `${who} asks ${path} ${JSON.stringify(body)}`),
    ...answers.map((answer) => `${answers.length > 1 ? 'One of two answers, by the secret' : 'Answer'}: ${answer}`),
    ...harm.map((what) => `Harm: ${what}`),
  ].join('\n');

test.each(seedsOr('1-2'))('outsiders find out and change nothing, whatever they ask (seed %i)', async (seed) => {
  const calls = randomCalls(seed);
  const fault = await findFault(Array.from({ length: CALLS }, () => calls.next().value));
  if (fault) expect.fail(accountOf(await shorten(fault, findFault)));
});
