/** Phones draw in their own time: there, a row is held longer than the last one takes to land. */
export const drawNow = (change: () => void): void => change();
