import type { Condition } from './conditions';
import { isId, isLinked, isMember, isParticipant, isSaidByRule } from './people';

// Documents that clients only add, for the backend to act on.

/** To somebody in the same folder, or to a linked person. */
export const notifying: Condition = ({ me, next, look, find }) => {
  const { userId, toUserId, goalId, type } = next ?? {};
  if (!isId(toUserId) || !isId(userId)) return false;
  if (!isId(goalId) || goalId === 'NONE') return userId === me && isLinked(look, find, me, toUserId);
  if (!isMember(look, goalId, me) || !isMember(look, goalId, toUserId)) return false;
  return userId === me || (type === 'AUTOMATION' && isSaidByRule(look, find, goalId, next ?? {}));
};

export const memberOfNamedFolder: Condition = ({ me, next, look }) =>
  isId(next?.goalId) && isMember(look, next.goalId, me);

export const participantOfNamedThread: Condition = ({ me, next, look }) =>
  isId(next?.messageThreadId) && isParticipant(look, next.messageThreadId, me);

/** Whether the receiver may be written to is decided when the mail is made: only accounts know addresses. */
export const mailing: Condition = (request) => {
  const { template, email, subject } = request.next ?? {};
  if (!isMailSubject(subject) || typeof email !== 'string') return false;
  return template === 'FOLDER_INVITE' ? memberOfNamedFolder(request) : mailTemplates.includes(template);
};

const mailTemplates: unknown[] = ['TEAM_INVITE', 'ACCOUNT_DELETED'];

/** Mails come from the product's own address, so their subjects must not lead anywhere. */
export function isMailSubject(subject: unknown): subject is string {
  return typeof subject === 'string' && /^[^\r\n]{1,150}$/.test(subject) && !/:\/\/|www\./i.test(subject);
}
