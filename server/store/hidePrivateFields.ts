import { PRIVATE_USER_FIELDS } from '@/users/records';
import type { Plain } from '../access/caller';
import type { Data } from './Data';
import { updateEach } from './updateEach';

const MARK = 'backend_state/private_fields_of_all';

/**
 * Strangers may read the record of an open folder. Early apps write there what was said last in its chat, which is for its
 * members, and who has done something by their name, which may be an address. No app shows either.
 */
export const tellsStrangers = ({ latestComment, lastUpdateDesc }: Plain): boolean =>
  latestComment != null || String(lastUpdateDesc).includes('@');
export const TOLD_TO_NOBODY = { latestComment: null, lastUpdateDesc: null };

/** Early records hold secrets where everybody can read them. Needed once: no client can write them. */
export async function hidePrivateFields(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  const secretsOf = (user: Plain) => PRIVATE_USER_FIELDS.filter((field) => user[field] != null);
  const pathsOf = async (collection: string, isOpen: (record: Plain) => boolean): Promise<string[]> => {
    const found = await data.find({ collection, pick: (record) => ({ isOpen: isOpen(record) }) });
    return found.flatMap((each) => (each.data.isOpen ? each.path : []));
  };

  await updateEach(await pathsOf('users', (user) => secretsOf(user).length > 0), (path) =>
    data.change(async (change) => {
      const user = (await change.read(path)) ?? {};
      const held = secretsOf(user);
      if (!held.length) return;
      const hidden = await change.read(`${path}/private/integrations`);
      // What is there already is newer.
      const moved = held.filter((field) => hidden?.[field] === undefined).map((field) => [field, user[field]]);
      if (moved.length) change.merge(`${path}/private/integrations`, Object.fromEntries(moved));
      change.merge(path, Object.fromEntries(held.map((field) => [field, null])));
    }),
  );

  await updateEach(await pathsOf('goals', tellsStrangers), (path) =>
    data.change(async (change) => {
      if (await change.read(path)) change.merge(path, TOLD_TO_NOBODY);
    }),
  );
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}
