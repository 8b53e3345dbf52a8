const HIGH = 2 ** 30;

/**
 * Or the engine makes room for all numbers below one that an object gets for a name: a few thousand times as much as for that
 * alone. Once there was one so large, it never does.
 */
export function withoutRoom<T extends object>(empty: T): T {
  const object = empty as Record<number, unknown>;
  object[HIGH] = true;
  delete object[HIGH];
  return empty;
}

/** For what shall have the names of `object`, where numbers come first. */
export function emptyLike<Value>(object: object): Record<string, Value> {
  for (const name in object) return /^\d/.test(name) ? withoutRoom({}) : {};
  return {};
}

/** Of each of many things that people have sent or stored. */
export function copyOf<T extends object>(object: T): T {
  const copy: T & { [HIGH]?: true } = { [HIGH]: true, ...object };
  delete copy[HIGH];
  return copy;
}
