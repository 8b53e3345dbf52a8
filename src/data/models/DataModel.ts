import type firebase from 'firebase/compat/app';
import { firestore } from '../backend';
import { recordOf, recordsOf } from '../readable';

/**
 * Names a collection, a document or a query. What is empty is left out, and the rest is applied in this order; a
 * filter, an order and a limit belong to collections.
 */
export interface DataPathItem {
  collectionName: string;
  docId?: string | null;
  subCollectionName?: string;
  subDocId?: string | null;
  whereField?: string;
  whereEqualitySign?: firebase.firestore.WhereFilterOp;
  whereValue?: unknown;
  orderByField?: string;
  orderByValue?: 'asc' | 'desc';
  limit?: number;
}

type Collection = firebase.firestore.CollectionReference;
type Document = firebase.firestore.DocumentReference;
type Query = firebase.firestore.Query;

/** A stored document's fields with its id. */
export type ReadRecord<T> = T & { id: string };

/** One operation on what a path names. All reject when it fails, also for a path that names nothing. */
export class DataModel {
  static async read<T>(path: DataPathItem): Promise<ReadRecord<T>[]> {
    return DataModel.convertSnapshotToArray<T>(await (DataModel.formulateRef(path) as Query).get());
  }

  static async readOne<T>(path: DataPathItem): Promise<ReadRecord<T> | null> {
    return recordOf<T & object>(await (DataModel.formulateRef(path) as Document).get());
  }

  /** Adds the record and gives the same object, which by then knows its id and place. */
  static async write<T extends object>(path: DataPathItem, record: T): Promise<T & { id: string; ref: Document }> {
    const ref = await (DataModel.formulateRef(path) as Collection).add(record);
    return Object.assign(record, { id: ref.id, ref });
  }

  static async update(path: DataPathItem, fields: object): Promise<true> {
    await (DataModel.formulateRef(path) as Document).update(fields);
    return true;
  }

  /** Changes only the given fields, but creates a missing document. */
  static async set(path: DataPathItem, fields: object): Promise<true> {
    await (DataModel.formulateRef(path) as Document).set(fields, { merge: true });
    return true;
  }

  static async delete(path: DataPathItem): Promise<true> {
    await (DataModel.formulateRef(path) as Document).delete();
    return true;
  }

  static formulateRef(path: DataPathItem): Collection | Document | Query {
    const { collectionName, docId, subCollectionName, subDocId, whereField, orderByField, limit } = path;
    let ref: unknown = firestore().collection(collectionName);
    if (docId) ref = (ref as Collection).doc(docId);
    if (subCollectionName) ref = (ref as Document).collection(subCollectionName);
    if (subDocId) ref = (ref as Collection).doc(subDocId);
    if (whereField) ref = (ref as Query).where(whereField, path.whereEqualitySign ?? '==', path.whereValue);
    if (orderByField) ref = (ref as Query).orderBy(orderByField, path.orderByValue);
    if (limit) ref = (ref as Query).limit(limit);
    return ref as Collection | Document | Query;
  }

  static convertSnapshotToArray<T>(snapshot?: firebase.firestore.QuerySnapshot | null): ReadRecord<T>[] {
    return recordsOf<T & object>(snapshot?.docs ?? []);
  }
}
