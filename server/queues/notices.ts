import type { AttachmentNotificationType } from '@/social/records';
import { honestNotice } from '@/translations/rules/ruleNotice';
import { areLinked, askData } from '../access/askData';
import type { Plain } from '../access/caller';
import { areTeammates, cameByInvitation, isId } from '../access/people';
import { hearsAgain, mayRing, mayRingAgain, mayRingAmongOthers, mayRingForFriend } from '../limits';
import type { Change, Find } from '../store/Data';
import { upTo } from '../store/Room';
import { Reference } from '../store/values';
import { placeOfNews } from './newsPlaces';
import { push, senderName } from './push';
import type { Effect, QueueCall } from './QueuedDocument';
import { shortened } from './shortNotices';

interface Notice {
  fields: Plain;
  /**
   * Messages, comments and new items come by the dozen. The newest takes the place of the one before, so that other
   * notices stay in sight, and nobody fills the lists of thousands.
   */
  place?: string;
  /** Whether somebody's phone tells it, too. */
  mayRing?(uid: string): boolean | Promise<boolean>;
}

/** An entry in each person's list of notices, and the same on their phones. */
async function notify(change: Change, call: QueueCall, to: string[], notice: Notice): Promise<void> {
  const { place, mayRing = () => true } = notice;
  const { userId } = notice.fields;
  const sender = isId(userId) ? await change.read(`users/${userId}`) : null;
  const fields: Plain = { ...shortened(notice.fields, sender), dateCreated: call.now(), isRead: false };
  const ringing: string[] = [];
  for (const uid of to) {
    if (place) change.set(`users/${uid}/notifications/${place}`, fields);
    else change.add(`users/${uid}/notifications`, fields);
    if (await mayRing(uid)) ringing.push(uid);
  }
  await push(change, call, { askedBy: call.writer, to: ringing, notice: fields });
}

/** All others wait while these are told. */
export const MOST_TOGETHER = 100;

/** Of all their records. Earlier versions took some that were as large as documents can be, */
const MOST_LETTERS = 12_000_000;
const LONGEST = 2_400_000;
/** and of these so many find room. */
const FEW = MOST_LETTERS / LONGEST;

interface Audience {
  /** Of their records in this collection, those that hold it. */
  collection: string;
  where: NonNullable<Find['where']>;
  without: unknown[];
  /** Who is behind this one is still to hear of it. */
  toldUntil: unknown;
}

/** Tells the next ones, and answers until whom if there are more. */
async function notifyNext(
  change: Change,
  call: QueueCall,
  { collection, where, without, toldUntil }: Audience,
  notice: Notice,
): Promise<Plain | undefined> {
  const rest: typeof where = isId(toldUntil) ? [['__name__', '>', new Reference(`${collection}/${toldUntil}`)]] : [];
  const next = async (limit: number) => {
    const room = { letters: MOST_LETTERS };
    const found = await change.find({ collection, where: [...where, ...rest], limit, ...upTo(room) });
    return { found, limit, mayLack: room.letters < LONGEST };
  };
  const many = await next(MOST_TOGETHER);
  const { found, limit } = many.mayLack ? await next(FEW) : many;
  const to = found.map(({ id }) => id).filter((id) => !without.includes(id));
  await notify(change, call, to, notice);
  return found.length === limit ? { toldUntil: found.at(-1)?.id } : undefined;
}

/**
 * Whose phones ring for what somebody does in a folder. Who came by its link is new to everybody there, may come again by another
 * account when they are put out, and would have them ring all night. What counts is who has really asked for the notice: that of a
 * rule names whoever made it.
 */
async function ringingIn(
  change: Change,
  { writer, limits, network }: QueueCall,
  { folderId, place = folderId }: { folderId: string; place?: string },
): Promise<Notice['mayRing']> {
  if (!writer) return undefined;
  const isInvited = await askData(change, (look) => cameByInvitation(look, folderId, writer));
  return async (uid) =>
    isInvited || (await askData(change, (look) => areTeammates(look, writer, uid)))
      ? mayRingForFriend(limits, place, uid)
      : mayRingAmongOthers(limits, network, place, uid);
}

const aloneIn = (folderId: unknown) => `${folderId} alone`;

/** By rules somebody's app speaks without them. */
function noteAnswer({ writer, limits }: QueueCall, { goalId, type }: Plain): void {
  if (writer && type !== 'AUTOMATION')
    for (const place of [String(goalId), aloneIn(goalId)]) hearsAgain(limits, place, writer);
}

/** Whether somebody's phone rings for what is meant for them. It does so also where there is much news for all. */
async function ringingAlone(change: Change, call: QueueCall, goalId: unknown): Promise<Notice['mayRing']> {
  // Of whom a stranger asks into their team, the backend tells.
  const { writer } = call;
  if (!writer) return (uid) => mayRing(call.limits, call.network, uid);
  // People tell only those who know them.
  if (!isId(goalId) || goalId === 'NONE') return (uid) => mayRingForFriend(call.limits, writer, uid);
  return ringingIn(change, call, { folderId: goalId, place: aloneIn(goalId) });
}

export const notifyPerson: Effect = async (change, { toUserId, ...queued }, call) => {
  const { userId, goalId, type, attachmentId, eventDate, allDay } = queued;
  const isByRule = type === 'AUTOMATION' && call.writer !== null && userId !== call.writer;
  const text = isByRule ? honestNotice(queued.text) : queued.text;
  const event = eventDate == null ? {} : { eventDate, allDay: !!allDay };
  if (!isId(toUserId)) return;
  noteAnswer(call, queued);
  await notify(change, call, [toUserId], {
    fields: { text, userId, goalId, type, attachmentId, ...event },
    mayRing: await ringingAlone(change, call, goalId),
  });
};

/** What is told of each in the same words, and of all others together. */
const KINDS: unknown[] = [
  'joined',
  'routine',
  'JOINED_ROUTINE',
  'task',
  'note',
  'photo',
  'image',
] satisfies AttachmentNotificationType[];

export const notifyFolder: Effect = async (change, queued, call) => {
  const { goalId, userId, text, type, url, toldUntil } = queued;
  const folder = isId(goalId) ? await change.read(`goals/${goalId}`) : null;
  if (!folder) return;
  const isChat = type === 'chat message';
  if (isChat) noteAnswer(call, queued);
  const kind = KINDS.includes(type) ? String(type) : 'news';
  const teller = { userId: String(userId), network: call.network };
  const notice: Notice = {
    fields: { text, userId, goalId, type, attachmentId: type === 'task' ? url : queued.attachmentId },
    place: isChat ? `chat_${goalId}` : await placeOfNews(change, { folder, folderId: String(goalId), kind, ...teller }),
    mayRing: await ringingIn(change, call, { folderId: String(goalId) }),
  };
  // The owner has had a notice of their own from who joined. Of early folders they are no member.
  const isOwnerTold = type !== 'joined' && folder.userId !== call.writer && isId(folder.userId);
  if (isOwnerTold && toldUntil === undefined) await notify(change, call, [folder.userId as string], notice);
  const audience: Audience = {
    collection: `goals/${goalId}/users`,
    where: [['status', 'in', ['OWNER', 'ACCEPTED']]],
    without: [call.writer, folder.userId],
    toldUntil,
  };
  return notifyNext(change, call, audience, notice);
};

/** Strangers reach each other by this, so the words are the backend's. */
export const notifyPostFollowers: Effect = async (change, { postId, fromUserId, toldUntil }, call) => {
  if (!isId(postId)) return;
  const text = `${await senderName(change, fromUserId)} added a remark to post`;
  const audience: Audience = {
    collection: `posts/${postId}/users`,
    where: [['shouldReceivePostNotifications', '==', true]],
    without: [call.writer],
    toldUntil,
  };
  return notifyNext(change, call, audience, {
    fields: { text, userId: fromUserId, type: 'POST_COMMENT', postId },
    place: `post_${postId}`,
    mayRing: (uid) => mayRing(call.limits, call.network, uid),
  });
};

export const notifyThread: Effect = async (change, { messageThreadId, fromUserId, ...queued }, call) => {
  const thread = isId(messageThreadId) ? await change.read(`message_threads/${messageThreadId}`) : null;
  const { writer } = call;
  const people = Array.isArray(thread?.users_array) ? thread.users_array.filter(isId) : [];
  const other = people.find((uid) => uid !== writer);
  if (!other || !writer) return;
  const hasAnswered = async () => {
    const collection = `message_threads/${messageThreadId}/messages`;
    // Not by a mark that they were typing: it stays when they send nothing.
    const where: Find['where'] = [
      ['userId', '==', other],
      ['isSystem', '==', false],
    ];
    return (await change.find({ collection, where, limit: 1 })).length > 0;
  };
  const place = String(messageThreadId);
  hearsAgain(call.limits, place, writer);
  await notify(change, call, [other], {
    fields: { text: textOf(queued), userId: fromUserId, type: 'message', messageThreadId },
    place: `thread_${messageThreadId}`,
    // Anybody can begin to write to anybody, and go on when they have been answered once. Who works together may never answer in words.
    mayRing: async () =>
      (await areLinked(change, writer, other))
        ? mayRingForFriend(call.limits, place, other)
        : ((await hasAnswered()) && mayRingAgain(call.limits, place, other)) ||
          mayRing(call.limits, call.network, other),
  });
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
