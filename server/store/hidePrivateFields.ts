import { PRIVATE_USER_FIELDS } from '@/users/records';
import type { Plain } from '../access/caller';
import type { Data } from './Data';

const MARK = 'backend_state/private_fields';
const MARK_OF_SECRETS = 'backend_state/profile_secrets';

/** Early records hold secrets beside the name, where everybody can read them. Needed once: no client can write them. */
export async function hidePrivateFields(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  for (const { path } of await data.find({ collection: 'users' }))
    await data.change(async (change) => {
      const user = await change.read(path);
      const held = PRIVATE_USER_FIELDS.filter((field) => user?.[field] != null);
      if (!held.length) return;
      const hidden = await change.read(`${path}/private/integrations`);
      // What is there already is newer.
      const moved = held.filter((field) => hidden?.[field] === undefined).map((field) => [field, user?.[field]]);
      if (moved.length) change.merge(`${path}/private/integrations`, Object.fromEntries(moved));
      change.merge(path, Object.fromEntries(held.map((field) => [field, null])));
    });
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}

/**
 * What a profile says instead, where it tells everybody the account's address, or what habits its person has. Null: it
 * tells neither.
 */
export function withoutSecrets({ email, routineRankings }: Plain): Plain | null {
  const order: Plain[] = Array.isArray(routineRankings) ? routineRankings : [];
  const hidden = {
    ...(email != null && { email: null }),
    ...(order.some((each) => each?.title != null) && {
      routineRankings: order.map((each) => ({ id: each?.id ?? null, index: each?.index ?? null })),
    }),
  };
  return Object.keys(hidden).length ? hidden : null;
}

/** As early apps have left them. */
export async function hideSecrets(data: Data): Promise<void> {
  if (await data.read(MARK_OF_SECRETS)) return;
  for (const { path, data: user } of await data.find({ collection: 'users' })) {
    if (!withoutSecrets(user)) continue;
    // A profile may be so full that it would be too large. That must keep nobody from a backend that starts.
    await data
      .change(async (change) => change.merge(path, withoutSecrets((await change.read(path)) ?? {}) ?? {}))
      .catch(() => data.change(async (change) => change.merge(path, { email: null, routineRankings: null })));
  }
  await data.change(async (change) => change.set(MARK_OF_SECRETS, { isDone: true }));
}
