/** A copy in which one entry has gone to another place; both places are brought into the list. */
export function moveEntry<T>(list: readonly T[], from: number, to: number): T[] {
  const moved = [...list];
  const [entry] = moved.splice(from, 1);
  if (entry !== undefined) moved.splice(Math.max(0, to), 0, entry);
  return moved;
}

/** Where each row begins, and behind the last one where the list ends. */
export function rowTops(heights: readonly number[]): number[] {
  const tops = [0];
  for (const height of heights) tops.push((tops.at(-1) ?? 0) + height);
  return tops;
}

/**
 * The place that a dragged row would take if it were dropped with its upper edge at `top`: others give way once it
 * covers half of them.
 */
export function placeAt(heights: readonly number[], from: number, top: number): number {
  let place = 0;
  let edge = 0;
  for (let index = 0; index < heights.length; index++) {
    if (index === from) continue;
    const height = heights[index] ?? 0;
    if (top < edge + height / 2) break;
    edge += height;
    place++;
  }
  return place;
}

/** How far a row moves to make room while another is dragged from one place to the next. */
export function shiftOf(index: number, from: number, to: number, height: number): number {
  if (from < index && index <= to) return -height;
  if (to <= index && index < from) return height;
  return 0;
}

const EDGE = 72;
const FASTEST = 1.1;

/** Pixels per millisecond by which a list scrolls while something is held near one of its edges; up is negative. */
export function edgeSpeed(y: number, viewHeight: number): number {
  const edge = Math.min(EDGE, viewHeight / 4);
  const depth = y < edge ? y - edge : Math.max(0, y - (viewHeight - edge));
  return Math.max(-1, Math.min(1, depth / edge)) * FASTEST;
}

const STEP = 8;

/** The rows worth drawing: those in view, a screen more on either side, and some so that it seldom changes. */
export function rowsNear(tops: readonly number[], scroll: number, viewHeight: number): { first: number; last: number } {
  const first = tops.findLastIndex((top) => top <= scroll - viewHeight);
  const last = tops.findLastIndex((top) => top < scroll + 2 * viewHeight);
  return { first: Math.floor(Math.max(0, first) / STEP) * STEP, last: Math.ceil((last + 1) / STEP) * STEP };
}
