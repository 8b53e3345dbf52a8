import { groupsOf } from '@/data/rules/lists';
import type { Plain } from './access/caller';
import { isId } from './access/people';
import type { Data, Found } from './store/Data';

const MARK = 'backend_state/members';

/**
 * Of earlier invitations only the notices are left once they were accepted, no folder says that some wait, and members
 * said by themselves how many they are. Needed once: from then on all of it is noted as it happens. Members of those days
 * had no need to prove their addresses.
 */
export async function learnInvitations(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  const membersWith = async (status: string) => {
    const found = await data.find({ collection: 'users', isGroup: true, where: [['status', '==', status]] });
    return found.filter(({ path }) => path.startsWith('goals/')).map((each) => ({ ...each, folderId: folderIn(each) }));
  };
  const [invited, joined] = [await membersWith('PENDING'), await membersWith('ACCEPTED')];
  const countOf = (members: typeof joined) => [...groupsOf(members, ({ folderId }) => folderId)];
  for (const [folderId, { length }] of countOf(invited))
    await data.change(async (change) => {
      if (await change.read(`goals/${folderId}`)) change.merge(`goals/${folderId}`, { totalInvited: length });
    });
  for (const [folderId, { length }] of countOf(joined))
    await data.change(async (change) => {
      const folder = await change.read(`goals/${folderId}`);
      if (folder && !(Number(folder.totalUsers) > length))
        change.merge(`goals/${folderId}`, { totalUsers: 1 + length });
    });

  for (const { id, path, folderId, data: member } of joined) {
    if (member.invitedBy != null) continue;
    const notices = await data.find({ collection: `users/${id}/notifications`, where: [['goalId', '==', folderId]] });
    const invitedBy = notices.map((notice) => notice.data).find(isInvitation)?.userId;
    if (isId(invitedBy)) await data.change(async (change) => change.merge(path, { invitedBy }));
  }
  await data.change(async (change) => change.set(MARK, { isDone: true }));
}

const folderIn = ({ path }: Found): string => path.split('/')[1] ?? '';

/** Who hears that somebody else has accepted gets the same type, without the name. */
const isInvitation = ({ type, inviter_name }: Plain): boolean =>
  (type === 'GOAL_INVITE' || type === 'GOAL_INVITE_ACCEPTED') && typeof inviter_name === 'string';
