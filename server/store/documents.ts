import { randomBytes } from 'node:crypto';
import { isItemPath } from '@/data/rules/toldChanges';
import type { Plain } from '../access/caller';
import { isMember } from '../access/people';
import { type Candidates, type Collections, openCollections } from './collections';
import { invalid, refusedRead } from './DocumentError';
import type { Database } from './database';
import { asRecord, Glances } from './Glances';
import { isWithin, placeOf, placesOf } from './listenerPlaces';
import { type Moment, Moments } from './Moment';
import { Places } from './Places';
import type { CompiledQuery } from './queries';
import { openRemovedDocuments } from './removedDocuments';
import { demandTime } from './rests';
import { isSameState, StoredDocument } from './StoredDocument';
import { atOnce, type Sliced, sorted } from './slices';
import type { Value } from './values';
import { type Author, checkPrecondition, type Write, writeDocument } from './writes';

/** All documents, each change on the disk before anybody hears of it. */
export interface Documents {
  /** Of the latest commit, in microseconds. It never goes back, even if the clock does. */
  readonly version: number;
  get(path: string): StoredDocument | null;
  /** For whoever decides on rights: what that takes is known of long records, and they aren't read. `onRead`: this one was. */
  look(path: string, onRead?: (document: StoredDocument) => void): Plain | null;
  /** Null: there is no such document. */
  versionOf(path: string): number | null;
  /** Those with the lowest ids, or the next ones `behind` one, without a look at the others. They are read as far as they are asked for. */
  firstIn(collection: string, most: number, behind?: string): Iterable<StoredDocument>;
  /** Of the first documents that lie below a document, however deep; `but`: without those below this one. */
  pathsBelow(path: string, most: number, but?: string): string[];
  /** Where somebody stands among the people of a folder; for some other places "", so that a long search can be interrupted. */
  membershipsOf(uid: string): Iterable<string>;
  /** Of all in a collection, or of those with this text in a field; some at a time. Null: no index knows the field yet. */
  pathsIn(collection: string, having?: [field: string, text: string]): Iterable<string[]> | null;
  /** The stored texts of all documents that hold the part; of others "", so that a long search can be interrupted. */
  textsWith(part: string): Iterable<string>;
  /**
   * As they all stood at one moment; where `mayRead` is asked, what has changed since is as it is in the end. Documents that it
   * leaves out don't count for the limit. A query that notes what it has seen is made by a function, as the search may begin anew.
   */
  search(query: Searched, mayRead?: (document: StoredDocument) => boolean): Sliced<StoredDocument[]>;
  /** The same at once, for what must not be interrupted. */
  find(query: CompiledQuery): StoredDocument[];
  /** Follows what a search finds from now on, until its `end`. */
  watch(query: CompiledQuery): Watch;
  readAhead: Collections['readAhead'];
  /** All writes or, with a DocumentError, none. Each one sees those before it. */
  commit(writes: Write[], options?: CommitOptions): Committed;
  /** When a document with a drawn id was made, also if it was removed within its first day. */
  createdAt(path: string): number | null;
  /** Runs within the same database write: what it changes is stored together with the commit, or not at all. */
  onCommit(work: (changes: Change[], writer: string | null) => void): void;
  /** Runs when changes are on the disk. Several commits of one database write come as one. */
  onStored(work: (changes: Change[]) => void): void;
}

export type Searched = CompiledQuery | (() => CompiledQuery);

export interface Watch {
  /** Nothing that it finds, or found before, was written: to search once more could take long. */
  readonly isAsItWas: boolean;
  end(): void;
}

/** The writer of a new state is `after.writer`. */
export interface Change {
  path: string;
  before: StoredDocument | null;
  after: StoredDocument | null;
}

export interface CommitOptions {
  /** The uid of who writes; null or nothing: the backend. */
  writer?: string | null;
  /** It says what the writer can't know. */
  isCorrection?: boolean;
  /** Where the writer leaves something without learning what else there is. */
  unseen?: ReadonlySet<string>;
  /** Asked once about all changes, before any of them is made. */
  mayChange?: (changes: Change[]) => boolean;
}

export interface Committed {
  version: number;
  results: { updated: number; transforms: Value[] }[];
}

/** Letters of all documents that it touches, each time it does. Everybody else waits for a commit. */
export const MOST_OF_COMMIT = 4 * 1024 * 1024;
/** More fields than any record has: to copy one of them takes as long as to write so many letters. */
const WIDE = 1000;
const LETTERS_FOR_COPY = 50;

export function openDocuments(database: Database, now: () => number): Documents {
  const collections = openCollections(database);
  const removed = openRemovedDocuments(database);
  const commitWork: ((changes: Change[], writer: string | null) => void)[] = [];
  const storedWork: ((changes: Change[]) => void)[] = [];
  /** How changed documents were when listeners last heard of them. */
  const untold = new Map<string, StoredDocument | null>();
  const watches = new Places<{ note(change: Change): void }>();
  /** For each who looks through all texts, what has changed since they last got one. */
  const changedSince = new Set<Set<string>>();
  const moments = new Moments(database.folder);
  const glances = new Glances(database);
  let version = collections.lastVersion();

  // Clients drop what is older than what they heard last. So each version they may hear of is on the disk: else it
  // would go back when the process starts again with the clock set back.
  const nextVersion = () => Math.max(version + 1, now() * 1000);
  database.write(() => store([], nextVersion(), null));

  function store(changes: Change[], next: number, writer: string | null): void {
    const last = version;
    version = next;
    database.ifUndone(() => {
      version = last;
    });
    for (const { path, before, after } of changes) {
      collections.store(path, before, after);
      glances.store(path, after);
      moments.noteChange(path, before);
      for (const place of placesOf(path)) for (const each of watches.at(place)) each.note({ path, before, after });
      if (before && !after && hasDrawnId(path)) removed.note(before, version);
      for (const paths of changedSince) paths.add(path);
      const isFirst = !untold.has(path);
      if (isFirst) untold.set(path, before);
      database.ifUndone(() => {
        collections.remember(path, before);
        glances.forget(path);
        if (isFirst) untold.delete(path);
      });
    }
    collections.storeVersion(version);
    database.afterWrite(tell);
    for (const work of commitWork) work(changes, writer);
  }

  function tell(): void {
    const changes = [...untold].map(([path, before]) => ({ path, before, after: collections.get(path) }));
    untold.clear();
    const real = changes.filter(({ before, after }) => !isSameState(before, after));
    for (const work of real.length ? storedWork : []) {
      // The commit stands; its writer must not be told otherwise.
      try {
        work(real);
      } catch (error) {
        console.error('Telling of a commit failed:', error);
      }
    }
  }

  /** What moves meanwhile may have come to where nobody looks any more. */
  function* textsWith(part: string): Iterable<string> {
    const paths = new Set<string>();
    changedSince.add(paths);
    try {
      for (const found of collections.textsWith(part)) {
        yield found;
        for (const path of paths) {
          paths.delete(path);
          const text = collections.get(path)?.text;
          yield text?.includes(part) ? text : '';
        }
      }
    } finally {
      changedSince.delete(paths);
    }
  }

  function* search(searched: Searched, mayRead?: (document: StoredDocument) => boolean): Sliced<StoredDocument[]> {
    for (;;) {
      const query = typeof searched === 'function' ? searched() : searched;
      const moment = moments.begin(placeOf(query));
      try {
        const found = yield* untilLost(moment, searchAt(moment, query, mayRead));
        if (found) return found;
      } finally {
        moment.end();
      }
    }
  }

  function* searchAt(moment: Moment, query: CompiledQuery, mayRead?: Wanted['mayRead']): Sliced<StoredDocument[]> {
    const { offset = 0, limit = Number.POSITIVE_INFINITY } = query;
    const most = offset + limit;
    const { documents, isInOrder } = yield* collections.candidates(query, moment);
    const found = yield* (isInOrder ? firstOf : sortedMatches)(documents, query, { mayRead, most });
    return (mayRead ? yield* asTheyAre(found, moment, query, mayRead) : found).slice(offset, most);
  }

  /** Rights are as they are now: who was let in meanwhile would else read what was taken out before that. */
  function* asTheyAre(
    found: StoredDocument[],
    moment: Moment,
    query: CompiledQuery,
    mayRead: (document: StoredDocument) => boolean,
  ): Sliced<StoredDocument[]> {
    if (!found.some(({ path }) => moment.isChanged(path))) return found;
    const latest: StoredDocument[] = [];
    for (const document of found) {
      const isChanged = moment.isChanged(document.path);
      const next = isChanged ? collections.get(document.path) : document;
      if (next && (!isChanged || (query.matches(next) && mayRead(next)))) latest.push(next);
      if (isChanged) yield;
    }
    return yield* sorted(latest, query.compare);
  }

  function look(path: string, onRead: (document: StoredDocument) => void = () => {}): Plain | null {
    demandTime();
    const read = () => {
      const document = collections.get(path);
      if (document) onRead(document);
      return document;
    };
    const known = glances.get(path);
    const document = known ? undefined : collections.getShort(path);
    if (document === null) return null;
    if (document && !document.isLong) {
      onRead(document);
      return document.plain;
    }
    const stored = known ?? glances.read(path);
    const whole = stored ? null : read();
    const glance = stored ?? glances.note(path, whole);
    return glance ? asRecord(glance.seen, () => read()?.plain ?? {}) : (whole?.plain ?? null);
  }

  /** Whoever writes asks it of all that they have looked at, at once: hundreds of long ones would take seconds to read. */
  function versionOf(path: string): number | null {
    demandTime();
    const known = glances.get(path);
    const document = known ? undefined : collections.getShort(path);
    if (document !== undefined) return document?.updated ?? null;
    return (known ?? glances.read(path))?.version ?? collections.versionOf(path);
  }

  return {
    get version() {
      return version;
    },
    get: collections.get,
    firstIn: collections.firstIn,
    pathsBelow: collections.pathsBelow,
    membershipsOf: collections.membershipsOf,
    pathsIn: collections.pathsIn,
    textsWith,
    look,
    versionOf,
    readAhead: collections.readAhead,
    search,
    find: (query) => atOnce(search(query)),
    watch(query) {
      const watch = {
        isAsItWas: true,
        note({ path, before, after }: Change) {
          const isFound = (document: StoredDocument | null) => !!document && query.matches(document);
          if (watch.isAsItWas && isWithin(path, query)) watch.isAsItWas = !isFound(before) && !isFound(after);
        },
        end: () => watches.remove(placeOf(query), watch),
      };
      watches.add(placeOf(query), watch);
      return watch;
    },
    commit(writes, { writer = null, isCorrection = false, unseen, mayChange } = {}) {
      const next = nextVersion();
      const by = {
        writer,
        ...(!isCorrection && { isIn: (folderId: string) => writer !== null && isMember(look, folderId, writer) }),
      };
      const { changes, results } = prepare(writes, collections.get, next, by, unseen);
      if (mayChange && !mayChange(changes)) throw refusedRead();
      const real = changes.filter(({ before, after }) => before !== after);
      demandRoom(database, real);
      database.write(() => store(real, next, writer));
      return { version: next, results };
    },
    createdAt: (path) => (hasDrawnId(path) ? (collections.get(path)?.created ?? removed.createdAt(path)) : null),
    onCommit: (work) => void commitWork.push(work),
    onStored: (work) => void storedWork.push(work),
  };
}

/** Null: nobody knows any more how all was at that moment. */
function* untilLost<T>(moment: Moment, search: Sliced<T>): Sliced<T | null> {
  try {
    while (!moment.isLost) {
      const { done, value } = search.next();
      if (done) return value;
      yield value;
    }
    return null;
  } finally {
    // It lets go of what it has read until then.
    search.return(null as T);
  }
}

/** How many letters are looked at before others may come in between, */
const PORTION_OF_TEXT = 200_000;
/** and how many documents, however short. */
const PORTION = 200;
/** Letters of documents that a search holds before it looks which of them it needs. */
const MOST_UNSORTED = 1_000_000;

interface Wanted {
  most: number;
  mayRead?(document: StoredDocument): boolean;
}

/**
 * Tells when it is time to let others come in between. The search then has the document at hand: hundreds of them, each
 * with one of the longest, would fill the memory, so it counts as held.
 */
function makePortions({ mayRead }: Wanted): (document: StoredDocument) => boolean {
  let looked = 0;
  return ({ text }) => {
    // For that the long record of its folder may have to be read, as an earlier version has stored it. Without a text it only
    // says that a hundred names were looked up in vain, which may be the longest.
    looked += mayRead || !text ? PORTION_OF_TEXT : text.length + PORTION_OF_TEXT / PORTION;
    const isFull = looked >= PORTION_OF_TEXT;
    if (isFull) looked = 0;
    return isFull;
  };
}

const lettersOf = (documents: StoredDocument[]) => documents.reduce((sum, each) => sum + each.letters, 0);

/**
 * Whatever can't be among the first `most` is let go early, not sorted. What somebody may not read doesn't count, either: they
 * are refused what is too large, and by that could find out letter by letter what others have written.
 */
function* sortedMatches(all: Candidates['documents'], query: CompiledQuery, wanted: Wanted): Sliced<StoredDocument[]> {
  const { most, mayRead = () => true } = wanted;
  let first: StoredDocument[] = [];
  let last: StoredDocument | undefined;
  let letters = 0;
  let room = MOST_UNSORTED;
  const isPortion = makePortions(wanted);
  for (const document of all) {
    if (!document || isPortion(document)) yield Math.max(letters, document?.letters ?? 0);
    if (!document || !query.matches(document) || (last && query.compare(document, last) > 0) || !mayRead(document))
      continue;
    first.push(document);
    letters += document.letters;
    if (first.length < 2 * most + PORTION && (first.length <= most || letters < room)) continue;
    first = (yield* sorted(first, query.compare)).slice(0, most);
    last = first.at(-1);
    letters = lettersOf(first);
    room = 2 * letters + MOST_UNSORTED;
  }
  return yield* sorted(first, query.compare);
}

function* firstOf(documents: Candidates['documents'], query: CompiledQuery, wanted: Wanted): Sliced<StoredDocument[]> {
  const { most, mayRead = () => true } = wanted;
  const first: StoredDocument[] = [];
  let letters = 0;
  const isPortion = makePortions(wanted);
  for (const document of documents) {
    if (first.length >= most) break;
    if (!document || isPortion(document)) yield Math.max(letters, document?.letters ?? 0);
    if (!document || !query.matches(document) || !mayRead(document)) continue;
    first.push(document);
    letters += document.letters;
  }
  return first;
}

/** Letters. By how much room there is left somebody could else find out what stands there, digit by digit. */
const STEP_UNSEEN = 4096;

function prepare(writes: Write[], get: Documents['get'], version: number, by: Author, unseen?: ReadonlySet<string>) {
  const changes = new Map<string, Change>();
  let size = 0;
  /** At once, as the next write may take long again. */
  const count = (held: StoredDocument | null, next: StoredDocument | null, copied = 0) => {
    const letters = Math.max(held?.text.length ?? 0, next?.text.length ?? 0);
    const isUnseen = unseen?.has((next ?? held)?.path ?? '');
    size += isUnseen ? Math.ceil(letters / STEP_UNSEEN) * STEP_UNSEEN : letters;
    if (copied > WIDE) size += copied * LETTERS_FOR_COPY;
    if (size > MOST_OF_COMMIT) throw invalid('The commit is too large');
  };
  const unchanged = (path: string): Change => {
    const held = get(path);
    return { path, before: held, after: held };
  };
  const results = writes.map((write) => {
    const { path } = write;
    const change = changes.get(path) ?? unchanged(path);
    checkPrecondition(change.after, write);
    const held = change.after;
    if (write.kind === 'verify') {
      count(held, null);
      return { updated: version, transforms: [] };
    }
    changes.set(path, change);
    if (write.kind === 'delete') {
      count(held, null);
      change.after = null;
      return { updated: version, transforms: [] };
    }
    const { document, results, copied } = writeDocument(held, write, version, by);
    count(held, document, copied);
    change.after = document;
    return { updated: document.updated, transforms: results };
  });
  keepAge([...changes.values()]);
  return { changes: [...changes.values()], results };
}

/**
 * What is archived or brought back is as old as it was: of two records with the same id apps show the first, and whoever
 * knows one may have given it to theirs meanwhile. Nothing else: by how old their record in a folder is, people have been there.
 */
function keepAge(changes: Change[]): void {
  const items = changes.filter(({ path }) => isItemPath(path) || path.startsWith('archived_tasks/'));
  const left = new Map(items.flatMap(({ before, after }) => (before && !after ? [[before.id, before.created]] : [])));
  for (const change of items) {
    const { before, after } = change;
    const created = !before && after && left.get(after.id);
    if (after && created)
      change.after = new StoredDocument(after.path, after.text, created, after.updated, after.writer, after.fields);
  }
}

/** Bytes. Whoever deletes something tells others of it by the same commit. */
const MOST_WITH_DELETION = 1000;

/** Some letters take three bytes. */
const sizeOnDisk = (document: StoredDocument | null) =>
  document ? Buffer.byteLength(document.text) + Buffer.byteLength(document.path) : 0;

function demandRoom(database: Database, changes: Change[]): void {
  const weigh = (state: 'before' | 'after') => changes.reduce((sum, each) => sum + sizeOnDisk(each[state]), 0);
  const growth = weigh('after') - weigh('before');
  const isDeletion = growth <= MOST_WITH_DELETION && changes.some(({ before, after }) => before && !after);
  if (growth > 0 || isDeletion) database.demandRoom(isDeletion ? 'deletions' : 'documents', growth);
}

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

export function newDocumentId(): string {
  let id = '';
  while (id.length < 20) {
    // Bytes from 248 on would make the first letters likelier than the others.
    for (const byte of randomBytes(24)) if (byte < 248 && id.length < 20) id += letters[byte % 62];
  }
  return id;
}

/** Clients draw ids in the same way. Nobody else can have come upon the same one. */
const hasDrawnId = (path: string) => /\/[A-Za-z0-9]{20}$/.test(path);
