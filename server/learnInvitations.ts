import type { Plain } from './access/caller';
import { isId } from './access/people';
import type { Data, Found } from './store/Data';

const MARK = 'backend_state/invitations';

/**
 * Of earlier invitations only the notices are left once they were accepted, and no folder says that some wait. Needed
 * once: from then on both are noted as it happens. Members of those days had no need to prove their addresses.
 */
export async function learnInvitations(data: Data): Promise<void> {
  if (await data.read(MARK)) return;
  const membersWith = async (status: string) => {
    const found = await data.find({ collection: 'users', isGroup: true, where: [['status', '==', status]] });
    return found.filter(({ path }) => path.startsWith('goals/')).map((each) => ({ ...each, folderId: folderIn(each) }));
  };
  const waiting = new Map<string, number>();
  for (const { folderId } of await membersWith('PENDING')) waiting.set(folderId, (waiting.get(folderId) ?? 0) + 1);
  for (const [folderId, totalInvited] of waiting)
    await data.change(async (change) => {
      if (await change.read(`goals/${folderId}`)) change.merge(`goals/${folderId}`, { totalInvited });
    });

  for (const { id, path, folderId, data: member } of await membersWith('ACCEPTED')) {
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
