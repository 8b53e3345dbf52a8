import type { Database } from './database';
import type { Watch } from './documents';
import { atOnce, type Sliced } from './slices';
import { type TreeChange, TreeListeners, type TreeWrite } from './treeListeners';
import {
  canBePlace,
  cleanValue,
  isBranch,
  isPoison,
  measureTree,
  newBranch,
  noParts,
  placeOf,
  placesTo,
  ROOM_OF_BRANCH,
  ROOM_OF_LEAF,
  type TreeBranch,
  TreeFault,
  type TreeValue,
  withWholeLetters,
} from './treeValues';
import { writeInParts } from './writeInParts';

/** Each is a row. People's largest value is the order of their tasks, a branch with two leaves for each. */
const MOST_LEAVES = 20_000;
const MOST_BRANCHES = MOST_LEAVES;
/** Each leaf is stored by its whole place, which a request names but once for thousands. Apps send no longer ones. */
const MOST_LETTERS_OF_PLACE = 768;
const MOST_LETTERS_OF_PLACES = 100 * MOST_LEAVES;
/** So many times as much as was sent. Else a few networks keep an ordinary disk busy by short requests, and everybody waits for it. */
const MOST_TIMES_SENT = 20;
/** Letters for which that doesn't matter. */
const FEW_LETTERS = 10_000;
/** Of all texts. The largest whiteboard has room, and everybody waits until it is stored. */
const MOST_BYTES_WRITTEN = 12_000_000;
/** Others wait while they are removed. People remove single entries. */
const MOST_LEAVES_REMOVED = 20_000;
/** Apps write all that they write over at once. Each leaf that was stored apart from the others lies on another page of the disk. */
const MOST_APART_REMOVED = 2000;
/** A whiteboard is the largest. */
const MOST_BYTES_REMOVED = 25_000_000;
/** At once, of those that go one after the other. */
const MOST_BYTES_CLEARED = 10_000_000;
/** The whole history of a busy folder; all others wait while it is read. */
const MOST_LEAVES_READ = 100_000;
/** A whiteboard and its history, both as large as they can be. */
const MOST_BYTES_READ = 24 * 1024 * 1024;

/**
 * What a leaf counts as when it is read: to make the branches above it takes most of the time where there are many, and to
 * write out its names where these are long. Nearly all that people write counts as one: only what a task's history tells
 * of single fields lies deeper.
 */
const FLAT = 3;
const SHORT = 60;
const costOf = (path: string): number =>
  Math.max(1, Math.floor((path.split('/').length - 1) / FLAT), Math.floor(path.length / SHORT));

/** Letters of memory that they take, where each stands in a map of its own. */
const roomOf = (leaves: number, bytes: number): number => bytes + leaves * (ROOM_OF_LEAF + ROOM_OF_BRANCH);

/** Read or searched at a time. */
const PORTION = 500;
/** Searched for a part at a time: each may lie on another page of the disk. */
const FEW_TEXTS = 50;
/** Bytes. Each longer text is read by itself. */
const LONG = 10_000;
/** Letters. To call SQLite takes no longer than to write more within another text. */
const WITHIN_TEXT = 150;

/** Bytes. Of entries up to there `readMost` gives the latest, and larger ones only after them. */
const USUAL_ENTRY = 1000;

/** Letters of a text in `readLast`: more than people can write there since there is a limit. */
const MOST_SHOWN = 10_000;

/** Early versions took half letters, too. */
const parsedLeaf = (text: string): TreeValue => withWholeLetters(JSON.parse(text));

/** The realtime tree: texts, numbers, booleans and maps of them under paths such as "task_comments/g1/t1". */
export interface Tree {
  /** Null when there is nothing. */
  get(path: string): TreeValue | null;
  /** The same while others are served. What is written meanwhile may be in it or not, and is told to listeners. */
  read(path: string): Sliced<TreeValue | null>;
  /** Of what is too large to be read whole the latest entries, and large ones only where these leave room. */
  readMost(path: string): Sliced<TreeValue | null>;
  /**
   * The last entries by their names, none beyond `until`, with these fields of each and the beginning of long texts.
   * Whatever else lies there takes no time.
   */
  readLast(path: string, last: { most: number; until: string; fields: readonly string[] }): Sliced<TreeBranch | null>;
  has(path: string): boolean;
  /** Whether just this stands there. To find out takes as long as it is itself, however much is stored. */
  holds(path: string, value: TreeValue): boolean;
  /** Then already the first step of reading it takes its time: whiteboards are among them. */
  isLarge(path: string): boolean;
  /** What `update` writes, in its stored form. Throws a TreeFault for what can't be stored. */
  prepare(values: Record<string, unknown>): TreeWrite[];
  /** Sets all values, or none; null removes. Listeners are told once it is stored. */
  update(writes: TreeWrite[]): void;
  /** Removes all that is there, however much, and lets others in between. */
  clear(path: string, asker?: string): Promise<void>;
  /** The stored texts below the path that hold the part; of others "", so that a long search can be interrupted. */
  textsWith(part: string, path?: string): Iterable<string>;
  /** Where below the path just this text stands, in parts, so that a long search can be interrupted. */
  placesOf(text: string, path: string): Iterable<string[]>;
  /** Tells one change for each `update` that changes something there. The result ends it. */
  listen(path: string, tell: (change: TreeChange) => void): () => void;
  /** Ends when all who listen have been told of what was written there. */
  whenTold(writes: TreeWrite[]): Promise<void>;
  /** Notes a change at once, as the next write may share its commit. */
  watch(path: string): Watch;
}

/**
 * Each text, number and boolean has a row of its own, so a small change in a large board writes little,
 * and nothing has to be kept in memory or read at start.
 */
export function openTree(database: Database): Tree {
  const { sql } = database;
  sql.exec('CREATE TABLE IF NOT EXISTS tree (path TEXT PRIMARY KEY, value TEXT NOT NULL)');
  const readLeaf = sql.prepare('SELECT value FROM tree WHERE path = ?').pluck();
  const measureLeaf = sql.prepare('SELECT octet_length(value) FROM tree WHERE path = ?').pluck();
  // "0" follows "/": between the two lies all that is below a path.
  const below = "path >= ? || '/' AND path < ? || '0'";
  const readSome = sql
    .prepare(
      `SELECT path, iif(octet_length(value) <= ${LONG}, value, octet_length(value)) FROM tree
       WHERE path > ? AND path < ? || '0' ORDER BY path LIMIT ${PORTION}`,
    )
    .raw();
  const measure = sql
    .prepare(
      `SELECT count(*), sum(size) FROM
       (SELECT octet_length(value) AS size FROM tree WHERE path = ? OR (${below}) LIMIT ?)`,
    )
    .raw();
  const measureSome = sql
    .prepare(
      `SELECT path, octet_length(value) FROM tree WHERE path > ? AND path < ? || '0' ORDER BY path LIMIT ${PORTION}`,
    )
    .raw();
  const measureLast = sql
    .prepare(
      `SELECT path, octet_length(value) FROM tree WHERE path > ? || '/' AND path < ? ORDER BY path DESC LIMIT ${PORTION}`,
    )
    .raw();
  const findLast = sql.prepare('SELECT path FROM tree WHERE path > ? AND path < ? ORDER BY path DESC LIMIT 1').pluck();
  /** Also how many were not stored right after another one. By the index alone, so that it takes no time wherever they lie. */
  const countToRemove = sql
    .prepare(
      `SELECT count(*), total(place > before + 1) FROM
       (SELECT place, lag(place) OVER (ORDER BY place) AS before FROM
       (SELECT rowid AS place FROM tree WHERE ${below} LIMIT ${MOST_LEAVES_REMOVED + 1}))`,
    )
    .raw();
  const countBelow = sql.prepare(`SELECT count(*) FROM (SELECT 1 FROM tree WHERE ${below} LIMIT ?)`).raw();
  const findAny = sql.prepare(`SELECT 1 FROM tree WHERE path = ? OR (${below}) LIMIT 1`);
  const selectWith = sql
    .prepare(
      `SELECT path, iif(octet_length(value) > ${LONG}, NULL, iif(instr(value, ?), value, '')) FROM tree
       WHERE path > ? AND path < ? || '0' ORDER BY path LIMIT ${FEW_TEXTS}`,
    )
    .raw();
  // To read the longest takes ten times as long as to look into it there.
  const readWith = sql.prepare('SELECT value FROM tree WHERE path = ? AND instr(value, ?)').pluck();
  // Long texts are read only where they are as long as the other one.
  const findSame = sql.prepare('SELECT 1 FROM tree WHERE path = ? AND octet_length(value) = ? AND value = ?');
  const selectSame = sql
    .prepare(
      `SELECT path, octet_length(value) = octet_length(?1) AND value = ?1 FROM tree
       WHERE path > ?2 AND path < ?3 || '0' ORDER BY path LIMIT ${PORTION}`,
    )
    .raw();
  // To call SQLite for each takes several times as long.
  const selectThese = sql
    .prepare('SELECT tree.path FROM json_each(?) AS place CROSS JOIN tree ON tree.path = place.value')
    .pluck();
  const readThese = sql
    .prepare('SELECT place.key, tree.value FROM json_each(?) AS place CROSS JOIN tree ON tree.path = place.value')
    .raw();
  const removeLeaf = sql.prepare('DELETE FROM tree WHERE path = ?');
  const removeBelow = sql.prepare(`DELETE FROM tree WHERE ${below}`);
  const insertLeaf = sql.prepare('INSERT INTO tree (path, value) VALUES (?, ?)');
  // To call SQLite for each takes several times as long.
  const insertLeaves = sql.prepare('INSERT INTO tree (path, value) SELECT value ->> 0, value ->> 1 FROM json_each(?)');
  const listeners = new TreeListeners();
  const watches = new TreeListeners();

  function* isTooLarge(path: string): Sliced<boolean> {
    let [leaves, bytes] = [0, 0];
    for (let last = `${path}/`; ; ) {
      const rows = measureSome.all(last, path) as [string, number][];
      for (const [place, size] of rows) {
        last = place;
        leaves += costOf(place);
        bytes += size;
      }
      if (leaves > MOST_LEAVES_READ || bytes > MOST_BYTES_READ) return true;
      if (rows.length < PORTION) return false;
      // Whoever has no room for it waits before it is read, and not with half of it, which would be read anew.
      yield roomOf(leaves, bytes);
    }
  }

  // Not `get`: this driver gives a whole row there, even for a single column.
  const leafAt = (place: string) => (readLeaf.all(place) as string[])[0];
  const hasAny = (place: string) => findAny.all(place, place, place).length > 0;

  function* read(path: string): Sliced<TreeValue | null> {
    const [size = 0] = measureLeaf.all(path) as number[];
    // Nobody holds it who has no room for it, and waits.
    if (size > LONG) yield size;
    const leaf = leafAt(path);
    if (leaf !== undefined) return parsedLeaf(leaf);
    if (yield* isTooLarge(path)) throw new TreeFault('The value is too large. Ask for its parts');
    const branch = newBranch();
    let letters = 0;
    for (let last = `${path}/`; ; ) {
      const rows = readSome.all(last, path) as [string, string | number][];
      for (const [place, short] of rows) {
        last = place;
        const isShort = typeof short === 'string';
        letters += ROOM_OF_LEAF + (isShort ? short.length : short);
        // Whoever has no room for it needn't read it.
        if (!isShort) yield letters;
        const value = isShort ? short : leafAt(place);
        if (value !== undefined)
          letters += ROOM_OF_BRANCH * plant(branch, place.slice(path.length + 1).split('/'), parsedLeaf(value));
        if (!isShort) yield letters;
      }
      if (rows.length < PORTION) return Object.keys(branch).length ? branch : null;
      yield letters;
    }
  }

  function* readMost(path: string): Sliced<TreeValue | null> {
    if (!(yield* isTooLarge(path))) return yield* read(path);
    const sizes = new Map<string, { leaves: number; bytes: number }>();
    for (let end = `${path}0`, isOver = false; !isOver; ) {
      const rows = measureLast.all(path, end) as [string, number][];
      isOver = rows.length < PORTION;
      for (const [place, bytes] of rows) {
        end = place;
        const [key = ''] = place.slice(path.length + 1).split('/', 1);
        // No more would be read, and somebody may have stored millions. They are called by their moments: the latest count.
        if (sizes.size === MOST_LEAVES_READ && !sizes.has(key)) {
          isOver = true;
          break;
        }
        const size = sizes.get(key) ?? { leaves: 0, bytes: 0 };
        sizes.set(key, { leaves: size.leaves + costOf(place), bytes: size.bytes + bytes });
      }
      yield;
    }
    const branch = newBranch();
    let [leaves, bytes] = [0, 0];
    const weightOf = (size: { leaves: number; bytes: number }) => Math.max(size.bytes + size.leaves, USUAL_ENTRY);
    for (const [key, size] of [...sizes].sort(([, a], [, b]) => weightOf(a) - weightOf(b))) {
      leaves += size.leaves;
      bytes += size.bytes;
      if (leaves > MOST_LEAVES_READ || bytes > MOST_BYTES_READ) break;
      const entry = yield* read(`${path}/${key}`);
      if (entry !== null) branch[key] = entry;
      yield roomOf(leaves, bytes);
    }
    return branch;
  }

  function* readLast(
    path: string,
    { most, until, fields }: Parameters<Tree['readLast']>[1],
  ): Sliced<TreeBranch | null> {
    const branch = newBranch();
    let [count, letters] = [0, 0];
    for (let end = `${path}/${until}0`; count < most; count++) {
      const [last] = findLast.all(`${path}/`, end) as string[];
      if (last === undefined) break;
      const [key = ''] = last.slice(path.length + 1).split('/', 1);
      const place = `${path}/${key}`;
      // Names that go on with a hyphen come before what lies in this one.
      end = last === place ? place : `${place}/`;
      const entry = newBranch();
      const places = JSON.stringify(fields.map((field) => `${place}/${field}`));
      for (const [at, leaf] of readThese.all(places) as [number, string][]) {
        const value = parsedLeaf(leaf);
        entry[fields[at] as string] = typeof value === 'string' ? withWholeLetters(value.slice(0, MOST_SHOWN)) : value;
        letters += Math.min(leaf.length, MOST_SHOWN);
      }
      branch[key] = entry;
      yield letters;
    }
    return count ? branch : null;
  }

  const leavesOf = (path: string, value: TreeValue): [path: string, value: string][] =>
    isBranch(value)
      ? Object.entries(value).flatMap(([key, child]) => leavesOf(`${path}/${key}`, child))
      : [[path, JSON.stringify(value)]];

  /** Gives what has changed: something at the path, and something below it. */
  const store = (path: string, value: TreeValue | null): { isChange: boolean; hasParts: boolean } => {
    const hadLeaf = removeLeaf.run(path).changes > 0;
    const hadParts = removeBelow.run(path, path).changes > 0;
    if (isBranch(value)) {
      const leaves = leavesOf(path, value);
      // Written within another text, long ones would take several times as long.
      for (const [place, text] of leaves) if (text.length > WITHIN_TEXT) insertLeaf.run(place, text);
      insertLeaves.run(JSON.stringify(leaves.filter(([, text]) => text.length <= WITHIN_TEXT)));
    } else if (value !== null) insertLeaf.run(path, JSON.stringify(value));
    return { isChange: value !== null || hadLeaf || hadParts, hasParts: hadParts || isBranch(value) };
  };

  /** What stands where branches will be. */
  const leavesAbove = (writes: TreeWrite[]): string[] => {
    const above = new Set(writes.flatMap(({ path, value }) => (value === null ? [] : parentsOf(path))));
    return selectThese.all(JSON.stringify([...above])) as string[];
  };

  const refuseLargeRemoval = (paths: string[]): void => {
    let [leaves, apart, bytes] = [MOST_LEAVES_REMOVED, MOST_APART_REMOVED, MOST_BYTES_REMOVED];
    for (const path of paths) {
      const [[count = 0, far = 0] = []] = countToRemove.all(path, path) as number[][];
      leaves -= count;
      apart -= far;
      // To look at each would take as long as to remove it.
      const isFew = leaves >= 0 && apart >= 0;
      const [[, size = 0] = []] = isFew ? (measure.all(path, path, path, count + 1) as number[][]) : [];
      bytes -= size;
      if (!isFew || bytes < 0) throw new TreeFault('Too much is removed at once. Remove its parts');
    }
  };

  const update = (writes: TreeWrite[]): void => {
    if (!writes.length) return;
    const paths = writes.map(({ path }) => path);
    refuseOverlaps(paths);
    const replaced = leavesAbove(writes);
    refuseLargeRemoval([...replaced, ...paths]);
    if (writes.some(({ value }) => value !== null)) database.demandRoom();
    database.write(() => {
      for (const place of replaced) removeLeaf.run(place);
      const withParts = new Set<TreeWrite>();
      // Whoever takes away what isn't there could tell others the longest names again and again, and store nothing by it.
      const changes = writes.filter((write) => {
        const { isChange, hasParts } = store(write.path, write.value);
        if (hasParts) withParts.add(write);
        return isChange;
      });
      watches.tell(changes, withParts);
      database.afterWrite(() => listeners.tellSoon(changes, withParts));
    });
  };

  return {
    get: (path) => atOnce(read(placeOf(path))),
    read: (path) => read(placeOf(path)),
    readMost: (path) => readMost(placeOf(path)),
    readLast: (path, last) => readLast(placeOf(path), last),
    has: (path) => hasAny(placeOf(path)),
    holds(path, value) {
      const place = placeOf(path);
      const leaves = leavesOf(place, value);
      const [[count] = []] = countBelow.all(place, place, leaves.length + 1) as number[][];
      if (count !== (isBranch(value) ? leaves.length : 0)) return false;
      return leaves.every(([leaf, text]) => findSame.all(leaf, Buffer.byteLength(text), text).length > 0);
    },
    isLarge(path) {
      const place = placeOf(path);
      const [[leaves = 0, bytes = 0] = []] = measure.all(place, place, place, PORTION + 1) as number[][];
      return leaves > PORTION || bytes > 10 * LONG;
    },
    prepare,
    update,
    async clear(path, asker) {
      if (!canBePlace(path)) return;
      const place = placeOf(path);
      // Most who delete their account have nothing in most places, and would wait in line for each.
      if (!hasAny(place)) return;
      const clearSome = () => {
        let bytes = 0;
        const some = measureSome.all(`${place}/`, place) as [string, number][];
        for (const [leaf, size] of some) {
          removeLeaf.run(leaf);
          bytes += size;
          if (bytes > MOST_BYTES_CLEARED) return true;
        }
        return some.length === PORTION;
      };
      await writeInParts(database, clearSome, asker);
      await database.writeSoon(() => update([{ path: place, value: null }]), asker);
    },
    *textsWith(part, path = '') {
      if (!canBePlace(path)) return;
      const place = placeOf(path);
      for (let last = `${place}/`; ; ) {
        const rows = selectWith.all(part, last, place) as [string, string | null][];
        for (const [found, short] of rows) {
          last = found;
          yield short ?? (readWith.all(found, part) as string[])[0] ?? '';
        }
        if (rows.length < FEW_TEXTS) return;
      }
    },
    *placesOf(text, path) {
      const place = placeOf(path);
      for (let last = `${place}/`; ; ) {
        const rows = selectSame.all(JSON.stringify(text), last, place) as [string, number][];
        yield rows.flatMap(([found, isSame]) => (isSame ? found : []));
        const [end] = rows.at(-1) ?? [];
        if (end === undefined) return;
        last = end;
      }
    },
    listen: (path, tell) => listeners.add(placeOf(path), tell),
    whenTold: (writes) => listeners.whenTold(writes),
    watch(path) {
      const note = () => {
        watch.isAsItWas = false;
      };
      const watch = { isAsItWas: true, end: watches.add(placeOf(path), note) };
      return watch;
    },
  };
}

function prepare(values: Record<string, unknown>): TreeWrite[] {
  const writes = Object.entries(values).map(([path, value]) => ({ path: placeOf(path), value: cleanValue(value) }));
  const parts = noParts();
  for (const { path, value } of writes) measureTree(value, path.length, parts);
  const sent = writes.reduce((sum, { path }) => sum + path.length, parts.sent + parts.bytes);
  if (parts.leaves > MOST_LEAVES || parts.branches > MOST_BRANCHES) throw new TreeFault('The value has too many parts');
  if (parts.bytes > MOST_BYTES_WRITTEN) throw new TreeFault('Too much is written at once. Write its parts');
  const mostLetters = Math.min(FEW_LETTERS + MOST_TIMES_SENT * sent, MOST_LETTERS_OF_PLACES);
  if (parts.longest > MOST_LETTERS_OF_PLACE || parts.letters > mostLetters)
    throw new TreeFault('The value lies too deep below long names');
  return writes;
}

/** Gives how many branches were made for it. */
function plant(branch: TreeValue, keys: string[], value: TreeValue): number {
  // Early versions took them.
  if (keys.some(isPoison)) return 0;
  let made = 0;
  let place = branch;
  const last = keys.pop();
  for (const key of keys) {
    if (!isBranch(place)) return made;
    if (place[key] === undefined) made += 1;
    place[key] ??= newBranch();
    place = place[key];
  }
  if (isBranch(place) && last !== undefined) place[last] = value;
  return made;
}

const parentsOf = (place: string) => placesTo(place).slice(0, -1);

/** Written twice in one change, a place would depend on the order. */
function refuseOverlaps(paths: string[]): void {
  const all = new Set(paths);
  const isTwice = all.size < paths.length || paths.some((path) => parentsOf(path).some((parent) => all.has(parent)));
  if (isTwice) throw new TreeFault('One of the paths lies within another');
}
