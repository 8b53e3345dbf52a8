import type firebase from 'firebase/compat/app';
import { report } from '@/report';
import type { StoredLists } from './records';
import { LIST_NAMES } from './records';
import { isOwnMatter, isWhole, readablePart } from './rules/shapes';

type Stored = firebase.firestore.DocumentSnapshot;
type WithId<T> = T & { id: string };

/** The app puts the author there, and what belongs to a post. What is stored under these names poses as them. */
function withoutPosing<T extends { user?: unknown; extraData?: unknown }>(record: T): T {
  if (!('user' in record || 'extraData' in record)) return record;
  const { user: _, extraData: __, ...own } = record;
  return own as T;
}

/** Each is told once: lists are read again and again. */
const told = new Set<string>();

/**
 * What the app shows of a record, whoever wrote it: fields that it can't read are left out and reported, and so is a
 * record that means nothing without them.
 */
export function readable<T extends object>(stored: T, where: string): T | null {
  if (isOwnMatter(where)) return stored;
  const record = withoutPosing(stored);
  const part = readablePart(record);
  const collection = where.split('/').at(-2) ?? '';
  const isLeftOut = !isWhole(collection, part);
  if ((part !== record || isLeftOut) && !told.has(where)) {
    told.add(where);
    const fields = Object.keys(record).filter((field) => !(field in part));
    report(
      new Error(`Unreadable in ${collection}: ${fields.join(', ') || 'something is missing'}`),
      'reading a record',
    );
  }
  return isLeftOut ? null : part;
}

/** A stored record on its way into the app. Null: it is missing or can't be read. */
export function recordOf<T extends object>(stored: Stored): WithId<T> | null {
  const fields = stored.exists ? readable(stored.data() as T, stored.ref.path) : null;
  return fields && { ...fields, id: stored.id };
}

export const recordsOf = <T extends object>(documents: readonly Stored[]): WithId<T>[] =>
  documents.flatMap((stored) => recordOf<T>(stored) ?? []);

/** What comes as lists: from the backend's functions, or from the copy that an earlier version of the app has kept. */
export function readableLists<Lists extends Partial<StoredLists>>(lists: Lists): Lists {
  const readableList = (name: keyof StoredLists) =>
    // The backend tells only of those that phones can ring for, and there the names mean something else.
    name === 'reminders'
      ? lists.reminders
      : (lists[name] as { id: string }[] | undefined)?.flatMap(
          (record) => readable(record, `${name}/${record.id}`) ?? [],
        );
  return { ...lists, ...Object.fromEntries(LIST_NAMES.map((name) => [name, readableList(name)])) };
}
