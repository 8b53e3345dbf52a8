import { areLinked } from '../access/askData';
import type { Plain } from '../access/caller';
import { isId } from '../access/people';
import type { Change, Find } from '../store/Data';
import { Reference } from '../store/values';
import { push, senderName } from './push';
import type { Effect, QueueCall } from './QueuedDocument';
import { shortened } from './shortNotices';

const texts = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isId) : []);

/** Messages come by the dozen. The newest takes the place of the one before, so that other notices stay in sight. */
const conversationOf = ({ type, goalId, messageThreadId }: Plain) =>
  type === 'chat message' ? `chat_${goalId}` : messageThreadId && `thread_${messageThreadId}`;

/** All others wait while these are told. */
const MOST_TOGETHER = 100;

interface Notified {
  to: string[];
  queued: Plain;
  /** Nothing comes onto their phones. */
  isSilent?: boolean;
}

/** An entry in each person's list of notices, and the same on their phones. */
async function notify(change: Change, call: QueueCall, { to, queued, isSilent }: Notified): Promise<void> {
  const notice: Plain = { ...shortened(queued), dateCreated: call.now(), isRead: false };
  const id = conversationOf(notice);
  for (const uid of to)
    if (id) change.set(`users/${uid}/notifications/${id}`, notice);
    else change.add(`users/${uid}/notifications`, notice);
  if (!isSilent) await push(change, call, { askedBy: call.writer, to, notice });
}

interface Told {
  /** Of their records in this collection, those that hold it. */
  collection: string;
  where: NonNullable<Find['where']>;
  without: unknown[];
  /** Who is behind this one is still to hear of it. */
  toldUntil: unknown;
  notice: Plain;
}

/** Tells the next ones, and answers until whom if there are more. */
async function notifyNext(change: Change, call: QueueCall, told: Told): Promise<Plain | undefined> {
  const { collection, where, without, toldUntil, notice } = told;
  const rest: typeof where = isId(toldUntil) ? [['__name__', '>', new Reference(`${collection}/${toldUntil}`)]] : [];
  const found = await change.find({ collection, where: [...where, ...rest], limit: MOST_TOGETHER });
  const to = found.map(({ id }) => id).filter((id) => !without.includes(id));
  await notify(change, call, { to, queued: notice });
  return found.length === MOST_TOGETHER ? { toldUntil: found.at(-1)?.id } : undefined;
}

export const notifyPerson: Effect = async (change, { toUserId, ...queued }, call) => {
  const { userId, goalId, text, type, attachmentId, eventDate, allDay } = queued;
  const event = eventDate == null ? {} : { eventDate, allDay: !!allDay };
  if (!isId(toUserId)) return;
  // People tell only those who know them. Of whom a stranger asks into their team, the backend tells.
  const isSilent = call.writer === null && !call.limits.take('unasked', toUserId);
  const notice = { text, userId, goalId, type, attachmentId, ...event };
  await notify(change, call, { to: [toUserId], queued: notice, isSilent });
};

export const notifyFolder: Effect = async (change, queued, call) => {
  const { goalId, userId, text, type, url, toldUntil } = queued;
  const folder = isId(goalId) ? await change.read(`goals/${goalId}`) : null;
  if (!folder) return;
  const notice = { text, userId, goalId, type, attachmentId: type === 'task' ? url : queued.attachmentId };
  // The owner has had a notice of their own from who joined. Of early folders they are no member.
  const isOwnerTold = type !== 'joined' && folder.userId !== call.writer && isId(folder.userId);
  if (isOwnerTold && toldUntil === undefined)
    await notify(change, call, { to: [folder.userId as string], queued: notice });
  return notifyNext(change, call, {
    collection: `goals/${goalId}/users`,
    where: [['status', 'in', ['OWNER', 'ACCEPTED']]],
    toldUntil,
    notice,
    without: [call.writer, folder.userId],
  });
};

/** Strangers reach each other by this, so the words are the backend's. */
export const notifyPostFollowers: Effect = async (change, { postId, fromUserId, toldUntil }, call) => {
  if (!isId(postId)) return;
  const text = `${await senderName(change, fromUserId)} added a remark to post`;
  return notifyNext(change, call, {
    collection: `posts/${postId}/users`,
    where: [['shouldReceivePostNotifications', '==', true]],
    toldUntil,
    notice: { text, userId: fromUserId, type: 'POST_COMMENT', postId },
    without: [call.writer],
  });
};

export const notifyThread: Effect = async (change, { messageThreadId, fromUserId, ...queued }, call) => {
  const thread = isId(messageThreadId) ? await change.read(`message_threads/${messageThreadId}`) : null;
  const notice = { text: textOf(queued), userId: fromUserId, type: 'message', messageThreadId };
  const other = texts(thread?.users_array).find((uid) => uid !== call.writer);
  if (!thread || !other || !call.writer) return;
  await notify(change, call, { to: [other], queued: notice, isSilent: !(await mayWriterRing()) });

  /** Anybody can begin to write to anybody. Who has answered wants to hear of it. */
  async function mayWriterRing(): Promise<boolean> {
    const collection = `message_threads/${messageThreadId}/messages`;
    const answers = await change.find({ collection, where: [['userId', '==', other]], limit: 1 });
    return (
      answers.length > 0 ||
      call.limits.take('unasked', other as string) ||
      areLinked(change, call.writer as string, other as string)
    );
  }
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
    if (size > MOST_AT_ONCE) return {};
    size += JSON.stringify(data).length;
    change.merge(path, { isRead: true });
  }
  return unread.length === MOST_NOTICES ? {} : undefined;
};
