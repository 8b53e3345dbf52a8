import { domainToASCII, domainToUnicode } from 'node:url';

const PART = '[a-z0-9\\p{L}\\p{N}](?:[a-z0-9\\p{L}\\p{N}-]*[a-z0-9\\p{L}\\p{N}])?';
const ADDRESS = new RegExp(`^[\\p{L}\\p{N}!#$%&'*+/=?^_\`{|}~.-]{1,64}@(?:${PART}\\.)+${PART}$`, 'iu');

/** With what people may have copied around it. Limits remember addresses, and with them all that they were cut out of. */
const MOST_LETTERS = 1000;

/**
 * One plain e-mail address in the form that accounts are kept under, else null. Lists, names in front and
 * line breaks are none, so that nobody can add receivers or headers to a mail.
 */
export function plainAddress(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > MOST_LETTERS) return null;
  const address = value.trim().toLowerCase();
  return address.length <= 254 && ADDRESS.test(address) ? address : null;
}

const inPlainLetters = (server: string): string => domainToASCII(server) || server;

/**
 * What is written to "ann+work@" and "ann+home@" comes to Ann, and with many providers also what goes to "a.nn@". Names of
 * servers may have wide letters, which count as the usual ones.
 */
export function mailboxOf(address: string): string {
  const [name = '', server = ''] = address.split('@');
  return `${name.replace(/\+.*|\./g, '')}@${inPlainLetters(server)}`;
}

/** Some browsers make "ann@xn--mnchen-3ya.de" of "ann@münchen.de", which phones leave as it is: as given, and all others. */
export function writingsOf(address: string): string[] {
  const [name = '', server = ''] = address.split('@');
  const plain = inPlainLetters(server);
  return [...new Set([server, plain, domainToUnicode(plain)])].map((each) => `${name}@${each}`);
}

/** For whom nobody has given a name yet. */
export const nameFrom = (address: string): string => address.split('@')[0] ?? '';
