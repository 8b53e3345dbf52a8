import { begunUnproven } from '../access/people';
import type { Backend } from '../Backend';
import { neighbourhoodOf } from '../networks';
import type { Account } from '../store/accounts';
import { type CodeAsker, type CodeWish, codeFor, VISITOR } from '../store/codes';
import type { Change, Find } from '../store/Data';
import { askerIn } from '../store/FairLine';
import { eachOf } from '../store/slices';
import { type MailContent, mailPage, mailText } from './mailLook';

export type MailKind = 'code' | 'reset' | 'address' | 'folder' | 'team' | 'booking' | 'deletion' | 'calendar';

/**
 * `backend_mails/{id}`: read on the outbox page, and gone with the accounts of the people in it. A mail server sends them;
 * they stay some months then.
 */
export interface MailRecord {
  kind: MailKind;
  /** The uid of the person of whom it tells somebody else. */
  about?: string;
  /** Networks take turns, and in each the people there. Gone once the mail is. */
  askedBy?: string;
  from: string;
  to: string;
  subject: string;
  text?: string;
  html: string;
  attachments: MailAttachment[];
  createdAt: number;
  sentAt: number | null;
  isWaiting: boolean;
  /** Why it can't be sent. */
  failure?: string;
}

export interface MailAttachment {
  filename: string;
  type: string;
  /** Base64. */
  content: string;
}

export const calendarAttachment = (content: string): MailAttachment => ({
  filename: 'NorimCalendarInvite.ics',
  type: 'text/calendar',
  content,
});

export interface Mail extends MailContent, Pick<MailRecord, 'about'> {
  kind: MailKind;
  to: string;
  subject: string;
  attachments?: MailAttachment[];
}

/** With from where a mail was asked for. */
type Post = Pick<Backend, 'settings' | 'now'> & { network: string };

/** Stored together with what caused it, so that a mail is neither lost nor written twice. `person`: who has asked for it. */
export function postMail(change: Change, { settings, now, network }: Post, mail: Mail, person?: string): void {
  const { kind, about, to, subject, attachments = [], ...content } = mail;
  // Somebody sits in front of these: a hundred colleagues who invite others would keep newcomers from theirs for minutes.
  const isUrgent = kind === 'code' || kind === 'reset';
  const line = `${neighbourhoodOf(network)}${isUrgent ? ' urgent' : ''}`;
  const isWaiting = !!settings.smtpUrl && !to.endsWith(`@${settings.placeholderDomain}`);
  const record: MailRecord = {
    kind,
    about,
    ...(isWaiting && { askedBy: askerIn(line, person) }),
    from: settings.mailFrom,
    to,
    subject,
    text: mailText(content),
    html: mailPage(content, settings.webUrl),
    attachments,
    createdAt: now(),
    sentAt: null,
    isWaiting,
  };
  change.add('backend_mails', { ...record });
}

/** To a person whose account goes. */
export async function removeMailsTo(backend: Pick<Backend, 'data'>, { email, isVerified }: Account): Promise<void> {
  const toThem: Find['where'] = [['to', '==', email]];
  // Anybody may have signed up with the address, whose owner waits for a code. What a mail server has taken they have.
  if (!isVerified) toThem.push(['sentAt', '>', 0]);
  await removeMails(backend, toThem);
}

/** By which others are told of them. */
export const removeMailsAbout = (backend: Pick<Backend, 'data'>, uid: string): Promise<void> =>
  removeMails(backend, [['about', '==', uid]]);

/** When their account goes, nobody knows any more which address they had before. What is on its way still arrives. */
export const removeSentTo = (backend: Pick<Backend, 'data'>, address: string): Promise<void> =>
  removeMails(backend, [
    ['to', '==', address],
    ['isWaiting', '==', false],
  ]);

async function removeMails({ data }: Pick<Backend, 'data'>, where: Find['where']): Promise<void> {
  const found = await data.find({ collection: 'backend_mails', where, pick: () => ({}) });
  // Together: strangers may have had thousands sent within months, and the person waits for it.
  await eachOf(found, ({ path }) => data.change(async (change) => change.remove(path)));
}

export async function sendResetMail(
  backend: Pick<Backend, 'accounts' | 'data'> & Post,
  { uid, email, isVerified, lastLoginAt }: Account,
): Promise<void> {
  const ticket = await backend.accounts.sessions.createTicket('reset', { uid, email });
  // Anybody can sign up with any address, and the page asks whether it was them. Each time: what a stranger has left there may
  // keep the app from opening, which its owner finds out only afterwards.
  const isUnproven = lastLoginAt && (!isVerified || (await backend.data.read(begunUnproven(uid))));
  const query = `oobCode=${ticket}${isUnproven ? '&unproven=1' : ''}`;
  const mail: Mail = {
    kind: 'reset',
    to: email,
    subject: 'Norim - Choose a new password',
    title: 'Choose a new password',
    lines: [`This link lets you choose a new password for ${email}. It works once, within the next hour.`],
    button: { text: 'Choose password', link: `${backend.settings.webUrl}/forgotPassword?${query}` },
    reason: "You received this email because a new password was asked for. If that wasn't you, you can ignore it.",
  };
  await backend.data.change(async (change) => postMail(change, backend, mail, uid));
}

/**
 * Whoever has sat at somebody's open app for a minute may have given the account an address of their own, and its owner would only be told
 * that there is none. Not which one it is: people also leave a mailbox that somebody else reads.
 */
export async function tellFormerAddress(
  backend: Pick<Backend, 'data'> & Post,
  { uid, email }: Pick<Account, 'uid' | 'email'>,
): Promise<void> {
  const mail: Mail = {
    kind: 'address',
    about: uid,
    to: email,
    subject: 'Norim - Your address was changed',
    title: 'Your address was changed',
    lines: [
      `Your Norim account has another address now, and ${email} no longer opens it.`,
      `If that wasn't you, write to ${backend.settings.supportEmail} at once.`,
    ],
    reason: 'You received this email because this was the address of a Norim account.',
  };
  await backend.data.change(async (change) => postMail(change, backend, mail, uid));
}

function whyCode(asker: CodeAsker): string {
  if (asker === null)
    return "You received this email because we received a request for signing up to Norim. If you didn't request to sign up, you can safely delete this email.";
  const wish = asker === VISITOR ? 'book a time in a Norim calendar' : 'use this address for their Norim account';
  return `You received this email because somebody wants to ${wish}. If that wasn't you, you can safely delete this email.`;
}

export async function sendCodeMail(
  backend: Pick<Backend, 'data' | 'settings' | 'now'>,
  request: CodeWish,
): Promise<void> {
  const { address, asker, network } = request;
  const mail = {
    kind: 'code',
    to: address,
    subject: 'Norim - Verification Code',
    title: 'Your Verification Code',
    lines: ['Here is your verification code you requested from Norim:'],
    reason: whyCode(asker),
  } satisfies Mail;
  await backend.data.change(async (change) => {
    const code = await codeFor(change, request, backend.now());
    postMail(change, { ...backend, network }, { ...mail, code }, asker ?? undefined);
  });
}
