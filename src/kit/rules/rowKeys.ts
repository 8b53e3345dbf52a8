/**
 * Keys for rows that are drawn anew with each letter. A record that stays keeps its row, and with it the focus; a new
 * one takes over a row that has become free, which is less work than to make one. Not while that may have the focus,
 * which would jump to any record.
 */
export function rowKeys(
  ids: readonly string[],
  before: ReadonlyMap<string, number>,
  { takesOver }: { takesOver: boolean },
): Map<string, number> {
  const taken = new Set(ids.map((id) => before.get(id)));
  let free = takesOver ? -1 : Math.max(-1, ...before.values());
  const nextFree = () => {
    do free++;
    while (taken.has(free));
    return free;
  };
  return new Map(ids.map((id) => [id, before.get(id) ?? nextFree()]));
}
