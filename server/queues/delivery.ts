import { readFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { CODE_LIFETIME } from '../store/codes';
import type { Find, Found } from '../store/Data';
import { TICKET_LIFETIME } from '../store/sessions';
import type { MailKind, MailRecord } from './mails';
import type { WaitingPush } from './push';

const FIRST_PAUSE = 15_000;
/** Of one receiver. */
const LONGEST_PAUSE = 15 * 60_000;
/** Of a whole service: once it answers again, newcomers wait for their codes. */
const LONGEST_PAUSE_OF_ALL = 30_000;
const GIVE_UP_AFTER = 3 * 24 * 60 * 60_000;
/** For whoever asks where a mail went. All of them, over years, would fill the disk. */
const KEEP_SENT = 90 * 24 * 60 * 60_000;
const MOST_TO_DROP = 100;
/** Afterwards, what the mail holds no longer works. */
const WORTH_SENDING: Partial<Record<MailKind, number>> = { code: CODE_LIFETIME, reset: TICKET_LIFETIME.reset };
const MOST_TO_CLOSE = 1000;
/** Of those that an earlier run left, at a time. */
const MOST_FOUND = 20;
/** Older ones are looked for once these have gone. */
const MOST_KNOWN = 100_000;

interface Post {
  collection: string;
  /**
   * Gives what to note down, null to drop the record, or "later" to try this one again.
   * Fails when nothing can be sent at the moment.
   */
  send(waiting: Found): Promise<Plain | null | 'later'>;
  close?(): void;
}

export function startDelivery(backend: Backend): { wake(paths: string[]): void; close(): Promise<void> } {
  const { settings } = backend;
  const posts = [settings.smtpUrl && mailPost(backend), settings.push.url && pushPost(backend)]
    .filter((post) => !!post)
    .map((post) => startPost(backend, post));
  return {
    wake: (paths) => {
      for (const post of posts) post.add(paths);
    },
    close: async () => void (await Promise.all(posts.map((post) => post.close()))),
  };
}

function startPost({ data }: Backend, { collection, send, close }: Post) {
  let isClosed = false;
  /**
   * What has come, the newest last. Strangers may have thousands sent, and whoever waits for a code sits before an empty
   * field. Nor is all of it looked for again each time: it may be more than fits into the memory.
   */
  let fresh: string[] = [];
  /** Others may wait that an earlier run left. */
  let hasLeftovers = true;
  let running: Promise<void> | null = null;
  let pause = FIRST_PAUSE;
  let timer: NodeJS.Timeout | undefined;
  /** Told once, and not at each try. */
  let trouble = '';
  /** Receivers who ask for patience, and how long each waits for its next try. They hold up nobody else. */
  const resting = new Map<string, { pause: number; timer?: NodeJS.Timeout }>();

  /** What has gone, and couldn't be noted down: on a full disk it would go again and again. */
  const unnoted = new Map<string, Plain | null>();

  const rest = (path: string) => {
    const next = Math.min((resting.get(path)?.pause ?? FIRST_PAUSE / 2) * 2, LONGEST_PAUSE);
    const tryAgain = () => {
      resting.set(path, { pause: next });
      add([path]);
    };
    resting.set(path, { pause: next, timer: setTimeout(tryAgain, next) });
  };
  const sendOne = async (path: string) => {
    // Many may have stood before it, and it can go meanwhile with the person whom it is for.
    const waiting = resting.get(path)?.timer ? null : await data.read(path);
    if (!waiting?.isWaiting) return;
    const known = unnoted.get(path);
    const result =
      known === undefined ? await send({ id: path.slice(collection.length + 1), path, data: waiting }) : known;
    if (isClosed) return;
    if (result === 'later') return rest(path);
    resting.delete(path);
    unnoted.set(path, result);
    if (result?.failure) console.error(`Something in ${collection} is given up for good: ${result.failure}`);
    await data.change(async (change) => {
      if (!result) change.remove(path);
      else if (await change.read(path)) change.merge(path, { ...result, isWaiting: false });
    });
    unnoted.delete(path);
  };
  const findLeftovers = async () => {
    const limit = MOST_FOUND + resting.size;
    const found = await data.find({ collection, where: [['isWaiting', '==', true]], limit });
    hasLeftovers = found.length === limit;
    fresh = [...found.map(({ path }) => path), ...fresh];
  };
  const sendAll = async () => {
    while (!isClosed && (fresh.length || hasLeftovers)) {
      const path = fresh.pop();
      if (!path) await findLeftovers();
      else
        await sendOne(path).catch((error) => {
          fresh.push(path);
          throw error;
        });
    }
    pause = FIRST_PAUSE;
    if (trouble) console.log(`Everything leaves ${collection} again`);
    trouble = '';
  };
  const add = (paths: string[]) => {
    for (const path of paths) if (path.startsWith(`${collection}/`)) fresh.push(path);
    if (fresh.length > MOST_KNOWN) {
      fresh = fresh.slice(-MOST_KNOWN / 2);
      hasLeftovers = true;
    }
    wake();
  };
  const wake = () => {
    if (isClosed || running || timer) return;
    running = sendAll()
      .catch((error: Error) => {
        if (isClosed) return;
        if (error.message !== trouble) console.error(`Nothing leaves ${collection} for now: ${error.message}`);
        trouble = error.message;
        timer = setTimeout(() => {
          timer = undefined;
          wake();
        }, pause);
        pause = Math.min(pause * 2, LONGEST_PAUSE_OF_ALL);
      })
      .finally(() => {
        running = null;
        if (fresh.length) wake();
      });
  };

  wake();
  return {
    add,
    /** What is being sent may take a minute. If it arrives nevertheless, it is sent once more at the next start. */
    async close() {
      isClosed = true;
      clearTimeout(timer);
      for (const { timer } of resting.values()) clearTimeout(timer);
      await Promise.race([running, sleep(MOST_TO_CLOSE, null, { ref: false })]);
      close?.();
    },
  };
}

/** Loaded only here: without a mail server the backend starts sooner. */
async function openTransport(url: string) {
  const { createTransport } = await import('nodemailer');
  return createTransport({ url, connectionTimeout: 20_000, socketTimeout: 60_000 });
}

function mailPost({ settings, now, data }: Backend): Post {
  const transport = openTransport(settings.smtpUrl);
  const logo = readFile(new URL('./logo.png', import.meta.url));
  const host = new URL(settings.webUrl).hostname;
  return {
    collection: 'backend_mails',
    async send({ id, data }) {
      const { kind, to, subject, text, html, attachments, createdAt } = data as unknown as MailRecord;
      if (now() > createdAt + (WORTH_SENDING[kind] ?? Infinity)) return { failure: 'it would come too late' };
      try {
        await (await transport).sendMail({
          // Not as it was when the mail was written: the server may have refused just that one.
          from: { name: 'Norim', address: settings.mailFrom },
          to: { name: '', address: to },
          subject,
          text,
          html,
          // The same for a repeated mail: after a stop at the wrong moment, mail programs show it once.
          messageId: `<${id}@${host}>`,
          attachments: [
            ...attachments.map(({ filename, type, content }) => ({
              filename,
              contentType: type,
              content,
              encoding: 'base64',
            })),
            { filename: 'logo.png', cid: 'logo', content: await logo, contentDisposition: 'inline' as const },
          ],
        });
      } catch (error) {
        const { responseCode, command = '', message } = error as Error & { responseCode?: number; command?: string };
        // Whatever goes wrong before a receiver is named concerns all mails.
        if (!responseCode || !['RCPT TO', 'DATA'].includes(command)) throw error;
        return responseCode < 500 && now() - createdAt < GIVE_UP_AFTER ? 'later' : { failure: message };
      }
      await dropOld();
      return { sentAt: now() };
    },
    close: () => void transport.then((open) => open.close()),
  };

  async function dropOld() {
    const where: Find['where'] = [['createdAt', '<', now() - KEEP_SENT]];
    const old = await data.find({ collection: 'backend_mails', where, limit: MOST_TO_DROP });
    // One by one: a few with large files are too much for one change.
    for (const mail of old) if (!mail.data.isWaiting) await data.change(async (change) => change.remove(mail.path));
  }
}

function pushPost({ settings }: Backend): Post {
  const { url, key } = settings.push;
  return {
    collection: 'backend_pushes',
    async send({ data }) {
      const { isWaiting: _, ...message } = data as unknown as WaitingPush;
      const reply = await fetch(`${url}/--/api/v2/push/send`, {
        method: 'POST',
        headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
        body: JSON.stringify([message]),
        signal: AbortSignal.timeout(20_000),
      });
      if (reply.status >= 500 || reply.status === 429) throw new Error(`the push service answers ${reply.status}`);
      return null;
    },
  };
}
