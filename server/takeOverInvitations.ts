import { isId, leavingPath, removalPath, teamPath } from './access/people';
import type { Backend } from './Backend';
import { forgetPerson } from './forgetPerson';

/**
 * Who looked around with a throw-away account, or had another address, may have been invited by this one meanwhile. The
 * account that was opened for them there goes, and what waited in it waits for them.
 */
export async function takeOverInvitations(backend: Backend, from: string, to: string): Promise<void> {
  const { accounts, data } = backend;
  const notices = await data.find({ collection: `users/${from}/notifications` });
  const teams = await data.find({ collection: 'teams', where: [['userId', '==', from]] });
  const folders = new Set(notices.map(({ data: notice }) => notice.goalId).filter(isId));
  await data.change(async (change) => {
    for (const { id, data: notice } of notices) change.set(`users/${to}/notifications/${id}`, notice);
    for (const folder of folders) {
      const members = `goals/${folder}/users`;
      const [invitation, known] = [await change.read(`${members}/${from}`), await change.read(`${members}/${to}`)];
      const owner = (await change.read(`goals/${folder}`))?.userId;
      const mayCome = invitation?.invitedBy === owner || !(await change.read(removalPath(folder, to)));
      if (invitation && mayCome && !known?.status) change.merge(`${members}/${to}`, invitation);
      if (invitation) change.remove(`${members}/${from}`);
    }
    for (const { data: team } of teams) {
      const { ownerId } = team;
      if (!isId(ownerId) || ownerId === to || (await change.read(leavingPath(to, ownerId)))) continue;
      change.set(teamPath(ownerId, to), { ...team, userId: to });
      for (const [person, mate] of [
        [ownerId, to],
        [to, ownerId],
      ]) {
        const { teamIds } = (await change.read(`users/${person}`)) ?? {};
        change.merge(`users/${person}`, { teamIds: [...new Set([...(Array.isArray(teamIds) ? teamIds : []), mate])] });
      }
    }
  });
  await forgetPerson(backend, from);
  await accounts.remove(from);
}
