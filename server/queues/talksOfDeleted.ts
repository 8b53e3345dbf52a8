import { DAY } from '@/dates/rules/days';
import type { TaskRecord } from '@/tasks/records';
import type { Plain } from '../access/caller';
import { isId, isOpenToAll } from '../access/people';
import { atOnce } from '../store/slices';
import { digestOf } from '../store/tokens';
import { canBePlace } from '../store/treeValues';
import type { Effect } from './QueuedDocument';

/** In the other folder. All are looked at together. */
const MOST_PEOPLE = 1000;

type Place = Pick<TaskRecord, 'id' | 'goalId'>;

/** Where items are that have left this one, each by who has moved it. */
export const placesNow = (left: Plain): Map<string, Place> =>
  new Map(
    Object.entries(left).flatMap(([mover, place]): [string, Place][] => {
      // Earlier versions knew of one.
      if (mover === 'goalId' && isId(place)) return [[mover, { goalId: place, id: String(left.id) }]];
      return place && typeof place === 'object' ? [[mover, place as Place]] : [];
    }),
  );

/**
 * What was said of an item in a folder that it has left was shown with it from there. Now that the folder has been deleted
 * it goes where the item is, if all who read there could read it before. One comment after the other, the latest first. What is
 * copied stays here, where nobody reads it: somebody may have written one so large that it couldn't be removed, and kept all
 * others from going along.
 */
export const takeTalksAlong: Effect = async (change, { id: deletedId, last }, { tree, writer, now }) => {
  const [left] = await change.find({ collection: `goals/${deletedId}/left`, limit: 1 });
  if (!left) return;
  const [[mover, place] = [], ...others] = placesNow(left.data);
  if (!mover || !place) {
    change.remove(left.path);
    return {};
  }
  const { goalId, id } = place;
  const folder = await change.look(`goals/${goalId}`);
  const people = await change.find({ collection: `goals/${goalId}/users`, limit: MOST_PEOPLE, pick: () => ({}) });
  const wasThere = async (uid: unknown) => {
    const { status } = (await change.look(`goals/${deletedId}/users/${uid}`)) ?? {};
    return uid === writer || status === 'OWNER' || status === 'ACCEPTED';
  };
  const known = await Promise.all([folder?.userId, ...people.map((each) => each.id)].map(wasThere));
  const isSecret = isOpenToAll(folder) || known.includes(false) || people.length === MOST_PEOPLE;
  const [from, to] = [`task_comments/${deletedId}/${left.id}`, `task_comments/${goalId}/${id}`];
  const hasRoom = canBePlace(from) && canBePlace(to) && to.length < 600;
  // The last one is still there.
  const next = { most: last ? 2 : 1, until: String(last ?? now() + DAY), fields: ['text', 'userId'] };
  const found = Object.entries((!isSecret && hasRoom && atOnce(tree.readLast(from, next))) || {});
  const [key, comment] = found.find(([name]) => name !== last) ?? [];
  if (key) {
    const dateCreated = Number.parseInt(key.slice(0, 13), 10) || 0;
    const { userId, text } = comment as Plain;
    // By a name that nothing else has, so that it takes the place of nothing that was said there. The same comes once, whatever
    // ways lead there: else a few dozen folders would make millions of a single remark. Phones of earlier versions read no names.
    const name = `${dateCreated}-${digestOf(JSON.stringify([userId, text]))}`;
    change.setTree(`${to}/${name}`, { ...(comment as object), dateCreated });
  } else if (others.length) change.merge(left.path, { [mover]: undefined });
  else change.remove(left.path);
  return { last: key ?? null };
};
