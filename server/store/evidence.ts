import type { Find, Look, Plain } from '../access/caller';
import { invalid } from './DocumentError';
import type { Documents } from './documents';
import type { StoredDocument } from './StoredDocument';

/** Of one collection. A person's folders, and the rules of a folder, are far fewer. */
export const MOST_FOUND = 1000;
/** For one request: everybody else waits until its rights are known. */
const MOST_LOOKS = 20_000;
/** To read a document for the first time takes as long as so many looks for each letter. */
const LOOKS_FOR_LETTER = 1 / 250;

/** What access rules look at to decide on one request. Make it anew for each. */
export function evidenceIn(documents: Documents): { look: Look; find: Find } {
  let looks = 0;
  const read = new Set<string>();
  const count = (more: number) => {
    looks += more;
    if (looks > MOST_LOOKS) throw invalid('The request touches too much at once');
  };
  const noteRead = ({ path, text }: StoredDocument) => {
    if (!read.has(path)) count(text.length * LOOKS_FOR_LETTER);
    read.add(path);
  };
  return {
    look(path) {
      count(1);
      return documents.look(path, noteRead);
    },
    find(collection, field, value) {
      const found: Plain[] = [];
      for (const document of documents.firstIn(collection, MOST_FOUND)) {
        count(1);
        noteRead(document);
        const { plain } = document;
        if (!field || plain[field] === value) found.push(plain);
      }
      return found;
    },
  };
}
