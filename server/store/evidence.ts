import type { Find, Look, Plain } from '../access/caller';
import { invalid } from './DocumentError';
import type { Documents } from './documents';

/** Of one collection. A person's folders, and the rules of a folder, are far fewer. */
export const MOST_FOUND = 1000;
/** For one request: everybody else waits until its rights are known. */
const MOST_LOOKS = 40_000;
/** To read a document for the first time takes as long as so many looks for each letter. */
const LOOKS_FOR_LETTER = 1 / 125;
/**
 * Nearly all that rights ask for is shorter, a document or a list. It counts as so many looks, also where nothing is, and what is longer by
 * steps: whoever has filled up the rest with records of their own would else learn from a refusal letter by letter what is closed to them.
 */
const [USUAL, USUAL_LIST] = [
  { letters: 1000, looks: 4 },
  { letters: 8000, looks: 32 },
];
/** Letters. */
const STEP = 5000;

const looksFor = (letters: number, usual: typeof USUAL): number =>
  letters <= usual.letters ? usual.looks : Math.ceil(letters / STEP) * STEP * LOOKS_FOR_LETTER;

/**
 * What access rules look at to decide on one request. Make it anew for each. Everything is looked for once: by a question that is put
 * five hundred times somebody could measure whether there is an answer.
 */
export function evidenceIn(documents: Pick<Documents, 'look' | 'firstIn'>): { look: Look; find: Find } {
  let looks = 0;
  const seen = new Map<string, Plain | null>();
  const lists = new Map<string, Plain[]>();
  const count = (more: number) => {
    looks += more;
    if (looks > MOST_LOOKS) throw invalid('The request touches too much at once');
  };

  function readList(collection: string): Plain[] {
    const found: Plain[] = [];
    let letters = 0;
    for (const { text, plain } of documents.firstIn(collection, MOST_FOUND)) {
      letters += text.length + 1 / LOOKS_FOR_LETTER;
      if (letters * LOOKS_FOR_LETTER > MOST_LOOKS) break;
      found.push(plain);
    }
    count(looksFor(letters, USUAL_LIST));
    return found;
  }

  return {
    look(path) {
      count(1);
      const known = seen.get(path);
      if (known !== undefined) return known;
      let counted = looksFor(0, USUAL);
      count(counted);
      // Of a long one this may also happen later, once a rule asks for more than is known of it.
      const found = documents.look(path, ({ text }) => {
        const whole = looksFor(text.length, USUAL);
        count(whole - counted);
        counted = whole;
      });
      seen.set(path, found);
      return found;
    },
    find(collection, field, value) {
      const list = lists.get(collection) ?? readList(collection);
      lists.set(collection, list);
      return field ? list.filter((each) => each[field] === value) : list;
    },
  };
}
