import { isDeepStrictEqual } from 'node:util';
import type { Change, Data, Find, Found, Reads } from './Data';
import type { Database } from './database';
import { type Documents, newDocumentId } from './documents';
import type { HeldResult } from './HeldResult';
import { compileQuery } from './queries';
import { isSameState, type StoredDocument } from './StoredDocument';
import { inSlices, letOthersIn, type Sliced } from './slices';
import type { Tree } from './tree';
import { toFields, toPlain, toValue } from './values';
import type { Write } from './writes';

/** At least one of those that get in each other's way succeeds each time; more tries mean a fault. */
const MOST_TRIES = 1000;

interface Stores {
  database: Database;
  documents: Documents;
  tree: Tree;
}

/** What functions and queues see of this process's own stores. `held` has what is found for somebody's request. */
export function openLocalData({ database, documents, tree }: Stores, held?: HeldResult): Data {
  const readsNoting = (note: (isAsItWas: () => boolean) => void): Reads => ({
    async read(path) {
      await letOthersIn();
      const document = documents.get(path);
      note(() => isSameState(documents.get(path), document));
      return document && toPlain(document.fields);
    },
    async find(query) {
      const compiled = compileFind(query);
      const begin = () => documents.search(compiled);
      // Many may be begun at once.
      await letOthersIn();
      const found = await (held ? held.find(begin) : inSlices(begin()));
      note(() => isSameList(found, documents.find(compiled)));
      return inSlices(allFound(found), held?.network);
    },
    async readTree(path) {
      await letOthersIn();
      const value = tree.get(path);
      note(() => isDeepStrictEqual(tree.get(path), value));
      return value;
    },
  });

  return {
    ...readsNoting(() => {}),
    clearTree: tree.clear,
    async change<T>(work: (change: Change) => Promise<T>, writer?: string): Promise<T> {
      for (let tries = 0; tries < MOST_TRIES; tries++) {
        const checks: (() => boolean)[] = [];
        const writes: Write[] = [];
        const branches: Record<string, unknown>[] = [];
        const result = await work({ ...readsNoting((check) => checks.push(check)), ...changesInto(writes, branches) });
        const isValid = () => checks.every((isAsItWas) => isAsItWas());
        const store = () => {
          if (!isValid()) return false;
          for (const branch of branches) tree.update(tree.prepare(branch));
          documents.commit(writes, { writer });
          return true;
        };
        if (writes.length || branches.length ? await database.writeSoon(store) : isValid()) return result;
      }
      throw new Error('What a change had read was changed again and again');
    },
  };
}

function changesInto(writes: Write[], branches: Record<string, unknown>[]): Omit<Change, keyof Reads> {
  return {
    add(collection, fields) {
      const id = newDocumentId();
      writes.push({ kind: 'set', path: `${collection}/${id}`, fields: toFields(fields), mustBe: { exists: false } });
      return id;
    },
    set: (path, fields) => void writes.push({ kind: 'set', path, fields: toFields(fields) }),
    merge(path, fields) {
      const mask = Object.keys(fields).map((name) => [name]);
      writes.push({ kind: 'set', path, fields: toFields(fields), mask });
    },
    remove: (path) => void writes.push({ kind: 'delete', path }),
    setTree: (path, value) => void branches.push({ [path]: value }),
  };
}

/** A search as functions, queues and access rules put it. */
export function compileFind({ collection, isGroup, where = [], orderBy, limit }: Find) {
  const slash = collection.lastIndexOf('/');
  return compileQuery({
    parent: collection.slice(0, Math.max(slash, 0)),
    collection: collection.slice(slash + 1),
    isGroup,
    filter: { all: where.map(([field, test, value]) => ({ field: [field], test, value: toValue(value) })) },
    orderBy: orderBy && [{ field: [orderBy[0]], isDescending: orderBy[1] === 'desc' }],
    limit,
  });
}

/** Read anew for each caller, who may change what it gets. */
function* allFound(documents: StoredDocument[]): Sliced<Found[]> {
  const all: Found[] = [];
  for (const { id, path, fields } of documents) {
    all.push({ id, path, data: toPlain(fields) });
    yield;
  }
  return all;
}

const isSameList = (a: StoredDocument[], b: StoredDocument[]) =>
  a.length === b.length && a.every((each, i) => isSameState(each, b[i]));
