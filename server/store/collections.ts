import { chunkArrayIntoSmallerChunks } from '@/data/rules/lists';
import { allLookups, inOrder, learnFrom, pathsFor } from './candidates';
import { invalid } from './DocumentError';
import type { Database } from './database';
import { openDocumentRows } from './documentRows';
import { FIRST_PAGE, openFieldIndex } from './fieldIndex';
import { isWithin, placeOf } from './listenerPlaces';
import type { Moment } from './Moment';
import { nextPortion } from './nextPortion';
import { type CompiledQuery, isName } from './queries';
import { Recent } from './Recent';
import { demandTime } from './rests';
import { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';
import { compareText, type Fields, harmlessText } from './values';
import { type WholeCollection, WholeCollections } from './WholeCollections';

type Row = [collection: string, id: string, fields: string, created: number, updated: number, writer: string | null];

/** What a search has to look at. */
export interface Candidates {
  /** All that can match, and others. They are read as far as they are asked for. */
  documents: Iterable<StoredDocument | null>;
  /** They come in the query's order. */
  isInOrder: boolean;
}

/** Documents on the disk. Those that were asked for last are in memory as well, most collections as a whole. */
export interface Collections {
  get(path: string): StoredDocument | null;
  /** Undefined: it is long, and has to be read from the disk. */
  getShort(path: string): StoredDocument | null | undefined;
  /** Of one that may be long, without its text. */
  versionOf(path: string): number | null;
  /** As they were when `moment` began, which may be anew. */
  candidates(query: CompiledQuery, moment: Moment): Sliced<Candidates>;
  /** Those with the lowest ids, without a look at the others. They are read as far as they are asked for. */
  firstIn(path: string, most: number, behind?: string): Iterable<StoredDocument>;
  /** Of the first documents that lie below a document, however deep; `but`: without those below this one. */
  pathsBelow(path: string, most: number, but?: string): string[];
  /** Where somebody stands among the people of a folder; for some other places "", so that a long search can be interrupted. */
  membershipsOf(uid: string): Iterable<string>;
  /** Of all in a collection, or of those with this text in a field; some at a time. Null: no index knows the field yet. */
  pathsIn(collection: string, having?: [field: string, text: string]): Iterable<string[]> | null;
  /** The stored texts of all documents that hold the part; of others "", so that a long search can be interrupted. */
  textsWith(part: string): Iterable<string>;
  /** Reads what has to be changed to store or remove a document, a little at a time: on a slow disk everybody waits for each page. */
  readAhead(path: string, next?: Fields): Sliced<void>;
  /** Null removes. */
  store(path: string, before: StoredDocument | null, after: StoredDocument | null): void;
  /** Changes the memory alone. */
  remember(path: string, document: StoredDocument | null): void;
  lastVersion(): number;
  storeVersion(version: number): void;
}

/** Searched for a part at a time. */
const FEW_TEXTS = 50;

/** Bytes. Others wait while some documents are read, so each longer one is read by itself. */
const LONG = 10_000;

/** By the weights of documents that belong to no collection in memory. */
const MOST_IN_MEMORY = 8 * 1024 * 1024;

/** To look at fewer takes no longer than to ask an index, */
const FEW = 1000;
/** unless they are so long, in bytes: somebody may have stored hundreds of the longest, of which each page shows the latest. */
const LONG_TOGETHER = 2_000_000;
/** To look at all documents in their order holds nothing. Somebody may have stored millions that are alike. */
const MOST_PATHS = 100_000;
/** To look at more is worth an index, */
const MANY = 5000;
/** and so are fewer with as many letters as these may have: somebody may have stored the largest. */
const MANY_LETTERS = 20_000_000;

const lastSlash = (path: string) => path.lastIndexOf('/');
const collectionOf = (path: string) => path.slice(0, lastSlash(path));
const lastPart = (path: string) => path.slice(lastSlash(path) + 1);

export function openCollections(database: Database): Collections {
  const { sql } = database;
  const insert = sql.prepare(openDocumentRows(database));
  sql.exec(`
    CREATE TABLE IF NOT EXISTS documentVersion (one INTEGER PRIMARY KEY CHECK (one = 1), version INTEGER NOT NULL);
    INSERT OR IGNORE INTO documentVersion VALUES (1, 0)`);
  const state = ['fields', 'created', 'updated', 'writer'];
  const selectOne = sql.prepare(`SELECT collection, id, ${state} FROM documents WHERE collection = ? AND id = ?`).raw();
  // To call SQLite takes longer than to read a document.
  const selectSome = sql
    .prepare(
      `SELECT collection, documents.id, ${state} FROM json_each(?) AS wanted
       CROSS JOIN documents ON collection = wanted.value ->> 0 AND documents.id = wanted.value ->> 1
       WHERE octet_length(fields) <= ${LONG}`,
    )
    .raw();
  const measureSome = sql
    .prepare(
      `SELECT sum(octet_length(fields)) FROM json_each(?) AS wanted
       CROSS JOIN documents ON collection = wanted.value ->> 0 AND documents.id = wanted.value ->> 1`,
    )
    .raw();
  // Whatever stands behind a long text takes as long to reach.
  const columns = ['collection', 'id', ...state.map((each) => `iif(octet_length(fields) <= ${LONG}, ${each}, NULL)`)];
  const selectShort = sql.prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id = ?`).raw();
  const selectUpdated = sql.prepare('SELECT updated FROM documents WHERE collection = ? AND id = ?').raw();
  const selectIds = sql.prepare('SELECT id FROM documents WHERE collection = ? AND id > ? ORDER BY id LIMIT ?').raw();
  const selectInCollection = sql
    .prepare(`SELECT ${columns} FROM documents WHERE collection = ? AND id > ? ORDER BY id LIMIT ?`)
    .raw();
  const selectGroup = sql.prepare(
    'SELECT 1 FROM documents INDEXED BY documentsByGroup WHERE collectionGroup = ? AND collection = ? AND id = ?',
  );
  const selectInGroup = sql
    .prepare(
      `SELECT ${columns} FROM documents WHERE collectionGroup = ? AND (collection, id) > (?, ?)
       ORDER BY collection, id LIMIT ?`,
    )
    .raw();
  const selectBetween = sql
    .prepare("SELECT collection || '/' || id FROM documents WHERE collection >= ? AND collection < ? LIMIT ?")
    .raw();
  // SQLite would choose the index of all that are called so.
  const selectWithPerson = sql
    .prepare(
      `SELECT collection FROM documents INDEXED BY documentsByPerson
       WHERE collectionGroup = 'users' AND id = ? AND collection > ? AND collection < 'goals0'
       ORDER BY collection LIMIT ${FEW}`,
    )
    .pluck();
  const selectWith = sql
    .prepare(
      `SELECT collection, id, iif(octet_length(fields) > ${LONG}, NULL, iif(instr(fields, ?), fields, '')) FROM documents
       WHERE (collection, id) > (?, ?) ORDER BY collection, id LIMIT ${FEW_TEXTS}`,
    )
    .raw();
  const update = sql.prepare(
    'UPDATE documents SET fields = ?, created = ?, updated = ?, writer = ? WHERE collection = ? AND id = ?',
  );
  const remove = sql.prepare('DELETE FROM documents WHERE collection = ? AND id = ?');
  const selectVersion = sql.prepare('SELECT version FROM documentVersion');
  // By its key: a command that may change several rows takes longer the more this write has changed before.
  const updateVersion = sql.prepare('UPDATE documentVersion SET version = ? WHERE one = 1');

  const lastVersion = () => (selectVersion.get() as { version: number }).version;
  const index = openFieldIndex(database, lastVersion());
  const recent = new Recent<StoredDocument>(MOST_IN_MEMORY, ({ weight }) => weight);
  const wholes = new WholeCollections((place, last, most) => some(selectInCollection.all(place, last, most)));

  const documentOf = ([collection, id, text, ...state]: Row) =>
    new StoredDocument(`${collection}/${id}`, harmlessText(text), ...state);

  /** Those before the first long one, or that one alone. */
  function some(rows: unknown[]): StoredDocument[] {
    const all = rows as Row[];
    const long = all.findIndex(([, , text]) => text === null);
    if (long === 0) return [documentOf(selectOne.get(all[0]?.[0], all[0]?.[1]) as Row)];
    return (long < 0 ? all : all.slice(0, long)).map(documentOf);
  }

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
    demandTime();
    const held = inMemory(path);
    if (held !== undefined) return held;
    const row = selectOne.get(collectionOf(path), lastPart(path)) as Row | undefined;
    return row ? take(row) : null;
  }

  function getShort(path: string): StoredDocument | null | undefined {
    const held = inMemory(path);
    if (held !== undefined) return held;
    const row = selectShort.get(collectionOf(path), lastPart(path)) as Row | undefined;
    if (!row) return null;
    return row[2] === null ? undefined : take(row);
  }

  function remember(path: string, document: StoredDocument | null): void {
    if (!wholes.remember(collectionOf(path), lastPart(path), document) && document) recent.set(path, document);
    else recent.delete(path);
  }

  const placesOf = (paths: string[]) => JSON.stringify(paths.map((path) => [collectionOf(path), lastPart(path)]));

  function* areLong(paths: string[]): Sliced<boolean> {
    let bytes = 0;
    for (const some of chunkArrayIntoSmallerChunks(paths, FIRST_PAGE)) {
      const [[more] = []] = measureSome.all(placesOf(some)) as [number | null][];
      bytes += more ?? 0;
      if (bytes > LONG_TOGETHER) return true;
      yield;
    }
    return false;
  }

  /** Those that are there, as they were when `moment` began. */
  function* documentsAt(paths: string[], moment?: Moment): Iterable<StoredDocument> {
    for (let at = 0, size = nextPortion(); at < paths.length; at += size, size = nextPortion(size)) {
      const next = paths.slice(at, at + size);
      const unknown = next.filter((path) => !moment?.isChanged(path) && inMemory(path) === undefined);
      const rows = unknown.length ? (selectSome.all(placesOf(unknown)) as Row[]) : [];
      const read = new Map(rows.map(take).map((document) => [document.path, document]));
      for (const path of next) {
        const before = moment?.get(path);
        const document = before === undefined ? (read.get(path) ?? get(path)) : before;
        if (document) yield document;
      }
    }
  }

  /**
   * They don't stay in memory. After an update hundreds look at the same at once, while an index is made by which each would
   * find theirs: as soon as it is there, the search begins anew.
   */
  function* everyDocument(query: CompiledQuery, moment: Moment): Iterable<StoredDocument> {
    let [collection, id] = ['', ''];
    let [looked, isLearned] = [0, false];
    const { length } = allLookups(query, index);
    for (let size = nextPortion(); ; size = nextPortion(size)) {
      if (allLookups(query, index).length > length) moment.isLost = true;
      else if (looked >= MANY && !isLearned) learnFrom(query, index);
      isLearned = looked >= MANY;
      const documents = some(
        query.isGroup
          ? selectInGroup.all(query.collection, collection, id, size)
          : selectInCollection.all(placeOf(query), id, size),
      );
      const last = documents.at(-1);
      if (!last) return;
      for (const { text } of documents) looked += 1 + (text.length * MANY) / MANY_LETTERS;
      [collection, id] = [collectionOf(last.path), last.id];
      yield* documents;
    }
  }

  function* allIn(collection: string): Iterable<string[]> {
    for (let last = ''; ; ) {
      const ids = selectIds.all(collection, last, FEW) as [string][];
      yield ids.map(([id]) => `${collection}/${id}`);
      if (ids.length < FEW) return;
      [last] = ids.at(-1) ?? [last];
    }
  }

  function inWhole(whole: WholeCollection, query: CompiledQuery): Candidates {
    const ordered = query.limit === undefined ? null : whole.orders.documentsFor(query);
    return { documents: ordered ?? whole.all, isInOrder: !!ordered };
  }

  function* candidates(query: CompiledQuery, moment: Moment): Sliced<Candidates> {
    const place = placeOf(query);
    const inMemory = query.isGroup ? null : wholes.get(place);
    if (inMemory && inMemory.documents.size < FEW) return inWhole(inMemory, query);
    const found = (paths: string[]) => {
      // The index no longer tells where they were.
      const changed = moment.changedPaths().filter((path) => isWithin(path, query));
      const all = changed.length ? [...new Set([...paths, ...changed])] : paths;
      return { documents: documentsAt(all, moment), isInOrder: false };
    };
    const few = yield* pathsFor(query, index, FEW);
    const isLong = !!few && few.length > (query.limit ?? few.length) && (yield* areLong(few));
    if (few && !isLong) return found(few);
    const ordered = inMemory || query.limit === undefined ? null : yield* inOrder(query, index, documentsAt, few);
    const by = query.orderBy[0]?.field[0];
    if (ordered) return { documents: moment.restore(ordered, query.compare, query.matches, by), isInOrder: true };
    if (few) return found(few);
    const whole = query.isGroup ? null : yield* wholes.read(place);
    if (whole) return inWhole(whole, query);
    moment.beginAnew();
    const many = yield* pathsFor(query, index, MOST_PATHS);
    if (many) return found(many);
    const [first] = query.orderBy;
    const isInOrder = !query.isGroup && !!first && isName(first.field) && !first.isDescending;
    return { documents: moment.restore(everyDocument(query, moment), compareAsStored, query.matches), isInOrder };
  }

  return {
    get,
    getShort,
    *readAhead(path, next) {
      const stored = get(path);
      yield;
      selectGroup.get(lastPart(collectionOf(path)), collectionOf(path), lastPart(path));
      yield;
      for (const fields of [stored?.fields, next]) if (fields) yield* index.readAhead(path, fields);
    },
    versionOf(path) {
      const [updated = null] = (selectUpdated.get(collectionOf(path), lastPart(path)) as [number] | undefined) ?? [];
      return updated;
    },
    firstIn(path, most, behind = '') {
      const ids = selectIds.all(path, behind, most) as [string][];
      return documentsAt(ids.map(([id]) => `${path}/${id}`));
    },
    candidates,
    pathsBelow(path, most, but) {
      // "0" follows "/": between the two lies all that is below a path.
      const [first, last] = [`${path}/`, `${path}0`];
      const parts = but ? [first, `${but}/`, `${but}0`, last] : [first, last];
      const paths: string[] = [];
      for (let at = 0; at < parts.length; at += 2)
        for (const [found] of selectBetween.all(parts[at], parts[at + 1], most - paths.length) as [string][])
          paths.push(found);
      return paths;
    },
    *membershipsOf(uid) {
      for (let last = 'goals/'; ; ) {
        const found = selectWithPerson.all(uid, last) as string[];
        // Habits have people below such a name, too.
        for (const collection of found) yield /^goals\/[^/]+\/users$/.test(collection) ? `${collection}/${uid}` : '';
        if (found.length < FEW) return;
        last = found.at(-1) ?? '';
      }
    },
    pathsIn(collection, having) {
      if (!having) return allIn(collection);
      return index.has(lastPart(collection), having[0]) ? index.equal(collection, ...having) : null;
    },
    *textsWith(part) {
      for (let [collection, id] = ['', '']; ; ) {
        const rows = selectWith.all(part, collection, id) as [string, string, string | null][];
        for (const [place, name, short] of rows) {
          const text = short ?? (selectOne.get(place, name) as Row | undefined)?.[2];
          yield text?.includes(part) ? text : '';
        }
        if (rows.length < FEW_TEXTS) return;
        [collection, id] = rows.at(-1) ?? ['', ''];
      }
    },
    store(path, before, after) {
      demandTime();
      const [collection, id] = [collectionOf(path), lastPart(path)];
      // SQLite would give it back as another path: cut off at the null, or with broken letters replaced.
      if (path.includes('\0') || !path.isWellFormed()) throw invalid('An id holds letters that can not be stored');
      if (after) {
        const { text, created, updated, writer } = after;
        if (before) update.run(text, created, updated, writer, collection, id);
        else insert.run(collection, id, lastPart(collection), text, created, updated, writer);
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
