import { inOrder, learnFrom, pathsFor } from './candidates';
import { invalid } from './DocumentError';
import type { Database } from './database';
import { openFieldIndex } from './fieldIndex';
import { isWithin, placeOf } from './listenerPlaces';
import { type CompiledQuery, isName } from './queries';
import { Recent } from './Recent';
import { StoredDocument } from './StoredDocument';

type Row = [collection: string, id: string, fields: string, created: number, updated: number, writer: string | null];

/** What a search has to look at. */
export interface Candidates {
  /** All that can match, and others. They are read as far as they are asked for. */
  documents: Iterable<StoredDocument>;
  /** They come in the query's order. */
  isInOrder: boolean;
}

/** Documents on the disk. Those that were asked for last are in memory as well. */
export interface Collections {
  get(path: string): StoredDocument | null;
  candidates(query: CompiledQuery): Candidates;
  /** Those with the lowest ids, without a look at the others. */
  firstIn(path: string, most: number): StoredDocument[];
  /** Of all documents that lie below a document, however deep. */
  pathsBelow(path: string): string[];
  /** The stored texts of all documents that hold the part. */
  textsWith(part: string): Iterable<string>;
  /** Null removes. */
  store(path: string, document: StoredDocument | null): void;
  /** Changes the memory alone. */
  remember(path: string, document: StoredDocument | null): void;
  lastVersion(): number;
  storeVersion(version: number): void;
}

/** Read from the disk at a time. */
const PORTION = 500;

/** In letters. In memory, a document that somebody has looked at takes about six times as much. */
const MOST_IN_MEMORY = 16 * 1024 * 1024;
/** What a document costs beside its letters. */
const DOCUMENT = 300;

/** Of larger collections the ids aren't kept in memory. */
const SMALL = 5000;
const MOST_IDS = 500_000;
/** Sorting fewer takes no longer than a millisecond. */
const FEW = 1000;

const lastSlash = (path: string) => path.lastIndexOf('/');
const collectionOf = (path: string) => path.slice(0, lastSlash(path));
const lastPart = (path: string) => path.slice(lastSlash(path) + 1);

export function openCollections(database: Database): Collections {
  const { sql } = database;
  sql.exec(`
    CREATE TABLE IF NOT EXISTS documents (
      collection TEXT NOT NULL, id TEXT NOT NULL, collectionGroup TEXT NOT NULL, fields TEXT NOT NULL,
      created INTEGER NOT NULL, updated INTEGER NOT NULL, writer TEXT, PRIMARY KEY (collection, id)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS documentsByGroup ON documents (collectionGroup);
    CREATE TABLE IF NOT EXISTS documentVersion (one INTEGER PRIMARY KEY CHECK (one = 1), version INTEGER NOT NULL);
    INSERT OR IGNORE INTO documentVersion VALUES (1, 0)`);
  const columns = 'collection, id, fields, created, updated, writer';
  const selectOne = sql.prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id = ?`).raw();
  // To call SQLite takes longer than to read a document.
  const selectSome = sql
    .prepare(
      `SELECT collection, documents.id, fields, created, updated, writer FROM json_each(?) AS wanted
       CROSS JOIN documents ON collection = wanted.value ->> 0 AND documents.id = wanted.value ->> 1`,
    )
    .raw();
  const selectFirstIds = sql.prepare('SELECT id FROM documents WHERE collection = ? ORDER BY id LIMIT ?').raw();
  const selectInCollection = sql
    .prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id > ? ORDER BY id LIMIT ${PORTION}`)
    .raw();
  const selectInGroup = sql
    .prepare(
      `SELECT ${columns} FROM documents WHERE collectionGroup = ? AND (collection, id) > (?, ?)
       ORDER BY collection, id LIMIT ${PORTION}`,
    )
    .raw();
  // "0" follows "/": between the two lies all that is below a path.
  const selectBelow = sql.prepare(
    "SELECT collection || '/' || id FROM documents WHERE collection >= ? || '/' AND collection < ? || '0'",
  );
  const selectWith = sql
    .prepare(
      `SELECT ${columns} FROM documents WHERE (collection, id) > (?, ?) AND instr(fields, ?)
       ORDER BY collection, id LIMIT ${PORTION}`,
    )
    .raw();
  const replace = sql.prepare(
    `INSERT INTO documents VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET fields = excluded.fields, created = excluded.created, updated = excluded.updated, writer = excluded.writer`,
  );
  const remove = sql.prepare('DELETE FROM documents WHERE collection = ? AND id = ?');
  const selectVersion = sql.prepare('SELECT version FROM documentVersion');
  const updateVersion = sql.prepare('UPDATE documentVersion SET version = ?');

  const index = openFieldIndex(database);
  const recent = new Recent<StoredDocument>(MOST_IN_MEMORY, ({ text }) => text.length + DOCUMENT);
  /** The ids in each small collection; null: it isn't small. */
  const members = new Recent<Set<string> | null>(MOST_IDS, (ids) => (ids?.size ?? 0) + 1);

  const documentOf = ([collection, id, ...state]: Row) => new StoredDocument(`${collection}/${id}`, ...state);

  function take(row: Row): StoredDocument {
    const document = documentOf(row);
    recent.set(document.path, document);
    return document;
  }

  /** Null: it isn't there. Undefined: only the disk tells. */
  function inMemory(path: string): StoredDocument | null | undefined {
    return recent.get(path) ?? (members.get(collectionOf(path))?.has(lastPart(path)) === false ? null : undefined);
  }

  function get(path: string): StoredDocument | null {
    const held = inMemory(path);
    if (held !== undefined) return held;
    const row = selectOne.get(collectionOf(path), lastPart(path)) as Row | undefined;
    return row ? take(row) : null;
  }

  /** Leaves out what isn't there. */
  function getSome(paths: string[]): StoredDocument[] {
    const held = paths.map(inMemory);
    const wanted = paths.filter((_, i) => held[i] === undefined).map((path) => [collectionOf(path), lastPart(path)]);
    const read = new Map<string, StoredDocument>();
    for (const row of wanted.length ? (selectSome.all(JSON.stringify(wanted)) as Row[]) : []) {
      const document = take(row);
      read.set(document.path, document);
    }
    return paths.flatMap((path, i) => held[i] ?? read.get(path) ?? []);
  }

  function idsIn(collection: string): Set<string> | null {
    let ids = members.get(collection);
    if (ids === undefined) {
      const found = selectFirstIds.all(collection, SMALL + 1) as [string][];
      ids = found.length > SMALL ? null : new Set(found.map(([id]) => id));
      members.set(collection, ids);
    }
    return ids;
  }

  function remember(path: string, document: StoredDocument | null): void {
    if (document) recent.set(path, document);
    else recent.delete(path);
    const [collection, id] = [collectionOf(path), lastPart(path)];
    const ids = members.get(collection);
    if (!ids || ids.has(id) === !!document) return;
    if (document) ids.add(id);
    else ids.delete(id);
    members.set(collection, ids.size > SMALL ? null : ids);
  }

  function* documentsAt(paths: string[]): Iterable<StoredDocument> {
    for (let at = 0; at < paths.length; at += PORTION) yield* getSome(paths.slice(at, at + PORTION));
  }

  /** They don't stay in memory. */
  function* everyDocument(query: CompiledQuery): Iterable<StoredDocument> {
    let [collection, id] = ['', ''];
    for (let count = 0; ; count += PORTION) {
      if (count === SMALL) learnFrom(query, index);
      const rows = (
        query.isGroup ? selectInGroup.all(query.collection, collection, id) : selectInCollection.all(placeOf(query), id)
      ) as Row[];
      yield* rows.map(documentOf).filter(({ path }) => isWithin(path, query));
      if (rows.length < PORTION) return;
      [collection, id] = rows.at(-1) ?? ['', ''];
    }
  }

  function candidates(query: CompiledQuery): Candidates {
    const place = placeOf(query);
    const ids = query.isGroup ? null : idsIn(place);
    const all = ids && { documents: documentsAt([...ids].map((id) => `${place}/${id}`)), isInOrder: false };
    if (all && ids.size < FEW) return all;
    const found = (paths: string[]) => documentsAt(paths.filter((path) => isWithin(path, query)));
    const few = pathsFor(query, index, FEW);
    if (few) return { documents: found(few), isInOrder: false };
    const ordered = query.limit === undefined ? null : inOrder(query, index, getSome);
    if (ordered) return { documents: ordered, isInOrder: true };
    if (all) return all;
    const many = pathsFor(query, index, Number.POSITIVE_INFINITY);
    if (many) return { documents: found(many), isInOrder: false };
    const [first] = query.orderBy;
    const isInOrder = !query.isGroup && !!first && isName(first.field) && !first.isDescending;
    return { documents: everyDocument(query), isInOrder };
  }

  return {
    get,
    firstIn(path, most) {
      const ids = selectFirstIds.all(path, most) as [string][];
      return getSome(ids.map(([id]) => `${path}/${id}`));
    },
    candidates,
    pathsBelow: (path) => (selectBelow.raw().all(path, path) as [string][]).map(([below]) => below),
    *textsWith(part) {
      for (let [collection, id] = ['', '']; ; ) {
        const rows = selectWith.all(collection, id, part) as Row[];
        for (const [, , fields] of rows) yield fields;
        if (rows.length < PORTION) return;
        [collection, id] = rows.at(-1) ?? ['', ''];
      }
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
