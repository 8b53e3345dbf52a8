import { setTimeout as sleep } from 'node:timers/promises';
import { MINUTE } from '@/dates/rules/days';
import { truncateString } from '@/kit/rules/truncateString';
import { sayIn } from '@/translations/rules/languageTables';
import type { Backend } from '../Backend';
import type { Found } from '../store/Data';
import { Recent } from '../store/Recent';
import { eachOf } from '../store/slices';
import type { Post } from './delivery';
import { isPhone } from './phones';
import { bodyOf, type WaitingPush } from './push';

/** The service takes no more in one request. */
const MOST_TOGETHER = 100;
const LANES = 3;
/** Milliseconds for each message. The service refuses everything for a while when more than some 600 come in a second. */
const PACE = 6;
/** Half a minute is a slow day. Nobody knows what became of a request that is given up, and asked anew, phones ring again. */
const LONGEST_ANSWER = 2 * MINUTE;
/** Later it is no news, and stands in the person's list of notices. */
const WORTH_SENDING = 60 * MINUTE;
/** The service may not have liked the message alone, and phones register anew. */
const LONGEST_REST = 60 * MINUTE;
/** Phones show less. */
const MOST_SHOWN = 300;

/** Under which Android shows what the app's phones ring for. */
const CHANNEL = 'norim_channel';

interface Message {
  /** Of what waits. */
  id: string;
  uid: string;
  token: string;
  body: string;
  goalId: string | null;
}

const shown = (body: string) => truncateString(body.toWellFormed(), MOST_SHOWN);

const asServiceTakesIt = ({ token, body, goalId }: Message) => ({
  to: token,
  body,
  data: { goalId },
  sound: 'default',
  badge: 1,
  channelId: CHANNEL,
  priority: 'high',
});

export function pushPost({ settings, data, now }: Backend): Post {
  const { url, key } = settings.push;
  /**
   * People whose devices the service didn't take, and until when nothing is sent there. With one of them it refuses all
   * that came in the same request.
   */
  const refused = new Recent<number>(10_000, () => 1);
  /** Who has heard of what waits still, as others of them are in a request that failed. */
  const told = new Recent<true>(10_000, () => 1);

  const ask = (messages: Message[]) =>
    fetch(`${url}/--/api/v2/push/send`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
      body: JSON.stringify(messages.map(asServiceTakesIt)),
      signal: AbortSignal.timeout(LONGEST_ANSWER),
    });

  async function sendTogether(messages: Message[]): Promise<void> {
    if (!messages.length) return;
    const [reply] = await Promise.all([ask(messages), sleep(messages.length * PACE)]);
    // What it says beside the status isn't needed, and may be cut off.
    await reply.arrayBuffer().catch(() => {});
    if (reply.ok) {
      for (const { id, uid } of messages) told.set(`${id} ${uid}`, true);
      return;
    }
    if (![400, 413, 422].includes(reply.status)) throw new Error(`the push service answers ${reply.status}`);
    const half = Math.ceil(messages.length / 2);
    if (messages.length === 1) return refused.set(messages[0]?.uid ?? '', now() + LONGEST_REST);
    await sendTogether(messages.slice(0, half));
    await sendTogether(messages.slice(half));
  }

  async function messagesOf({ id, data: stored }: Found): Promise<Message[]> {
    const waiting = stored as unknown as WaitingPush;
    // Earlier versions named a device there.
    if (!Array.isArray(waiting.to) || now() > waiting.createdAt + WORTH_SENDING) return [];
    const bodies = new Map<unknown, Promise<string>>();
    const bodyIn = async (language: unknown) => shown(bodyOf(waiting, await sayIn(language)));
    const all = await eachOf(waiting.to, async (uid) => {
      const { expoToken: token, language } = (await data.read(`users/${uid}/private/integrations`)) ?? {};
      if (!isPhone(token)) return [];
      if (now() < (refused.get(uid) ?? 0) || told.get(`${id} ${uid}`)) return [];
      if (!bodies.has(language)) bodies.set(language, bodyIn(language));
      return [{ id, uid, token, body: (await bodies.get(language)) ?? '', goalId: waiting.goalId }];
    });
    return all.flat();
  }

  return {
    collection: 'backend_pushes',
    name: 'push messages',
    lanes: LANES,
    mostTogether: MOST_TOGETHER,
    async send(waiting) {
      const messages = (await Promise.all(waiting.map(messagesOf))).flat();
      for (let at = 0; at < messages.length; at += MOST_TOGETHER)
        await sendTogether(messages.slice(at, at + MOST_TOGETHER));
      return waiting.map(() => null);
    },
  };
}
