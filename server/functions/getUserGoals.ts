import { copyOf } from '@/data/rules/withoutRoom';
import { areLinked } from '../access/askData';
import { letOthersIn } from '../store/slices';
import { forSignedIn } from './BackendFunction';
import { foldersOf, namesFor } from './folderItems';
import { isTrue, isWaking } from './requests';

/** Letters of all folders on a profile. Somebody may have filled thousands, and whoever looks them up gets them at once. */
const MOST_ON_PROFILE = 2_000_000;

/**
 * A person's folders. Others see the public ones that this person owns; who is linked with them also learns
 * which further folders there are, but nothing about them.
 */
export const getUserGoals = forSignedIn(
  async (request, { caller, data }) => {
    if (isWaking(request)) return [];
    const uid = String(request.userId);
    if (uid === caller.uid) {
      const own: object[] = [];
      for (const { folder, entry } of await foldersOf(data, uid, isTrue(request.isGetCompletedOnly))) {
        await letOthersIn(data.asker);
        own.push(Object.assign(copyOf(folder), { details: folder, timelineData: entry }));
      }
      return own;
    }
    const folders = (await foldersOf(data, uid)).map(({ folder }) => folder);
    const names = (await areLinked(data, caller.uid, uid)) ? await namesFor(data, caller.uid, folders) : null;
    const told: object[] = [];
    let room = MOST_ON_PROFILE;
    for (const folder of folders) {
      if (folder.access_level === 'PUBLIC' && folder.userId === uid) {
        await letOthersIn(data.asker);
        const { length } = JSON.stringify(folder);
        if (length > room) continue;
        room -= length;
        told.push(Object.assign(copyOf(folder), { details: folder, timelineData: null }));
      } else {
        const id = names?.get(folder.id);
        if (id) told.push({ id, details: { id } });
      }
    }
    return told;
  },
  { isRead: true, isAboutOthers: true },
);
