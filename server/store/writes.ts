import { isDeepStrictEqual } from 'node:util';
import { folderIdIn } from '@/data/rules/toldChanges';
import { dayNumber } from '@/dates/rules/days';
import { ticksOfOthers } from '@/tasks/rules/completions';
import type { Plain } from '../access/caller';
import { hiddenFrom, isFormerVersion, itemPath, PLACES, placesTold } from '../access/views';
import { hasMoreShapes } from '../json';
import { DocumentError, invalid } from './DocumentError';
import { FieldsDraft, valueAt } from './fieldPaths';
import { StoredDocument } from './StoredDocument';
import {
  compareValues,
  exactNumber,
  type Fields,
  formatVersion,
  identityOf,
  plainValue,
  toFields,
  toValue,
  type Value,
} from './values';

export type Write =
  | SetWrite
  | { kind: 'delete'; path: string; mustBe?: Precondition }
  | { kind: 'verify'; path: string; mustBe: Precondition };

export interface SetWrite {
  kind: 'set';
  path: string;
  fields: Fields;
  /** Only these fields change; those that `fields` lacks are removed. Without it the document is replaced. */
  mask?: string[][];
  /** Applied to the result, one after the other. */
  transforms?: Transform[];
  mustBe?: Precondition;
}

/** Takes the place of whatever stands there. */
export const setOf = (path: string, fields: Plain): SetWrite => ({ kind: 'set', path, fields: toFields(fields) });

/** Of what stands there already, other fields stay. */
export const mergeOf = (path: string, fields: Plain): SetWrite => ({
  ...setOf(path, fields),
  mask: Object.keys(fields).map((name) => [name]),
});

export type Precondition = { exists: boolean } | { updated: number };

export interface Transform {
  field: string[];
  change: 'now' | 'increment' | 'minimum' | 'maximum' | 'append' | 'removeAll';
  /** A number, or the list of values to add or remove. */
  value: Value;
}

/** JSON text; twice what a hosted database takes, low enough that no single document weighs on all. */
const MOST_LENGTH = 2 * 1024 * 1024;
/**
 * Objects with other names than all before. To read so many takes a moment, and four times as many ten times as long: a member
 * could bring these bit by bit, and everybody in the folder reads them. A company's task has some thousands, of who has ticked
 * it off.
 */
const MOST_SHAPES = 10_000;
/** Letters that so many take at least. */
const LEAST_OF_SHAPES = 25 * MOST_SHAPES;
const isTangle = ({ path, text }: Pick<StoredDocument, 'path' | 'text'>): boolean =>
  text.length > LEAST_OF_SHAPES && /^(goals|archived_tasks)\//.test(path) && hasMoreShapes(text, MOST_SHAPES);

/** Nobody keeps the backend from noting down something about them by filling a document. */
const ROOM_FOR_BACKEND = 64 * 1024;

export function checkPrecondition(document: StoredDocument | null, { path, mustBe }: Write): void {
  if (!mustBe) return;
  if ('updated' in mustBe) {
    if (document?.updated !== mustBe.updated) throw new DocumentError('ABORTED', `${path} was changed meanwhile`);
  } else if (mustBe.exists && !document) {
    throw new DocumentError('NOT_FOUND', `There is no document ${path}`);
  } else if (!mustBe.exists && document) {
    throw new DocumentError('ALREADY_EXISTS', `The document ${path} exists already`);
  }
}

export interface Written {
  document: StoredDocument;
  /** The new value of each transform. */
  results: Value[];
  /** How many fields were copied for it. */
  copied: number;
}

export interface Author {
  /** Null: the backend. */
  writer: string | null;
  /** Whether they are in a folder. Missing where the backend says in their name what they can't know. */
  isIn?(folderId: string): boolean;
}

/** Gives the same document when nothing changes. */
export function writeDocument(
  before: StoredDocument | null,
  write: SetWrite,
  version: number,
  { writer, isIn }: Author,
): Written {
  const draft = new FieldsDraft(write.mask ? (before?.fields ?? {}) : write.fields);
  for (const path of write.mask ?? []) draft.set(path, valueAt(write.fields, path));
  const results = (write.transforms ?? []).map((transform) => {
    const value = transformed(valueAt(draft.fields, transform.field), transform, version);
    draft.set(transform.field, value);
    return transformResult(value);
  });
  const isItem = itemPath.test(write.path);
  if (before && writer !== null && isIn && isItem) keepUnseen(draft, { before, write, writer, isIn });
  if (isItem) keepDaysAlone(draft);
  const { fields, copied } = draft;
  const text = JSON.stringify(fields);
  if (before && !isGuess(before, writer) && isSameContent(before, text, fields))
    return { document: before, results, copied };
  if (text.length > MOST_LENGTH + (writer === null ? ROOM_FOR_BACKEND : 0))
    throw invalid(`The document ${write.path} is too large`);
  const document = new StoredDocument(write.path, text, before?.created ?? version, version, writer, fields);
  // What has long been so is still its members' work.
  if (writer !== null && isTangle(document) && !(before && isTangle(before)))
    throw invalid(`The document ${write.path} holds too many different things`);
  return { document, results, copied };
}

/**
 * Nobody sees on which days others have ticked a task off, nor what it has to do with in folders where they aren't. What somebody
 * says of what they don't see counts for nothing, or they would find it out by guesses, as only the wrong ones changed the task.
 */
function keepUnseen(
  draft: FieldsDraft,
  { before, write, writer, isIn }: { before: StoredDocument; write: SetWrite } & Required<Author> & { writer: string },
): void {
  const isHidden = hiddenFrom(writer);
  const { fields, mask, transforms = [] } = write;
  const set = mask?.map(([field = '']) => field) ?? Object.keys({ ...before.fields, ...fields });
  const named = new Set([...set, ...transforms.map(({ field: [name = ''] }) => name)]);
  for (const field of named) if (isHidden(field)) draft.set([field], before.fields[field]);

  if (!PLACES.some((field) => named.has(field) && before.fields[field])) return;
  const { plain } = before;
  const folderId = folderIdIn(write.path) || plain.goalId;
  const told = placesTold(plain, folderId, isIn) as Record<string, unknown[]>;
  for (const [field, seen] of Object.entries(told).filter(([name]) => named.has(name))) {
    const said = plainValue(draft.fields[field] ?? toValue([]));
    const list = { [field]: Array.isArray(said) ? said : [] };
    const known = { ...list, ...placesTold(list, folderId, isIn) }[field] as unknown[];
    const seenHere = new Set(seen);
    const unseen = (plain[field] as unknown[]).filter((each) => !seenHere.has(each));
    draft.set([field], isDeepStrictEqual(known, seen) ? before.fields[field] : toValue([...known, ...unseen]));
  }
}

const holdsTicks = ticksOfOthers(null);
const isDay = (value: Value): boolean => 'stringValue' in value && dayNumber(value.stringValue) !== null;

/**
 * Nobody looks there for anything but days. Whoever ticked a task off for long texts left no room in it, and nobody could tick it
 * off, word it anew or archive it any more. With the next change of the task they are gone.
 */
function keepDaysAlone(draft: FieldsDraft): void {
  for (const field of Object.keys(draft.fields).filter(holdsTicks)) {
    const ticked = listOf(draft.fields[field]);
    const days = ticked.filter(isDay);
    if (days.length < ticked.length) draft.set([field], { arrayValue: { values: days } });
  }
}

/**
 * Of such a record only who wrote it last reads all. Others would find it out by a thousand guesses if just the wrong ones changed
 * it: a request can demand that it stays as it was.
 */
const isGuess = ({ path, writer }: StoredDocument, guesser: string | null) =>
  guesser !== null && writer !== guesser && isFormerVersion(path);

/** Fields have no order, so the same ones may come as another text. */
const isSameContent = (before: StoredDocument, text: string, fields: Fields) =>
  text === before.text || (text.length === before.text.length && isDeepStrictEqual(fields, before.fields));

/** Clients work out changed lists themselves. */
export const transformResult = (value: Value | undefined): Value =>
  value && !('arrayValue' in value) ? value : { nullValue: null };

function transformed(held: Value | undefined, { change, value }: Transform, version: number): Value {
  switch (change) {
    case 'now':
      return { timestampValue: formatVersion(version) };
    case 'increment':
      return isNumber(held) ? addValues(held, value) : value;
    case 'minimum':
      return isNumber(held) && compareValues(held, value) <= 0 ? held : value;
    case 'maximum':
      return isNumber(held) && compareValues(held, value) >= 0 ? held : value;
    case 'append':
      return { arrayValue: { values: withMissing(listOf(held), listOf(value)) } };
    case 'removeAll': {
      const removed = new Set(listOf(value).map(identityOf));
      return { arrayValue: { values: listOf(held).filter((each) => !removed.has(identityOf(each))) } };
    }
  }
}

export const isNumber = (value: Value | undefined): value is Value =>
  !!value && ('integerValue' in value || 'doubleValue' in value);

const listOf = (value: Value | undefined): Value[] =>
  value && 'arrayValue' in value ? (value.arrayValue.values ?? []) : [];

function withMissing(list: Value[], added: Value[]): Value[] {
  const known = new Set(list.map(identityOf));
  const result = [...list];
  for (const value of added) {
    const identity = identityOf(value);
    if (!known.has(identity)) result.push(value);
    known.add(identity);
  }
  return result;
}

const [LEAST, MOST] = [-(2n ** 63n), 2n ** 63n - 1n];

export function addValues(a: Value, b: Value): Value {
  if ('integerValue' in a && 'integerValue' in b) {
    const exact = BigInt(a.integerValue) + BigInt(b.integerValue);
    return { integerValue: String(exact > MOST ? MOST : exact < LEAST ? LEAST : exact) };
  }
  return doubleValue(Number(exactNumber(a)) + Number(exactNumber(b)));
}

/** Stays a double when it is whole. */
export function doubleValue(number: number): Value {
  const value = toValue(number);
  return 'integerValue' in value ? { doubleValue: number } : value;
}
