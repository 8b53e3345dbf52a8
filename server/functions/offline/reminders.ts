import { storedFields } from '@/data/rules/storedFields';
import type { Plain } from '../../access/caller';
import { isId } from '../../access/people';
import type { Reads } from '../../store/Data';
import { eachOf } from '../../store/slices';
import type { Work } from './Job';

const placeOf = (uid: string) => `users/${uid}/alarms`;

/** All that a person's phones ring for by themselves. */
export async function remindersOf(data: Reads, uid: string): Promise<Plain[]> {
  const folders = await data.find({ collection: placeOf(uid) });
  const found = await eachOf(folders, async ({ id: goalId }) => {
    const reminders = await data.find({ collection: `${placeOf(uid)}/${goalId}/reminders` });
    return reminders.map(({ id, data: fields }) => Object.assign(fields, { id, goalId }));
  });
  return found.flat();
}

export const syncReminder: Work = async ({ item, isDelete }, { stored, uid, now }) => {
  const { id, goalId } = item;
  if (!isId(id) || !isId(goalId)) return 'invalid';
  const folder = `${placeOf(uid)}/${goalId}`;
  const path = `${folder}/reminders/${id}`;
  const before = await stored.read(path);
  if (isDelete) return before && { changes: [{ path, before, after: null }] };
  return {
    changes: [
      { path, before, after: storedFields('reminder', item) },
      { path: folder, before: await stored.read(folder), after: { created: now, goalId } },
    ],
  };
};
