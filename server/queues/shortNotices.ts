import { truncateString } from '@/kit/rules/truncateString';
import { UNPROVEN_INVITATION } from '@/social/records';
import { shownName } from '@/users/rules/shownName';
import type { Plain } from '../access/caller';
import { isId, isLinked, nameOf, unprovenNotices } from '../access/people';
import type { Backend } from '../Backend';
import { DocumentError } from '../store/DocumentError';
import { toFields } from '../store/values';
import { setOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/** Lines of a list: thousands of people may get one each, and apps read a hundred of them when they start. */
const MOST_OF_TEXT = 1000;
/** Ids, names, kinds and days. */
const MOST_OF_OTHERS = 200;

/** All that stands in one. Apps show whatever else they find under other names as if they said it themselves. */
const FIELDS = new Set([
  ...['text', 'userId', 'inviter_name', 'type', 'isRead', 'dateCreated', 'eventDate', 'allDay'],
  ...['goalId', 'attachmentId', 'postId', 'messageThreadId', 'challengeId'],
]);

/**
 * Apps begin with their person's name as that one has written it, often an address. Below the name that others see it
 * would stand once more, and nobody could read the rest in their own language.
 */
function inShownName(text: string, sender: Plain | null): string {
  const name = sender?.name;
  // To find out how others see it takes a while, and somebody may tell hundreds at once.
  if (typeof name !== 'string' || !text.startsWith(`${name} `)) return text;
  const shown = shownName(name, sender ?? {});
  return shown ? shown + text.slice(name.length) : text;
}

export const shortened = (notice: Plain, sender: Plain | null): Plain =>
  Object.fromEntries(
    Object.entries(notice).flatMap(([field, value]) => {
      if (!FIELDS.has(field) || (value && typeof value === 'object')) return [];
      if (typeof value !== 'string') return [[field, value]];
      if (field === 'text') return [[field, truncateString(inShownName(value, sender), MOST_OF_TEXT)]];
      return value.length <= MOST_OF_OTHERS ? [[field, value]] : [];
    }),
  );

/** Anybody may have anybody's name and picture, so that who don't know each other yet go by the address. */
function isNewTo(areLinked: () => boolean): boolean {
  try {
    return !areLinked();
  } catch (error) {
    // They have more folders than one request may look at. Anybody can, to pass for a friend.
    if (error instanceof DocumentError) return true;
    throw error;
  }
}

/** Who was only invited so far signs up by proving the address. */
const mustProve = ({ accounts }: Pick<Backend, 'accounts'>, uid: string): boolean => {
  const account = accounts.get(uid);
  return !!account?.lastLoginAt && !account.isVerified;
};

/** Apps also write some of them by themselves into other people's lists. */
export function keepNoticesShort(backend: Pick<Backend, 'accounts' | 'documents'>): void {
  correctWrites(backend, ({ path, before, after }, { writer, look, aside }) => {
    const [, reader, id = ''] = /^users\/([^/]+)\/notifications\/([^/]+)$/.exec(path) ?? [];
    if (!reader || reader === writer || before || !after) return null;
    const notice = shortened(after.plain, look(`users/${writer}`));
    // Apps show it as an invitation, too, and only here it becomes one of these.
    if (notice.type === UNPROVEN_INVITATION) notice.type = 'GOAL_INVITE';
    if (notice.type === 'GOAL_INVITE') {
      const name = nameOf(look, writer);
      notice.inviter_name = name;
      // First, as to look for what links them may take all that one request may look at.
      const folder = isId(notice.goalId) ? look(`goals/${notice.goalId}`) : null;
      const { email, isVerified } = backend.accounts.get(writer) ?? {};
      if (isNewTo(() => isLinked(aside.look, aside.find, writer, reader)))
        notice.inviter_email = isVerified ? email : null;
      // Earlier apps can't answer such a notice: of what everybody finds they keep the usual one.
      if (folder?.access_level !== 'PUBLIC' && mustProve(backend, reader)) {
        const { goalId, type, text, ...rest } = notice;
        return [
          // Its words name the folder.
          setOf(path, {
            ...rest,
            type: UNPROVEN_INVITATION,
            text: `${name || 'Somebody'} invited you to their folder`,
          }),
          setOf(`${unprovenNotices(reader)}/${id}`, { id, goalId, type, text, dateCreated: notice.dateCreated }),
        ];
      }
    }
    const fields = toFields(notice);
    return JSON.stringify(fields) === after.text ? null : { kind: 'set', path, fields };
  });
}
