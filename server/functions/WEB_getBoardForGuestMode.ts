import type { GoalRecord } from '@/folders/records';
import { BOARD_TYPE } from '@/folders/records';
import type { TaskRecord } from '@/tasks/records';
import type { UserRecord } from '@/users/records';
import { shownName } from '@/users/rules/shownName';
import { askData } from '../access/askData';
import type { Look } from '../access/caller';
import { isId, isOpenToAll, isReader } from '../access/people';
import type { Data, Find } from '../store/Data';
import { eachOf, letOthersIn } from '../store/slices';
import { forEverybody } from './BackendFunction';
import { itemsIn, withFolders } from './folderItems';

/** Clocks of those who tell of their changes go by the backend's, but what they tell takes its time. */
const LATE_MS = 5000;

/** What somebody sees of a folder who has only its link. `since`: when they last got it. */
export const WEB_getBoardForGuestMode = forEverybody(async ({ bd: id, since }, { caller, data, now }) => {
  if (!isId(id)) return null;
  const mayRead = (look: Look) => (caller ? isReader(look, id, caller) : isOpenToAll(look(`goals/${id}`)));
  const stored = (await askData(data, mayRead)) ? await data.read(`goals/${id}`, mayRead) : null;
  if (!stored) return null;
  const readAt = now();
  if (typeof since === 'number') {
    const where: Find['where'] = [['at', '>', since - LATE_MS]];
    const news = await data.find({ collection: `goals/${id}/changes`, where, limit: 1 });
    if (!news.length) return { isAsBefore: true };
  }

  const goal = { ...stored, id } as GoalRecord;
  const uid = caller?.uid ?? null;
  const read = async (collection: 'task' | 'diary' | 'images' | 'routine') =>
    withFolders(
      data,
      await itemsIn<{ id: string; goalId: string; isCompleted?: boolean }>(data, uid, [goal], collection, { mayRead }),
      [goal],
    );
  const [tasks, notes, images, routines] = await Promise.all(
    (['task', 'diary', 'images', 'routine'] as const).map(read),
  );
  const isProject = goal.typeCode === BOARD_TYPE.PROJECT;
  return {
    readAt,
    goal,
    tasks: { items: tasks?.filter((task) => isProject || !task.isCompleted) },
    notes: { items: notes },
    images: { items: images },
    routines: { items: routines },
    people: { items: await peopleIn(data, id, tasks) },
  };
});

/** A guest sees who does a task, and nothing else of them. A task may name anybody, so only members count. */
async function peopleIn(data: Data, folderId: string, tasks: readonly Partial<TaskRecord>[] = []) {
  const members = await data.find({
    collection: `goals/${folderId}/users`,
    where: [['status', 'in', ['OWNER', 'ACCEPTED']]],
  });
  const known = new Set<unknown>(members.map(({ id }) => id));
  const named = new Set<unknown>();
  // Together they may name millions.
  for (const { usersArray } of tasks) {
    await letOthersIn(data.asker);
    for (const uid of usersArray ?? []) if (known.has(uid)) named.add(uid);
  }
  const doing = members.filter(({ id }) => named.has(id));
  return eachOf(doing, async ({ id }): Promise<Pick<UserRecord, 'id' | 'name' | 'profilePic'>> => {
    const shown = await data.readPart(`users/${id}`, ({ name, profilePic, isNorim }: Partial<UserRecord>) => ({
      name: shownName(name, { isNorim }),
      profilePic,
    }));
    return { id, name: '', ...shown };
  });
}
