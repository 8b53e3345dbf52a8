import type { Look, Plain } from '../access/caller';

/**
 * All that functions and queues know of stored data. It is small and asynchronous on purpose: the same
 * functions can then run beside a hosted database.
 */
export interface Data extends Reads {
  /** What is needed of a document, and all of it that is held: somebody may have made hundreds of long ones. */
  readPart<T>(path: string, pick: (data: Plain) => T): Promise<T | null>;
  /** The value at a path of the realtime tree, null when there is none. */
  readTree(path: string): Promise<unknown>;
  /**
   * Changes are kept back until `work` ends and are stored together, or not at all. If something that
   * `work` read was changed meanwhile, `work` runs again: it must do nothing but read and change.
   */
  change<T>(work: (change: Change) => Promise<T>, writer?: Writer): Promise<T>;
  /** Null: it finds more than one answer holds, and nothing of it is held any longer. */
  ifItFits<T>(find: () => Promise<T>): Promise<T | null>;
  /** In everybody's folders: "goals/g1/users/ann", "goals/g2/users/ann". */
  membershipsOf(uid: string): Promise<string[]>;
  /**
   * Where all documents of a collection lie, or those with this text in a field or its list; some at a time, and without a look
   * at them: somebody may have stored thousands of long ones.
   */
  pathsIn(collection: string, having?: [field: string, text: string]): AsyncIterable<string[]>;
  /** All that people have put there, which may be more than one change can remove. */
  clearTree(path: string): Promise<void>;
}

/** Who wants something changed. */
export interface Writer {
  /** In their name, under all that bounds what people write. Without it the backend does it for them. */
  uid?: string;
  /** Throws if it has ended. Asked again when the change is stored, which may have waited for its turn. */
  demandSession(): void;
}

export interface Reads {
  /** For whom: whoever looks through long lists gives way to others in their name. */
  asker?: string;
  /**
   * `mayRead`: null without it. `mayWeigh`: without it the record counts for nothing, and is refused if it is long. What somebody can't read may
   * still be changed by them, and how much room they have left would tell whether it is there.
   */
  read(path: string, mayRead?: Right, mayWeigh?: Right): Promise<Plain | null>;
  /** The same for whoever only looks at a few short fields, as rights do. Nobody may change it. */
  look(path: string): Promise<Plain | null>;
  find(query: Find): Promise<Dated[]>;
}

/**
 * Asked at the very moment of which the answer tells. It may have waited for minutes, and what had been closed until then be
 * open again afterwards, without what stood there meanwhile.
 */
export type Right = (look: Look) => boolean;

export interface Change extends Reads {
  /** Whether something stands at a path of the realtime tree, however much. */
  hasTree(path: string): Promise<boolean>;
  /** Gives the new document's id. */
  add(collection: string, fields: Plain): string;
  set(path: string, fields: Plain): void;
  /** Changes only the named fields, and makes the document if it is missing. Undefined removes a field. */
  merge(path: string, fields: Plain): void;
  remove(path: string): void;
  /** Null removes. */
  setTree(path: string, value: unknown): void;
}

/** What a search tells of a document: the same object until somebody changes it, for whoever remembers what they make of that. */
export interface Candidate extends Pick<Dated, 'id' | 'created'> {
  readonly writer: string | null;
  readonly lettersToRead: number;
  readonly bytes: number;
  readonly packed: number;
  part(fields: readonly string[]): Plain;
}

/** Asks whether a document would be found only where it takes that: it may have to be taken apart for it. */
export type Take = <D extends Candidate>(document: D, isFound: (document: D) => boolean) => boolean;

export interface Find {
  /** "goals/g1/task"; or the last part alone with `isGroup`: that collection anywhere. */
  collection: string;
  isGroup?: boolean;
  where?: [field: string, test: '==' | '<' | '<=' | '>' | '>=' | 'in' | 'array-contains', value: unknown][];
  /** At least one of them is fulfilled as well. */
  anyOf?: Find['where'];
  orderBy?: [field: string, direction: 'asc' | 'desc'];
  limit?: number;
  /** Nothing is found without it. */
  mayRead?: Right;
  /** Told by a few fields. Of the others nothing is held, and they take no room. */
  isWanted?: (document: Candidate) => boolean;
  /** What isn't taken is left out. Asked for anew when the search begins anew, without what it had found before. */
  taking?: () => Take;
  /**
   * What is kept of each, and all that is held in memory: people may have stored any number, as long as they like. With a
   * limit it is of any so many, and not of the first. Null: nothing.
   */
  pick?: (data: Plain) => Plain | null;
  /** All who search so get the same objects, until somebody changes a document. Nobody may change what they get. */
  isShared?: boolean;
  /** Of all that is found, what was made last: so many letters. */
  latest?: number;
}

export interface Found {
  id: string;
  path: string;
  data: Plain;
}

export interface Dated extends Found {
  /** By the backend's own count: the earlier one has less. */
  created: number;
  /** Who has changed it last. Null: the backend. */
  writer: string | null;
}
