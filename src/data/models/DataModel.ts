import type firebase from 'firebase/compat/app';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import type { UserRecord } from '@/users/records';
import { firestore } from '../backend';
import type { Page, PageOptions } from '../pages';
import { recordOf, recordsOf } from '../readable';

type Query = firebase.firestore.Query;
type Snapshot = firebase.firestore.QueryDocumentSnapshot;

/** A stored document's fields with its id. */
type ReadRecord<T> = T & { id: string };
type Author = { user?: Partial<UserRecord> };

const failed =
  <Answer>(what: string, answer: Answer) =>
  (error: unknown): Answer => {
    report(error, what);
    return answer;
  };

const FOLDER_COUNTERS = ['totalImages', 'totalNotes', 'totalUsers'];

/**
 * Stored data as the app takes it: records with their ids, without what nobody can show. All else is asked of
 * `firestore()` itself. What is read rejects when it can't be.
 */
export class DataModel {
  static async read<T extends object>(query: Query): Promise<ReadRecord<T>[]> {
    return recordsOf<T>((await query.get()).docs);
  }

  /** A part of a list that loads more as the person scrolls. Also rejects without a connection. Authors come as `user`. */
  static async readPage<T extends { dateCreated?: number; userId?: string | null }>(
    query: Query,
    { pageSize, cursor, joinAuthors = true }: PageOptions,
  ): Promise<Page<ReadRecord<T> & Author>> {
    const page = cursor ? query.startAfter(cursor) : query;
    const { docs, most } = await readFirst(page, pageSize);
    const records = recordsOf<T>(docs);
    const items: (ReadRecord<T> & Author)[] = joinAuthors ? await withAuthors(records) : records;
    return {
      items: items.sort((a, b) => (b.dateCreated ?? 0) - (a.dateCreated ?? 0)),
      lastDocument: docs.at(-1) ?? null,
      canLoadMore: docs.length === most,
    };
  }

  static async readOne<T extends object>(path: string): Promise<ReadRecord<T> | null> {
    return recordOf<T>(await firestore().doc(path).get());
  }

  /** False also when it can't be read. */
  static async exists(path: string): Promise<boolean> {
    const stored = await firestore().doc(path).get().catch(failed('looking for a document', null));
    return stored?.exists ?? false;
  }

  /** Raises one of a folder's counters by one. False: it couldn't be. */
  static async countUp(field: string, path: string): Promise<boolean> {
    const folder = firestore().doc(path);
    const raise = async (transaction: firebase.firestore.Transaction) => {
      const stored = await transaction.get(folder);
      if (stored.exists && FOLDER_COUNTERS.includes(field))
        transaction.update(folder, { [field]: (Number(stored.get(field)) || 0) + 1 });
      return stored.exists;
    };
    return firestore().runTransaction(raise).catch(failed('counting up', false));
  }
}

/** Somebody may have made some so long that the backend answers with fewer of them at a time. */
async function readFirst(query: Query, most: number): Promise<{ docs: Snapshot[]; most: number }> {
  try {
    return { docs: (await query.limit(most).get({ source: 'server' })).docs, most };
  } catch (error) {
    if ((error as { code?: string }).code !== 'invalid-argument' || most === 1) throw error;
    return readFirst(query, Math.ceil(most / 10));
  }
}

/** Each author is read once. */
function withAuthors<T extends { userId?: string | null }>(records: T[]): Promise<(T & Author)[]> {
  const authors = new Map<string | null | undefined, Promise<Partial<UserRecord>>>();
  const authorOf = ({ userId }: T) => {
    const author = authors.get(userId) ?? readAuthor(userId);
    authors.set(userId, author);
    return author;
  };
  return Promise.all(records.map(async (record) => ({ ...record, user: await authorOf(record) })));
}

async function readAuthor(uid?: string | null): Promise<Partial<UserRecord>> {
  const author = uid
    ? await DataModel.readOne<UserRecord>(`users/${uid}`).catch(failed('reading an author', null))
    : null;
  return author ?? { name: Ntrans.getT(Ntrans.getAll().unknown_user) };
}
