import { areLinked } from '../access/askData';
import { forSignedIn } from './BackendFunction';
import { foldersOf } from './folderItems';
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
    const isLinked = await areLinked(data, caller.uid, uid);
    return folders.flatMap((folder) => {
      const isShown = folder.access_level === 'PUBLIC' && folder.userId === uid;
      if (isShown) return [{ ...folder, details: folder, timelineData: null }];
      return isLinked ? [{ id: folder.id, details: { id: folder.id } }] : [];
    });
  },
  { isAboutOthers: true },
);
