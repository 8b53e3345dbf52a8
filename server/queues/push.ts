import { ANONYMOUS, INCOGNITO } from '@/social/records';
import { wordsWithoutName } from '@/social/rules/notices';
import type { Say } from '@/translations/rules/languageTables';
import { sayStored } from '@/translations/rules/sayStored';
import { shownName } from '@/users/rules/shownName';
import type { Plain } from '../access/caller';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import type { Change, Reads } from '../store/Data';
import { askerIn } from '../store/FairLine';

export interface PushMessage {
  /** In English, as notices are stored. */
  text: string;
  /** The folder that the app opens when somebody taps the message. */
  goalId: string | null;
}

/** `backend_pushes/{id}`: waits for the push service. Devices and languages are looked up when it goes. */
export interface WaitingPush extends PushMessage {
  /** Networks take turns, and in each the senders there. */
  askedBy: string;
  /** As whom they say it. */
  name: string;
  /** The uids of some people, who are told together. */
  to: string[];
  createdAt: number;
  isWaiting: boolean;
}

interface Addressed {
  askedBy: string | null;
  to: string[];
  /** What it tells: whoever caused it, the words and the folder. */
  notice: Plain;
}

export async function push(
  change: Change,
  { settings, now, network }: Pick<Backend, 'settings' | 'now'> & { network: string },
  { askedBy, to, notice }: Addressed,
): Promise<void> {
  const { userId, text, goalId } = notice;
  if (!settings.push.url || !to.length || !text) return;
  const waiting: WaitingPush = {
    askedBy: askerIn(network, askedBy ?? String(userId)),
    name: await senderName(change, userId),
    to,
    text: String(text),
    goalId: isId(goalId) ? goalId : null,
    createdAt: now(),
    isWaiting: true,
  };
  change.add('backend_pushes', { ...waiting });
}

const LONGEST_NAME = 100;

export async function senderName(change: Reads, uid: unknown): Promise<string> {
  if (uid === ANONYMOUS) return INCOGNITO;
  const user = isId(uid) ? await change.read(`users/${uid}`) : null;
  return shownName(user?.name, user ?? {}).slice(0, LONGEST_NAME) || 'Somebody';
}

/**
 * The phone shows it by itself, so the words must be its own by then. Nothing else there tells who speaks, so each
 * message begins with that: nobody puts words into somebody else's mouth. Without `say` in English.
 */
export function bodyOf({ text, name }: Pick<WaitingPush, 'text' | 'name'>, say: Say | null): string {
  const words = wordsWithoutName(text, name);
  const said = say ? sayStored(words, say) : words;
  const isSigned = text.startsWith(name) && !/^[\p{L}\p{N}]/u.test(text.slice(name.length));
  // What somebody has written is as it was.
  return said === words && isSigned ? text : `${name}: ${said}`;
}
