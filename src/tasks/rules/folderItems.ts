interface Known {
  id: string;
}

/**
 * A folder's items as the backend gave them, with what the person has changed since. The client store holds only
 * some of them: `before` and `now` are its items of the folder, at the time of reading and at present.
 */
export function withOwnChanges<T extends Known>(read: readonly T[], before: readonly T[], now: readonly T[]): T[] {
  const present = new Map(now.map((item) => [item.id, item]));
  const known = new Set([...read, ...before].map(({ id }) => id));
  const isGone = ({ id }: T) => !present.has(id) && before.some((item) => item.id === id);
  const added = now.filter(({ id }) => !known.has(id));
  return [...added.reverse(), ...read.filter((item) => !isGone(item)).map((item) => present.get(item.id) ?? item)];
}
