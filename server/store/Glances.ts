import type { Plain } from '../access/caller';
import { beginningOf } from './beginnings';
import type { Database } from './database';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';
import { plainValue, type Value } from './values';

/** By these it is decided who may do what. */
const FIELDS = [
  'userId',
  'goalId',
  'access_level',
  'isSharedByLink',
  'status',
  'invitedBy',
  'totalUsers',
  'totalInvited',
  'ownerGoalId',
];
/** Letters of memory, and what each takes beside its values. */
const MOST = 10_000_000;
const OF_EACH = 500;

interface Glance {
  version: number;
  seen: Plain;
}

/** Null: the record has no such field. What isn't named here a later version has to read. */
type Seen = Record<string, Value | null>;

/**
 * Whatever changes a record, be it an earlier version of this program, leaves nothing of what it was. The first ones put a
 * new one in its place, which counts as neither changed nor deleted.
 */
const TABLE = `
  CREATE TABLE IF NOT EXISTS glances (path TEXT PRIMARY KEY, version INTEGER NOT NULL, seen TEXT NOT NULL) WITHOUT ROWID;
  ${[
    ['INSERT', 'new'],
    ['UPDATE', 'old'],
    ['DELETE', 'old'],
  ]
    .map(
      ([change, row]) => `
        CREATE TRIGGER IF NOT EXISTS glanceAfter${change} AFTER ${change} ON documents
        BEGIN DELETE FROM glances WHERE path = ${row}.collection || '/' || ${row}.id; END;`,
    )
    .join('')}`;

/**
 * What rights ask of long records. Each question asks a few words of them, and a short request can put it about hundreds:
 * everybody would wait until these are read. On the disk they lie apart as well, as anybody may have more than the memory
 * holds.
 */
export class Glances {
  private readonly known = new Recent<Glance>(MOST, ({ seen }) => OF_EACH + JSON.stringify(seen).length);
  private readonly select;
  private readonly insert;

  constructor({ sql }: Pick<Database, 'sql'>) {
    sql.exec(TABLE);
    this.select = sql.prepare('SELECT version, seen FROM glances WHERE path = ?');
    this.insert = sql.prepare('INSERT OR REPLACE INTO glances VALUES (?, ?, ?)');
  }

  /** In memory. */
  get(path: string): Glance | undefined {
    return this.known.get(path);
  }

  /** Of records that earlier versions have stored there is none. */
  read(path: string): Glance | undefined {
    const stored = this.select.get(path) as { version: number; seen: string } | undefined;
    return stored && this.keep(path, stored.version, JSON.parse(stored.seen));
  }

  /** Within the write that stores the record. */
  store(path: string, document: StoredDocument | null): void {
    this.known.delete(path);
    if (!document?.isLong) return;
    const seen = seenOf(document);
    this.insert.run(path, document.updated, JSON.stringify(seen));
    this.keep(path, document.updated, seen);
  }

  /** For what earlier versions have stored: all of it would else be read for each question. Of a short one there is nothing to remember. */
  note(path: string, document: StoredDocument | null): Glance | undefined {
    if (!document?.isLong) return undefined;
    const glance = this.keep(path, document.updated, seenOf(document));
    this.known.set(path, glance);
    return glance;
  }

  forget(path: string): void {
    this.known.delete(path);
  }

  private keep(path: string, version: number, stored: Seen): Glance {
    const seen = Object.entries(stored).map(([field, value]) => [field, value ? plainValue(value) : undefined]);
    const glance = { version, seen: Object.fromEntries(seen) };
    // No app puts lists there, and of tiny things in them twenty times the room of their letters is made.
    if (!seen.some(([, value]) => value && typeof value === 'object')) this.known.set(path, glance);
    return glance;
  }
}

/** No id is as long as what is cut off. As a copy, or all of a long text would stay with it. */
const seenOf = ({ fields }: StoredDocument): Seen =>
  Object.fromEntries(
    FIELDS.map((field) => [field, fields[field] ? structuredClone(beginningOf(fields[field])) : null]),
  );

/**
 * The record itself, which is read only when somebody asks for more than is known. Whoever decides about hundreds keeps this
 * of each, and never all that they hold.
 */
export function asRecord(seen: Plain, read: () => Plain): Plain {
  return new Proxy(
    {},
    {
      get(_, name) {
        // Whoever waits for a record looks first whether it is a promise.
        if (name === 'then') return undefined;
        return typeof name === 'string' && Object.hasOwn(seen, name) ? seen[name] : Reflect.get(read(), name);
      },
      has: (_, name) => Reflect.has(read(), name),
      getOwnPropertyDescriptor: (_, name) => Reflect.getOwnPropertyDescriptor(read(), name),
      ownKeys: () => Reflect.ownKeys(read()),
    },
  );
}
