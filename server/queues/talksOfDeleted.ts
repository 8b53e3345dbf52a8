import { DAY } from '@/dates/rules/days';
import { isOpenToAll } from '../access/people';
import { newDocumentId } from '../store/documents';
import { atOnce } from '../store/slices';
import { canBePlace } from '../store/treeValues';
import type { Effect } from './QueuedDocument';

/** In the other folder. All are looked at together. */
const MOST_PEOPLE = 1000;

/**
 * What was said of an item in a folder that it has left was shown with it from there. Now that the folder has been deleted
 * it goes where the item is, if all who read there could read it before. One comment after the other.
 */
export const takeTalksAlong: Effect = async (change, { id: deletedId }, { tree, writer, now }) => {
  const [left] = await change.find({ collection: `goals/${deletedId}/left`, limit: 1 });
  if (!left) return;
  const { goalId, id } = left.data;
  const folder = await change.look(`goals/${goalId}`);
  const people = await change.find({ collection: `goals/${goalId}/users`, limit: MOST_PEOPLE });
  const wasThere = async (uid: unknown) => {
    const { status } = (await change.look(`goals/${deletedId}/users/${uid}`)) ?? {};
    return uid === writer || status === 'OWNER' || status === 'ACCEPTED';
  };
  const known = await Promise.all([folder?.userId, ...people.map((each) => each.id)].map(wasThere));
  const isSecret = isOpenToAll(folder) || known.includes(false) || people.length === MOST_PEOPLE;
  const [from, to] = [`task_comments/${deletedId}/${left.id}`, `task_comments/${goalId}/${id}`];
  const hasRoom = canBePlace(from) && canBePlace(to) && to.length < 600;
  const last = { most: 1, until: `${now() + DAY}`, fields: ['text', 'userId'] };
  const [[key, comment] = []] = Object.entries((!isSecret && hasRoom && atOnce(tree.readLast(from, last))) || {});
  if (key) {
    change.setTree(`${from}/${key}`, null);
    const dateCreated = Number.parseInt(key.slice(0, 13), 10) || 0;
    // By a new name, so that it takes the place of nothing that was said there. Phones of earlier versions read no names.
    change.setTree(`${to}/${dateCreated}-${newDocumentId()}`, { ...(comment as object), dateCreated });
  } else change.remove(left.path);
  return {};
};
