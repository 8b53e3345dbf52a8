import type { Find } from '../access/caller';
import type { Documents } from './documents';
import { compileFind } from './localData';

/** The few searches that access rules make. */
export const findIn =
  (documents: Documents): Find =>
  (collection, field, value) =>
    documents
      .find(compileFind({ collection, where: field ? [[field, '==', value]] : [] }))
      .map((document) => document.plain);
