import { randomUUID } from 'node:crypto';
import { wordsWithoutName } from '@/social/rules/notices';
import { type Say, sayIn } from '@/translations/rules/languageTables';
import { sayStored } from '@/translations/rules/sayStored';
import type { Plain } from '../access/caller';
import { isId } from '../access/people';
import type { Backend } from '../Backend';
import type { Change } from '../store/Data';

/** What a phone shows, and hands to the app when it is tapped. */
export interface PushMessage {
  /** In English, as notices are stored. */
  body: string;
  data?: Plain;
  sound?: string | null;
  badge?: number;
  channelId?: string;
  priority?: string;
}

/** `backend_pushes/{id}`: waits for the push service. */
export interface WaitingPush extends PushMessage {
  to: string;
  isWaiting: boolean;
}

interface Addressed extends PushMessage {
  /** Who caused it, and whom. */
  from: unknown;
  to: string;
}

/** False when the person has no device that takes pushes. */
export async function push(
  change: Change,
  { settings }: Pick<Backend, 'settings'>,
  { from, to: uid, ...english }: Addressed,
): Promise<boolean> {
  const integrations = await change.read(`users/${uid}/private/integrations`);
  const token = integrations?.expoToken;
  if (typeof token !== 'string' || !token) return false;
  const say = await sayIn(integrations?.language);
  const message = say ? { ...english, body: await translated(change, english.body, { from, say }) } : english;
  if (settings.push.url) change.add('backend_pushes', { ...message, to: token, isWaiting: true });
  // Without a service the phone preview fetches its messages here.
  else change.setTree(`delivered_pushes/${uid}/${randomUUID()}`, message);
  return true;
}

/** The phone shows it by itself, so the words must be its own by then. */
async function translated(change: Change, text: string, { from, say }: { from: unknown; say: Say }): Promise<string> {
  const name = isId(from) ? String((await change.read(`users/${from}`))?.name ?? '') : '';
  const words = wordsWithoutName(text, name);
  const said = sayStored(words, say);
  // What somebody has written is as it was.
  if (said === words) return text;
  return words === text ? said : `${name}: ${said}`;
}
