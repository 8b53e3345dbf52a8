import { groupsOf } from '@/data/rules/lists';
import type { Plain } from './access/caller';
import { isId } from './access/people';
import type { Data, Found } from './store/Data';
import { updateEach } from './store/updateEach';

const MARK = 'backend_state/members';

/**
 * Of earlier invitations only the notices are left once they were accepted, no folder says that some wait, and members
 * said by themselves how many they are. Needed once: from then on all of it is noted as it happens. Members of those days
 * had no need to prove their addresses. People are at work meanwhile, so each folder is counted as it is then.
 */
export async function learnInvitations(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  const found = await data.find({
    collection: 'users',
    isGroup: true,
    where: [['status', 'in', ['PENDING', 'ACCEPTED']]],
    pick: ({ status, invitedBy }) => ({ isUnknown: status === 'ACCEPTED' && invitedBy == null }),
  });
  const members = found.filter(({ path }) => path.startsWith('goals/'));
  await updateEach([...new Set(members.map(folderIn))], (id) => countMembers(data, id));
  const unknown = groupsOf(
    members.filter((member) => member.data.isUnknown),
    ({ id }) => id,
  );
  await updateEach([...unknown], ([uid, entries]) => findInviters(data, uid, entries));
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}

const folderIn = ({ path }: Found): string => path.split('/')[1] ?? '';

const countMembers = (data: Data, id: string) =>
  data.change(async (change) => {
    const folder = await change.read(`goals/${id}`);
    if (!folder) return;
    const members = await change.find({ collection: `goals/${id}/users`, pick: ({ status }) => ({ status }) });
    const countOf = (status: string) =>
      members.filter((member) => member.data.status === status && member.id !== folder.userId).length;
    const totalInvited = countOf('PENDING');
    const totalUsers = Math.max(Number(folder.totalUsers) || 1, 1 + countOf('ACCEPTED'));
    if (totalInvited !== (folder.totalInvited ?? 0) || totalUsers !== folder.totalUsers)
      change.merge(`goals/${id}`, { totalInvited, totalUsers });
  });

async function findInviters(data: Data, uid: string, entries: Found[]): Promise<void> {
  const notices = await data.find({
    collection: `users/${uid}/notifications`,
    where: [['type', 'in', ['GOAL_INVITE', 'GOAL_INVITE_ACCEPTED']]],
    pick: invitationIn,
  });
  const invitations = new Map(notices.map(({ data: { folder, inviter } }) => [folder, inviter]));
  for (const entry of entries) {
    const invitedBy = invitations.get(folderIn(entry));
    if (!invitedBy) continue;
    await data.change(async (change) => {
      if (await change.read(entry.path)) change.merge(entry.path, { invitedBy });
    });
  }
}

/**
 * Who hears that somebody else has accepted gets the same type, without the name. That may be as long as documents can be,
 * and all notices are in memory together.
 */
const invitationIn = ({ goalId, userId, inviter_name }: Plain): Plain =>
  isId(goalId) && isId(userId) && typeof inviter_name === 'string' ? { folder: goalId, inviter: userId } : {};
