import type { GoalRecord } from '@/folders/records';
import { BOARD_TYPE } from '@/folders/records';
import { askData } from '../access/askData';
import { isId, isOpenToAll, isReader } from '../access/people';
import { forEverybody } from './BackendFunction';
import { itemsIn, withFolders } from './folderItems';

/** What somebody sees of a folder who has only its link. */
export const WEB_getBoardForGuestMode = forEverybody(async ({ bd: id }, { caller, data }) => {
  const stored = isId(id) ? await data.read(`goals/${id}`) : null;
  if (!stored || !isId(id)) return null;
  const mayRead = isOpenToAll(stored) || (caller && (await askData(data, (look) => isReader(look, id, caller))));
  if (!mayRead) return null;

  const goal = { ...stored, id } as GoalRecord;
  const read = async (collection: 'task' | 'diary' | 'images' | 'routine') =>
    withFolders(await itemsIn<{ id: string; goalId: string; isCompleted?: boolean }>(data, [goal], collection), [goal]);
  const [tasks, notes, images, routines] = await Promise.all(
    (['task', 'diary', 'images', 'routine'] as const).map(read),
  );
  const isProject = goal.typeCode === BOARD_TYPE.PROJECT;
  return {
    goal,
    tasks: { items: tasks?.filter((task) => isProject || !task.isCompleted) },
    notes: { items: notes },
    images: { items: images },
    routines: { items: routines },
  };
});
