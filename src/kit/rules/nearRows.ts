/** Where each row begins, and behind the last one where the list ends. */
export function rowTops(heights: readonly number[]): number[] {
  const tops = [0];
  let top = 0;
  for (const height of heights) {
    top += height;
    tops.push(top);
  }
  return tops;
}

/** Something always stands above a list. */
const MOST_OF_WINDOW = 0.8;

/** Before anything has been measured: the rows that a window can show. Those around them may follow. */
export const firstRows = (window: number, rowHeight: number) => ({
  first: 0,
  last: Math.floor((MOST_OF_WINDOW * window) / rowHeight),
});

const STEP = 4;

/** The rows worth drawing: those in view, half a screen more on either side, and some so that it seldom changes. */
export function rowsNear(tops: readonly number[], scroll: number, viewHeight: number): { first: number; last: number } {
  const first = tops.findLastIndex((top) => top <= scroll - viewHeight / 2);
  const last = tops.findLastIndex((top) => top < scroll + 1.5 * viewHeight);
  return { first: Math.floor(Math.max(0, first) / STEP) * STEP, last: Math.ceil((last + 1) / STEP) * STEP - 1 };
}
