import type { Change, Data, Dated, Find, Reads, Writer } from './Data';
import { DocumentError, refusedRead } from './DocumentError';
import type { Database } from './database';
import { type Documents, newDocumentId, type Watch } from './documents';
import { NOBODYS } from './FairLine';
import type { HeldResult } from './HeldResult';
import { type CompiledQuery, compileQuery } from './queries';
import { whileOpen } from './reading';
import type { StoredDocument } from './StoredDocument';
import { inSlices, isTurnOver, letOthersIn, nextTurn, type Sliced, shortTurn, sorted } from './slices';
import type { Tree } from './tree';
import { TreeFault } from './treeValues';
import { compareText, toPlain, toValue } from './values';
import { mergeOf, setOf, type Write } from './writes';

/** At least one of those that get in each other's way succeeds each time; more tries mean a fault. */
const MOST_TRIES = 1000;
/**
 * Letters. Others come in between while a change reads, but after its first try only where it reads more: somebody who
 * writes all the time would else keep it from ever being stored.
 */
const MOST_AT_A_STRETCH = 2_000_000;
/** Milliseconds. To decide on rights begins anew with each document, so that thousands of tiny ones take seconds. */
const LONGEST_STRETCH = 100;

/** Letters. */
const LONG = 100_000;

interface Stores {
  database: Database;
  documents: Documents;
  tree: Tree;
}

/** What functions and queues see of this process's own stores. `held` has what is found for somebody's request. */
export function openLocalData({ database, documents, tree }: Stores, held?: HeldResult): Data {
  /** What counts as held already: of each habit that somebody asks for, the folder is read anew. */
  const counted = new Set<string>();

  /**
   * Dozens may be asked for at once, and to read a long one is no small step. Who finds then that the turn is over waits for one
   * of their own, and takes it: others may use up each round before them, for as long as many pages are told of long records.
   */
  async function beginInTurn<T>(work: () => T | Promise<T>, isTimeForOthers = true): Promise<T> {
    if (isTimeForOthers) {
      await letOthersIn(held?.asker);
      if (isTurnOver()) await shortTurn(held?.asker);
    }
    return work();
  }

  /** `stretch`: of what is read without letting others in. */
  const readsNoting = (
    note: (path: string, version: number | null) => void,
    watch: (query: CompiledQuery) => void,
    stretch = { letters: 0 },
    end = performance.now() + LONGEST_STRETCH,
  ): Reads => {
    const isTimeForOthers = () => stretch.letters <= 0 || performance.now() > end;
    const inTurn = <T>(work: () => T | Promise<T>) => beginInTurn(work, isTimeForOthers());
    return {
      asker: held?.asker,
      look: (path) =>
        inTurn(() => {
          const record = documents.look(path, ({ text }) => {
            stretch.letters -= text.length;
          });
          // Before that, the version would have to be read with all of the record.
          note(path, documents.versionOf(path));
          return record;
        }),
      async read(path, mayRead = () => true, mayWeigh = undefined) {
        const isWeighed = !mayWeigh || (await inTurn(() => mayWeigh(documents.look)));
        if (!isWeighed && Number(documents.get(path)?.letters) > LONG) throw refusedRead();
        // Nobody holds what they have no place for yet.
        if (held && isWeighed && !counted.has(path)) {
          counted.add(path);
          const letters = await inTurn(() => documents.get(path)?.letters ?? 0);
          held.lookAt(path);
          await held.add(letters);
          // The history of thousands of habits asks for millions of days on which nothing was done.
          if (!letters) counted.delete(path);
        }
        const document = await inTurn(() => {
          const stored = documents.get(path);
          note(path, stored?.updated ?? null);
          return mayRead(documents.look) ? stored : null;
        });
        stretch.letters -= document?.text.length ?? 0;
        if (document && document.text.length > LONG && stretch.letters < 0) await nextTurn(held?.asker);
        return document && toPlain(document.fields);
      },
      async find(query) {
        const compiled = compileFind(query);
        const { mayRead = () => true } = query;
        const search = (begin: () => CompiledQuery) => {
          const work = () =>
            inTurn(() => {
              watch(compiled);
              const searchNow = () => whileOpen(documents.search(begin), () => mayRead(documents.look));
              held?.lookAt(query.collection);
              return held ? held.findNow(searchNow, nameOf(query)) : inSlices(searchNow());
            });
          return held ? held.inOrder(work) : work();
        };
        if (query.pick || query.latest) {
          const picked = picking(query.pick, compiled, query.latest);
          const isOpen = await search(picked.begin);
          const letters = picked.letters();
          if (query.latest) await held?.add(letters);
          return isOpen ? inSlices(picked.found(), held?.asker) : [];
        }
        const wanted = () => {
          const take = query.taking?.();
          return take
            ? { ...compiled, matches: (document: StoredDocument) => take(document, compiled.matches) }
            : compiled;
        };
        return inSlices(allFound((await search(wanted)) ?? [], query.isShared), held?.asker);
      },
    };
  };

  /** Null: what it had read was changed meanwhile. */
  async function attempt<T>(
    work: (change: Change) => Promise<T>,
    { writer, isPatient }: { writer?: Writer; isPatient: boolean },
  ): Promise<{ result: T } | null> {
    const stretch = { letters: isPatient ? 0 : MOST_AT_A_STRETCH };
    const heldBefore = held?.letters ?? 0;
    /** By what it has found: to decide on rights it may look at the same thousands of records for each field that changes. */
    const checks = new Map<string, () => boolean>();
    const watches: Watch[] = [];
    const writes: Write[] = [];
    const branches = new Map<string, unknown>();
    const note = (path: string, version: number | null) =>
      void checks.set(`${path} ${version}`, () => documents.versionOf(path) === version);
    const watch = (query: CompiledQuery) => void watches.push(documents.watch(query));
    const isValid = () =>
      watches.every(({ isAsItWas }) => isAsItWas) && [...checks.values()].every((isAsItWas) => isAsItWas());
    try {
      const result = await work({
        ...readsNoting(note, watch, stretch),
        async hasTree(path) {
          if (isPatient) await letOthersIn(held?.asker);
          const isThere = tree.has(path);
          checks.set(`${path} ${isThere}`, () => tree.has(path) === isThere);
          return isThere;
        },
        ...changesInto(writes, branches),
      });
      const store = () => {
        writer?.demandSession();
        if (!isValid()) return false;
        // Together, as they are written at once.
        tree.update(tree.prepare(Object.fromEntries(branches)));
        documents.commit(writes, { writer: writer?.uid });
        return true;
      };
      if (!writes.length && !branches.size) return isValid() ? { result } : null;
      const isStored = await (isPatient ? database.writeSoon : database.writeNow)(store, held?.asker);
      return isStored ? { result } : null;
    } finally {
      for (const { end } of watches) end();
      // A phone may send thousands of changes together, and others would wait for this place until the last one.
      held?.keepOnly(heldBefore);
    }
  }

  const reads = readsNoting(
    () => {},
    () => {},
  );
  return {
    ...reads,
    async readPart(path, pick) {
      const short = await beginInTurn(() => {
        const document = documents.get(path);
        return document && document.text.length > LONG ? undefined : document;
      });
      // Nobody holds it while they wait.
      if (short === undefined) await nextTurn(held?.asker);
      const document = short === undefined ? documents.get(path) : short;
      return document && pick(toPlain(document.fields));
    },
    async readTree(path) {
      const read = () => tree.read(path);
      if (held) return held.find(read);
      await letOthersIn(NOBODYS);
      return inSlices(read());
    },
    async ifItFits(find) {
      const heldBefore = held?.letters ?? 0;
      try {
        return await find();
      } catch (error) {
        if (!(error instanceof DocumentError || error instanceof TreeFault)) throw error;
        // What it has asked for besides is still found, and counts.
        await held?.inOrder(async () => held.keepOnly(heldBefore));
        return null;
      }
    },
    async membershipsOf(uid) {
      const paths: string[] = [];
      for (const path of documents.membershipsOf(uid)) {
        await letOthersIn(held?.asker);
        if (path) paths.push(path);
      }
      return paths;
    },
    async *pathsIn(collection, having) {
      const pages = documents.pathsIn(collection, having);
      const where: Find['where'] = having && [[having[0], '==', having[1]]];
      if (!pages) yield (await reads.find({ collection, where, pick: () => ({}) })).map(({ path }) => path);
      for (const page of pages ?? []) {
        await letOthersIn(held?.asker);
        yield page;
      }
    },
    clearTree: tree.clear,
    async change<T>(work: (change: Change) => Promise<T>, writer?: Writer): Promise<T> {
      for (let tries = 0; tries < MOST_TRIES; tries++) {
        await letOthersIn(held?.asker);
        const done = await attempt(work, { writer, isPatient: tries === 0 });
        if (done) return done.result;
      }
      throw new Error('What a change had read was changed again and again');
    },
  };
}

function changesInto(writes: Write[], branches: Map<string, unknown>): Omit<Change, keyof Reads | 'hasTree'> {
  return {
    add(collection, fields) {
      const id = newDocumentId();
      writes.push({ ...setOf(`${collection}/${id}`, fields), mustBe: { exists: false } });
      return id;
    },
    set: (path, fields) => void writes.push(setOf(path, fields)),
    merge: (path, fields) => void writes.push(mergeOf(path, fields)),
    remove: (path) => void writes.push({ kind: 'delete', path }),
    setTree: (path, value) => void branches.set(path, value),
  };
}

/** A search as functions, queues and access rules put it. */
export function compileFind({ collection, isGroup, where = [], anyOf, isWanted, orderBy, limit }: Find): CompiledQuery {
  const slash = collection.lastIndexOf('/');
  const toFilters = (tests: NonNullable<Find['where']>) =>
    tests.map(([field, test, value]) => ({ field: [field], test, value: toValue(value) }));
  const query = compileQuery({
    parent: collection.slice(0, Math.max(slash, 0)),
    collection: collection.slice(slash + 1),
    isGroup,
    filter: { all: [...toFilters(where), ...(anyOf ? [{ any: toFilters(anyOf) }] : [])] },
    orderBy: orderBy && [{ field: [orderBy[0]], isDescending: orderBy[1] === 'desc' }],
    limit,
  });
  if (!isWanted) return query;
  // First: what is remembered of a long one takes nothing, and the rest may have to be taken apart for it.
  return { ...query, matches: (document) => isWanted(document) && query.matches(document) };
}

/** Alike for all whose apps ask the same. */
const nameOf = ({ collection, where, anyOf }: Find): string => JSON.stringify([collection, where, anyOf]);

/**
 * The search itself finds nothing, so that it holds nothing either, until there are enough: then it ends. Parts as copies, or
 * all of a long text would stay with its beginning.
 */
function picking(pick: Find['pick'], query: CompiledQuery, latest = Number.POSITIVE_INFINITY) {
  const found = new Map<string, Dated>();
  const sizes = new Map<string, number>();
  let letters = 0;
  const keepLatest = () => {
    letters = 0;
    for (const { path } of [...found.values()].sort((a, b) => b.created - a.created)) {
      const size = sizes.get(path) ?? 0;
      if (letters + size <= latest) letters += size;
      else for (const all of [found, sizes]) all.delete(path);
    }
  };
  const matches = (document: StoredDocument) => {
    if (found.size === query.limit) return true;
    const { id, path, fields, created, writer } = document;
    const plain = query.matches(document) ? toPlain(fields) : null;
    const data = plain && pick ? structuredClone(pick(plain)) : plain;
    if (!data) return false;
    found.set(path, { id, path, data, created, writer });
    sizes.set(path, document.letters);
    letters += document.letters;
    if (letters > 2 * latest) keepLatest();
    return false;
  };
  return {
    begin() {
      found.clear();
      sizes.clear();
      letters = 0;
      return { ...query, matches, limit: query.limit && 1 };
    },
    letters() {
      if (letters > latest) keepLatest();
      return letters;
    },
    found: () => sorted([...found.values()], (a, b) => compareText(a.path, b.path)),
  };
}

/** Unless they share it, read anew for each caller, who may change what it gets. */
function* allFound(documents: StoredDocument[], isShared?: boolean): Sliced<Dated[]> {
  const all: Dated[] = [];
  for (const document of documents) {
    const { id, path, created, writer } = document;
    all.push({ id, path, data: isShared ? document.plain : toPlain(document.fields), created, writer });
    yield;
  }
  return all;
}
