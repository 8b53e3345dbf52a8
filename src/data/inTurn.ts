/**
 * Makes a queue of its own: work given to it starts when all earlier work has ended, failed or not. For values that
 * are read, changed and written back.
 */
export function makeTurns(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const mine = last.then(work);
    last = mine.catch(() => {});
    return mine;
  };
}
