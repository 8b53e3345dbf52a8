import type { Milliseconds } from '@/agenda/records';
import type { Kind, RefusalReason } from '@/data/records';
import { changedFields } from '@/data/rules/mergeRecord';
import { isStorable } from '@/data/rules/shapes';
import { storedFields } from '@/data/rules/storedFields';
import { askData } from '../../access/askData';
import type { Person, Plain } from '../../access/caller';
import { type DocumentChange, mayReadDocument } from '../../access/documents';
import type { Find, Reads } from '../../store/Data';
import { upTo } from '../../store/Room';
import { MOST_LETTERS_OF_NAME } from '../../store/values';

/** A change from a phone's queue, its offline ids replaced by real ones. */
export interface Job {
  kind: Kind;
  item: Plain;
  /** The record that was changed; null where there was none. Missing from older apps, which replace all of it. */
  opened?: Plain | null;
  /** Of a new record that takes the place of one in another folder: that one, as the phone knew it. */
  movedFrom?: Plain | null;
  isUpdate: boolean;
  isDelete: boolean;
  isComplete: boolean;
  /** Made offline and never stored before, or made while the connection went: then it may be stored. */
  isNew: boolean;
  /** When it was queued. */
  timestamp: Milliseconds;
}

export interface Circumstances {
  stored: Reads;
  uid: string;
  caller: Person;
  now: Milliseconds;
  /** A document as their phone knew it when it made the change, if others have changed it since. */
  knownOf(path: string): Plain | null;
}

/** What a job comes to. The person must have the right to every change. Nothing: there is nothing left to do. */
export interface Effect {
  changes: DocumentChange[];
  tree?: Record<string, unknown>;
  /** What the person writes into the tree themself; they must have the right to it. */
  entries?: { path: string; value: unknown }[];
  /** Writes that tell others. They come after it, each by itself, and are left out where they aren't allowed. */
  news?: Plain[];
}

/**
 * Of what names the same event or folder among a person's own: at most a few by mistake. All that a job changes is written at
 * once, while everybody else waits.
 */
const MOST_COPIES = 100;
/** Letters of them. Somebody may have filled each with tens of thousands of numbers. */
const MOST_OF_COPIES = 1_000_000;

export const asCopies = (): Pick<Find, 'limit' | 'taking'> => ({
  limit: MOST_COPIES,
  ...upTo({ letters: MOST_OF_COPIES }),
});

export type Work = (job: Job, circumstances: Circumstances) => Promise<Effect | RefusalReason | null>;

/**
 * Asked before anything is made of what stands there: whether an edit fits it, and how long it takes to merge them, would
 * tell whoever tries many what it says.
 */
export const mayRead = (
  path: string,
  record: Plain,
  { stored, caller }: Pick<Circumstances, 'stored' | 'caller'>,
): Promise<boolean> => askData(stored, (look) => mayReadDocument(caller, path, record, look));

/** Asked before it is merged: that takes time for each letter and entry, and there may be far too many. */
export function isLegibleEdit({ kind, item, opened }: Job, before: Plain): boolean {
  const changes = opened ? storedFields(kind, changedFields(opened, item)) : {};
  return isLegible(changes, before);
}

export const isLegible = (changes: Plain, before: Plain): boolean =>
  Object.entries(changes).every(([field, value]) => isStorable(field, value, before));

/** What can be the path of a document. To take millions of slashes apart keeps everybody waiting for seconds. */
export const isName = (path: unknown): path is string =>
  typeof path === 'string' && path.length <= MOST_LETTERS_OF_NAME;

/** The document with some of its fields changed; undefined removes one. */
export async function edited(stored: Reads, path: string, change: (before: Plain) => Plain): Promise<DocumentChange> {
  const before = await stored.read(path);
  return { path, before, after: { ...before, ...change(before ?? {}) } };
}

export const raised = (count: unknown, by: 1 | -1): number => Math.max(0, (Number(count) || 0) + by);
