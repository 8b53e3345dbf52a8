export interface Tile {
  column: number;
  top: number;
}

/** Each picture below the shortest column so far, in their order. */
export function wallOf(heights: readonly number[], columns: number): { tiles: Tile[]; height: number } {
  const ends = Array.from({ length: columns }, () => 0);
  const tiles = heights.map((height) => {
    const top = Math.min(...ends);
    const column = ends.indexOf(top);
    ends[column] = top + height;
    return { column, top };
  });
  return { tiles, height: Math.max(...ends) };
}
