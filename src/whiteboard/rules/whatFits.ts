interface Room<Item> {
  /** What one takes of the room. */
  costOf: (item: Item) => number;
  most: number;
  /** The lowest come first. Without it, what takes least does. */
  rankOf?: (item: Item) => number;
}

/**
 * Whoever may draw may put any amount on a board. All that goes through it takes what fits, and leaves the rest, or the
 * page would stop for everybody. The very same list where all fits; of equals the last ones, which lie on top.
 */
export function whatFits<Item>(items: readonly Item[], { costOf, most, rankOf }: Room<Item>): readonly Item[] {
  const costs = Float64Array.from(items, costOf);
  if (costs.reduce((sum, cost) => sum + cost, 0) <= most) return items;
  const ranks = rankOf ? Float64Array.from(items, rankOf) : costs;
  const inTurn = Uint32Array.from(items, (_, at) => at).sort((a, b) => at(ranks, a) - at(ranks, b) || b - a);
  const fitting = new Set<number>();
  let left = most;
  for (const place of inTurn) {
    left -= at(costs, place);
    if (!(left >= 0)) break;
    fitting.add(place);
  }
  return items.filter((_, place) => fitting.has(place));
}

/** What can't be counted comes last. */
const at = (values: Float64Array, place: number): number => {
  const value = values[place] ?? Number.NaN;
  return Number.isNaN(value) ? Number.MAX_VALUE : value;
};
