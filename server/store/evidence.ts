import type { Find, Look } from '../access/caller';
import { invalid } from './DocumentError';
import type { Documents } from './documents';

/** Of one collection. A person's folders, and the rules of a folder, are far fewer. */
export const MOST_FOUND = 1000;
/** For one request: everybody else waits until its rights are known. */
const MOST_LOOKS = 20_000;

/** What access rules look at to decide on one request. Make it anew for each. */
export function evidenceIn(documents: Documents): { look: Look; find: Find } {
  let looks = 0;
  const count = (more: number) => {
    looks += more;
    if (looks > MOST_LOOKS) throw invalid('The request touches too much at once');
  };
  return {
    look(path) {
      count(1);
      return documents.look(path);
    },
    find(collection, field, value) {
      const found = documents.firstIn(collection, MOST_FOUND);
      count(found.length);
      const plain = found.map((document) => document.plain);
      return field ? plain.filter((each) => each[field] === value) : plain;
    },
  };
}
