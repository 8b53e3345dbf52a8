/*
 * Turns a collection path, and optionally a field with the value it must equal, into a compiled
 * query and returns the plain data of what is found.
 */
import type { Find } from '../access/caller';
import type { Documents } from '../store/documents';
import { compileQuery, type Filter } from '../store/queries';
import { toValue } from '../store/values';

/** The few searches that access rules make. */
export const findIn =
  (documents: Documents): Find =>
  (collection, field, value) => {
    const slash = collection.lastIndexOf('/');
    const filter: Filter | undefined = field ? { field: [field], test: '==', value: toValue(value) } : undefined;
    // 'goals/g/users' gives the parent 'goals/g'; 'goals' has no slash, so -1 becomes 0 and the
    // parent is ''.
    const query = { parent: collection.slice(0, Math.max(slash, 0)), collection: collection.slice(slash + 1), filter };
    return documents.find(compileQuery(query)).map((document) => document.plain);
  };
