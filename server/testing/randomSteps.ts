/**
 * `SEEDS=100-999` tries others for an hour, `SEEDS=107` one of them again. Without it they are the same each time, so that a
 * failure is about what was changed last.
 */
export function seedsOr(usual: string): number[] {
  const [first = 1, last = first] = (process.env.SEEDS ?? usual).split('-').map(Number);
  return Array.from({ length: last - first + 1 }, (_, n) => first + n);
}

/** Evenly spread whole numbers from 0 on, always the same for a seed. */
export function numbersFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below;
  };
}

/** Leaves out whatever the fault doesn't need. `findFault` gives the steps up to it. */
export async function shorten<Step, Fault extends { steps: Step[] }>(
  fault: Fault,
  findFault: (steps: Step[]) => Promise<Fault | null>,
): Promise<Fault> {
  let shortest = fault;
  for (let size = fault.steps.length - 1; size >= 1; size = Math.floor(size / 2))
    for (let at = 0; at + size < shortest.steps.length; ) {
      const found = await findFault(shortest.steps.toSpliced(at, size));
      if (found) shortest = found;
      else at += size;
    }
  return shortest;
}
