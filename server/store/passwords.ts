import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const options: ScryptOptions = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 };

/** "{salt}.{hash}". The work is done beside the event loop: other people's requests don't wait for it. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${(await digest(password, salt)).toString('base64url')}`;
}

export async function isPasswordOf(stored: string, password: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split('.').map((part) => Buffer.from(part, 'base64url'));
  const given = await digest(password, salt as Buffer);
  return given.length === hash.length && timingSafeEqual(given, hash as Buffer);
}

/** Of the four threads that also read all files: many sign-ups at once must leave some of them free. */
const MOST_AT_ONCE = 2;
let working = 0;
const waiting: (() => void)[] = [];

async function digest(password: string, salt: Buffer): Promise<Buffer> {
  if (working < MOST_AT_ONCE) working++;
  else await new Promise<void>((start) => waiting.push(start));
  try {
    return await promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)(
      password.normalize('NFKC'),
      salt,
      32,
      options,
    );
  } finally {
    // The next one takes over this one's place.
    const next = waiting.shift();
    if (next) next();
    else working--;
  }
}
