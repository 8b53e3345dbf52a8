import type { Database } from './database';
import { nextTurn } from './slices';
import { exactNumber, type Value } from './values';

/**
 * Fields by which one person's documents are found among everybody's. Others are learned once somebody had to wait;
 * these are known from the start, so that nobody has to. With `*` all collections of that name are searched as one.
 */
const KNOWN: Record<string, string[]> = {
  '*/task': ['userId'],
  '*/diary': ['userId'],
  users: ['teamIds', 'lastUpdatedPoints'],
  teams: ['ownerId', 'userId'],
  goals: ['userId', 'access_level', 'lastUpdated'],
  deleted_goals: ['userId'],
  archived_tasks: ['goalId', 'archivedByUserId'],
  workspaces: ['admins'],
  posts: ['userId', 'categoryId', 'dateCreated'],
  messages: ['dateCreated', 'isSystem'],
  message_threads: ['users_array'],
  user_feedback: ['userId'],
  backend_bookings: ['ownerId'],
  backend_mails: ['isWaiting'],
};

/** In each scope. Every write of a document there pays for them. */
const MOST_LEARNED = 4;

/** Documents that are added at a time to the index of a new field, */
const PORTION = 200;
/** and how long that may keep others waiting. */
const MOST_MILLISECONDS = 10;
const MILLISECONDS_TO_TELL = 5000;

/** Larger numbers are not exact as the index stores them. */
const LARGE = 1e15;

export type Key = string | number;

/** What a value is found by. Null: lists, times and other rare ones aren't told apart. */
export function keyOf(value: Value | undefined): Key | null {
  if (!value) return null;
  if ('booleanValue' in value) return String(value.booleanValue);
  if ('stringValue' in value) {
    const text = value.stringValue;
    // SQLite would cut or change others.
    return text.isWellFormed() && !text.includes('\0') ? text : null;
  }
  const number = exactNumber(value);
  return typeof number === 'number' && Math.abs(number) < LARGE ? number : null;
}

/** `scope`: the name of some collections, or "*" and the name of those that are searched as one. */
export interface FieldIndex {
  has(scope: string, field: string): boolean;
  /** Makes an index while others work. */
  learn(scope: string, field: string): void;
  /** `place`: the path of a collection, or the scope of those that are searched as one. */
  equal(place: string, field: string, key: Key, most: number): string[];
  /** Some at a time, from the one to the other, which may be the lower one. */
  numbers(place: string, field: string, from: number, to: number): Iterable<{ key: number; path: string }[]>;
  /** Where no numbers stand in the field. */
  others(place: string, field: string, most: number): string[];
}

const fieldPath = `'$."' || field || '"'`;

const isInScope = (document: string) => `scope IN (${document}.collectionGroup, '*/' || ${document}.collectionGroup)`;

/** A row for each value in an indexed field, also for those in its list. */
const rowsOf = (document: string, condition: string, from = '') => `
  SELECT iif(scope = ${document}.collectionGroup, ${document}.collection, scope), field,
    CASE
      WHEN key = 'stringValue' AND type = 'text' THEN atom
      WHEN key = 'booleanValue' THEN type
      WHEN key IN ('integerValue', 'doubleValue') AND atom NOT IN ('NaN', 'Infinity', '-Infinity')
        AND abs(CAST(atom AS REAL)) < ${LARGE} THEN CAST(atom AS REAL)
      ELSE x''
    END,
    ${document}.collection || '/' || ${document}.id
  FROM ${from} indexedFields JOIN json_tree(${document}.fields, ${fieldPath})
  WHERE ${isInScope(document)} AND key GLOB '*Value' AND ${condition}`;

const insertRows = (rows: string) => `INSERT INTO documentsByField ${rows} ON CONFLICT DO NOTHING`;
const deleteRows = (rows: string) => `DELETE FROM documentsByField WHERE (place, field, value, path) IN (${rows})`;
const isChanged = `OLD.fields -> (${fieldPath}) IS NOT NEW.fields -> (${fieldPath})`;

/** SQLite itself keeps the rows up to date, in the same write and whoever makes it. */
const TABLES = `
  CREATE TABLE IF NOT EXISTS indexedFields (
    scope TEXT NOT NULL, field TEXT NOT NULL, reached TEXT, PRIMARY KEY (scope, field)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS documentsByField (
    place TEXT NOT NULL, field TEXT NOT NULL, value NOT NULL, path TEXT NOT NULL,
    PRIMARY KEY (place, field, value, path)
  ) WITHOUT ROWID;
  CREATE TRIGGER IF NOT EXISTS documentAdded AFTER INSERT ON documents BEGIN
    ${insertRows(rowsOf('NEW', 'true'))};
  END;
  CREATE TRIGGER IF NOT EXISTS documentChanged AFTER UPDATE OF fields ON documents
  WHEN EXISTS (SELECT 1 FROM indexedFields WHERE ${isInScope('NEW')}) BEGIN
    ${deleteRows(rowsOf('OLD', isChanged))};
    ${insertRows(rowsOf('NEW', isChanged))};
  END;
  CREATE TRIGGER IF NOT EXISTS documentRemoved AFTER DELETE ON documents BEGIN
    ${deleteRows(rowsOf('OLD', 'true'))};
  END`;

interface Indexed {
  scope: string;
  field: string;
  /** The last document that was added to the index. Null: it has all. */
  reached: string | null;
}

export function openFieldIndex({ sql, write }: Database): FieldIndex {
  sql.exec(TABLES);
  const selectIndexed = sql.prepare('SELECT scope, field, reached FROM indexedFields');
  const insertIndexed = sql.prepare("INSERT OR IGNORE INTO indexedFields VALUES (?, ?, '')");
  const updateReached = sql.prepare('UPDATE indexedFields SET reached = ? WHERE scope = ? AND field = ?');
  const behind = 'documents.collectionGroup = ? AND (documents.collection, documents.id) > (?, ?)';
  const selectEnd = sql
    .prepare(`SELECT collection, id FROM documents WHERE ${behind} ORDER BY collection, id LIMIT 1 OFFSET ${PORTION}`)
    .raw();
  const isInPortion = `scope = ? AND field = ? AND ${behind} AND (documents.collection, documents.id) <= (?, ?)`;
  const addPortion = sql.prepare(insertRows(rowsOf('documents', isInPortion, 'documents JOIN')));
  const from = 'FROM documentsByField WHERE place = ? AND field = ?';
  const selectEqual = sql.prepare(`SELECT path ${from} AND value = ? ORDER BY path LIMIT ?`).raw();
  // Texts, even empty ones, come behind all numbers.
  const selectOthers = sql.prepare(`SELECT DISTINCT path ${from} AND value >= '' LIMIT ?`).raw();
  const selectUp = sql.prepare(
    `SELECT value AS key, path ${from} AND value < '' AND (value, path) > (?, ?) ORDER BY value, path LIMIT 100`,
  );
  const selectDown = sql.prepare(
    `SELECT value AS key, path ${from} AND (value, path) < (?, ?) ORDER BY value DESC, path DESC LIMIT 100`,
  );
  const pathsIn = (rows: unknown[]) => (rows as [string][]).map(([path]) => path);

  /** Of each scope: its fields, and whether their index is whole. */
  const indexed = new Map<string, Map<string, boolean>>();
  let isFilling = false;

  function readIndexed(): Indexed | undefined {
    indexed.clear();
    const all = selectIndexed.all() as Indexed[];
    for (const { scope, field, reached } of all)
      indexed.set(scope, (indexed.get(scope) ?? new Map()).set(field, reached === null));
    return all.find(({ reached }) => reached !== null);
  }

  function fillOn({ scope, field, reached }: Indexed): void {
    const slash = reached?.lastIndexOf('/') ?? -1;
    const start = [scope.replace('*/', ''), reached?.slice(0, Math.max(slash, 0)), reached?.slice(slash + 1)];
    const [end] = selectEnd.all(...start) as [string, string][];
    addPortion.run(scope, field, ...start, ...(end ?? [LAST, LAST]));
    updateReached.run(end?.join('/') ?? null, scope, field);
  }

  /** Stopped anywhere, it goes on at the next start. */
  async function fill(): Promise<void> {
    let told = performance.now();
    while (sql.open) {
      let next = readIndexed();
      if (!next) return;
      write(() => {
        const end = performance.now() + MOST_MILLISECONDS;
        while (next) {
          fillOn(next);
          next = readIndexed();
          if (performance.now() >= end) return;
        }
      });
      if (next && performance.now() > told + MILLISECONDS_TO_TELL) {
        told = performance.now();
        console.log(`Searches become faster soon: ${next.scope} by ${next.field}, at ${next.reached}`);
      }
      await nextTurn();
    }
  }

  function fillSoon(): void {
    if (isFilling) return;
    isFilling = true;
    fill()
      .catch((error) => console.error('An index could not be made:', error))
      .finally(() => {
        isFilling = false;
      });
  }

  write(() => {
    for (const [scope, fields] of Object.entries(KNOWN)) for (const field of fields) insertIndexed.run(scope, field);
  });
  fillSoon();

  return {
    has: (scope, field) => indexed.get(scope)?.get(field) ?? false,
    learn(scope, field) {
      const fields = indexed.get(scope);
      if (fields?.has(field) || (fields?.size ?? 0) >= MOST_LEARNED + (KNOWN[scope]?.length ?? 0)) return;
      // Whoever asks may be within a write that is undone.
      setImmediate(() => {
        if (!sql.open) return;
        insertIndexed.run(scope, field);
        fillSoon();
      });
    },
    equal: (place, field, key, most) => pathsIn(selectEqual.all(place, field, key, most)),
    others: (place, field, most) => pathsIn(selectOthers.all(place, field, most)),
    *numbers(place, field, from, to) {
      const isUp = from <= to;
      let last = { key: from, path: isUp ? '' : LAST };
      for (;;) {
        const rows = (isUp ? selectUp : selectDown).all(place, field, last.key, last.path) as (typeof last)[];
        yield rows.filter(({ key }) => (isUp ? key <= to : key >= to));
        last = rows.at(-1) ?? last;
        if (rows.length < 100 || (isUp ? last.key > to : last.key < to)) return;
      }
    },
  };
}

/** Behind all texts. */
const LAST = '\u{10ffff}';
