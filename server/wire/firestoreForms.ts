/*
 * Checks what clients send as JSON and turns it into the store's own writes and queries, and turns
 * documents and errors back into the JSON that clients read. The parsers take unknown values down
 * to their parts through `asJson`, `asList` and `asText`, and throw at the first thing that does
 * not fit. `toFailure` later makes codes and a message of what was thrown. `Names` leads from full
 * names to the store's paths and back, and keeps the JSON of the document it wrote last. The
 * limits beside the parsers bound how much work one request can ask for.
 */
import { noteFailure, refusalFor } from '../noteFailure';
import { Refusal } from '../Refusal';
import { DocumentError, type DocumentFailure, invalid } from '../store/DocumentError';
import { parseFieldPath } from '../store/fieldPaths';
import { type Cursor, type Filter, fieldFilters, type Order, type Query, type Test } from '../store/queries';
import type { StoredDocument } from '../store/StoredDocument';
import type { Sliced } from '../store/slices';
import {
  checkedFields,
  checkedName,
  checkedValue,
  comparedValue,
  formatVersion,
  MOST_LETTERS_OF_NAME,
  parseVersion,
  type Value,
} from '../store/values';
import type { Precondition, Transform, Write } from '../store/writes';

/** What clients send; every field of it is checked before use. */
export type Json = Record<string, unknown>;

/**
 * `typeof` says "object" of null and of lists too. Without the other two tests null would break at
 * the first field read, and a list would pass as an object without fields.
 */
const isJson = (value: unknown): value is Json => typeof value === 'object' && value !== null && !Array.isArray(value);

export function asJson(value: unknown, what: string): Json {
  if (!isJson(value)) throw invalid(`${what} must be an object`);
  return value;
}

/**
 * Only an absent list counts as empty, so a commit without "writes" parses to no writes at all.
 * Null is refused like anything else that is no list.
 */
export function asList(value: unknown, what: string): unknown[] {
  if (value === undefined) return [];
  if (!Array.isArray(value)) throw invalid(`${what} must be a list`);
  return value;
}

function asText(value: unknown, what: string): string {
  if (typeof value !== 'string') throw invalid(`${what} must be a text`);
  return value;
}

// Failures

const codes: Record<DocumentFailure | 'INTERNAL', [code: number, status: number]> = {
  INVALID_ARGUMENT: [3, 400],
  NOT_FOUND: [5, 404],
  ALREADY_EXISTS: [6, 409],
  PERMISSION_DENIED: [7, 403],
  RESOURCE_EXHAUSTED: [8, 429],
  FAILED_PRECONDITION: [9, 400],
  ABORTED: [10, 409],
  UNIMPLEMENTED: [12, 501],
  INTERNAL: [13, 500],
  UNAVAILABLE: [14, 503],
  UNAUTHENTICATED: [16, 401],
};

/**
 * `code` means two things here: in `cause` it is the first number of the entry in `codes`, in
 * `error` the second, the HTTP status. NOT_FOUND gives 5 in the one and 404 in the other.
 */
interface Failure {
  /** As a target's `cause` has it. */
  cause: { code: number; message: string };
  /** As streams and REST calls have it. */
  error: { code: number; status: string; message: string };
}

/**
 * Takes whatever a catch caught. A Refusal becomes a DocumentError first; what is still none after
 * that is a fault, and its message comes from `refusalFor`. A Refusal with status 503 thus ends as
 * UNAVAILABLE, with 14 in `cause` and 503 in `error`.
 */
export function toFailure(thrown: unknown): Failure {
  const error = thrown instanceof Refusal ? refused(thrown) : thrown;
  const isExpected = error instanceof DocumentError;
  // Refusals have become DocumentErrors by now, so being signed out or asking too often is not
  // noted as a failure.
  if (!isExpected) noteFailure('The document database', error);
  const { reason, message } = isExpected ? error : faultOf(error);
  const [code, status] = codes[reason];
  return { cause: { code, message }, error: { code: status, status: reason, message } };
}

/**
 * Where there was no room the client tries again by itself, and only after a minute if it has asked for too much. Of anything else
 * the same would come of it.
 */
function refused({ status, message }: Refusal): DocumentError {
  if (status === 401) return new DocumentError('UNAUTHENTICATED', message);
  if (status === 503) return new DocumentError('UNAVAILABLE', message);
  return status === 429 ? new DocumentError('RESOURCE_EXHAUSTED', message) : invalid(message);
}

/** Clients try both again: more slowly where there is no room. */
function faultOf(error: unknown): { reason: keyof typeof codes; message: string } {
  // Only 507 is told apart. With whatever other status, the client hears INTERNAL, which is 13 and
  // 500 in `codes`.
  const { status, message } = refusalFor(error);
  return { reason: status === 507 ? 'RESOURCE_EXHAUSTED' : 'INTERNAL', message };
}

// Names

/** Full names begin with the project; this process serves one only. */
export class Names {
  readonly database: string;
  readonly root: string;
  /** All who listen to a document get the same text, one after the other. */
  private latest: { document: StoredDocument; json: string } | null = null;

  constructor(project: string) {
    // For the project "p" the root becomes "projects/p/databases/(default)/documents", and the
    // document "goals/a1" has that, a slash and its path as its full name.
    this.database = `projects/${project}/databases/(default)`;
    this.root = `${this.database}/documents`;
  }

  /** "" for the root, which only queries may name. */
  parentPath(name: unknown): string {
    // The root has no slash after it, so `documentPath` would refuse it. That is why it is
    // compared first.
    if (name === this.root) return '';
    return this.documentPath(name);
  }

  documentPath(name: unknown): string {
    const text = asText(name, 'A name');
    // The slash belongs to the comparison: without it a name that goes on with "documentsOld/"
    // would pass. Messages repeat at most 200 letters of what was sent.
    if (!text.startsWith(`${this.root}/`)) throw invalid(`"${text.slice(0, 200)}" does not belong to this database`);
    // Of places where somebody is refused their names are kept.
    if (text.length > MOST_LETTERS_OF_NAME) throw invalid('The name is too long');
    const path = text.slice(this.root.length + 1);
    const parts = path.split('/');
    // Collections and ids take turns, so a document has an even number of parts: "goals/a1" has
    // two and passes, "goals" has one and is refused. An empty rest splits into one empty part and
    // fails as well.
    if (parts.length % 2 || !parts.every(isPart))
      throw invalid(`"${path.slice(0, 200)}" is not the path of a document`);
    return path;
  }

  checkDatabase(name: unknown): void {
    if (name !== this.database) throw invalid(`There is no database "${String(name).slice(0, 200)}" here`);
  }

  /** As JSON text: what is stored goes out unread. */
  documentJson(document: StoredDocument): string {
    // Compared by identity, not by path: a changed document has to come as a new object, or its
    // old text would go out again. Only one is kept, so two documents asked for in turn are
    // written anew each time.
    if (this.latest?.document !== document) this.latest = { document, json: this.writeDocument(document) };
    return this.latest.json;
  }

  /**
   * `text` goes in as it is, so it must already be valid JSON. The name is stringified because an
   * id may hold quotes or backslashes.
   */
  private writeDocument({ path, text, created, updated }: StoredDocument): string {
    const name = JSON.stringify(`${this.root}/${path}`);
    const times = `"createTime":"${formatVersion(created)}","updateTime":"${formatVersion(updated)}"`;
    return `{"name":${name},"fields":${text},${times}}`;
  }
}

/**
 * Counted in bytes of UTF-8, not in letters: of a letter that takes two bytes, 750 fit and 751 do
 * not.
 */
const MOST_BYTES_OF_ID = 1500;

const isPart = (part: string) =>
  part !== '' &&
  part !== '.' &&
  part !== '..' &&
  !/^__.*__$/s.test(part) &&
  Buffer.byteLength(part) <= MOST_BYTES_OF_ID;

// Writes

/** As hosted databases have it. */
const MOST_WRITES = 500;
/**
 * Counted for each write by itself, not for a whole commit.
 */
const MOST_TRANSFORMS = 500;

/**
 * Pauses after each write so that a long commit can be parsed in slices; the list itself comes as
 * the return value, not through `yield`. Nothing runs before the first step, so even the refusal
 * of too many writes is thrown only there.
 */
export function* parseWrites(input: unknown, names: Names): Sliced<Write[]> {
  const list = asList(input, '"writes"');
  if (list.length > MOST_WRITES) throw invalid(`A commit takes at most ${MOST_WRITES} writes`);
  const writes: Write[] = [];
  for (const each of list) {
    writes.push(parseWrite(each, names));
    yield;
  }
  return writes;
}

function parseWrite(input: unknown, names: Names): Write {
  const json = asJson(input, 'A write');
  const mustBe = parsePrecondition(json.currentDocument);
  // The kinds are tried in this order: a write that names both a deletion and an update is taken
  // as a deletion.
  if (json.delete !== undefined) return { kind: 'delete', path: names.documentPath(json.delete), mustBe };
  if (json.verify !== undefined) {
    // A verify changes nothing, so without a precondition there would be nothing to check. An
    // empty precondition parses to undefined and is refused here too.
    if (!mustBe) throw invalid('"verify" needs a precondition');
    return { kind: 'verify', path: names.documentPath(json.verify), mustBe };
  }
  const update = asJson(json.update, 'The update of a write');
  const transforms = asList(json.updateTransforms, 'Transforms');
  if (transforms.length > MOST_TRANSFORMS) throw invalid('A write has too many transforms');
  const parsed = transforms.map(parseTransform);
  // Nobody's client does so, and each change to a long list takes its time.
  if (eachOnce(parsed.map(({ field }) => field)).length < parsed.length)
    throw invalid('A write transforms a field twice');
  // No mask and an empty mask differ: without one `mask` stays undefined and the whole document is
  // replaced, while {} gives an empty list, which names no field.
  const paths = json.updateMask === undefined ? undefined : asJson(json.updateMask, 'The mask').fieldPaths;
  return {
    kind: 'set',
    path: names.documentPath(update.name),
    fields: checkedFields(update.fields),
    mask: json.updateMask === undefined ? undefined : eachOnce(asList(paths, 'The mask').map(parseField)),
    transforms: parsed,
    mustBe,
  };
}

/**
 * A field may be spelled in thousands of ways. And a map that is named again and again, with a part of it in between, would be
 * copied each time.
 */
const eachOnce = (fields: string[][]): string[][] => [
  ...new Map(fields.map((field) => [JSON.stringify(field), field])).values(),
];

/**
 * For fields that are written: the path becomes a list of names, one for each level, and each goes
 * through `checkedName`. Queries use `parseFieldReference`, which only takes the path apart.
 */
const parseField = (path: unknown): string[] => parseFieldPath(asText(path, 'The path of a field')).map(checkedName);

function parsePrecondition(input: unknown): Precondition | undefined {
  if (input === undefined) return undefined;
  const { exists, updateTime } = asJson(input, 'A precondition');
  // If both are given, `exists` decides and the time is not looked at.
  if (typeof exists === 'boolean') return { exists };
  if (updateTime !== undefined) return { updated: parseVersion(asText(updateTime, 'A time')) };
  return undefined;
}

function parseTransform(input: unknown): Transform {
  const json = asJson(input, 'A transform');
  const field = parseField(json.fieldPath);
  for (const change of ['increment', 'minimum', 'maximum'] as const) {
    if (json[change] === undefined) continue;
    const value = checkedValue(json[change]);
    if (!('integerValue' in value) && !('doubleValue' in value)) throw invalid(`"${change}" needs a number`);
    return { field, change, value };
  }
  // Clients send the bare list, such as {values: [...]}. Wrapped as an `arrayValue` it goes
  // through the same check as other values.
  if (json.appendMissingElements !== undefined)
    return { field, change: 'append', value: checkedValue({ arrayValue: json.appendMissingElements }) };
  if (json.removeAllFromArray !== undefined)
    return { field, change: 'removeAll', value: checkedValue({ arrayValue: json.removeAllFromArray }) };
  if (json.setToServerValue === 'REQUEST_TIME') return { field, change: 'now', value: { nullValue: null } };
  throw invalid('Unknown transform');
}

// Queries

/** Ten times what the longest lists of ids take. Each document is looked at by all of it, and listeners keep it. */
const MOST_LETTERS_OF_QUERY = 100_000;

export function parseQuery(parent: unknown, input: unknown, names: Names): Query {
  const json = asJson(input, 'A query');
  // Measured before the filters are parsed, so that an overlong query costs no more than this. It
  // counts letters of the JSON written anew, not bytes as sent.
  if (JSON.stringify(json).length > MOST_LETTERS_OF_QUERY) throw invalid('The query is too long');
  const from = asList(json.from, '"from"');
  // If "from" is absent or empty, `from[0]` is undefined and refused right here; the test of the
  // length then catches lists of two or more.
  const { collectionId, allDescendants } = asJson(from[0], 'What a query is from');
  if (from.length !== 1) throw invalid('A query needs one collection');
  const collection = asText(collectionId, 'The collection');
  // `isPart` does not look for slashes, since `documentPath` has split at them before. Here the id
  // comes whole.
  if (!isPart(collection) || collection.includes('/')) throw invalid(`"${collection}" is not the id of a collection`);
  const filter = json.where === undefined ? undefined : parseFilter(json.where);
  const orderBy = asList(json.orderBy, '"orderBy"').map(parseOrder);
  const filters = fieldFilters(filter);
  // Catches "array-contains" and "array-contains-any", but not "in", which compares a field with a
  // list from the query.
  const inLists = filters.filter(({ test }) => test.startsWith('array'));
  if (filters.length + orderBy.length > MOST_FILTERS || inLists.length > MOST_IN_LISTS)
    throw invalid('The query has too many filters and orders');
  // Only lists of values to choose from count, not a list that a field is to equal. Two "in"
  // filters of 16 values each make 32 and are refused.
  const listed = filters.flatMap(({ test, value }) => (takesList(test) && listIn(value)) || []);
  if (listed.length > MOST_LISTED) throw invalid(`A query lists at most ${MOST_LISTED} values`);
  return {
    parent: names.parentPath(parent),
    collection,
    isGroup: allDescendants === true,
    filter,
    orderBy,
    start: parseCursor(json.startAt, orderBy),
    end: parseCursor(json.endAt, orderBy),
    offset: parseCount(json.offset),
    limit: parseCount(json.limit),
  };
}

/** Numbers may come wrapped, as {value: 5}. */
function parseCount(input: unknown): number | undefined {
  // Serves limit and offset alike: 5 and {value: 5} both give 5, zero is allowed, and an absent
  // number stays undefined. A text such as "5" is refused.
  const count = isJson(input) ? input.value : input;
  if (count === undefined) return undefined;
  if (!Number.isSafeInteger(count) || (count as number) < 0) throw invalid('A limit must be a whole number');
  return count as number;
}

function parseOrder(input: unknown): Order {
  const { field, direction } = asJson(input, 'An order');
  // Whatever is not exactly DESCENDING, an absent direction included, sorts upwards.
  return { field: parseFieldReference(field), isDescending: direction === 'DESCENDING' };
}

const parseFieldReference = (input: unknown) =>
  parseFieldPath(asText(asJson(input, 'A field').fieldPath, 'The path of a field'));

function parseCursor(input: unknown, orderBy: Order[]): Cursor | undefined {
  if (input === undefined) return undefined;
  const { values, before } = asJson(input, 'A cursor');
  const places = asList(values, "A cursor's values").map(comparedValue);
  // Values belong to the orders from the first one on, so there may be fewer but not more: with
  // two orders, one value is fine and three are refused.
  if (places.length > orderBy.length) throw invalid('A cursor has more values than the query has orders');
  return { values: places, isBefore: before === true };
}

const tests: Record<string, Test> = {
  EQUAL: '==',
  NOT_EQUAL: '!=',
  LESS_THAN: '<',
  LESS_THAN_OR_EQUAL: '<=',
  GREATER_THAN: '>',
  GREATER_THAN_OR_EQUAL: '>=',
  IN: 'in',
  NOT_IN: 'not-in',
  ARRAY_CONTAINS: 'array-contains',
  ARRAY_CONTAINS_ANY: 'array-contains-any',
};

const NULL: Value = { nullValue: null };
/**
 * JSON has no NaN, so it is spelled as a text.
 */
const NO_NUMBER: Value = { doubleValue: 'NaN' };
/**
 * Unary filters become plain comparisons with a fixed value, so the store needs no further tests
 * for them.
 */
const unaryTests: Record<string, [Test, Value]> = {
  IS_NULL: ['==', NULL],
  IS_NOT_NULL: ['!=', NULL],
  IS_NAN: ['==', NO_NUMBER],
  IS_NOT_NAN: ['!=', NO_NUMBER],
};

/** Each of them looks at all of a document. */
const MOST_FILTERS = 30;
/** In all filters, as hosted databases have it: each document is compared with all of them, whenever one is written. */
const MOST_LISTED = 30;
/** Each of them goes through a whole list. */
const MOST_IN_LISTS = 3;

/**
 * Reads a tree of filters by calling itself. The limit on parts here holds for one AND or OR;
 * `parseQuery` counts once more over the whole tree.
 */
function parseFilter(input: unknown, depth = 0): Filter {
  const json = asJson(input, 'A filter');
  if (json.compositeFilter !== undefined) {
    const { op, filters } = asJson(json.compositeFilter, 'A filter');
    const parts = asList(filters, 'Filters');
    // Checked before the parts are parsed, so that deep nesting ends here: groups at depths 0 to
    // 10 pass, one at 11 does not.
    if (depth > 10 || parts.length > MOST_FILTERS) throw invalid('The query has too many filters');
    const parsed = parts.map((each) => parseFilter(each, depth + 1));
    if (op === 'AND') return { all: parsed };
    if (op === 'OR') return { any: parsed };
    throw invalid('Filters are joined by AND or OR');
  }
  const isUnary = json.unaryFilter !== undefined;
  const { field, op, value } = asJson(isUnary ? json.unaryFilter : json.fieldFilter, 'A filter');
  const path = parseFieldReference(field);
  const known = isUnary ? unaryTests : tests;
  // A plain lookup would also find what objects inherit, such as "constructor".
  const test = typeof op === 'string' && Object.hasOwn(known, op) ? known[op] : undefined;
  if (!test) throw invalid('Unknown comparison');
  // Entries of `unaryTests` are pairs that bring their value along, those of `tests` are texts.
  // This tells them apart.
  if (typeof test !== 'string') return { field: path, test: test[0], value: test[1] };
  const operand = comparedValue(value);
  if (takesList(test) && !listIn(operand)) throw invalid(`"${test}" needs a list`);
  return { field: path, test, value: operand };
}

const takesList = (test: Test) => test === 'in' || test === 'not-in' || test === 'array-contains-any';

/**
 * Null means no list at all, while an empty list, which may come without `values`, gives []. That
 * counts as true, so `parseFilter` lets an empty list pass.
 */
const listIn = (value: Value) => ('arrayValue' in value ? (value.arrayValue.values ?? []) : null);
