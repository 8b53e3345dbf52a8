import type firebase from 'firebase/compat/app';

type Cursor = firebase.firestore.QueryDocumentSnapshot | null;

/** A part of a list that loads more as the person scrolls. */
export interface Page<T> {
  /** The newest first, whatever the query's order. */
  items: T[];
  /** Where the next page begins: pass it on. */
  lastDocument: Cursor;
  canLoadMore: boolean;
}

/** For lists that end where they can't be read. */
export const NO_PAGE: Page<never> = { items: [], lastDocument: null, canLoadMore: false };

export interface PageOptions {
  pageSize: number;
  /** The `lastDocument` of the page before. */
  cursor?: Cursor;
  joinAuthors?: boolean;
}
