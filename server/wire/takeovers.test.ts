/*
 * Takes random steps in a new account world for each seed, and fails with the account of what led
 * to harm, once `shorten` has worked on the steps.
 */
import { expect, test } from 'vitest';
import { startAccountWorld } from '../testing/accountWorld';
import { numbersFrom, seedsOr, shorten } from '../testing/randomSteps';

const STEPS = 300;

interface Fault {
  steps: number[];
  account: string;
}

/**
 * Starts a world of its own for each call, so that `shorten` can try other lists without traces of
 * earlier ones.
 */
async function findFault(steps: number[]): Promise<Fault | null> {
  const world = await startAccountWorld();
  const account: string[] = [];
  try {
    for (const [at, step] of steps.entries()) {
      const { log, harm } = await world.take(step);
      account.push(...log);
      // Later steps had no part in it: harm at index 4 keeps five steps.
      if (harm.length) return { steps: steps.slice(0, at + 1), account: [...account, ...harm].join('\n') };
    }
    return null;
  } finally {
    await world.close();
  }
}

test.each(seedsOr('1-2'))(
  'nobody gets into somebody else’s account, or keeps a foot in its door (seed %i)',
  async (seed) => {
    const below = numbersFrom(seed);
    const fault = await findFault(Array.from({ length: STEPS }, () => below(2 ** 32)));
    if (fault) expect.fail((await shorten(fault, findFault)).account);
  },
);
