import { type TextOfMany, textOfMany } from './textsOfMany';

const MOST_DEPTH = 100;
const MOST_PARTS = 200_000;
/** To read and copy an object takes so much longer for each name that is new, or that stands behind more than records have. */
const PARTS_OF_NAME = 8;
/**
 * Where names stand in another order than before, whoever makes an object of them learns it anew. Records lack this or that,
 * and a phone that was offline sends hundreds.
 */
const PARTS_OF_ORDER = 3;
/** Clients write long lists as objects whose names are numbers. */
const PARTS_OF_NUMBER = 3;
const NUMBER = /^"(0|[1-9]\d{0,5})"/;
const WIDE = 1000;
/**
 * Letters. The engine tells longer texts than 16,383 apart by their length alone: where a thousand such are names or keys, it
 * compares each with all others, letter by letter.
 */
const LONGEST_NAME = 10_000;

const [QUOTE, COMMA, COLON, BACKSLASH] = [34, 44, 58, 92];
const isOpening = (letter: number): boolean => letter === 91 || letter === 123;
const isClosing = (letter: number): boolean => letter === 93 || letter === 125;

export class TooLargeJson extends SyntaxError {}

/**
 * Letters of memory that each part takes with what is made of it. Records have as many letters for it; of others a short text may
 * hold thousands.
 */
const ROOM_OF_PART = 40;

/**
 * Letters of memory for what is made of a text from outside. Throws if that lies deeper or has more parts than the app ever
 * sends.
 */
export const roomForSent = (text: string, mostDepth = MOST_DEPTH): number =>
  text.length > MOST_DEPTH ? ROOM_OF_PART * countParts(text, { depth: mostDepth, parts: MOST_PARTS }) : 0;

export function parseSent(text: string, mostDepth?: number, noteRoom?: (letters: number) => void): unknown {
  const room = roomForSent(text, mostDepth);
  noteRoom?.(room);
  return JSON.parse(text);
}

/** Of what people store as text nobody knows what it holds. */
export function parsedOrNull(text: string): unknown {
  try {
    return parseSent(text);
  } catch {
    return null;
  }
}

/** Whether its objects have more shapes than that: to learn each takes long. */
export function hasMoreShapes(text: string, most: number): boolean {
  try {
    countParts(text, { shapes: most });
    return false;
  } catch {
    return true;
  }
}

/** A look at each letter takes a fraction of the time that parsing does, which nothing can interrupt. */
function countParts(text: string, most: { depth?: number; parts?: number; shapes?: number }): number {
  const { depth: mostDepth = Infinity, parts: mostParts = Infinity, shapes: mostShapes = Infinity } = most;
  let depth = 0;
  let parts = 0;
  /** Where what stands before the next colon begins, so that no letter is looked at for a second one. */
  let nameStart = 0;
  const names = new KnownNames();
  /** The objects and lists that are open there. */
  const open: Named[] = [];
  for (let i = 0; i < text.length; i++) {
    const letter = text.charCodeAt(i);
    const object = letter === COLON && open[depth];
    if (letter === QUOTE) {
      nameStart = i;
      i = endOfText(text, i);
    } else if (object) {
      if (i - nameStart > LONGEST_NAME) throw new TooLargeJson('The JSON has too long names');
      const name = text.slice(nameStart, i);
      nameStart = i;
      parts += names.take(name, object);
    } else if (isClosing(letter)) depth -= 1;
    else if (isOpening(letter)) open[++depth] = newNamed();
    if (letter === COMMA || isOpening(letter)) parts += 1;
    if (depth > mostDepth || parts > mostParts || names.shapes > mostShapes)
      throw new TooLargeJson('The JSON is too deep or has too many parts');
  }
  return parts;
}

/** How many names an object has so far, and a number for their order. */
const newNamed = () => ({ count: 0, order: 0 });
type Named = ReturnType<typeof newNamed>;

class KnownNames {
  /** 0: it is a number itself, and these stand in no order. */
  private readonly names = new Map<string, number>();
  /** By the order so far and the name that follows. */
  private readonly orders = new Map<number, number>();
  /** Drawn anew, or thousands could be sent that all belong in one place of the map: each look there would go through them. */
  private readonly firstStep = Math.floor(Math.random() * 2 ** 28);

  /** Numbers make none, but to note down a million of them takes more than a second. */
  get shapes(): number {
    return Math.max(this.orders.size, this.names.size);
  }

  /** Gives how many parts one more counts as. */
  take(name: string, object: Named): number {
    object.count += 1;
    const known = this.names.get(name);
    const number = known ?? (NUMBER.test(name) ? 0 : this.names.size + 1);
    if (known === undefined) this.names.set(name, number);
    const isMuch = known === undefined || object.count > WIDE;
    if (!number) return isMuch ? PARTS_OF_NUMBER : 1;
    const step = this.firstStep + object.order * MOST_PARTS + number;
    const order = this.orders.get(step);
    object.order = order ?? this.orders.size + 1;
    if (order === undefined) this.orders.set(step, object.order);
    if (isMuch) return PARTS_OF_NAME;
    return order === undefined ? PARTS_OF_ORDER : 0;
  }
}

function endOfText(text: string, start: number): number {
  for (let end = text.indexOf('"', start + 1); end >= 0; end = text.indexOf('"', end + 1)) {
    let before = end - 1;
    while (text.charCodeAt(before) === BACKSLASH) before -= 1;
    const isEscaped = (end - before) % 2 === 0;
    if (!isEscaped) return end;
  }
  return text.length;
}

/** As deep as lists lie in the answers of functions. */
const LEVELS = 4;

/** Letters that are made at once, in a fraction of a millisecond: to take each record apart for it took ten times as long. */
const LITTLE = 50_000;
/** For how many letters each value counts there. */
const OF_VALUE = 5;

/** What the value leaves of it; less than nothing if it is too large. */
function restOfRoom(room: number, value: unknown): number {
  let rest = room - (typeof value === 'string' ? value.length : 0) - OF_VALUE;
  if (!value || typeof value !== 'object') return rest;
  const isList = Array.isArray(value);
  for (const part of isList ? value : Object.keys(value)) {
    rest = isList ? restOfRoom(rest, part) : restOfRoom(rest - part.length, (value as Record<string, unknown>)[part]);
    if (rest < 0) break;
  }
  return rest;
}

/** Null: nobody was sent it yet. */
const known = new WeakMap<object, TextOfMany | null>();

/** For whoever keeps it: its text is made once for all who are sent it, and nobody changes it any more. */
export function sentToMany<T extends object>(value: T): T {
  if (restOfRoom(LITTLE, value) >= 0) known.set(value, null);
  return Object.freeze(value);
}

function knownText(value: unknown): TextOfMany | undefined {
  const text = known.get(value as object);
  if (text !== null) return text;
  const made = textOfMany(JSON.stringify(value));
  known.set(value as object, made);
  return made;
}

/** What `JSON.stringify` gives, bit by bit: of much at once nothing could interrupt it. */
export function* jsonPieces(value: unknown, levels = LEVELS): Iterable<string | TextOfMany> {
  const isList = Array.isArray(value);
  const isWhole = !levels || !value || !(isList || Object.getPrototypeOf(value) === Object.prototype);
  if (isWhole || restOfRoom(LITTLE, value) >= 0) {
    yield JSON.stringify(value) ?? 'null';
    return;
  }
  let before = isList ? '[' : '{';
  for (const name of isList ? value.keys() : Object.keys(value)) {
    const each = (value as Record<string | number, unknown>)[name];
    if (each === undefined && !isList) continue;
    const text = isList && knownText(each);
    if (text) yield before === ',' ? text : before + text.text.slice(1);
    else {
      yield isList ? before : `${before}${JSON.stringify(name)}:`;
      yield* jsonPieces(each, levels - 1);
    }
    before = ',';
  }
  if (before !== ',') yield before;
  yield isList ? ']' : '}';
}

/**
 * Whether any code may look at what somebody has sent. Whoever walks through deeper values runs out of stack, and whoever
 * makes a text or a number of one with a `toString` of its own fails.
 */
export function isHarmless(value: unknown, levels = MOST_DEPTH): boolean {
  if (!value || typeof value !== 'object') return true;
  if (!levels || Object.hasOwn(value, 'toString')) return false;
  return Object.values(value).every((each) => isHarmless(each, levels - 1));
}
