import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const options: ScryptOptions = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 };

/**
 * "{salt}.{hash}". The work is done beside the event loop: other people's requests don't wait for it. `whose`: the
 * account or address, for which one is worked on at a time.
 */
export async function hashPassword(password: string, whose: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${(await digest(password, salt, whose)).toString('base64url')}`;
}

export async function isPasswordOf(stored: string, password: string, whose: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split('.').map((part) => Buffer.from(part, 'base64url'));
  const given = await digest(password, salt as Buffer, whose);
  return given.length === hash.length && timingSafeEqual(given, hash as Buffer);
}

/** Of the four threads that also read all files: many sign-ups at once must leave some of them free. */
const MOST_AT_ONCE = 2;
const working = new Set<string>();
/** Who waits stands in a line of their own, so that many of one account keep nobody else from signing in. */
const lines = new Map<string, (() => void)[]>();

function startNext(): void {
  for (const [whose, line] of lines) {
    if (working.size >= MOST_AT_ONCE) return;
    if (working.has(whose)) continue;
    working.add(whose);
    line.shift()?.();
    // Behind all others.
    lines.delete(whose);
    if (line.length) lines.set(whose, line);
  }
}

async function digest(password: string, salt: Buffer, whose: string): Promise<Buffer> {
  await new Promise<void>((start) => {
    const line = lines.get(whose);
    if (line) line.push(start);
    else lines.set(whose, [start]);
    startNext();
  });
  try {
    return await promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)(
      password.normalize('NFKC'),
      salt,
      32,
      options,
    );
  } finally {
    working.delete(whose);
    startNext();
  }
}
