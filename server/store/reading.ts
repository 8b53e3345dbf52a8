import type { Look, Plain } from '../access/caller';
import type { Change, Documents } from './documents';
import { isFoundTogether } from './fieldIndex';
import { type CompiledQuery, certainFilters, compileQuery, type FieldFilter, type Filter } from './queries';
import type { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';

/** Somebody with limited rights. Both questions may look at other documents to decide. */
export interface Reader {
  /** `query`: by which it was found. */
  mayRead(path: string, data: Plain | null, look: Look, query?: CompiledQuery): boolean;
  /**
   * Tells of what lies where somebody reads nothing, or what `query` may not find, whatever it says. That is never compared with
   * what they search for: how long it takes would tell them letter by letter.
   */
  closedPlaces?(look: Look, query?: CompiledQuery): (document: StoredDocument) => boolean;
  /** 'each': one document that may not be read refuses the whole query; 'leaveOut': such documents are skipped. */
  ruleFor(query: CompiledQuery, look: Look): 'each' | 'leaveOut' | 'refuse';
  /** What holds for all that they may find by such a query, also where it doesn't say so: an index may know where that is. */
  certainOf?(query: CompiledQuery): Filter[];
  /**
   * Of a search that leaves documents out, what an index may look for: only what the reader knows anyway. By a text it would also find closed
   * ones that have it, which takes longer than to find none. Nothing: all are looked through.
   */
  openIn?(query: CompiledQuery, look: Look): Filter | undefined;
  /** Not all of what may be read is meant for everybody. */
  show(document: StoredDocument): StoredDocument;
}

/** Null: refused. */
export function* findFor(
  reader: Reader,
  documents: Documents,
  query: CompiledQuery,
  look: Look = documents.look,
): Sliced<StoredDocument[] | null> {
  const mayRead = (document: StoredDocument) => reader.mayRead(document.path, document.plain, look, query);
  const rule = reader.ruleFor(query, look);
  if (rule === 'refuse') return null;
  const open = openFirst(reader, query, rule, look);
  if (rule === 'leaveOut') {
    const isClosed = reader.closedPlaces?.(look, query) ?? (() => false);
    const matches = (document: StoredDocument) => !isClosed(document) && open.matches(document);
    const filter = reader.openIn ? reader.openIn(query, look) : open.filter;
    return yield* documents.search({ ...query, filter, matches }, mayRead);
  }
  const certain = reader.certainOf?.(query) ?? [];
  const filter = certain.length ? { all: [...certain, open.filter ?? []].flat() } : open.filter;
  const searched = { ...query, filter, matches: open.matches };
  const found = yield* whileOpen(documents.search(searched), () => reader.ruleFor(query, look) === rule);
  for (const document of found ?? []) {
    if (!mayRead(document)) return null;
    yield;
  }
  return found;
}

/**
 * Some may search only for what is theirs or open to all, or by ids. They choose in which order they ask, but nothing else is
 * compared with the rest, nor does an index look for it there: how long it takes would tell them letter by letter as well.
 */
function openFirst(
  reader: Reader,
  query: CompiledQuery,
  rule: ReturnType<Reader['ruleFor']>,
  look: Look,
): Pick<CompiledQuery, 'filter' | 'matches'> {
  const { parent, collection, filter, orderBy } = query;
  if (!filter) return query;
  // If nothing else were sure to hold.
  const isAllowed = (...sure: Filter[]) =>
    reader.ruleFor({ ...query, filter: { all: [...sure, { any: [filter] }] } }, look) === rule;
  const enough = isAllowed() ? undefined : certainFilters(filter).find((each) => isAllowed(each));
  if (!enough) return query;
  const isOpen = compileQuery({ parent, collection, filter: enough }).matches;
  // Flags and the order tell nobody's documents apart.
  const isHarmless = ({ field, value }: FieldFilter) =>
    'booleanValue' in value || field.join('\0') === orderBy[0]?.field.join('\0');
  const isOfOther = ({ field }: FieldFilter) => field.join('\0') !== enough.field.join('\0');
  const all = certainFilters(filter).filter(
    (each) =>
      each === enough ||
      // Who also asks for the contrary finds nothing, but an index would go by either.
      (isOfOther(each) && (isHarmless(each) || isFoundTogether(collection, each.field, enough.field))),
  );
  return { filter: { all }, matches: (document) => isOpen(document) && query.matches(document) };
}

/**
 * Asked with each step: it may take minutes, and what was closed meanwhile be open again at its end, without what stood there
 * until then. Null: it was closed.
 */
export function* whileOpen<T>(search: Sliced<T>, isOpen: () => boolean): Sliced<T | null> {
  try {
    if (!isOpen()) return null;
    for (;;) {
      const { done, value } = search.next();
      if (!isOpen()) return null;
      if (done) return value;
      yield value;
    }
  } finally {
    search.return(null as T);
  }
}

const EVERY_FIELD = '*';
/** Whether there is such a document. */
const PRESENCE = '';
/** Letters of memory that a document takes beside its path, here and where its listener is found by it. */
const OF_EACH = 100;
/** Most listeners look at no more, which counts as a part of them. */
const FEW = 5;

/**
 * Remembers which fields of which documents a decision about rights looked at, so that it is made again
 * when one of them changes, and not at every change beside them.
 */
export class LookedAt {
  private readonly fields = new Map<string, Set<string>>();
  /** Letters of memory that it takes beside the first few. */
  letters = 0;

  constructor(
    private readonly documents: Documents,
    private readonly onNewPath: (path: string) => void,
  ) {}

  get paths(): Iterable<string> {
    return this.fields.keys();
  }

  readonly look: Look = (path) => {
    let seen = this.fields.get(path);
    if (!seen) {
      seen = new Set([PRESENCE]);
      this.fields.set(path, seen);
      if (this.fields.size > FEW) this.letters += path.length + OF_EACH;
      this.onNewPath(path);
    }
    const data = this.documents.look(path);
    return data && noteReads(data, seen);
  };

  isTouchedBy(path: string, isChanged: FieldTest): boolean {
    const seen = this.fields.get(path);
    return !!seen && [...seen].some(isChanged);
  }
}

export type FieldTest = (name: string) => boolean;

/** Thousands may ask for the same fields, and these may be long. */
export function fieldsChangedBy({ before, after }: Change): FieldTest {
  const known = new Map([
    [EVERY_FIELD, true],
    [PRESENCE, !before !== !after],
  ]);
  return (name) => {
    const isChanged = known.get(name) ?? JSON.stringify(before?.fields[name]) !== JSON.stringify(after?.fields[name]);
    known.set(name, isChanged);
    return isChanged;
  };
}

/** The same, for whoever keeps it for a while: without the document. */
export const namesChangedBy = ({ before, after }: Change, isChanged: FieldTest): string[] =>
  [EVERY_FIELD, PRESENCE, ...Object.keys({ ...before?.fields, ...after?.fields })].filter(isChanged);

function noteReads(data: Plain, seen: Set<string>): Plain {
  return new Proxy(data, {
    get(target, name) {
      if (typeof name === 'string') seen.add(name);
      return Reflect.get(target, name);
    },
    has(target, name) {
      if (typeof name === 'string') seen.add(name);
      return Reflect.has(target, name);
    },
    getOwnPropertyDescriptor(target, name) {
      if (typeof name === 'string') seen.add(name);
      return Reflect.getOwnPropertyDescriptor(target, name);
    },
    ownKeys(target) {
      seen.add(EVERY_FIELD);
      return Reflect.ownKeys(target);
    },
  });
}
