import type { IncomingMessage } from 'node:http';

const TICKET = 'norim-ticket';
const SIGNED_IN = 'norim-signed-in';

/** No other site's page may have them sent. */
const cookie = (name: string, value: string, seconds: number) =>
  `${name}=${value}; Path=/identitytoolkit.googleapis.com; Max-Age=${seconds}; HttpOnly; SameSite=Strict`;

const valueIn = ({ headers }: IncomingMessage, name: string): string | undefined =>
  new RegExp(`\\b${name}=([\\w.-]+)`).exec(headers.cookie ?? '')?.[1];

/**
 * Phones of earlier versions don't know that a typed code is answered by a ticket, but like all others they send
 * cookies back.
 */
export const ticketCookie = (ticket: string): string => cookie(TICKET, ticket, 600);

export const ticketIn = (request: IncomingMessage): string | undefined => valueIn(request, TICKET);

/** Tells later that somebody has signed in on this device before: `mark` of their account. */
export const signedInCookie = (mark: string): string => cookie(SIGNED_IN, mark, 31_536_000);

export const signedInMark = (request: IncomingMessage): string | undefined => valueIn(request, SIGNED_IN);

/** The key of a stored file that somebody opens in a tab: the app puts it there (src/data/openedFiles.ts). */
export const fileKeyIn = (request: IncomingMessage): string | undefined => valueIn(request, 'norim-file');

/** What the link of a reset mail says, for its page alone, which soon takes it away (src/users/models/resetLink.ts). */
export const resetLinkCookie = (query: URLSearchParams): string =>
  `norim-reset=${query}; Path=/forgotPassword; Max-Age=600; SameSite=Strict`;
