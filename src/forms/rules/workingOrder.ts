/**
 * The person's own order of a list that its owner may have changed meanwhile: what is gone leaves it, what is new
 * stands at the end. A list that has grown, as when it has just been loaded, comes in its owner's order.
 */
export function workingOrder<Row extends { id: string | number }>(order: readonly Row[], items: readonly Row[]): Row[] {
  if (items.length > order.length) return [...items];
  const left = new Map(items.map((item) => [item.id, item]));
  const kept = order.flatMap(({ id }) => {
    const item = left.get(id);
    left.delete(id);
    return item ?? [];
  });
  return [...kept, ...left.values()];
}
