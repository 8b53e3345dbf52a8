import { withoutTricks } from '@/users/rules/shownName';
import { areLinked, askData } from '../access/askData';
import type { Plain } from '../access/caller';
import { isId, mayAskIn, teamPath } from '../access/people';
import { isMailSubject } from '../access/queueConditions';
import { nearbyKey } from '../limits';
import { neighbourhoodOf } from '../networks';
import type { Account } from '../store/accounts';
import { mailboxOf } from '../store/address';
import type { Reads } from '../store/Data';
import { calendarAttachment, type Mail, postMail } from './mails';
import { senderName } from './push';
import type { Effect, QueueCall } from './QueuedDocument';

export const sendRequestedMail: Effect = async (change, queued, call) => {
  const mail = await requestedMail(change, queued, call);
  if (call.writer && mail && (await mayReach(change, call, mail))) postMail(change, call, mail, call.writer);
};

/** Asked once a mail is allowed, so that nobody uses up what an address may get from others. */
export async function mayReach(
  reads: Reads,
  { accounts, limits, network, now }: Pick<QueueCall, 'accounts' | 'limits' | 'network' | 'now'>,
  { kind, to, about }: Mail,
): Promise<boolean> {
  const customer = neighbourhoodOf(network);
  if (kind === 'deletion') return limits.take('mailToSupport', customer);
  const mailbox = mailboxOf(to);
  if (!about || !limits.take('mailToReceiver', `${about} ${mailbox}`)) return false;
  // A few strangers may have used up what there is for all, and friends leave it to them.
  if (await areLinked(reads, about, accounts.find(to)?.uid ?? '')) return true;
  return (
    limits.take('mailOfNetwork', nearbyKey({ accounts, now }, network, about)) &&
    limits.take('mailToReceiverNearby', `${customer} ${mailbox}`) &&
    limits.take('mailToReceiverOfAll', mailbox)
  );
}

/**
 * People name a receiver; the words are the backend's, but for a letter to the support. Null when they may not write to
 * that address, so that nobody can send mails in the product's name to just anyone.
 */
export async function requestedMail(reads: Reads, queued: Plain, call: QueueCall): Promise<Mail | null> {
  const { subject, template } = queued;
  const make = typeof template === 'string' && Object.hasOwn(templates, template) ? templates[template] : undefined;
  return make && call.writer && isMailSubject(subject) ? make(reads, queued, call, call.writer) : null;
}

type Template = (reads: Reads, queued: Plain, call: QueueCall, writer: string) => Promise<Mail | null>;

/** Only the backend knows the addresses of people whom the writer didn't ask by theirs. */
const receiverIn = (accounts: QueueCall['accounts'], { email, toUserId }: Plain) =>
  isId(toUserId) ? accounts.get(toUserId) : accounts.find(email);

/** Anybody may have anybody's name and picture. Who don't know each other yet go by the address. */
async function whoIs(reads: Reads, name: string, from: Account | null, to: Account): Promise<string[]> {
  if (!from || (await areLinked(reads, from.uid, to.uid))) return [];
  return [
    from.isVerified
      ? `You can write to ${name} at ${from.email}.`
      : `${name} hasn't shown yet that their own address is theirs.`,
  ];
}

const templates: Record<string, Template> = {
  async FOLDER_INVITE(reads, { goalId, ...to }, { accounts, settings }, writer) {
    const account = receiverIn(accounts, to);
    if (!account || !isId(goalId)) return null;
    const invitation = await reads.read(`goals/${goalId}/users/${account.uid}`);
    const mayInvite = await askData(reads, (look) => mayAskIn(look, goalId, writer));
    if (invitation?.status !== 'PENDING' || !mayInvite) return null;
    const folder = await reads.read(`goals/${goalId}`);
    const name = await nameOf(reads, writer);
    const title = `${name} invited you to a folder`;
    return {
      kind: 'folder',
      about: writer,
      to: account.email,
      subject: title,
      title,
      lines: [
        `“${shortWords(folder?.title) ?? 'Untitled Folder'}” is waiting for you in Norim. Have a look, then join.`,
        ...(await whoIs(reads, name, accounts.get(writer), account)),
        ...(account.lastLoginAt ? [] : [`New to Norim? Create your account there, with ${account.email}.`]),
      ],
      button: { text: 'See Folder', link: `${settings.webUrl}/board/${encodeURIComponent(goalId)}` },
      reason: `You received this email because ${name} invited this address to a folder.`,
    };
  },

  async TEAM_INVITE(reads, to, { accounts, settings }, writer) {
    const account = receiverIn(accounts, to);
    if (!account || !(await reads.read(teamPath(writer, account.uid)))) return null;
    const name = await nameOf(reads, writer);
    const isNew = !account.lastLoginAt;
    const title = `${name} would like to have you in their team`;
    return {
      kind: 'team',
      about: writer,
      to: account.email,
      subject: title,
      title,
      lines: [
        'Say yes in Norim, under Team. Then each of you sees when the other one is busy, and can invite them to events.',
        ...(await whoIs(reads, name, accounts.get(writer), account)),
        ...(isNew ? [`To begin, create your account with this address, ${account.email}. We'll mail you a code.`] : []),
      ],
      button: {
        text: isNew ? 'Create account' : 'Open Norim',
        link: settings.webUrl + (isNew ? '/login' : ''),
      },
      reason: `You received this email because ${name} asked this address into their team.`,
    };
  },

  async ACCOUNT_DELETED(_, { body }, { accounts, settings }, writer) {
    const from = accounts.get(writer)?.email ?? writer;
    return {
      kind: 'deletion',
      to: settings.supportEmail,
      // As apps say it: anybody may send any, and would ask whoever reads these for a password in the product's name.
      subject: 'AUTOMATED => User Deleted Account',
      title: 'An account was deleted',
      lines: [`Account: ${from}`],
      letter: { from, text: plainText(String(body ?? '')) },
      reason: 'Sent to the support address when somebody deletes their account.',
    };
  },
};

/** A calendar file for the person themselves. */
export const sendCalendarMail: Effect = async (change, { msg }, call) => {
  const account = call.writer ? call.accounts.get(call.writer) : null;
  const { subject, attachments } = (msg ?? {}) as Plain;
  // Anybody may open an account with somebody else's address, and would write to them by this.
  if (!account?.isVerified || !isMailSubject(subject)) return;
  const mail: Mail = {
    kind: 'calendar',
    to: account.email,
    subject,
    title: subject,
    lines: ['Open the attached file to add the event to your calendar.'],
    reason: 'You received this email because you asked Norim for a calendar entry.',
    attachments: (Array.isArray(attachments) ? attachments : [])
      .slice(0, 3)
      .filter(isFile)
      .map(({ content }) => calendarAttachment(content)),
  };
  postMail(change, call, mail, account.uid);
};

const isFile = (file: unknown): file is { content: string } => typeof (file as Plain | null)?.content === 'string';

/** They name somebody or something, and are no letter to a stranger. Nor do they lead anywhere. */
export function shortWords(text: unknown): string | null {
  const words = typeof text === 'string' ? withoutTricks(text) : '';
  if (!words || /:\/\/|www\./i.test(words)) return null;
  // Of "name.com" mail programs make a link by themselves.
  return words.slice(0, 80).replace(/\.(?=\p{L})/gu, '. ');
}

const nameOf = async (reads: Reads, uid: string): Promise<string> =>
  shortWords(await senderName(reads, uid)) ?? 'Somebody';

function plainText(html: string): string {
  return html
    .slice(0, 10_000)
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&#(\d{1,5});/g, (_, code) => String.fromCharCode(Number(code)))
    .trim();
}
