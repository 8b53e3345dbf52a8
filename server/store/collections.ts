import { invalid } from './DocumentError';
import type { Database } from './database';
import type { Query } from './queries';
import { StoredDocument } from './StoredDocument';

interface Collection {
  documents: Map<string, StoredDocument>;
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
  all(query: Pick<Query, 'parent' | 'collection' | 'isGroup'>): Iterable<StoredDocument>;
  /** Null removes. */
  store(path: string, document: StoredDocument | null): void;
  /** Changes the memory alone. */
  remember(path: string, document: StoredDocument | null): void;
  lastVersion(): number;
  storeVersion(version: number): void;
}

const lastSlash = (path: string) => path.lastIndexOf('/');
const collectionOf = (path: string) => path.slice(0, lastSlash(path));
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
  const selectCollection = sql.prepare(`SELECT ${columns} FROM documents WHERE collection = ?`);
  const selectGroup = sql.prepare(`SELECT ${columns} FROM documents WHERE collectionGroup = ?`);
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
      collection = { documents: new Map(), isWhole: group.isWhole };
      group.collections.set(path, collection);
    }
    return collection;
  }

  /** What is in memory already stays: others may compare by identity. */
  function take(rows: unknown[]): void {
    for (const row of rows as Row[]) {
      const { documents } = open(row.collection);
      const path = `${row.collection}/${row.id}`;
      if (!documents.has(row.id))
        documents.set(row.id, new StoredDocument(path, row.fields, row.created, row.updated, row.writer));
    }
  }

  function wholeCollection(path: string): Collection {
    const collection = open(path);
    if (!collection.isWhole) take(selectCollection.all(path));
    collection.isWhole = true;
    return collection;
  }

  function* wholeGroup(name: string, parent: string): Iterable<StoredDocument> {
    const group = groupOf(name);
    if (!group.isWhole) {
      take(selectGroup.all(name));
      for (const collection of group.collections.values()) collection.isWhole = true;
      group.isWhole = true;
    }
    for (const [path, { documents }] of group.collections)
      if (!parent || path.startsWith(`${parent}/`)) yield* documents.values();
  }

  function remember(path: string, document: StoredDocument | null): void {
    const { documents } = open(collectionOf(path));
    if (document) documents.set(lastPart(path), document);
    else documents.delete(lastPart(path));
  }

  return {
    get(path) {
      const [collection, id] = [collectionOf(path), lastPart(path)];
      const held = inMemory(collection)?.documents.get(id);
      if (held || inMemory(collection)?.isWhole) return held ?? null;
      const row = selectOne.get(collection, id);
      if (row) take([row]);
      return inMemory(collection)?.documents.get(id) ?? null;
    },
    all({ parent, collection, isGroup }) {
      if (isGroup) return wholeGroup(collection, parent);
      return wholeCollection(parent ? `${parent}/${collection}` : collection).documents.values();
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
