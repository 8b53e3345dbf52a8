import { emptyLike, withValues } from '@/data/rules/withoutRoom';
import { readMoment } from '@/dates/rules/readMoment';
import type { Plain } from '../access/caller';
import { invalid } from './DocumentError';
import { digestOf } from './tokens';

/** A field as it is stored: its kind is named, so that 3 and 3.0, or text and time, stay apart. */
export type Value =
  | { nullValue: null }
  | { booleanValue: boolean }
  | { integerValue: string }
  | { doubleValue: number | 'NaN' | 'Infinity' | '-Infinity' | '-0' }
  | { timestampValue: string }
  | { stringValue: string }
  | { bytesValue: string }
  | { referenceValue: string }
  | { geoPointValue: { latitude: number; longitude: number } }
  | { arrayValue: { values?: Value[] } }
  | { mapValue: { fields?: Fields } };

export type Fields = { [name: string]: Value };

/** A link to another document: its path, or the full name that begins with a project. */
export class Reference {
  constructor(readonly path: string) {}
}

export class Point {
  constructor(
    readonly latitude: number,
    readonly longitude: number,
  ) {}
}

/**
 * In JSON the text that clients have in its place. As an array each would take two hundred bytes of memory, also where it is
 * empty, and a record may hold thousands.
 */
class Bytes {
  constructor(readonly base64: string) {}

  toJSON(): string {
    return this.base64;
  }
}

// Plain values

/** Times become Dates, whole numbers numbers; see Reference and Point for the rest. */
export const toPlain = (fields: Fields): Plain => withValues(fields, plainValue);

export function plainValue(value: Value): unknown {
  if ('stringValue' in value) return value.stringValue;
  if ('integerValue' in value) return Number(value.integerValue);
  if ('booleanValue' in value) return value.booleanValue;
  if ('nullValue' in value) return null;
  if ('arrayValue' in value) return (value.arrayValue.values ?? []).map(plainValue);
  if ('mapValue' in value) return toPlain(value.mapValue.fields ?? {});
  if ('doubleValue' in value) return Number(value.doubleValue);
  if ('timestampValue' in value) return new Date(value.timestampValue);
  if ('bytesValue' in value) return new Bytes(value.bytesValue);
  if ('referenceValue' in value) return new Reference(value.referenceValue);
  return new Point(value.geoPointValue.latitude, value.geoPointValue.longitude);
}

/** Undefined fields are left out. */
export function toFields(plain: Plain): Fields {
  const fields: Fields = emptyLike(plain);
  for (const [name, value] of Object.entries(plain)) {
    if (value !== undefined) fields[checkedName(name)] = toValue(value);
  }
  return fields;
}

export function toValue(plain: unknown): Value {
  switch (typeof plain) {
    case 'string':
      return { stringValue: plain.toWellFormed() };
    case 'boolean':
      return { booleanValue: plain };
    case 'number':
      return numberValue(plain);
    case 'object':
      return objectValue(plain);
    default:
      throw invalid(`A ${typeof plain} can't be stored`);
  }
}

function numberValue(number: number): Value {
  if (Number.isSafeInteger(number) && !Object.is(number, -0)) return { integerValue: String(number) };
  return { doubleValue: storedDouble(number) };
}

function objectValue(plain: object | null): Value {
  if (plain === null) return { nullValue: null };
  if (Array.isArray(plain)) return { arrayValue: { values: plain.map(toValue) } };
  if (plain instanceof Date) return { timestampValue: storedTime(plain.toISOString()) };
  if (plain instanceof Bytes) return { bytesValue: plain.base64 };
  if (plain instanceof Reference) return { referenceValue: plain.path };
  if (plain instanceof Point) return { geoPointValue: { latitude: plain.latitude, longitude: plain.longitude } };
  return { mapValue: { fields: toFields(plain as Plain) } };
}

/** JSON knows neither of these numbers, and would store them as null or 0. */
function storedDouble(number: number): number | 'NaN' | 'Infinity' | '-Infinity' | '-0' {
  if (Number.isFinite(number) && !Object.is(number, -0)) return number;
  return Object.is(number, -0) ? '-0' : (String(number) as 'NaN' | 'Infinity' | '-Infinity');
}

// Values from outside

const MOST_DEPTH = 20;
/** In one map, as hosted databases have it. Wider ones take long, whoever touches them. */
const MOST_FIELDS = 20_000;
/** No document has a longer name. */
export const MOST_LETTERS_OF_NAME = 10_000;

/** Takes over what a client sent, in one fixed form for each value, so that equal values are equal as text. */
export function checkedFields(input: unknown, depth = 0): Fields {
  if (input === undefined) return {};
  if (!isObject(input)) throw invalid('Fields must be an object');
  if (depth > MOST_DEPTH) throw invalid(`Values lie in each other more than ${MOST_DEPTH} deep`);
  const entries = Object.entries(input);
  if (entries.length > MOST_FIELDS) throw invalid(`A map has at most ${MOST_FIELDS} fields`);
  const fields: Fields = emptyLike(input);
  for (const [name, value] of entries) fields[checkedName(name)] = checkedValue(value, depth);
  return fields;
}

/**
 * Names between double underscores are reserved. "__proto__" would even change the object, and by "__type__" clients
 * take a map for something of their own: none could read a list any more in which there is such a document. Nor could they
 * go on after a change to a map that has a "hasOwnProperty", as they ask each for its own. And whatever makes a number or a
 * text of one with a "toString" fails: such a folder kept the backend from starting after an update.
 */
const canBeName = (name: string): boolean => !/^(__.*__|hasOwnProperty|toString)$/s.test(name) && name.isWellFormed();

export function checkedName(name: string): string {
  if (!name || !canBeName(name)) throw invalid(`"${name}" can't be a field's name`);
  return name;
}

/**
 * What `checkedFields` takes no more: reserved names, the names of documents as values, and half letters. A lawful name may
 * hold a quote and such a one behind it, so the whole name is looked at.
 */
const HARMFUL = /[{,]"(?:hasOwnProperty|toString|__[^"]*__)":|"referenceValue":"|(?<!\\)(?:\\\\)*\\ud[89a-f]/;

/**
 * A document's fields as they were stored, without what ends clients: earlier versions took it. All documents come from the
 * disk by this, and nearly all are as they should be, which takes little to see.
 */
export const harmlessText = (text: string): string =>
  HARMFUL.test(text) ? JSON.stringify(JSON.parse(text, withoutHarm)) : text;

function withoutHarm(name: string, value: unknown): unknown {
  if (!canBeName(name)) return undefined;
  if (typeof value === 'string') return value.toWellFormed();
  const isName = isObject(value) && typeof value.referenceValue === 'string';
  return isName ? { stringValue: value.referenceValue } : value;
}

export function checkedValue(input: unknown, depth = 0, isInArray = false): Value {
  if (!isObject(input)) throw invalid('A value must be an object');
  const kinds = Object.keys(input);
  const kind = kinds[0];
  const value = input[kind ?? ''];
  if (kinds.length !== 1) throw invalid('A value must have one kind');
  switch (kind) {
    case 'nullValue':
      return { nullValue: null };
    case 'booleanValue':
      if (typeof value === 'boolean') return { booleanValue: value };
      break;
    case 'stringValue':
      // Earlier apps can make no address of half a letter: a picture's closes each page on which its person stands.
      if (typeof value === 'string') return { stringValue: value.toWellFormed() };
      break;
    case 'integerValue':
      if (isWholeNumber(value)) return { integerValue: String(BigInt(value)) };
      break;
    case 'doubleValue':
      if (isDouble(value)) return { doubleValue: storedDouble(Number(value)) };
      break;
    case 'timestampValue':
      if (typeof value === 'string') return { timestampValue: storedTime(value) };
      break;
    case 'bytesValue':
      if (typeof value === 'string') return { bytesValue: Buffer.from(value, 'base64').toString('base64') };
      break;
    case 'geoPointValue':
      return checkedPoint(value);
    case 'arrayValue':
      if (isInArray) throw invalid("A list can't lie in a list");
      return checkedArray(value, depth);
    case 'mapValue':
      if (isObject(value)) return { mapValue: { fields: checkedFields(value.fields, depth + 1) } };
  }
  throw invalid(`Not a value: ${JSON.stringify(input).slice(0, 80)}`);
}

/**
 * What a query compares with. Only there documents are named: of a name that is stored, clients make something that
 * can't be copied or compared, and they fail on a whole list if it names nothing.
 */
export function comparedValue(input: unknown): Value {
  const list = isObject(input) && isObject(input.arrayValue) ? input.arrayValue.values : null;
  if (!Array.isArray(list)) return nameIn(input) ?? checkedValue(input);
  return { arrayValue: { values: list.map((each) => nameIn(each) ?? checkedValue(each, 1, true)) } };
}

function nameIn(input: unknown): Value | null {
  const name = isObject(input) ? input.referenceValue : null;
  return typeof name === 'string' && name && name.length <= MOST_LETTERS_OF_NAME ? { referenceValue: name } : null;
}

function checkedArray(value: unknown, depth: number): Value {
  const values = isObject(value) ? (value.values ?? []) : null;
  if (!Array.isArray(values)) throw invalid('A list must have values');
  return { arrayValue: { values: values.map((each) => checkedValue(each, depth + 1, true)) } };
}

function checkedPoint(value: unknown): Value {
  const { latitude = 0, longitude = 0 } = isObject(value) ? value : { latitude: null };
  if (typeof latitude !== 'number' || typeof longitude !== 'number') throw invalid('A point needs two numbers');
  if (Math.abs(latitude) > 90 || Math.abs(longitude) > 180) throw invalid('There is no such point');
  return { geoPointValue: { latitude, longitude } };
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const MOST_INTEGER = 2n ** 63n;

function isWholeNumber(value: unknown): value is string | number {
  const isWhole = typeof value === 'number' ? Number.isSafeInteger(value) : /^-?\d{1,19}$/.test(String(value));
  return isWhole && BigInt(value as string) < MOST_INTEGER && BigInt(value as string) >= -MOST_INTEGER;
}

const isDouble = (value: unknown): value is string | number =>
  typeof value === 'number' || ['NaN', 'Infinity', '-Infinity', '-0'].includes(value as string);

// Times

const timeForm = /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(?:\.(\d{1,9}))?(Z|[+-]\d\d:\d\d)$/;

const FIRST_SECOND = Date.parse('0001-01-01T00:00:00Z') / 1000;
const LAST_SECOND = Date.parse('9999-12-31T23:59:59Z') / 1000;

function timeParts(text: string): { seconds: number; micros: string } {
  const [, whole, fraction = '', zone] = timeForm.exec(text) ?? [];
  const seconds = readMoment(`${whole}${zone}`) / 1000;
  // Around New Year of 1 and 9999 a zone can lead out of the years that have four digits.
  if (!(seconds >= FIRST_SECOND && seconds <= LAST_SECOND)) throw invalid(`"${text}" is not a time`);
  return { seconds, micros: fraction.padEnd(6, '0').slice(0, 6) };
}

/** Joined, as the engine keeps each part of other texts by itself. That is several times as much, and thousands may wait to be written. */
const writtenTime = (seconds: number, micros: string) =>
  [new Date(seconds * 1000).toISOString().slice(0, 19), '.', micros, 'Z'].join('');

function storedTime(text: string): string {
  const { seconds, micros } = timeParts(text);
  return writtenTime(seconds, micros);
}

/** Versions of documents are microseconds since 1970. */
export function parseVersion(text: string): number {
  const { seconds, micros } = timeParts(text);
  return seconds * 1_000_000 + Number(micros);
}

export function formatVersion(version: number): string {
  const seconds = Math.floor(version / 1_000_000);
  return writtenTime(seconds, String(version - seconds * 1_000_000).padStart(6, '0'));
}

// Order

const kinds = [
  'nullValue',
  'booleanValue',
  'integerValue',
  'timestampValue',
  'stringValue',
  'bytesValue',
  'referenceValue',
  'geoPointValue',
  'arrayValue',
  'mapValue',
];

/** Values of the same rank can be compared with < and >. */
export function rankOf(value: Value): number {
  if ('doubleValue' in value) return kinds.indexOf('integerValue');
  for (const kind in value) return kinds.indexOf(kind);
  return -1;
}

/**
 * The order of all values: by kind, then by value. 0 means equal, also for 3 and 3.0. It takes no longer than to read
 * the smaller one: what somebody searches for is compared with all that they have stored.
 */
export function compareValues(a: Value, b: Value): number {
  if ('stringValue' in a && 'stringValue' in b) return compareText(a.stringValue, b.stringValue);
  if ('integerValue' in a && 'integerValue' in b) return compareNumbers(exactNumber(a), exactNumber(b));
  const rank = rankOf(a);
  if (rank !== rankOf(b)) return rank - rankOf(b);
  if ('booleanValue' in a && 'booleanValue' in b) return Number(a.booleanValue) - Number(b.booleanValue);
  if ('timestampValue' in a && 'timestampValue' in b) return compareText(a.timestampValue, b.timestampValue);
  if ('bytesValue' in a && 'bytesValue' in b) return compareBytes(a.bytesValue, b.bytesValue);
  if ('referenceValue' in a && 'referenceValue' in b)
    return comparePaths(pathOf(a.referenceValue), pathOf(b.referenceValue));
  if ('geoPointValue' in a && 'geoPointValue' in b)
    return a.geoPointValue.latitude - b.geoPointValue.latitude || a.geoPointValue.longitude - b.geoPointValue.longitude;
  if ('arrayValue' in a && 'arrayValue' in b) return compareLists(a.arrayValue.values, b.arrayValue.values);
  if ('mapValue' in a && 'mapValue' in b) return compareMaps(a.mapValue.fields ?? {}, b.mapValue.fields ?? {});
  return rank === kinds.indexOf('integerValue') ? compareNumbers(exactNumber(a), exactNumber(b)) : 0;
}

/** The same text for values that are equal, and for no others: so that one of many is found without comparing all. */
export function identityOf(value: Value): string {
  if ('stringValue' in value) return marked('text', value.stringValue);
  if ('integerValue' in value || 'doubleValue' in value) return marked('number', writtenNumber(exactNumber(value)));
  if ('referenceValue' in value) return marked('reference', pathOf(value.referenceValue));
  if ('arrayValue' in value) return marked('list', (value.arrayValue.values ?? []).map(identityOf).join(''));
  if ('mapValue' in value) {
    const entries = Object.entries(value.mapValue.fields ?? {}).sort(([a], [b]) => (a < b ? -1 : 1));
    return marked('map', entries.map(([name, each]) => marked('', name) + identityOf(each)).join(''));
  }
  return marked('', JSON.stringify(value));
}

/**
 * Letters. The engine tells longer texts than 16,383 apart by their length alone: in a set it compares each with all others, letter
 * by letter, which takes seconds for hundreds.
 */
const LONG = 10_000;

/** The length keeps texts that stand behind each other apart. */
const marked = (kind: string, text: string) => `${kind}${text.length}:${text.length > LONG ? digestOf(text) : text}`;

/**
 * Whole numbers of both kinds alike: texts of large ones would be cut short. Beyond those there is but one kind, and to write
 * out three hundred digits for each of a long list keeps others waiting.
 */
const writtenNumber = (number: number | bigint) =>
  String(Number.isInteger(number) && Math.abs(Number(number)) <= Number(MOST_INTEGER) ? BigInt(number) : number);

/** Integers beyond the safe ones become bigints, which JavaScript compares with numbers exactly. */
export function exactNumber(value: Value): number | bigint {
  if ('doubleValue' in value) return Number(value.doubleValue);
  if (!('integerValue' in value)) return Number.NaN;
  const number = Number(value.integerValue);
  return Number.isSafeInteger(number) ? number : BigInt(value.integerValue);
}

function compareNumbers(a: number | bigint, b: number | bigint): number {
  if (a < b) return -1;
  if (a > b) return 1;
  return Number(Number.isNaN(b)) - Number(Number.isNaN(a));
}

function compareLists(a: Value[] = [], b: Value[] = []): number {
  for (let i = 0; i < a.length && i < b.length; i++) {
    const order = compareValues(a[i] as Value, b[i] as Value);
    if (order) return order;
  }
  return a.length - b.length;
}

const sortedNames = new WeakMap<Fields, string[]>();

function sortedNamesOf(fields: Fields): string[] {
  const names = sortedNames.get(fields) ?? Object.keys(fields).sort(compareText);
  sortedNames.set(fields, names);
  return names;
}

/** As texts in base64, whose letters have another order: so those four are read in which the first difference lies. */
function compareBytes(a: string, b: string): number {
  if (a === b) return 0;
  let at = 0;
  while (a.charCodeAt(at) === b.charCodeAt(at)) at += 1;
  const [one, other] = [a, b].map((text) => Buffer.from(text.slice(at - (at % 4), at - (at % 4) + 4), 'base64'));
  return Buffer.compare(one as Buffer, other as Buffer);
}

function compareMaps(a: Fields, b: Fields): number {
  const names = sortedNamesOf(a);
  const others = sortedNamesOf(b);
  for (const [i, name] of names.entries()) {
    const other = others[i];
    if (other === undefined) return 1;
    const order = compareText(name, other) || compareValues(a[name] as Value, b[other] as Value);
    if (order) return order;
  }
  return names.length - others.length;
}

/** The order of UTF-8 bytes: letters beyond the first 65,536 come last, unlike with `<`. */
export function compareText(a: string, b: string): number {
  if (a === b) return 0;
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const one = a.charCodeAt(i);
    const other = b.charCodeAt(i);
    if (one !== other) return utf8Weight(one) - utf8Weight(other);
  }
  return a.length - b.length;
}

const utf8Weight = (unit: number) => (unit >= 0xd800 && unit < 0xe000 ? unit + 0x10000 : unit);

/** Part by part: "x/2/c" comes before "x-1/2/c". So the slash between parts counts as the lowest letter. */
export function comparePaths(a: string, b: string): number {
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const one = a.charCodeAt(i);
    const other = b.charCodeAt(i);
    if (one !== other) return (one === SLASH ? -1 : utf8Weight(one)) - (other === SLASH ? -1 : utf8Weight(other));
  }
  return a.length - b.length;
}

const SLASH = 47;

/** References hold the full name, with project and database in front. */
export const pathOf = (reference: string): string =>
  reference.replace(/^projects\/[^/]+\/databases\/[^/]+\/documents\//, '');
