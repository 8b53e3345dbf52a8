import { upperFirst } from '@/translations/rules/upperFirst';
import { type NotificationRecord, type PostRecord, UNPROVEN_INVITATION } from '../records';

export type NoticeTarget =
  | { kind: 'challenge' | 'thread' | 'post' | 'folder'; id: string }
  /** Whoever was added to a team sees it, and may leave it. Events wait for a calendar. */
  | { kind: 'team' | 'calendar' };

/** What a notice is about; null when there is nothing to open. */
export function noticeTarget(notice: NotificationRecord): NoticeTarget | null {
  const { challengeId, messageThreadId, postId, goalId, type } = notice;
  if (challengeId) return { kind: 'challenge', id: challengeId };
  if (messageThreadId) return { kind: 'thread', id: messageThreadId };
  if (postId) return type === 'POST_LIKE' || type === 'POST_COMMENT' ? { kind: 'post', id: postId } : null;
  if (goalId && goalId !== 'NONE') return { kind: 'folder', id: goalId };
  if (type === 'EVENT_INVITE') return { kind: 'calendar' };
  return type === 'TEAM_INVITE' ? { kind: 'team' } : null;
}

/** Stored texts begin with the sender's name, which stands above them already. */
export function wordsWithoutName(text: string, name = ''): string {
  const rest = name && text.startsWith(`${name} `) ? text.slice(name.length).replace(/^[\s-]+/, '') : '';
  return rest ? upperFirst(rest) : text;
}

const SHOWN_TITLE = 6;

/** For its author. Who hides that it's theirs gets no point: everybody sees who has just got one. */
export function likeWords(
  name: string,
  { title, isIncognito }: Pick<PostRecord, 'title' | 'isIncognito'>,
  reward = '',
): string {
  const start = [...(title?.trim() ?? '')].slice(0, SHOWN_TITLE).join('');
  return `${name} liked your post: ${start && `${start}...${reward && !isIncognito ? `\n${reward}` : ''}`}`;
}

/** It waits for an answer, unless it `isOver`. */
export const isInvitation = ({ type }: Pick<NotificationRecord, 'type'>): boolean =>
  type === 'GOAL_INVITE' || type === UNPROVEN_INVITATION;

/**
 * The list with its newest page as it is now. What is newer than the page's end and not on it has been deleted; of
 * the older ones nothing is known, and they stay.
 */
export function withNewestPage<Notice extends Pick<NotificationRecord, 'id' | 'dateCreated'>>(
  shown: readonly Notice[],
  page: readonly Notice[],
  isWhole: boolean,
): Notice[] {
  const known = new Map(shown.map((notice) => [notice.id, notice]));
  const end = page.at(-1)?.dateCreated ?? 0;
  const onPage = new Set(page.map(({ id }) => id));
  const older = isWhole ? [] : shown.filter(({ id, dateCreated }) => dateCreated <= end && !onPage.has(id));
  return [...page.map((notice) => ({ ...known.get(notice.id), ...notice })), ...older];
}

/** So many new notices are told apart where there is no room for more. */
export const MOST_TOLD = 9;

/** "12", or "99+". */
export const countUpTo = (most: number, count: number): string => (count > most ? `${most}+` : `${count}`);
