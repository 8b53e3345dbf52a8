import { beginningOf } from './beginnings';
import { invalid } from './DocumentError';
import { NAME, valueAt } from './fieldPaths';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';
import { comparePaths, compareValues, identityOf, rankOf, type Value } from './values';

export interface Query {
  /** What the collection lies in: "goals/g1", or "" for the top. */
  parent: string;
  /** The last part of the collection's path. */
  collection: string;
  /** All collections of that name, however deep below `parent`. */
  isGroup?: boolean;
  filter?: Filter;
  orderBy?: Order[];
  start?: Cursor;
  end?: Cursor;
  offset?: number;
  limit?: number;
}

export type Filter = FieldFilter | { all: Filter[] } | { any: Filter[] };

export interface FieldFilter {
  field: string[];
  test: Test;
  value: Value;
}

export type Test = '==' | '!=' | '<' | '<=' | '>' | '>=' | 'in' | 'not-in' | 'array-contains' | 'array-contains-any';

export interface Order {
  field: string[];
  isDescending: boolean;
}

/** A place in the order: one value for each of the first `orderBy` fields. */
export interface Cursor {
  values: Value[];
  /** The place is just before documents with these values, not just behind them. */
  isBefore: boolean;
}

export interface CompiledQuery extends Query {
  orderBy: Order[];
  matches(document: StoredDocument): boolean;
  compare(a: StoredDocument, b: StoredDocument): number;
  /** Documents without one of the fields have no place in the order. */
  hasOrder(document: StoredDocument): boolean;
}

type Check = (document: StoredDocument) => boolean;

/** A list's own `every` would need a function for each of thousands of documents. */
const passesAll =
  (checks: readonly Check[]): Check =>
  (document) => {
    for (const check of checks) if (!check(document)) return false;
    return true;
  };

const isThere =
  (valueIn: ReadValue): Check =>
  (document) =>
    !!valueIn(document);

export function compileQuery(query: Query): CompiledQuery {
  const orderBy = fullOrder(query);
  const steps = orderBy.map((order) => ({ ...order, beginningIn: readBeginning(order.field) }));
  const ordering = steps.filter(({ field }) => !isName(field));
  const hasOrder = passesAll(ordering.map(({ beginningIn }) => isThere(beginningIn)));
  const checks: Check[] = [];
  if (query.isGroup && query.parent) checks.push(({ path }) => path.startsWith(`${query.parent}/`));
  if (query.filter) checks.push(compileFilter(query.filter));
  checks.push(hasOrder);
  const { start, end } = query;
  if (start) checks.push((document) => isBehind(document, start, steps));
  if (end) checks.push((document) => !isBehind(document, end, steps));
  return {
    ...query,
    orderBy,
    matches: passesAll(checks),
    compare: compileOrder(steps),
    hasOrder,
  };
}

export const isName = (field: string[]) => field.length === 1 && field[0] === NAME;

type ReadValue = (document: StoredDocument) => Value | undefined;

/** Letters. What people search by is a number, an id or a word. */
const SHORT = 100;
const isShort = (value: Value): boolean => {
  if ('arrayValue' in value || 'mapValue' in value) return false;
  return !Object.values(value).some((held) => typeof held === 'string' && held.length > SHORT);
};

const MOST_FIELDS = 20;
/** Null: there is no such field. */
const ofLong = new Recent<WeakMap<StoredDocument, Value | null>>(MOST_FIELDS, () => 1);

/**
 * What is made of long texts doesn't stay. Two members may have filled a folder with them, and whoever moved a card there, or looked
 * for the latest notes, had all of it read again.
 */
function readValue(field: string[]): ReadValue {
  if (isName(field)) return ({ path }) => ({ referenceValue: path });
  const name = field.join('\0');
  const known = ofLong.get(name) ?? new WeakMap<StoredDocument, Value | null>();
  ofLong.set(name, known);
  return (document) => {
    if (!document.isLong) return valueAt(document.fields, field);
    const held = known.get(document);
    if (held !== undefined) return held ?? undefined;
    const value = valueAt(document.fields, field);
    // As a copy, or all of a long text would stay with it.
    if (!value || isShort(value)) known.set(document, value ? structuredClone(value) : null);
    return value;
  };
}

/** With the name; apps need two. Sorting compares each document a dozen times, by all that are alike. */
const MOST_ORDERS = 4;

/** Queries may leave out what is understood: the fields compared by size, then the name. */
function fullOrder({ filter, orderBy = [] }: Query): Order[] {
  const full = [...orderBy];
  const isDescending = full.at(-1)?.isDescending ?? false;
  const add = (field: string[]) => {
    if (!full.some((order) => order.field.join('\0') === field.join('\0'))) full.push({ field, isDescending });
  };
  for (const each of fieldFilters(filter)) if (/[<>!]|not/.test(each.test)) add(each.field);
  add([NAME]);
  if (full.length > MOST_ORDERS) throw invalid('The query has too many orders');
  return full;
}

export function fieldFilters(filter: Filter | undefined): FieldFilter[] {
  if (!filter) return [];
  if ('field' in filter) return [filter];
  return ('all' in filter ? filter.all : filter.any).flatMap(fieldFilters);
}

/** What holds for every result: the branches of an "or" promise nothing. */
export function certainFilters(filter: Filter | undefined): FieldFilter[] {
  if (!filter || 'any' in filter) return [];
  return 'all' in filter ? filter.all.flatMap(certainFilters) : [filter];
}

export const hasChoices = (filter: Filter | undefined): boolean =>
  !!filter && ('any' in filter || ('all' in filter && filter.all.some(hasChoices)));

function compileFilter(filter: Filter): Check {
  if ('field' in filter) return compileTest(filter);
  if ('all' in filter) return passesAll(filter.all.map(compileFilter));
  const checks = filter.any.map(compileFilter);
  return (document) => checks.some((check) => check(document));
}

function compileTest(filter: FieldFilter): Check {
  const { field, test, value } = filter;
  const passes = valueTest(test, value);
  const flag = textOfFlag(filter);
  const valueIn = readValue(field);
  return (document) => {
    // A guest may have filled a folder with long ones: to take all apart takes seconds for each whose day begins with it.
    if (flag && document.isLong && !document.text.includes(flag)) return false;
    const held = valueIn(document);
    return !!held && passes(held);
  };
}

/** As it stands in each document that passes. */
const textOfFlag = ({ field: [name = '', ...within], test, value }: FieldFilter): string | null =>
  test === '==' && 'booleanValue' in value && !within.length ? JSON.stringify({ [name]: value }).slice(1, -1) : null;

function valueTest(test: Test, value: Value): (held: Value) => boolean {
  const isEqual = (other: Value) => (held: Value) => compareValues(held, other) === 0;
  const items = (held: Value) => ('arrayValue' in held ? (held.arrayValue.values ?? []) : []);
  const isListed = () => {
    const tests = items(value).map(isEqual);
    return (held: Value) => tests.some((isSame) => isSame(held));
  };
  const rank = rankOf(value);
  const bySize = (passes: (order: number) => boolean) => (held: Value) =>
    rankOf(held) === rank && !isNoNumber(held) && !isNoNumber(value) && passes(compareValues(held, value));
  switch (test) {
    case '==':
      return isEqual(value);
    case '!=':
      return (held) => !('nullValue' in held) && compareValues(held, value) !== 0;
    case '<':
      return bySize((order) => order < 0);
    case '<=':
      return bySize((order) => order <= 0);
    case '>':
      return bySize((order) => order > 0);
    case '>=':
      return bySize((order) => order >= 0);
    case 'in':
      return isListed();
    case 'not-in': {
      const isOut = isListed();
      if (isOut(NULL)) return () => false;
      return (held) => !('nullValue' in held) && !isOut(held);
    }
    case 'array-contains':
      return (held) => items(held).some(isEqual(value));
    case 'array-contains-any': {
      // Lists may be long. To find each entry among some takes less than to compare it with all of them.
      const wanted = new Set(items(value).map(identityOf));
      return (held) => items(held).some((item) => wanted.has(identityOf(item)));
    }
  }
}

const NULL: Value = { nullValue: null };

const isNoNumber = (value: Value) => 'doubleValue' in value && value.doubleValue === 'NaN';

/**
 * What a document is sorted by in a field. That of a long one stays: a search looks at one after the other, but to compare
 * them all would be taken apart at the same moment.
 */
function readBeginning(field: string[]): ReadValue {
  const known = new WeakMap<StoredDocument, Value>();
  const valueIn = readValue(field);
  return (document) => {
    const held = known.get(document);
    const value = held ? undefined : valueIn(document);
    if (!value) return held;
    const beginning = beginningOf(value);
    // As a copy, or all of a long text would stay with it.
    if (document.isLong) known.set(document, structuredClone(beginning));
    return beginning;
  };
}

type Step = Order & { beginningIn: ReadValue };

function compileOrder(orderBy: Step[]): CompiledQuery['compare'] {
  const steps = orderBy.map(({ field, isDescending, beginningIn }): CompiledQuery['compare'] => {
    const compare: CompiledQuery['compare'] = isName(field)
      ? (a, b) => comparePaths(a.path, b.path)
      : (a, b) => compareValues(beginningIn(a) as Value, beginningIn(b) as Value);
    return isDescending ? (a, b) => -compare(a, b) : compare;
  });
  return (a, b) => {
    for (const step of steps) {
      const order = step(a, b);
      if (order) return order;
    }
    return 0;
  };
}

function isBehind(document: StoredDocument, cursor: Cursor, orderBy: Step[]): boolean {
  for (const [i, value] of cursor.values.entries()) {
    const { beginningIn, isDescending } = orderBy[i] as Step;
    const order = compareValues(beginningIn(document) as Value, beginningOf(value));
    if (order) return order > 0 !== isDescending;
  }
  return cursor.isBefore;
}
