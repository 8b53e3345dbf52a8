import type { Plain } from '../access/caller';
import { isId } from '../access/people';
import type { Change } from '../store/Data';
import { push } from './push';
import type { Effect, QueueCall } from './QueuedDocument';

const texts = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isId) : []);

/** Messages come by the dozen. The newest takes the place of the one before, so that other notices stay in sight. */
const conversationOf = ({ type, goalId, messageThreadId }: Plain) =>
  type === 'chat message' ? `chat_${goalId}` : messageThreadId && `thread_${messageThreadId}`;

/** An entry in the person's list of notices, and the same on their phone. */
async function notify(change: Change, call: QueueCall, uid: string, notice: Plain): Promise<void> {
  const data = { ...notice, dateCreated: call.now(), isRead: false };
  const collection = `users/${uid}/notifications`;
  const id = conversationOf(notice);
  if (id) change.set(`${collection}/${id}`, data);
  else change.add(collection, data);
  await push(change, call, { from: notice.userId, to: uid, body: String(notice.text ?? ''), data, sound: 'default' });
}

export const notifyPerson: Effect = async (change, { toUserId, ...queued }, call) => {
  const { userId, goalId, text, type, attachmentId, eventDate, allDay } = queued;
  const event = eventDate == null ? {} : { eventDate, allDay: !!allDay };
  if (isId(toUserId)) await notify(change, call, toUserId, { text, userId, goalId, type, attachmentId, ...event });
};

export const notifyFolder: Effect = async (change, queued, call) => {
  const { goalId, userId, text, type, url } = queued;
  const folder = isId(goalId) ? await change.read(`goals/${goalId}`) : null;
  if (!folder) return;
  const members = await change.find({
    collection: `goals/${goalId}/users`,
    where: [['status', 'in', ['OWNER', 'ACCEPTED']]],
  });
  const uids = new Set([folder.userId, ...members.map(({ id }) => id)].filter(isId));
  uids.delete(call.writer ?? '');
  // The owner has had a notice of their own from who joined.
  if (type === 'joined') uids.delete(String(folder.userId));
  const attachmentId = type === 'task' ? url : queued.attachmentId;
  for (const uid of uids) await notify(change, call, uid, { text, userId, goalId, type, attachmentId });
};

export const notifyPostFollowers: Effect = async (change, { postId, fromUserId, ...queued }, call) => {
  if (!isId(postId)) return;
  const followers = await change.find({
    collection: `posts/${postId}/users`,
    where: [['shouldReceivePostNotifications', '==', true]],
  });
  const notice = { text: textOf(queued), userId: fromUserId, type: 'POST_COMMENT', postId };
  for (const { id } of followers) if (id !== call.writer) await notify(change, call, id, notice);
};

export const notifyThread: Effect = async (change, { messageThreadId, fromUserId, ...queued }, call) => {
  const thread = isId(messageThreadId) ? await change.read(`message_threads/${messageThreadId}`) : null;
  const notice = { text: textOf(queued), userId: fromUserId, type: 'message', messageThreadId };
  for (const uid of texts(thread?.users_array)) if (uid !== call.writer) await notify(change, call, uid, notice);
};

/** Apps write the text twice, once under a misspelt name. */
const textOf = ({ notificationText, notifcationText }: Plain) => notificationText ?? notifcationText;

/** Far below what one transaction may hold. */
const MOST_AT_ONCE = 512 * 1024;
/** Each may be as large as a document can be, and all of them are in memory. */
const MOST_NOTICES = 20;

export const readAllNotices: Effect = async (change, { userId }) => {
  if (!isId(userId)) return;
  const collection = `users/${userId}/notifications`;
  const unread = await change.find({ collection, where: [['isRead', '==', false]], limit: MOST_NOTICES });
  let size = 0;
  for (const { path, data } of unread) {
    if (size > MOST_AT_ONCE) return 'more';
    size += JSON.stringify(data).length;
    change.merge(path, { isRead: true });
  }
  return unread.length === MOST_NOTICES ? 'more' : undefined;
};
