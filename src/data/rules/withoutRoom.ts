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

/** Where they are, they come first. */
function hasNumbers(object: object): boolean {
  for (const name in object) return /^\d/.test(name);
  return false;
}

/** For what shall have the names of `object`. */
export const emptyLike = <Value>(object: object): Record<string, Value> => (hasNumbers(object) ? withoutRoom({}) : {});

/**
 * An object that gets dozens of fields one by one takes three times the memory, and the engine finds each of them slowly. But of
 * more than usual records have, it takes five times as long where they come at once: anybody may name them as nobody did before.
 */
const isWide = (object: object): boolean => Object.keys(object).length > 100;

/** The same names with other values. */
export function withValues<From, To>(object: Record<string, From>, change: (value: From) => To): Record<string, To> {
  const made = (isWide(object) || hasNumbers(object) ? emptyLike(object) : { ...object }) as Record<string, To>;
  for (const name in object) made[name] = change(object[name] as From);
  return made;
}

/** Of each of many things that people have sent or stored. `more` fields are found as quickly as these if they come with them. */
export function copyOf<T extends object, More extends object = object>(object: T, more?: More): T & More {
  if (isWide(object)) return Object.assign(withoutRoom({}), object, more as More);
  const copy: T & More & { [HIGH]?: true } = { [HIGH]: true, ...object, ...(more as More) };
  delete copy[HIGH];
  return copy;
}
