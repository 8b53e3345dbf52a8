/** Where two lists differ: between what they begin with alike and what they end with alike. */
export interface ChangedPart {
  start: number;
  /** How many follow it in both. */
  after: number;
}

export function changedPart<Item>(
  old: readonly Item[],
  now: readonly Item[],
  isSame: (a?: Item, b?: Item) => boolean = Object.is,
): ChangedPart {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && isSame(old[start], now[start])) start++;
  let after = 0;
  while (after < shorter - start && isSame(old.at(-1 - after), now.at(-1 - after))) after++;
  return { start, after };
}
