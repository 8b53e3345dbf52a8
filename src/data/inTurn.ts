/**
 * Makes a queue of its own: work given to it starts when all earlier work has ended, failed or not. For values that
 * are read, changed and written back.
 */
export function makeTurns(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}

/** A queue for each name. */
export function makeTurnsByName(): <T>(name: string, work: () => Promise<T>) => Promise<T> {
  const last = new Map<string, Promise<unknown>>();
  return async (name, work) => {
    const result = (last.get(name) ?? Promise.resolve()).then(work);
    const ending = result.catch(() => {});
    last.set(name, ending);
    try {
      return await result;
    } finally {
      if (last.get(name) === ending) last.delete(name);
    }
  };
}
