import { randomUUID } from 'node:crypto';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import type { Change } from '../store/Data';

/** What a phone shows, and hands to the app when it is tapped. */
export interface PushMessage {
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

/** False when the person has no device that takes pushes. */
export async function push(
  change: Change,
  { settings }: Pick<Backend, 'settings'>,
  uid: string,
  message: PushMessage,
): Promise<boolean> {
  const integrations = await change.read(`users/${uid}/private/integrations`);
  const token = integrations?.expoToken;
  if (typeof token !== 'string' || !token) return false;
  if (settings.push.url) change.add('backend_pushes', { ...message, to: token, isWaiting: true });
  // Without a service the phone preview fetches its messages here.
  else change.setTree(`delivered_pushes/${uid}/${randomUUID()}`, message);
  return true;
}
