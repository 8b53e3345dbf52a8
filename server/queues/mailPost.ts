import { readFile } from 'node:fs/promises';
import { MINUTE } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { noteFailure } from '../noteFailure';
import { CODE_LIFETIME } from '../store/codes';
import type { Find, Found } from '../store/Data';
import { upTo } from '../store/Room';
import { TICKET_LIFETIME } from '../store/sessions';
import type { Outcome, Post } from './delivery';
import { judgeFailures } from './hopeless';
import type { MailKind, MailRecord } from './mails';

/**
 * Many let whoever they don't know wait for half a minute, or look through a mail for longer before they say that they have
 * it: given up by then, it would never go, or again and again.
 */
const LONGEST_ANSWER = 2 * MINUTE;
/** Mail servers let nobody open many connections. */
const LANES = 3;
/** For whoever asks where a mail went. All of them, over years, would fill the disk. */
const KEEP_SENT = 90 * 24 * 60 * 60_000;
const MOST_TO_DROP = 100;
/** Letters of those, as all are read together. */
const MOST_AT_ONCE = 20_000_000;
/** Afterwards, what the mail holds no longer works. */
const WORTH_SENDING: Partial<Record<MailKind, number>> = { code: CODE_LIFETIME, reset: TICKET_LIFETIME.reset };

/** Loaded only here: without a mail server the backend starts sooner. */
async function openTransport(url: string) {
  const { createTransport } = await import('nodemailer');
  return createTransport({
    url,
    greetingTimeout: LONGEST_ANSWER,
    socketTimeout: LONGEST_ANSWER,
  });
}

export function mailPost(backend: Backend): Post {
  const { settings, now, data } = backend;
  let isHopeless = judgeFailures(backend);
  const transport = openTransport(settings.smtpUrl);
  const logo = readFile(new URL('./logo.png', import.meta.url));
  const host = new URL(settings.webUrl).hostname;

  async function sendOne({ id, data }: Found): Promise<Outcome> {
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
      // Whatever goes wrong before a receiver is named concerns all mails. A server that hangs up doesn't say at what.
      const isAboutThis = responseCode ? ['RCPT TO', 'DATA'].includes(command) : await isServing();
      if (!isAboutThis) {
        // What waits until then may be old, and so much at once is often put off.
        isHopeless = judgeFailures(backend);
        throw error;
      }
      return (responseCode ?? 0) < 500 && !isHopeless(createdAt) ? 'later' : { failure: message };
    }
    // Whatever keeps those, this one has gone, and would go again and again.
    await dropOld().catch((error) => noteFailure('Removing old mails', error));
    return { sentAt: now(), askedBy: undefined };
  }

  const isServing = async () => (await transport).verify().catch(() => false);

  async function dropOld() {
    const where: Find['where'] = [['createdAt', '<', now() - KEEP_SENT]];
    const some = { limit: MOST_TO_DROP, ...upTo({ letters: MOST_AT_ONCE }) };
    const old = await data.find({ collection: 'backend_mails', where, ...some });
    // One by one: a few with large files are too much for one change.
    for (const mail of old) if (!mail.data.isWaiting) await data.change(async (change) => change.remove(mail.path));
  }

  return {
    collection: 'backend_mails',
    name: 'mails',
    lanes: LANES,
    mostTogether: 1,
    send: (mails) => Promise.all(mails.map(sendOne)),
    close: () => void transport.then((open) => open.close()),
  };
}
