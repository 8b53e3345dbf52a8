import { chunkArrayIntoSmallerChunks } from '@/data/rules/lists';
import { FIRST_PAGE, type FieldIndex, type Key, keyOf, orderWithin } from './fieldIndex';
import { valueAt } from './fieldPaths';
import { isWithin, placeOf } from './listenerPlaces';
import { type CompiledQuery, certainFilters, type FieldFilter, type Filter, isName } from './queries';
import { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';
import { pathOf, toValue, type Value } from './values';

/** Gives the paths of all documents that can pass a filter, and of some others, some at a time. */
type Lookup = () => Iterable<string[]>;

/** Letters that a path takes in memory beside its own. */
const OF_EACH = 50;
/**
 * Of all lists. Longer ones aren't kept: what is too large is refused, and whoever had nearly as much of their own could
 * tell by it whether others have something like it.
 */
const MOST_LETTERS = 20_000_000;
const MOST_WITHOUT_NUMBERS = 5_000_000;

/**
 * The shortest list of places where all results are. Null: they may be in more than `most`, or anywhere. Somebody may have
 * stored millions that are alike, or look for hundreds of values, so others come in between.
 */
export function* pathsFor(query: CompiledQuery, index: FieldIndex, most: number): Sliced<string[] | null> {
  const racing = new Map(allLookups(query, index).map((lookup) => [lookup()[Symbol.iterator](), new Set<string>()]));
  let letters = 0;
  while (racing.size)
    for (const [pages, paths] of racing) {
      const { done, value } = pages.next();
      if (done) return [...paths];
      for (const path of value) {
        if (paths.has(path) || !isWithin(path, query)) continue;
        paths.add(path);
        letters += path.length + OF_EACH;
      }
      if (paths.size > most || letters > MOST_LETTERS) racing.delete(pages);
      yield letters;
    }
  return null;
}

/** By each index that is whole. */
export function allLookups(query: CompiledQuery, index: FieldIndex): Lookup[] {
  const together = keyOfBoth(query, index);
  const ofTwo = together ? () => index.equal(placeOf(query), ...together) : lookupOfTwo(query, index);
  return ofTwo ? [ofTwo] : [...lookupsFor(query.filter, query, index), ...rangeLookup(query, index)];
}

/** By the one alone it would also find what the other closes to who asks, and how long that takes would tell them of it. */
function keyOfBoth(query: CompiledQuery, index: FieldIndex): [field: string, key: Key] | null {
  const equal = certainFilters(query.filter).flatMap(({ field: [name = '', ...deeper], test, value }) => {
    const key = test === '==' && !deeper.length ? keyOf(value) : null;
    return key === null ? [] : [{ name, key }];
  });
  for (const { name, key } of equal)
    for (const group of equal)
      if (index.has(scopeOf(query), orderWithin(name, group.name))) return [orderWithin(name, group.key), key];
  return null;
}

/** For two that are to stand in the same list. */
function lookupOfTwo(query: CompiledQuery, index: FieldIndex): Lookup | null {
  const [first, second] = certainFilters(query.filter).filter(({ test }) => test === 'array-contains');
  const [one, other] = [first, second].map((filter) => keyOf(filter?.value) ?? null);
  const [name = '', ...deeper] = first?.field ?? [];
  const isSameList = !deeper.length && second?.field.join('\0') === name;
  if (!isSameList || one == null || other == null || !index.has(scopeOf(query), orderWithin(name, name))) return null;
  const place = placeOf(query);
  return together([() => index.equal(place, orderWithin(name, one), other), () => index.longLists(place, name, one)]);
}

function lookupsFor(filter: Filter | undefined, query: CompiledQuery, index: FieldIndex): Lookup[] {
  if (!filter) return [];
  if ('all' in filter) return filter.all.flatMap((each) => lookupsFor(each, query, index));
  if ('any' in filter) {
    const branches = filter.any.flatMap((branch) => lookupsFor(branch, query, index).slice(0, 1));
    return branches.length === filter.any.length ? [together(branches)] : [];
  }
  const { field } = filter;
  const values = wantedBy(filter);
  if (values && isName(field)) {
    const paths = values.flatMap((value) => ('referenceValue' in value ? pathOf(value.referenceValue) : []));
    return [() => [paths]];
  }
  const keys = values?.flatMap((value) => keyOf(value) ?? []);
  if (!values || keys?.length !== values.length || !isIndexed(query, field, index)) return [];
  const [place, name] = [placeOf(query), field[0] as string];
  const lookups = keys.map((key) => () => index.equal(place, name, key));
  if (filter.test.startsWith('array')) lookups.push(...keys.map((key) => () => index.longLists(place, name, key)));
  return [together(lookups)];
}

function rangeLookup(query: CompiledQuery, index: FieldIndex): Lookup[] {
  const field = query.orderBy[0]?.field ?? [];
  const bounds = boundsOf(query);
  if (!bounds.some(Number.isFinite) || !isIndexed(query, field, index)) return [];
  const [place, name] = [placeOf(query), field[0] as string];
  function* numbers(): Iterable<string[]> {
    for (const found of index.numbers(place, name, ...bounds)) yield found.map(({ path }) => path);
  }
  return [together([numbers, () => index.others(place, name)])];
}

/** Results hold one of these values, also where it stands in a list. Null: others can pass as well. */
function wantedBy({ test, value }: FieldFilter): Value[] | null {
  if (test === '==' || test === 'array-contains') return [value];
  if (test !== 'in' && test !== 'array-contains-any') return null;
  return 'arrayValue' in value ? (value.arrayValue.values ?? []) : null;
}

const together = (lookups: Lookup[]): Lookup =>
  function* () {
    for (const lookup of lookups) yield* lookup();
  };

const scopeOf = ({ isGroup, collection }: CompiledQuery) => (isGroup ? `*/${collection}` : collection);

const isIndexed = (query: CompiledQuery, field: string[], index: FieldIndex) =>
  field.length === 1 && index.has(scopeOf(query), field[0] as string);

/** Under which name an index has the order of all that can be found. */
function orderFor(query: CompiledQuery, field: string[], index: FieldIndex): string | null {
  const [name = '', ...deeper] = field;
  if (deeper.length) return null;
  const equal = new Map(
    certainFilters(query.filter).flatMap(({ field: [group = '', ...below], test, value }) => {
      const key = test === '==' && !below.length ? keyOf(value) : null;
      return key === null ? [] : [[group, key]];
    }),
  );
  for (const groups of index.groupsFor(scopeOf(query), name)) {
    const keys = groups.flatMap((group) => equal.get(group) ?? []);
    if (keys.length === groups.length) return orderWithin(name, ...keys);
  }
  for (const { field: group, test, value } of certainFilters(query.filter)) {
    const key = test === 'array-contains' ? keyOf(value) : null;
    const [within = ''] = group;
    if (key === null || !isIndexed(query, group, index) || !index.has(scopeOf(query), orderWithin(name, within)))
      continue;
    // Those aren't taken apart.
    const [inLongLists] = index.longLists(placeOf(query), within, key);
    if (!inLongLists) return orderWithin(name, key);
  }
  return isIndexed(query, field, index) ? name : null;
}

/**
 * A whole collection in the query's order, read only as far as it is asked for. Null: nobody knows that order. `few`: where all
 * results are, if that is known.
 */
export function* inOrder(
  query: CompiledQuery,
  index: FieldIndex,
  documentsAt: (paths: string[]) => Iterable<StoredDocument>,
  few: string[] | null = null,
): Sliced<Iterable<StoredDocument> | null> {
  const [{ field, isDescending } = { field: [], isDescending: false }, second] = query.orderBy;
  // The index has those with the same number in the order of their names.
  const isAsIndexed = query.orderBy.length === 2 && second?.isDescending === isDescending;
  const order = query.isGroup || !isAsIndexed ? null : orderFor(query, field, index);
  if (order === null) return null;
  const [place, name] = [placeOf(query), field[0] as string];
  const [found = []] = index.others(place, order);
  // With so many that are no numbers, a field gives no order.
  if (found.length === FIRST_PAGE) return null;
  const others = new Set(found);
  const keyIn = (document: StoredDocument) => keyOf(valueAt(document.fields, field));
  const [lowest, highest] = boundsOf(query);
  const [from, to] = isDescending ? [highest, lowest] : [lowest, highest];
  const rest: StoredDocument[] = [];
  let letters = 0;
  for (const document of documentsAt([...others])) {
    if (typeof keyIn(document) !== 'number' && query.hasOrder(document)) {
      rest.push(document);
      letters += document.letters;
    }
    // Nor with a few of the longest: each search would hold them all.
    if (letters > MOST_WITHOUT_NUMBERS) return null;
    yield;
  }
  rest.sort(query.compare);
  const both = keyOfBoth(query, index);
  /** By what else an index tells the results from others: once in each field, as somebody may ask for the same dozens of times. */
  const wanted = new Map(
    both
      ? [both]
      : certainFilters(query.filter).flatMap(({ field, test, value }) => {
          const key = test === '==' && isIndexed(query, field, index) ? keyOf(value) : null;
          return key === null ? [] : [[field[0] as string, key]];
        }),
  );

  const known = few && new Set(few);

  const numbers = index.numbers(place, order, from, to);

  function* withNumbers(): Iterable<StoredDocument> {
    // To look up a thousand of the longest names takes a tenth of a second.
    for (const page of numbers) {
      // A list stands there with each of its numbers, too.
      const single = page.filter(({ path }) => !others.has(path));
      for (const found of chunkArrayIntoSmallerChunks(single, FIRST_PAGE)) {
        const all = found.map(({ path }) => path);
        const paths = known
          ? all.filter((path) => known.has(path))
          : [...wanted].reduce((left, [field, key]) => index.among(left, place, field, key), all);
        const possible = new Set(paths);
        const documents = documentsAt(paths)[Symbol.iterator]();
        let next: StoredDocument | undefined;
        for (const { path, key } of found) {
          if (possible.has(path)) next ??= documents.next().value;
          // Among hundreds of thousands that aren't found others come in between now and then, but nobody reads them.
          else if (path === all.at(-1)) yield new StoredDocument(path, '', 0, 0, null, { [name]: toValue(key) });
          if (next?.path !== path) continue;
          // Else it has been changed since.
          if (keyIn(next) === key) yield next;
          next = undefined;
        }
      }
    }
  }

  return (function* () {
    for (const document of withNumbers()) {
      while (rest[0] && query.compare(rest[0], document) < 0) yield rest.shift() as StoredDocument;
      yield document;
    }
    yield* rest;
  })();
}

/** Between which numbers the results lie in the field that orders them first. */
function boundsOf({ filter, orderBy, start, end }: CompiledQuery): [number, number] {
  const [first] = orderBy;
  const sides: [string, Value | undefined][] = [
    [first?.isDescending ? '<' : '>', start?.values[0]],
    [first?.isDescending ? '>' : '<', end?.values[0]],
  ];
  for (const { field, test, value } of certainFilters(filter))
    if (field.join('\0') === first?.field.join('\0')) sides.push([test.slice(0, 1), value]);
  const numbersAt = (wanted: string) =>
    sides.flatMap(([side, value]) => {
      const key = side === wanted ? keyOf(value) : null;
      return typeof key === 'number' ? key : [];
    });
  return [Math.max(Number.NEGATIVE_INFINITY, ...numbersAt('>')), Math.min(Number.POSITIVE_INFINITY, ...numbersAt('<'))];
}

/** Makes the next ones who ask the same wait less. Flags and counts tell too few documents apart. */
export function learnFrom(query: CompiledQuery, index: FieldIndex): void {
  const equal = certainFilters(query.filter).filter((filter) =>
    wantedBy(filter)?.every((each) => 'stringValue' in each),
  );
  const isOrderUseful = query.limit !== undefined || boundsOf(query).some(Number.isFinite);
  const fields = [...equal, ...(isOrderUseful ? query.orderBy.slice(0, 1) : [])].map(({ field }) => field);
  const unknown = fields.find((field) => !isName(field) && !isIndexed(query, field, index));
  if (unknown?.length === 1 && /^\w+$/.test(unknown[0] as string)) index.learn(scopeOf(query), unknown[0] as string);
}
