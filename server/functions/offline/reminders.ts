import { isRingable } from '@/agenda/rules/folderReminder';
import { storedFields } from '@/data/rules/storedFields';
import type { Plain } from '../../access/caller';
import { isId } from '../../access/people';
import type { Data } from '../../store/Data';
import { eachOf } from '../../store/slices';
import type { Work } from './Job';

const placeOf = (uid: string) => `users/${uid}/alarms`;

/** Letters of places, and of what lies in each. */
const [MOST_PLACES, MOST_IN_ONE] = [20_000, 100_000];

/**
 * All that a person's phones ring for by themselves. Whoever had signed up with their address may have left more than one answer
 * holds: then the latest.
 */
export async function remindersOf(data: Data, uid: string): Promise<Plain[]> {
  const read = async (places?: number, inOne?: number) => {
    const folders = await data.find({ collection: placeOf(uid), latest: places });
    const found = await eachOf(folders, async ({ id: goalId }) => {
      const reminders = await data.find({ collection: `${placeOf(uid)}/${goalId}/reminders`, latest: inOne });
      return withoutHidden(
        reminders.map(({ id, data: fields }) => Object.assign(fields, { id, goalId })).filter(isRingable),
        () => data.look(`challenges/${goalId}`),
      );
    });
    return found.flat();
  };
  return (await data.ifItFits(read)) ?? read(MOST_PLACES, MOST_IN_ONE);
}

/**
 * Folders and habits show what rings for them, and whoever gets their account back finds there what a stranger has left. For a challenge
 * phones ring without that: once, when one begins that everybody sees.
 */
async function withoutHidden(reminders: Plain[], challenge: () => Promise<Plain | null>): Promise<Plain[]> {
  const shown = reminders.filter(({ isOfChallenge }) => !isOfChallenge);
  if (shown.length === reminders.length || !(await challenge())?.isPublished) return shown;
  const once = reminders.find(
    ({ isOfChallenge, isRecurrent, trigger }) => isOfChallenge && !isRecurrent && !(trigger as Plain | null)?.repeats,
  );
  return once ? [...shown, once] : shown;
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
