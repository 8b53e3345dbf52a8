import { getHeapStatistics } from 'node:v8';
import { deflateRawSync } from 'node:zlib';
import type { Plain } from '../access/caller';
import { type Fields, plainValue, toPlain } from './values';

/** What is made of a longer text takes ten times its room, and goes as soon as nobody uses it. */
const LONG = 20_000;

/**
 * Of the memory that this process may take. Beyond it the same goes for shorter ones: thousands of them are kept, and of tiny things
 * in a text seventeen times its room is made.
 */
const MUCH = 1 / 4;

function isMuchUsed(): boolean {
  const { used_heap_size: used, heap_size_limit: most } = getHeapStatistics();
  return used > MUCH * most;
}

/** Letters that each value has in a usual record. */
const OF_VALUE = 30;

type Held<T extends object> = T | WeakRef<T>;

const heldIn = <T extends object>(held: Held<T> | undefined): T | undefined =>
  held instanceof WeakRef ? held.deref() : held;

/** Of a document without any fields. The longest names take ten times as much as others. */
export const emptyWeight = (path: string): number => Math.max(300, 2 * path.length);

/** One state of a document; a change makes a new one. */
export class StoredDocument {
  private parsed: Held<Fields> | undefined;
  private asPlain: Held<Plain> | undefined;
  private toRead = 0;
  private toSend = 0;
  private size = 0;

  constructor(
    readonly path: string,
    /** The fields as JSON: so they lie on the disk, and go out again unread. */
    readonly text: string,
    /** Versions: microseconds, no two commits have the same. */
    readonly created: number,
    readonly updated: number,
    /** The uid of who wrote it last; null: the backend itself. */
    readonly writer: string | null,
    fields?: Fields,
  ) {
    this.parsed = fields && this.hold(fields);
  }

  get id(): string {
    return this.path.slice(this.path.lastIndexOf('/') + 1);
  }

  /**
   * What it counts as among the letters that a request holds. Somebody may have stored millions of empty ones, or given
   * them the longest names.
   */
  get letters(): number {
    return this.text.length + this.path.length + 100;
  }

  /**
   * The same, with tiny values as long as usual ones: they take as long to take apart, copy and send. Counted once, as each
   * member's day goes through all of a folder.
   */
  get lettersToRead(): number {
    if (this.toRead) return this.toRead;
    let values = 0;
    for (let at = this.text.indexOf('{'); at >= 0; at = this.text.indexOf('{', at + 1)) values += 1;
    this.toRead = Math.max(this.letters, values * OF_VALUE);
    return this.toRead;
  }

  /** A letter of many scripts takes three. */
  get bytes(): number {
    this.size ||= Buffer.byteLength(this.text);
    return this.size;
  }

  /** Bytes that a line carries. What people write is packed to a third of its letters, and what somebody makes up to hardly less. */
  get packed(): number {
    this.toSend ||= deflateRawSync(this.text, { level: 1 }).length;
    return this.toSend;
  }

  /** Letters, and what each document costs beside them. Once somebody has looked at it, it takes about six times as much. */
  get weight(): number {
    return this.text.length + emptyWeight(this.path);
  }

  /** Then what is made of its text doesn't stay. */
  get isLong(): boolean {
    return this.text.length > LONG;
  }

  get fields(): Fields {
    const known = heldIn(this.parsed);
    if (known) return known;
    const fields = JSON.parse(this.text) as Fields;
    this.parsed = this.hold(fields);
    return fields;
  }

  /** For whoever remembers it: of all in a folder the other fields would fill the memory. */
  part(names: readonly string[]): Plain {
    const fields = heldIn(this.parsed) ?? (JSON.parse(this.text) as Fields);
    return Object.fromEntries(names.map((name) => [name, fields[name] && plainValue(fields[name])]));
  }

  get plain(): Plain {
    const known = heldIn(this.asPlain);
    if (known) return known;
    const plain = toPlain(this.fields);
    this.asPlain = this.hold(plain);
    return plain;
  }

  /** The same, without what was made of its text: for whoever keeps it and may never look at it. */
  get unread(): StoredDocument {
    return new StoredDocument(this.path, this.text, this.created, this.updated, this.writer);
  }

  private hold<T extends object>(made: T): Held<T> {
    return this.isLong || isMuchUsed() ? new WeakRef(made) : made;
  }
}

/** What has gone from memory comes back as another object. But no two commits have the same version. */
export const isSameState = (a: StoredDocument | null | undefined, b: StoredDocument | null | undefined): boolean =>
  a?.path === b?.path && a?.updated === b?.updated;
