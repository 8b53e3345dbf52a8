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
