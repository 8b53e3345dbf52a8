import { areLinked } from '../access/askData';
import { forSignedIn } from './BackendFunction';
import { foldersOf, namesFor } from './folderItems';
import { isTrue, isWaking } from './requests';

/**
 * A person's folders. Others see the public ones that this person owns; who is linked with them also learns
 * which further folders there are, but nothing about them.
 */
export const getUserGoals = forSignedIn(
  async (request, { caller, data }) => {
    if (isWaking(request)) return [];
    const uid = String(request.userId);
    if (uid === caller.uid) {
      const own = await foldersOf(data, uid, isTrue(request.isGetCompletedOnly));
      return own.map(({ folder, entry }) => ({ ...folder, details: folder, timelineData: entry }));
    }
    const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
    const names = (await areLinked(data, caller.uid, uid)) ? await namesFor(data, caller.uid, folders) : null;
    return folders.flatMap((folder) => {
      const isShown = folder.access_level === 'PUBLIC' && folder.userId === uid;
      if (isShown) return [{ ...folder, details: folder, timelineData: null }];
      const id = names?.get(folder.id);
      return id ? [{ id, details: { id } }] : [];
    });
  },
  { isAboutOthers: true },
);
