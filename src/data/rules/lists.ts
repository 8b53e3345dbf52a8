export function chunkArrayIntoSmallerChunks<T>(list: readonly T[], size: number): T[][] {
  const length = Math.max(1, Math.floor(size));
  return Array.from({ length: Math.ceil(list.length / length) }, (_, at) => list.slice(at * length, (at + 1) * length));
}

/** The very same items in the same order, however alike others may be. */
export const isSameList = (one: readonly unknown[] | undefined, other: readonly unknown[]): boolean =>
  one?.length === other.length && other.every((item, at) => item === one[at]);
