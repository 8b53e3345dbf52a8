import { invalid } from './DocumentError';
import type { Database } from './database';
import { allIn } from './FairLine';
import { valueAt } from './fieldPaths';
import type { StoredDocument } from './StoredDocument';
import { nextTurn, type Sliced } from './slices';
import { exactNumber, type Value } from './values';

/**
 * Fields by which one person's documents are found among everybody's. Others are learned once somebody had to wait;
 * these are known from the start, so that nobody has to. With `*` all collections of that name are searched as one.
 */
const KNOWN: Record<string, string[]> = {
  // Early apps ask in all folders at once for what somebody is to do, and for what is in one.
  '*/task': ['userId', 'usersArray', 'goalId'],
  '*/diary': ['userId'],
  '*/private': ['expoToken'],
  // In folders that are larger than the memory. Whoever searches in their own by other fields uses up what can be learned.
  task: [orderWithin('dateCreated', 'isCompleted')],
  diary: ['userId', 'dateCreated'],
  images: ['dateCreated'],
  // Folders have their members below such a name, too.
  users: ['teamIds', 'lastUpdatedPoints', 'invitedBy'],
  teams: ['ownerId', 'userId'],
  goals: [
    'userId',
    'access_level',
    'lastUpdated',
    'isCompleted',
    'isMarkedCompletedByOwner',
    // Everybody sees the open ones that were changed last, and a few accounts make hundreds of thousands of others within an hour.
    orderWithin('lastUpdated', 'access_level', 'isCompleted', 'isMarkedCompletedByOwner'),
    // Somebody's open ones, without a look at all that they have for themself.
    orderWithin('userId', 'access_level'),
  ],
  deleted_goals: ['userId'],
  // Pages show what came last into the archive of one folder, and there are a million tasks of others.
  archived_tasks: ['goalId', 'archivedByUserId', orderWithin('dateArchived', 'goalId')],
  workspaces: ['admins'],
  challenges: ['isPublished'],
  help: ['dateCreated'],
  // Where a category is quiet, others get hundreds of thousands of posts meanwhile.
  posts: [
    'userId',
    'categoryId',
    'dateCreated',
    orderWithin('dateCreated', 'categoryId'),
    // The same of what they have posted under their name.
    orderWithin('userId', 'isIncognito'),
  ],
  messages: ['dateCreated', 'isSystem', 'userId'],
  message_threads: [
    'users_array',
    orderWithin('lastUpdated', 'users_array'),
    // Thousands of strangers may have written to somebody who looks for their talk with another person.
    orderWithin('users_array', 'users_array'),
  ],
  notifications: ['isRead'],
  user_feedback: ['userId'],
  backend_bookings: ['ownerId'],
  calendar_consents: ['endsAt'],
  backend_mails: ['isWaiting', 'createdAt', 'to', 'about'],
};

/**
 * Names the order by a field of all that have the same in another one, or in its list. Where these are several, lists don't count.
 * No field that is learned has such a name.
 */
export function orderWithin(field: string, ...groups: Key[]): string {
  return [field, ...groups].join(' in ');
}

/** Whether documents are found at once by what stands in both fields, and not by the one alone. */
export const isFoundTogether = (collection: string, field: string[], group: string[]): boolean =>
  !!KNOWN[collection]?.includes(orderWithin(field.join('.'), group.join('.')));

const partsOf = (field: string): string[] => field.split(' in ');
const MOST_PARTS = 4;

/** In each scope. Every write of a document there pays for them. */
const MOST_LEARNED = 4;

/** Places that are read at a time. Most want only a few, and somebody may have stored millions. */
export const FIRST_PAGE = 100;
const LARGEST_PAGE = 1000;
const largerPage = (size: number) => Math.min(3 * size, LARGEST_PAGE);

/** Documents that are added at a time to the index of a new field, */
const PORTION = 200;
/** their bytes, as it takes 20 milliseconds to find it in the longest one, */
const MOST_BYTES = 100_000;
/** and how long that may keep others waiting. */
const MOST_MILLISECONDS = 10;
const MILLISECONDS_TO_TELL = 5000;
/** They take room like one more network: of short lists they are many times as large, and would fill the disk. */
const INDEXES = allIn('indexes');
/** Milliseconds. Until there is room again, or searches would stay slow until the next start. */
const TRY_AGAIN = 60_000;

/** Behind all texts. */
const LAST = '\u{10ffff}';

/** Larger numbers are not exact as the index stores them. */
const LARGE = 1e15;

/** Letters. Nobody looks for longer texts, and to read what stands behind hundreds of the longest takes seconds. */
const LONGEST_KEY = 1000;

export type Key = string | number;

/** What a value is found by. Null: lists, times and other rare ones aren't told apart. */
export function keyOf(value: Value | undefined): Key | null {
  if (!value) return null;
  if ('booleanValue' in value) return String(value.booleanValue);
  if ('stringValue' in value) {
    const text = value.stringValue;
    // A flag's own keys. Anybody may give others such a text for one.
    if (text === 'true' || text === 'false') return null;
    // SQLite would cut or change others.
    return text.length <= LONGEST_KEY && text.isWellFormed() && !text.includes('\0') ? text : null;
  }
  const number = exactNumber(value);
  return typeof number === 'number' && Math.abs(number) < LARGE ? number : null;
}

/** `scope`: the name of some collections, or "*" and the name of those that are searched as one. */
export interface FieldIndex {
  /** Notes what a document is found by, within the write that stores it. */
  store(path: string, before: StoredDocument | null, after: StoredDocument | null): void;
  storeVersion(version: number): void;
  /** Looks where `store` will note it, a little at a time. */
  readAhead(path: string, fields: Record<string, Value>): Sliced<void>;
  has(scope: string, field: string): boolean;
  /** Whose order by this field is known where they have the same in others: names these. */
  groupsFor(scope: string, field: string): string[][];
  /** Makes an index while others work. */
  learn(scope: string, field: string): void;
  /** Some at a time. `place`: the path of a collection, or the scope of those that are searched as one. */
  equal(place: string, field: string, key: Key): Iterable<string[]>;
  /** Where long lists stand that may hold the key, some at a time. Nothing comes if there are no long ones. */
  longLists(place: string, field: string, key: Key): Iterable<string[]>;
  /** Which of these documents have the key, and not only in a list. */
  among(paths: string[], place: string, field: string, key: Key): string[];
  /** Some at a time, from the one to the other, which may be the lower one. */
  numbers(place: string, field: string, from: number, to: number): Iterable<{ key: number; path: string }[]>;
  /** Where no numbers stand in the field, some at a time; the same may come again. */
  others(place: string, field: string): Iterable<string[]>;
}

/** Each entry of a list is a row here. Others would wait for those of the longest ones, so these have one for all. */
const MOST_IN_LIST = 50;
/**
 * Bytes that the path takes in the rows of one list. The longest in each of fifty made of forty megabytes two gigabytes on the
 * disk, as soon as somebody had searched there.
 */
const MOST_OF_LIST = 10_000;
/**
 * Rows for one commit. Everybody waits for it, and one may bring hundreds of documents with many such lists. Where there are
 * millions, each row lies on another page of the disk.
 */
const MOST_CHANGED = 3000;
/** Bytes of a document's path, which stands in each of its rows. With a longer one they count as several. */
const USUAL_PATH = 100;
/** Behind it stands a sign of each entry, or nothing of still longer ones: these are looked through. */
const LONG_LIST = '\u{10fffe}';
const MOST_SIGNS = 3000;
const LETTERS_OF_SIGN = 4;
/** Long lists that are compared by their signs at a time. */
const LONG_LISTS = 100;

const isOfLongList = (key: Key): boolean => typeof key === 'string' && key.startsWith(LONG_LIST);

/** Few texts have the same. */
function signOf(key: Key): string {
  let sum = 0;
  for (const letter of `${key}`) sum = (31 * sum + (letter.codePointAt(0) ?? 0)) % 36 ** LETTERS_OF_SIGN;
  return sum.toString(36).padStart(LETTERS_OF_SIGN, '0');
}

function keyOfLong(listed: readonly Value[]): Key {
  if (listed.length > MOST_SIGNS) return LONG_LIST;
  return LONG_LIST + [...new Set(listed.map((each) => signOf(keyOf(each) ?? LAST)))].join('');
}

/** What a document is found by in a field: its value, and what stands in its list. */
function keysOf(value: Value | undefined, path: string): Set<Key> {
  if (!value) return new Set();
  const listed = 'arrayValue' in value ? (value.arrayValue.values ?? []) : [];
  if (listed.length > Math.min(MOST_IN_LIST, MOST_OF_LIST / Buffer.byteLength(path)))
    return new Set([LAST, keyOfLong(listed)]);
  return new Set([value, ...listed].map((each) => keyOf(each) ?? LAST));
}

/** By the field under which they stand there. */
type Rows = Map<string, Set<Key>>;

/** What a document is found by. `field`: as it is known, or learned. */
function rowsOf(fields: Record<string, Value>, field: string, path: string): Rows {
  const [own = '', ...groups] = partsOf(field);
  const keys = keysOf(valueAt(fields, [own]), path);
  if (!groups.length) return new Map([[field, keys]]);
  if (groups.length > 1) {
    const each = groups.flatMap((group) => keyOf(valueAt(fields, [group])) ?? []);
    return new Map(each.length === groups.length ? [[orderWithin(own, ...each), keys]] : []);
  }
  const each = [...keysOf(valueAt(fields, groups), path)].filter((key) => key !== LAST && !isOfLongList(key));
  // Of two long lists it would be a row for each pair, and nobody looks for one entry of both.
  if (own !== groups[0] && keys.size > 2 && each.length > 2) return new Map();
  return new Map(each.map((key) => [orderWithin(own, key), keys]));
}

/** Those that the others lack. */
const missingIn = (others: Rows, rows: Rows): [name: string, key: Key][] =>
  [...rows].flatMap(([name, keys]) =>
    // Earlier versions have stored long lists like short ones.
    [...keys].flatMap((key) => (others.get(name)?.has(key) && !isOfLongList(key) ? [] : [[name, key]])),
  );

const TABLES = `
  CREATE TABLE IF NOT EXISTS indexedFields (
    scope TEXT NOT NULL, field TEXT NOT NULL, reached TEXT, PRIMARY KEY (scope, field)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS documentsByField (
    place TEXT NOT NULL, field TEXT NOT NULL, value NOT NULL, path TEXT NOT NULL,
    PRIMARY KEY (place, field, value, path)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS indexedVersion (one INTEGER PRIMARY KEY CHECK (one = 1), version INTEGER NOT NULL);
  INSERT OR IGNORE INTO indexedVersion VALUES (1, 0)`;

interface Indexed {
  scope: string;
  field: string;
  /** The last document that was added to the index. Null: it has all. */
  reached: string | null;
}

const tellFault = (error: unknown) => console.error('An index could not be made:', error);

export function openFieldIndex({ sql, write, writeSoon, demandRoom, ifUndone }: Database, version: number): FieldIndex {
  sql.exec(TABLES);
  const selectIndexed = sql.prepare('SELECT scope, field, reached FROM indexedFields');
  const insertIndexed = sql.prepare("INSERT OR IGNORE INTO indexedFields VALUES (?, ?, '')");
  const updateReached = sql.prepare('UPDATE indexedFields SET reached = ? WHERE scope = ? AND field = ?');
  const following =
    'FROM documents WHERE collectionGroup = ? AND (collection, id) > (?, ?) ORDER BY collection, id LIMIT ?';
  const selectSizes = sql.prepare(`SELECT octet_length(fields) ${following}`).pluck();
  const parts = new Array(MOST_PARTS).fill('fields -> ?').join(', ');
  const selectPortion = sql.prepare(`SELECT collection, id, ${parts} ${following}`).raw();
  const insertRow = sql.prepare('INSERT OR IGNORE INTO documentsByField VALUES (?, ?, ?, ?)');
  const deleteRow = sql.prepare(
    'DELETE FROM documentsByField WHERE place = ? AND field = ? AND value = ? AND path = ?',
  );
  const selectRow = sql.prepare(
    'SELECT 1 FROM documentsByField WHERE place = ? AND field = ? AND value = ? AND path = ?',
  );
  const selectVersion = sql.prepare('SELECT version FROM indexedVersion');
  const updateVersion = sql.prepare('UPDATE indexedVersion SET version = ? WHERE one = 1');
  const from = 'FROM documentsByField WHERE place = ? AND field = ?';
  const selectEqual = sql.prepare(`SELECT path ${from} AND value = ? AND path > ? ORDER BY path LIMIT ?`).raw();
  const selectAmong = sql
    .prepare(
      `SELECT found.path FROM json_each(?1) AS wanted CROSS JOIN documentsByField AS found
       ON place = ?2 AND field = ?3 AND found.value = ?4 AND found.path = wanted.value
       WHERE NOT EXISTS
         (SELECT 1 FROM documentsByField WHERE place = ?2 AND field = ?3 AND value = '${LAST}' AND path = found.path)`,
    )
    .raw();
  // Texts, even empty ones, come behind all numbers. They may be long, so only the last one of each page is read.
  const behind = `${from} AND (value, path) > (?, ?) ORDER BY value, path`;
  const selectOthers = sql.prepare(`SELECT path ${behind} LIMIT ?`).raw();
  const selectLong = sql
    .prepare(
      `SELECT path, value = '${LONG_LIST}' OR instr(value, ?) ${from} AND value < '${LAST}' AND (value, path) > (?, ?)
       ORDER BY value, path LIMIT ${LONG_LISTS}`,
    )
    .raw();
  const selectLast = sql.prepare(`SELECT value, path ${behind} LIMIT 1 OFFSET ?`).raw();
  const selectUp = sql.prepare(
    `SELECT value AS key, path ${from} AND value < '' AND (value, path) > (?, ?) ORDER BY value, path LIMIT ?`,
  );
  const selectDown = sql.prepare(
    `SELECT value AS key, path ${from} AND (value, path) < (?, ?) ORDER BY value DESC, path DESC LIMIT ?`,
  );
  const pathsIn = (rows: unknown[]) => (rows as [string][]).map(([path]) => path);

  /** Of each scope: its fields, and whether their index is whole. */
  const indexed = new Map<string, Map<string, boolean>>();
  let isFilling = false;
  /** By this commit. */
  let changedRows = 0;

  function readIndexed(): Indexed | undefined {
    indexed.clear();
    const all = selectIndexed.all() as Indexed[];
    for (const { scope, field, reached } of all)
      indexed.set(scope, (indexed.get(scope) ?? new Map()).set(field, reached === null));
    return all.find(({ reached }) => reached !== null);
  }

  function fillOn({ scope, field, reached }: Indexed): void {
    const slash = reached?.lastIndexOf('/') ?? -1;
    const last = [reached?.slice(0, Math.max(slash, 0)), reached?.slice(slash + 1)];
    const group = scope.replace('*/', '');
    const sizes = selectSizes.all(group, ...last, PORTION) as number[];
    let most = 0;
    for (let bytes = 0; most < PORTION && bytes < MOST_BYTES; most++) bytes += sizes[most] ?? 0;
    const parts = partsOf(field);
    const places = Array.from({ length: MOST_PARTS }, (_, at) => (parts[at] ? `$."${parts[at]}"` : null));
    const rows = selectPortion.all(...places, group, ...last, most) as [string, string, ...(string | null)[]][];
    for (const [collection, id, ...values] of rows) {
      const path = `${collection}/${id}`;
      const fields = Object.fromEntries(
        parts.flatMap((part, at) => (values[at] ? [[part, JSON.parse(values[at])]] : [])),
      );
      for (const [name, keys] of rowsOf(fields, field, path))
        for (const key of keys) insertRow.run(scope === group ? collection : scope, name, key, path);
    }
    const [collection, id] = rows[most - 1] ?? [];
    updateReached.run(id === undefined ? null : `${collection}/${id}`, scope, field);
  }

  /** Stopped anywhere, it goes on at the next start. */
  async function fill(): Promise<void> {
    let told = performance.now();
    while (sql.open) {
      let next = readIndexed();
      if (!next) return;
      await writeSoon(() => {
        demandRoom();
        ifUndone(() => void readIndexed());
        const end = performance.now() + MOST_MILLISECONDS;
        while (next) {
          fillOn(next);
          next = readIndexed();
          if (performance.now() >= end) return;
        }
      }, INDEXES);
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
      .catch((error) => {
        tellFault(error);
        setTimeout(fillSoon, TRY_AGAIN).unref();
      })
      .finally(() => {
        isFilling = false;
      });
  }

  function countRows(more: number, path: string): void {
    // Single values are no more than the documents.
    if (more <= 2) return;
    if (!changedRows)
      ifUndone(() => {
        changedRows = 0;
      });
    changedRows += more * Math.ceil(Buffer.byteLength(path) / USUAL_PATH);
    // No document is too much by itself, or nobody could delete it.
    if (changedRows > MOST_CHANGED) throw invalid('The commit holds too many lists');
  }

  /** By which fields a document is found, and in which place of the index. */
  function* fieldsAt(path: string): Iterable<{ place: string; field: string }> {
    const collection = path.slice(0, path.lastIndexOf('/'));
    const name = collection.slice(collection.lastIndexOf('/') + 1);
    for (const scope of [name, `*/${name}`])
      for (const field of indexed.get(scope)?.keys() ?? []) yield { place: scope === name ? collection : scope, field };
  }

  write(() => {
    for (const [scope, fields] of Object.entries(KNOWN)) for (const field of fields) insertIndexed.run(scope, field);
    const kept = (selectVersion.get() as { version: number }).version;
    // An earlier version was at work, which knows no order within a group,
    if (kept > 0) sql.exec(`UPDATE indexedFields SET reached = '' WHERE field LIKE '${orderWithin('%', '%')}'`);
    // or no index, or kept it by triggers that took too long.
    if (Math.abs(kept) !== version)
      sql.exec(`
        DELETE FROM documentsByField;
        UPDATE indexedFields SET reached = '';
        DROP TRIGGER IF EXISTS documentAdded;
        DROP TRIGGER IF EXISTS documentChanged;
        DROP TRIGGER IF EXISTS documentRemoved`);
  });
  fillSoon();

  return {
    store(path, before, after) {
      for (const { place, field } of fieldsAt(path)) {
        const rowsFor = (document: StoredDocument | null) => rowsOf(document?.fields ?? {}, field, path);
        const [old, next] = [rowsFor(before), rowsFor(after)];
        const [gone, come] = [missingIn(next, old), missingIn(old, next)];
        countRows(gone.length + come.length, path);
        for (const [name, key] of gone) {
          deleteRow.run(place, name, key, path);
          // Without signs, by an earlier version.
          if (isOfLongList(key)) deleteRow.run(place, name, LONG_LIST, path);
        }
        for (const [name, key] of come) insertRow.run(place, name, key, path);
      }
    },
    *readAhead(path, fields) {
      for (const { place, field } of fieldsAt(path))
        for (const [name, keys] of rowsOf(fields, field, path))
          for (const key of keys) {
            selectRow.get(place, name, key, path);
            yield;
          }
    },
    storeVersion(latest) {
      changedRows = 0;
      // Below zero, as earlier versions store it above.
      updateVersion.run(-latest);
    },
    has: (scope, field) => indexed.get(scope)?.get(field) ?? false,
    groupsFor: (scope, field) =>
      [...(indexed.get(scope) ?? [])].flatMap(([name, isWhole]) => {
        const [own, ...groups] = partsOf(name);
        return isWhole && own === field && groups.length ? [groups] : [];
      }),
    learn(scope, field) {
      const fields = indexed.get(scope);
      if (fields?.has(field) || (fields?.size ?? 0) >= MOST_LEARNED + (KNOWN[scope]?.length ?? 0)) return;
      // Whoever asks may be within a write that is undone, and a full disk takes nothing.
      nextTurn()
        .then(() => {
          if (!sql.open) return;
          insertIndexed.run(scope, field);
          fillSoon();
        })
        .catch(tellFault);
    },
    *equal(place, field, key) {
      let last = '';
      for (let size = FIRST_PAGE; ; size = largerPage(size)) {
        const paths = pathsIn(selectEqual.all(place, field, key, last, size));
        yield paths;
        if (paths.length < size) return;
        last = paths.at(-1) ?? last;
      }
    },
    *longLists(place, field, key) {
      for (let last = [LONG_LIST, '']; ; ) {
        const rows = selectLong.all(signOf(key), place, field, ...last) as [path: string, mayHold: number][];
        if (rows.length) yield rows.flatMap(([path, mayHold]) => (mayHold ? path : []));
        if (rows.length < LONG_LISTS) return;
        [last = last] = selectLast.all(place, field, ...last, LONG_LISTS - 1) as [string, string][];
      }
    },
    among: (paths, place, field, key) => pathsIn(selectAmong.all(JSON.stringify(paths), place, field, key)),
    *others(place, field) {
      let last = ['', ''];
      for (let size = FIRST_PAGE; ; size = largerPage(size)) {
        const paths = pathsIn(selectOthers.all(place, field, ...last, size));
        yield paths;
        if (paths.length < size) return;
        [last = last] = selectLast.all(place, field, ...last, size - 1) as [string, string][];
      }
    },
    *numbers(place, field, from, to) {
      const isUp = from <= to;
      let last = { key: from, path: isUp ? '' : LAST };
      // Most want only a few.
      for (let portion = 25; ; portion = largerPage(portion)) {
        const rows = (isUp ? selectUp : selectDown).all(place, field, last.key, last.path, portion) as (typeof last)[];
        yield rows.filter(({ key }) => (isUp ? key <= to : key >= to));
        last = rows.at(-1) ?? last;
        if (rows.length < portion || (isUp ? last.key > to : last.key < to)) return;
      }
    },
  };
}
