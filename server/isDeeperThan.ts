/** Whoever walks through what clients sent would run out of stack. Ends at the first place that is too deep. */
export function isDeeperThan(levels: number, value: unknown): boolean {
  if (!value || typeof value !== 'object') return false;
  return levels === 0 || Object.values(value).some((each) => isDeeperThan(levels - 1, each));
}
