import type { Find as FindData, Reads } from '../store/Data';
import { MOST_FOUND } from '../store/evidence';
import type { Find, Look, Plain } from './caller';
import { isLinked } from './people';

/**
 * Lets functions and queues, whose reads are asynchronous, use the same rules as the protocols:
 * `await askData(change, (look) => isReader(look, folderId, uid))`.
 * Whenever the rule asks for something new, that is read, and the rule starts again.
 */
export async function askData<T>(data: Reads, rule: (look: Look, find: Find) => T): Promise<T> {
  const known = new Map<string, unknown>();
  let missing: (() => Promise<unknown>) | undefined;
  const get = <V>(key: string, read: () => Promise<V>): V => {
    if (known.has(key)) return known.get(key) as V;
    missing = async () => known.set(key, await read());
    throw missing;
  };
  const look: Look = (path) => get(path, () => data.look(path));
  const find: Find = (collection, field, value) =>
    get<Plain[]>(JSON.stringify([collection, field, value]), async () => {
      const where: FindData['where'] = field ? [[field, '==', value]] : [];
      const found = await data.find({ collection, where, limit: MOST_FOUND });
      return found.map((each) => each.data);
    });

  for (;;) {
    try {
      return rule(look, find);
    } catch (reason) {
      if (reason !== missing || !missing) throw reason;
      await missing();
    }
  }
}

export const areLinked = (data: Reads, a: string, b: string): Promise<boolean> =>
  askData(data, (look, find) => isLinked(look, find, a, b));
