/*
 * Shows the mails that the backend keeps, as a web page or as JSON. A request passes the check of
 * where it comes from and of the key, then the newest mails are read, and the path decides between
 * the two forms. The page lists them all and opens one in a frame that runs no scripts. What comes
 * from a mail or the query is escaped where it enters the page.
 */
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Backend } from '../Backend';
import type { Call, Route } from '../http';
import { JsonAnswer } from '../JsonAnswer';
import { jsonPieces } from '../json';
import { isFromLoopback } from '../networks';
import type { MailRecord } from '../queues/mails';
import { Refusal } from '../Refusal';
import type { Settings } from '../settings';
import { inSlices } from '../store/slices';

/** The newest ones, of years. */
const MOST_SHOWN = 200;

const LOOPBACK = /^(localhost|127\.[\d.]+|\[?::1\]?)$/i;

interface ShownMail extends Omit<MailRecord, 'isWaiting'> {
  id: string;
}

/**
 * What the outbox asks for behind a proxy, which may pass on what strangers ask as if this machine did. Only who starts
 * Norim is told. Without one, whoever is on this machine may look.
 */
export function outboxKey({ url, host, port }: Settings): string {
  const known = new URL(url);
  const isOwnPort = known.protocol === 'http:' && (known.port || '80') === `${port}`;
  // Norim hears this machine alone, and yet others know an address: somebody else listens there, on the same port.
  const isPassedOn = LOOPBACK.test(host) && !LOOPBACK.test(known.hostname);
  return isOwnPort && !isPassedOn ? '' : randomUUID();
}

/** Every mail that the backend wrote. They hold codes and reset links: only this machine may see them. */
export function outboxRoute(backend: Backend, key: string): Route {
  return async (call) => {
    if (call.path !== '/outbox' && call.path !== '/outbox.json') return false;
    // Without a key in the settings a request must not name one either: both sides are compared as
    // they are, and a missing one counts as empty.
    if (!isFromThisMachine(call) || (call.query.get('key') ?? '') !== key)
      throw new Refusal(403, 'The outbox opens on the machine that the backend runs on');
    const mails = await readMails(backend, call.query.get('to'));
    if (call.path === '/outbox.json') await inSlices(new JsonAnswer(call.response, 200).endWith(jsonPieces(mails)));
    else await answerPage(call, mails);
    return true;
  };
}

/**
 * All four conditions must hold. A request without an `Origin` passes, as when somebody types the
 * address; one with it must come from the very host and port that it asks.
 */
function isFromThisMachine({ request }: Call): boolean {
  const { host = '', origin } = request.headers;
  return (
    isFromLoopback(request) &&
    // A page elsewhere may have its own name lead here, and a proxy speaks for others.
    /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i.test(host) &&
    !request.headers['x-forwarded-for'] &&
    (!origin || origin === `http://${host}`)
  );
}

/**
 * The limit applies after the filter, so `to` finds the newest mails of one person even when many
 * others came later. The address is trimmed and put in small letters before it is compared.
 */
async function readMails({ data }: Backend, to: string | null): Promise<ShownMail[]> {
  const found = await data.find({
    collection: 'backend_mails',
    where: to ? [['to', '==', to.trim().toLowerCase()]] : [],
    orderBy: ['createdAt', 'desc'],
    limit: MOST_SHOWN,
  });
  return found.map(({ id, data }) => {
    const { isWaiting: _, ...mail } = data as unknown as MailRecord;
    return { id, ...mail };
  });
}

async function answerPage({ response, query }: Call, mails: ShownMail[]): Promise<void> {
  // The logo goes into the page itself, as the headers below let no picture be loaded from an
  // address.
  const logo = `data:image/png;base64,${await readFile(new URL('../queues/logo.png', import.meta.url), 'base64')}`;
  // An unknown `id`, or one that is no longer among those read, opens the newest mail. Without
  // mails this is undefined, and the page says so.
  const open = mails.find(({ id }) => id === query.get('id')) ?? mails[0];
  // Keeps the rest of the query, so that the next page still has its `key` and `to`: `?key=k&id=1`
  // becomes `?key=k&id=2`.
  const linkTo = (id: string) => `/outbox?${new URLSearchParams({ ...Object.fromEntries(query), id })}`;
  const rows = mails.map(
    (mail) => `<a href="${escapeHtml(linkTo(mail.id))}"${mail === open ? ' aria-current="true"' : ''}>
<b>${escapeHtml(mail.subject)}</b><span>${escapeHtml(mail.to)}</span><time>${timeOf(mail.createdAt)}</time></a>`,
  );
  const content = open
    ? `<nav aria-label="Mails">${rows.join('')}</nav><main>${openMail(open, logo)}</main>`
    : '<p class="empty">No mails yet. Codes, invitations and links for new passwords show up here.</p>';
  // The address may hold the key, so it is passed to no other site as the referrer. A `srcdoc`
  // frame takes over this content policy, and thus scripts and pictures from elsewhere stay out of
  // the mails too.
  response
    .writeHead(200, {
      'content-type': 'text/html; charset=utf-8',
      'referrer-policy': 'no-referrer',
      'x-frame-options': 'DENY',
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:; frame-src 'self'",
    })
    .end(`<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Outbox</title><link rel="icon" href="${logo}"><style>${STYLE}</style></head>
<body><header><img src="${logo}" alt="" width="40" height="40"><h1>Outbox</h1></header>
<div class="mails">${content}</div></body></html>`);
}

/**
 * The mail's HTML is escaped once as a whole, because it stands in an attribute; the browser
 * undoes that before it shows the frame. `cid:logo` names a part of a sent mail, which a browser
 * can't find, so the picture takes its place.
 */
function openMail({ subject, to, from, html, attachments, sentAt, createdAt, failure }: ShownMail, logo: string) {
  // A time of sending counts more than a failure, so a mail that has both reads as sent.
  const state = sentAt ? `sent ${timeOf(sentAt)}` : failure ? `not sent: ${failure}` : 'kept here only';
  const files = attachments.map(
    ({ filename, type, content }) =>
      `<a download="${escapeHtml(filename)}" href="data:${escapeHtml(type)};base64,${escapeHtml(content)}">${escapeHtml(filename)}</a>`,
  );
  // Mails open their links in a tab of their own, and can do nothing else.
  const page = html.replaceAll('cid:logo', logo).replace('<head>', '<head><base target="_blank">');
  return `<h2>${escapeHtml(subject)}</h2>
<p>To ${escapeHtml(to)} · from ${escapeHtml(from)} · ${timeOf(createdAt)} · ${escapeHtml(state)}</p>
${files.length ? `<p>${files.join(' ')}</p>` : ''}
<iframe title="Mail" sandbox="allow-popups allow-popups-to-escape-sandbox" srcdoc="${escapeHtml(page)}"></iframe>`;
}

/**
 * In the time zone of the backend's process, not that of the browser.
 */
const timeOf = (time: number) => new Date(time).toLocaleString('en', { dateStyle: 'medium', timeStyle: 'short' });

/**
 * The page is as high as the window, and the list and the mail scroll by themselves: `min-height:
 * 0` lets them shrink. Below 760 pixels they stand one above the other, and the page scrolls.
 */
const STYLE = `
* { box-sizing: border-box }
body { margin: 0; height: 100vh; display: flex; flex-direction: column; background: #F8F8FA; color: #181C2E; font: 14px/20px Poppins, Helvetica, Arial, sans-serif }
header { display: flex; align-items: center; gap: 12px; padding: 20px 28px 16px }
h1 { margin: 0; font-size: 30px; line-height: 38px; letter-spacing: -.6px; color: #1B8DC1 }
h2 { margin: 0; font-size: 20px; line-height: 28px; letter-spacing: -.2px }
p { margin: 4px 0 0; color: #5B6072 }
a { color: #146A91 }
:focus-visible { outline: 2px solid #146A91; outline-offset: 2px }
.mails { flex: 1; min-height: 0; display: flex; gap: 20px; padding: 0 28px 28px }
nav { width: 300px; overflow: auto; display: flex; flex-direction: column; gap: 8px; padding: 2px }
nav a { display: block; background: #fff; border: 1px solid #E6E7EE; border-radius: 12px; padding: 12px 16px; color: inherit; text-decoration: none }
nav a:hover { background: #EAF4FB }
nav a[aria-current] { border-color: #53A5DB; box-shadow: inset 0 0 0 1px #53A5DB }
nav b, nav span { display: block; overflow: hidden; text-overflow: ellipsis; white-space: nowrap }
nav span, nav time { color: #5B6072; font-size: 12px; line-height: 16px }
main { flex: 1; min-width: 0; display: flex; flex-direction: column; background: #fff; border-radius: 20px; padding: 24px 28px 28px; box-shadow: 0 1px 2px rgba(24,28,46,.05), 0 4px 12px rgba(24,28,46,.05) }
iframe { flex: 1; min-height: 420px; width: 100%; margin-top: 16px; border: 0; border-radius: 12px; background: #F2F1F5 }
.empty { margin: 20vh auto; font-size: 16px }
@media (max-width: 760px) { body { height: auto } .mails { flex-direction: column; padding: 0 16px 16px } header { padding: 16px } nav { width: auto; max-height: 260px; flex: none } main { padding: 20px 16px 16px } iframe { min-height: 640px } }
`;
