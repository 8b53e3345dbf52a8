import type firebase from 'firebase/compat/app';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import type { UserRecord } from '@/users/records';
import { firestore } from '../backend';
import type { Page, PageOptions } from '../pages';
import { recordOf } from '../readable';
import { DataModel, type ReadRecord } from './DataModel';

type Author = { user?: Partial<UserRecord> };

const failed =
  <Answer>(what: string, answer: Answer) =>
  (error: unknown): Answer => {
    report(error, what);
    return answer;
  };

const FOLDER_COUNTERS = ['totalImages', 'totalNotes', 'totalUsers'];

export class GenericModel {
  /** Rejects when it can't be read, also without a connection. Authors come as `user`. */
  static async paginateData<T extends { dateCreated?: number; userId?: string | null }>(
    query: firebase.firestore.Query,
    { pageSize, cursor, joinAuthors = true }: PageOptions,
  ): Promise<Page<ReadRecord<T> & Author>> {
    const page = cursor ? query.startAfter(cursor) : query;
    const snapshot = await page.limit(pageSize).get({ source: 'server' });
    const records = DataModel.convertSnapshotToArray<T>(snapshot);
    const items: (ReadRecord<T> & Author)[] = joinAuthors ? await withAuthors(records) : records;
    return {
      items: items.sort((a, b) => (b.dateCreated ?? 0) - (a.dateCreated ?? 0)),
      lastDocument: snapshot.docs.at(-1) ?? null,
      canLoadMore: records.length === pageSize,
    };
  }

  /** False also when it can't be read. */
  static async checkIfDocExists(document: firebase.firestore.DocumentReference): Promise<boolean> {
    const stored = await document.get().catch(failed('looking for a document', null));
    return stored?.exists ?? false;
  }

  /** Raises one of a folder's counters by one. False: it couldn't be. */
  static async incrementFieldValue(field: string, document: firebase.firestore.DocumentReference): Promise<boolean> {
    const raise = async (transaction: firebase.firestore.Transaction) => {
      const stored = await transaction.get(document);
      if (stored.exists && FOLDER_COUNTERS.includes(field))
        transaction.update(document, { [field]: (Number(stored.get(field)) || 0) + 1 });
      return stored.exists;
    };
    return firestore().runTransaction(raise).catch(failed('counting up', false));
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
  const user = uid ? await firestore().doc(`users/${uid}`).get().catch(failed('reading an author', null)) : null;
  return (user && recordOf<UserRecord>(user)) || { name: Ntrans.getT(Ntrans.getAll().unknown_user) };
}
