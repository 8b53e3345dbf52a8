import type { IncomingMessage } from 'node:http';

const NAME = 'norim-ticket';

/**
 * Phones of earlier versions don't know that a typed code is answered by a ticket, but like all others they send
 * cookies back. No other site's page may have it sent: it would sign the person up with a password of its own.
 */
export const ticketCookie = (ticket: string): string =>
  `${NAME}=${ticket}; Path=/identitytoolkit.googleapis.com; Max-Age=600; HttpOnly; SameSite=Strict`;

export const ticketIn = ({ headers }: IncomingMessage): string | undefined =>
  new RegExp(`\\b${NAME}=([\\w-]+)`).exec(headers.cookie ?? '')?.[1];
