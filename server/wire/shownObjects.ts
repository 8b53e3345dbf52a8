import { sharedFolders } from '../access/people';
import type { Backend } from '../Backend';
import { inLine } from '../inLine';
import { evidenceIn } from '../store/evidence';
import { compileFind } from '../store/localData';
import type { StoredDocument } from '../store/StoredDocument';
import { inSlices, type Sliced } from '../store/slices';

type Stores = Pick<Backend, 'documents' | 'objects' | 'tree'>;

/** A person's folders may hold very much, and all of it is looked through for each. */
const PLACES = { atOnce: 1 };

/**
 * Whether a person works in a folder where an object lies. Its name alone says nothing, as anybody can write that down.
 * An address holds a token, which only somebody knows who was shown it. Of a video its still picture's address tells, if
 * both come from the same person: anybody may give a file such a name.
 */
export const isShownTo = (uid: string, name: string, stores: Stores, asker: string): Promise<boolean> =>
  inLine(`shown ${uid}`, () => isInFolders(uid, name, stores, asker), PLACES);

async function isInFolders(
  uid: string,
  name: string,
  { documents, objects, tree }: Stores,
  asker: string,
): Promise<boolean> {
  const files = [name, `THUMBNAIL_${name}`].map(objects.get);
  const tokens = files.flatMap((file) => (file && file.uploader === files[0]?.uploader ? file.token : []));
  const isNamed = (text: string) => tokens.some((token) => text.includes(token));
  const { look, find } = evidenceIn(documents);
  for (const id of sharedFolders(look, find, uid, uid)) {
    for (const token of tokens) if (await inSlices(isAny(tree.textsWith(token, `${id}/board`)), asker)) return true;
    for (const items of ['task', 'diary', 'images']) {
      // Of all that is looked through nothing is held: a folder's owner may have filled it with more than the memory has.
      const query = compileFind({ collection: `goals/${id}/${items}`, limit: 1 });
      const matches = ({ text }: StoredDocument) => isNamed(text);
      if ((await inSlices(documents.search({ ...query, matches }), asker)).length) return true;
    }
  }
  return false;
}

function* isAny(texts: Iterable<string>): Sliced<boolean> {
  for (const text of texts) {
    if (text) return true;
    yield;
  }
  return false;
}
