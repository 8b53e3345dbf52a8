import { invalid } from './DocumentError';
import type { Database } from './database';
import { KeptOrders } from './KeptOrders';
import type { CompiledQuery, Query } from './queries';
import { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';

interface Collection {
  documents: Map<string, StoredDocument>;
  orders: KeptOrders;
  /** Everything on the disk is in `documents`, not only what was asked for by name. */
  isWhole: boolean;
}

interface Row {
  collection: string;
  id: string;
  fields: string;
  created: number;
  updated: number;
  writer: string | null;
}

/** Documents by collection. They are read from the disk when first needed and then stay in memory. */
export interface Collections {
  get(path: string): StoredDocument | null;
  /** As they stand when the work ends, whatever changes afterwards. */
  all(query: Pick<Query, 'parent' | 'collection' | 'isGroup'>): Sliced<StoredDocument[]>;
  /** Those with the lowest ids, without a look at the others. */
  firstIn(path: string, most: number): StoredDocument[];
  /** Of all documents that lie below a document, however deep. */
  pathsBelow(path: string): string[];
  /** The stored texts of all documents that hold the part. */
  textsWith(part: string): Iterable<string>;
  /** A whole collection in the query's order, if that is known without sorting it. */
  inOrder(query: CompiledQuery): Sliced<Iterable<StoredDocument> | null>;
  /** Null removes. */
  store(path: string, document: StoredDocument | null): void;
  /** Changes the memory alone. */
  remember(path: string, document: StoredDocument | null): void;
  lastVersion(): number;
  storeVersion(version: number): void;
}

/** Read from the disk at a time. */
const PORTION = 500;

const lastSlash = (path: string) => path.lastIndexOf('/');
const collectionOf = (path: string) => path.slice(0, lastSlash(path));
const pathOf = ({ parent, collection }: Pick<Query, 'parent' | 'collection'>) =>
  parent ? `${parent}/${collection}` : collection;
const lastPart = (path: string) => path.slice(lastSlash(path) + 1);

export function openCollections({ sql }: Database): Collections {
  sql.exec(`
    CREATE TABLE IF NOT EXISTS documents (
      collection TEXT NOT NULL, id TEXT NOT NULL, collectionGroup TEXT NOT NULL, fields TEXT NOT NULL,
      created INTEGER NOT NULL, updated INTEGER NOT NULL, writer TEXT, PRIMARY KEY (collection, id)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS documentsByGroup ON documents (collectionGroup);
    CREATE TABLE IF NOT EXISTS documentVersion (one INTEGER PRIMARY KEY CHECK (one = 1), version INTEGER NOT NULL);
    INSERT OR IGNORE INTO documentVersion VALUES (1, 0)`);
  const columns = 'collection, id, fields, created, updated, writer';
  const selectOne = sql.prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id = ?`);
  const selectFirstIds = sql.prepare('SELECT id FROM documents WHERE collection = ? ORDER BY id LIMIT ?').raw();
  const selectInCollection = sql.prepare(
    `SELECT ${columns} FROM documents WHERE collection = ? AND id > ? ORDER BY id LIMIT ${PORTION}`,
  );
  const selectInGroup = sql.prepare(
    `SELECT ${columns} FROM documents WHERE collectionGroup = ? AND (collection, id) > (?, ?)
     ORDER BY collection, id LIMIT ${PORTION}`,
  );
  // "0" follows "/": between the two lies all that is below a path.
  const selectBelow = sql.prepare(
    "SELECT collection || '/' || id FROM documents WHERE collection >= ? || '/' AND collection < ? || '0'",
  );
  const selectWith = sql.prepare(
    `SELECT ${columns} FROM documents WHERE (collection, id) > (?, ?) AND instr(fields, ?)
     ORDER BY collection, id LIMIT ${PORTION}`,
  );
  const replace = sql.prepare(`INSERT OR REPLACE INTO documents VALUES (?, ?, ?, ?, ?, ?, ?)`);
  const remove = sql.prepare('DELETE FROM documents WHERE collection = ? AND id = ?');
  const selectVersion = sql.prepare('SELECT version FROM documentVersion');
  const updateVersion = sql.prepare('UPDATE documentVersion SET version = ?');

  const groups = new Map<string, { isWhole: boolean; collections: Map<string, Collection> }>();

  function groupOf(name: string) {
    const group = groups.get(name) ?? { isWhole: false, collections: new Map() };
    groups.set(name, group);
    return group;
  }

  const inMemory = (path: string) => groups.get(lastPart(path))?.collections.get(path);

  function open(path: string): Collection {
    const group = groupOf(lastPart(path));
    let collection = group.collections.get(path);
    if (!collection) {
      const documents = new Map<string, StoredDocument>();
      collection = { documents, orders: new KeptOrders(documents), isWhole: group.isWhole };
      group.collections.set(path, collection);
    }
    return collection;
  }

  /** What is in memory already stays: others may compare by identity. */
  function take(rows: Row[]): void {
    for (const row of rows) {
      const { documents } = open(row.collection);
      const path = `${row.collection}/${row.id}`;
      if (!documents.has(row.id))
        documents.set(row.id, new StoredDocument(path, row.fields, row.created, row.updated, row.writer));
    }
  }

  /** Takes all rows that `next` gives. What is written meanwhile is in memory already, wherever it lies. */
  function* takeAll(next: (last: Row | undefined) => unknown[]): Sliced<void> {
    for (let last: Row | undefined; ; yield) {
      const rows = next(last) as Row[];
      take(rows);
      if (rows.length < PORTION) return;
      last = rows.at(-1);
    }
  }

  function* wholeCollection(path: string): Sliced<Collection> {
    const collection = open(path);
    if (!collection.isWhole) yield* takeAll((last) => selectInCollection.all(path, last?.id ?? ''));
    collection.isWhole = true;
    return collection;
  }

  function* wholeGroup(name: string, parent: string): Sliced<StoredDocument[]> {
    const group = groupOf(name);
    if (!group.isWhole) {
      yield* takeAll((last) => selectInGroup.all(name, last?.collection ?? '', last?.id ?? ''));
      for (const collection of group.collections.values()) collection.isWhole = true;
      group.isWhole = true;
    }
    const collections = [...group.collections].filter(([path]) => !parent || path.startsWith(`${parent}/`));
    return collections.flatMap(([, { documents }]) => [...documents.values()]);
  }

  function remember(path: string, document: StoredDocument | null): void {
    const { documents, orders } = open(collectionOf(path));
    const id = lastPart(path);
    if (document) documents.set(id, document);
    else documents.delete(id);
    orders.noteChange(id);
  }

  function get(path: string): StoredDocument | null {
    const [collection, id] = [collectionOf(path), lastPart(path)];
    const held = inMemory(collection)?.documents.get(id);
    if (held || inMemory(collection)?.isWhole) return held ?? null;
    const row = selectOne.get(collection, id) as Row | undefined;
    if (row) take([row]);
    return inMemory(collection)?.documents.get(id) ?? null;
  }

  return {
    get,
    firstIn(path, most) {
      const ids = selectFirstIds.all(path, most) as [string][];
      return ids.flatMap(([id]) => get(`${path}/${id}`) ?? []);
    },
    *all(query) {
      if (query.isGroup) return yield* wholeGroup(query.collection, query.parent);
      const { documents } = yield* wholeCollection(pathOf(query));
      return [...documents.values()];
    },
    pathsBelow: (path) => (selectBelow.raw().all(path, path) as [string][]).map(([below]) => below),
    *textsWith(part) {
      for (let last: Row | undefined; ; ) {
        const rows = selectWith.all(last?.collection ?? '', last?.id ?? '', part) as Row[];
        for (const { fields } of rows) yield fields;
        if (rows.length < PORTION) return;
        last = rows.at(-1);
      }
    },
    *inOrder(query) {
      return query.isGroup ? null : (yield* wholeCollection(pathOf(query))).orders.documentsFor(query);
    },
    store(path, document) {
      const [collection, id] = [collectionOf(path), lastPart(path)];
      // SQLite would give it back as another path: cut off at the null, or with broken letters replaced.
      if (path.includes('\0') || !path.isWellFormed()) throw invalid('An id holds letters that can not be stored');
      if (document) {
        const { text, created, updated, writer } = document;
        replace.run(collection, id, lastPart(collection), text, created, updated, writer);
      } else {
        remove.run(collection, id);
      }
      remember(path, document);
    },
    remember,
    lastVersion: () => (selectVersion.get() as { version: number }).version,
    storeVersion: (version) => void updateVersion.run(version),
  };
}
