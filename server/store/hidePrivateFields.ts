import { PRIVATE_USER_FIELDS } from '@/users/records';
import type { Data } from './Data';
import { updateEach } from './updateEach';

const MARK = 'backend_state/private_fields';

/** Early records hold secrets beside the name, where everybody can read them. Needed once: no client can write them. */
export async function hidePrivateFields(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  await updateEach(await data.find({ collection: 'users', pick: () => ({}) }), ({ path }) =>
    data.change(async (change) => {
      const user = await change.read(path);
      const held = PRIVATE_USER_FIELDS.filter((field) => user?.[field] != null);
      if (!held.length) return;
      const hidden = await change.read(`${path}/private/integrations`);
      // What is there already is newer.
      const moved = held.filter((field) => hidden?.[field] === undefined).map((field) => [field, user?.[field]]);
      if (moved.length) change.merge(`${path}/private/integrations`, Object.fromEntries(moved));
      change.merge(path, Object.fromEntries(held.map((field) => [field, null])));
    }),
  );
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}
