import { sharedFolders } from '../access/people';
import type { Backend } from '../Backend';
import { evidenceIn } from '../store/evidence';
import { compileFind } from '../store/localData';
import { inSlices } from '../store/slices';

type Stores = Pick<Backend, 'documents' | 'objects' | 'tree'>;

/**
 * Whether a person works in a folder where an object lies. Its name alone says nothing, as anybody can write that down.
 * An address holds a token, which only somebody knows who was shown it. Of a video its still picture's address tells.
 */
export async function isShownTo(uid: string, name: string, { documents, objects, tree }: Stores): Promise<boolean> {
  const tokens = [name, `THUMBNAIL_${name}`].flatMap((each) => objects.get(each)?.token ?? []);
  const isNamed = (text: string) => tokens.some((token) => text.includes(token));
  const { look, find } = evidenceIn(documents);
  for (const id of sharedFolders(look, find, uid, uid)) {
    if (isNamed(JSON.stringify(tree.get(`${id}/board`)))) return true;
    for (const items of ['task', 'diary', 'images']) {
      const found = await inSlices(documents.search(compileFind({ collection: `goals/${id}/${items}` })));
      if (found.some(({ text }) => isNamed(text))) return true;
    }
  }
  return false;
}
