import { inOrder, learnFrom, pathsFor } from './candidates';
import { invalid } from './DocumentError';
import type { Database } from './database';
import { openFieldIndex } from './fieldIndex';
import { isWithin, placeOf } from './listenerPlaces';
import type { Moment } from './Moment';
import { Portion } from './Portion';
import { type CompiledQuery, isName } from './queries';
import { Recent } from './Recent';
import { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';
import { compareText } from './values';
import { type WholeCollection, WholeCollections } from './WholeCollections';

type Row = [collection: string, id: string, fields: string, created: number, updated: number, writer: string | null];

/** What a search has to look at. */
export interface Candidates {
  /** All that can match, and others. They are read as far as they are asked for. */
  documents: Iterable<StoredDocument>;
  /** They come in the query's order. */
  isInOrder: boolean;
}

/** Documents on the disk. Those that were asked for last are in memory as well, most collections as a whole. */
export interface Collections {
  get(path: string): StoredDocument | null;
  /** As they were when `moment` began, which is when this ends. */
  candidates(query: CompiledQuery, moment: Moment): Sliced<Candidates>;
  /** Those with the lowest ids, without a look at the others. They are read as far as they are asked for. */
  firstIn(path: string, most: number): Iterable<StoredDocument>;
  /** Of all documents that lie below a document, however deep. */
  pathsBelow(path: string): string[];
  /** The stored texts of all documents that hold the part; of others "", so that a long search can be interrupted. */
  textsWith(part: string): Iterable<string>;
  /** Null removes. */
  store(path: string, before: StoredDocument | null, after: StoredDocument | null): void;
  /** Changes the memory alone. */
  remember(path: string, document: StoredDocument | null): void;
  lastVersion(): number;
  storeVersion(version: number): void;
}

/** Searched for a part at a time. */
const FEW_TEXTS = 50;

/** By the weights of documents that belong to no collection in memory. */
const MOST_IN_MEMORY = 8 * 1024 * 1024;

/** To look at fewer takes no longer than to ask an index. */
const FEW = 1000;
/** To look at more is worth an index. */
const MANY = 5000;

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
    .prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id > ? ORDER BY id LIMIT ?`)
    .raw();
  const selectInGroup = sql
    .prepare(
      `SELECT ${columns} FROM documents WHERE collectionGroup = ? AND (collection, id) > (?, ?)
       ORDER BY collection, id LIMIT ?`,
    )
    .raw();
  // "0" follows "/": between the two lies all that is below a path.
  const selectBelow = sql.prepare(
    "SELECT collection || '/' || id FROM documents WHERE collection >= ? || '/' AND collection < ? || '0'",
  );
  const selectWith = sql
    .prepare(
      `SELECT collection, id, iif(instr(fields, ?), fields, '') FROM documents WHERE (collection, id) > (?, ?)
       ORDER BY collection, id LIMIT ${FEW_TEXTS}`,
    )
    .raw();
  const replace = sql.prepare(
    `INSERT INTO documents VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET fields = excluded.fields, created = excluded.created, updated = excluded.updated, writer = excluded.writer`,
  );
  const remove = sql.prepare('DELETE FROM documents WHERE collection = ? AND id = ?');
  const selectVersion = sql.prepare('SELECT version FROM documentVersion');
  const updateVersion = sql.prepare('UPDATE documentVersion SET version = ?');

  const lastVersion = () => (selectVersion.get() as { version: number }).version;
  const index = openFieldIndex(database, lastVersion());
  const recent = new Recent<StoredDocument>(MOST_IN_MEMORY, ({ weight }) => weight);
  const wholes = new WholeCollections((place, last, most) =>
    (selectInCollection.all(place, last, most) as Row[]).map(documentOf),
  );

  const documentOf = ([collection, id, ...state]: Row) => new StoredDocument(`${collection}/${id}`, ...state);

  function take(row: Row): StoredDocument {
    const document = documentOf(row);
    recent.set(document.path, document);
    return document;
  }

  /** Null: it isn't there. Undefined: only the disk tells. */
  function inMemory(path: string): StoredDocument | null | undefined {
    const whole = wholes.get(collectionOf(path));
    return whole ? (whole.documents.get(lastPart(path)) ?? null) : recent.get(path);
  }

  function get(path: string): StoredDocument | null {
    const held = inMemory(path);
    if (held !== undefined) return held;
    const row = selectOne.get(collectionOf(path), lastPart(path)) as Row | undefined;
    return row ? take(row) : null;
  }

  /** Leaves out what isn't there. */
  function getSome(paths: string[], moment?: Moment): StoredDocument[] {
    const held = paths.map((path) => {
      const before = moment?.get(path);
      return before === undefined ? inMemory(path) : before;
    });
    const wanted = paths.filter((_, i) => held[i] === undefined).map((path) => [collectionOf(path), lastPart(path)]);
    const read = new Map<string, StoredDocument>();
    for (const row of wanted.length ? (selectSome.all(JSON.stringify(wanted)) as Row[]) : []) {
      const document = take(row);
      read.set(document.path, document);
    }
    return paths.flatMap((path, i) => held[i] ?? read.get(path) ?? []);
  }

  function remember(path: string, document: StoredDocument | null): void {
    if (!wholes.remember(collectionOf(path), lastPart(path), document) && document) recent.set(path, document);
    else recent.delete(path);
  }

  function* documentsAt(paths: string[], moment?: Moment): Iterable<StoredDocument> {
    const portion = new Portion();
    for (let at = 0; at < paths.length; ) {
      const some = paths.slice(at, at + portion.size);
      at += some.length;
      yield* portion.note(getSome(some, moment));
    }
  }

  /** They don't stay in memory. */
  function* everyDocument(query: CompiledQuery): Iterable<StoredDocument> {
    const portion = new Portion();
    let [collection, id] = ['', ''];
    for (let count = 0, isLearned = false; ; ) {
      if (count >= MANY && !isLearned) learnFrom(query, index);
      isLearned = count >= MANY;
      const { size } = portion;
      const rows = (
        query.isGroup
          ? selectInGroup.all(query.collection, collection, id, size)
          : selectInCollection.all(placeOf(query), id, size)
      ) as Row[];
      yield* portion.note(rows.map(documentOf)).filter(({ path }) => isWithin(path, query));
      if (rows.length < size) return;
      count += size;
      [collection, id] = rows.at(-1) ?? ['', ''];
    }
  }

  function inWhole({ documents, orders }: WholeCollection, query: CompiledQuery): Candidates {
    const ordered = query.limit === undefined ? null : orders.documentsFor(query);
    return { documents: ordered ?? [...documents.values()], isInOrder: !!ordered };
  }

  function* candidates(query: CompiledQuery, moment: Moment): Sliced<Candidates> {
    const place = placeOf(query);
    const inMemory = query.isGroup ? null : wholes.get(place);
    if (inMemory && inMemory.documents.size < FEW) return inWhole(inMemory, query);
    const isWanted = (document: StoredDocument) => isWithin(document.path, query) && query.matches(document);
    const found = (paths: string[]) => ({
      documents: documentsAt(
        paths.filter((path) => isWithin(path, query)),
        moment,
      ),
      isInOrder: false,
    });
    const few = pathsFor(query, index, FEW);
    if (few) return found(few);
    const ordered = inMemory || query.limit === undefined ? null : inOrder(query, index, getSome);
    if (ordered) return { documents: moment.restore(ordered, query.compare, isWanted), isInOrder: true };
    const whole = query.isGroup ? null : yield* wholes.read(place);
    if (whole) return inWhole(whole, query);
    moment.beginAnew();
    const many = pathsFor(query, index, Number.POSITIVE_INFINITY);
    if (many) return found(many);
    const [first] = query.orderBy;
    const isInOrder = !query.isGroup && !!first && isName(first.field) && !first.isDescending;
    return { documents: moment.restore(everyDocument(query), compareAsStored, isWanted), isInOrder };
  }

  return {
    get,
    firstIn(path, most) {
      const ids = selectFirstIds.all(path, most) as [string][];
      return documentsAt(ids.map(([id]) => `${path}/${id}`));
    },
    candidates,
    pathsBelow: (path) => (selectBelow.raw().all(path, path) as [string][]).map(([below]) => below),
    *textsWith(part) {
      for (let [collection, id] = ['', '']; ; ) {
        const rows = selectWith.all(part, collection, id) as Row[];
        for (const [, , fields] of rows) yield fields;
        if (rows.length < FEW_TEXTS) return;
        [collection, id] = rows.at(-1) ?? ['', ''];
      }
    },
    store(path, before, after) {
      const [collection, id] = [collectionOf(path), lastPart(path)];
      // SQLite would give it back as another path: cut off at the null, or with broken letters replaced.
      if (path.includes('\0') || !path.isWellFormed()) throw invalid('An id holds letters that can not be stored');
      if (after) {
        const { text, created, updated, writer } = after;
        replace.run(collection, id, lastPart(collection), text, created, updated, writer);
      } else {
        remove.run(collection, id);
      }
      index.store(path, before, after);
      remember(path, after);
    },
    remember,
    lastVersion,
    storeVersion(version) {
      updateVersion.run(version);
      index.storeVersion(version);
    },
  };
}

const compareAsStored = (a: StoredDocument, b: StoredDocument) =>
  compareText(collectionOf(a.path), collectionOf(b.path)) || compareText(a.id, b.id);
