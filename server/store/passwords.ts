import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { Refusal } from '../Refusal';
import { askerIn, FairLine } from './FairLine';

const options: ScryptOptions = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 };

/** For whom one is worked on after the other. */
export interface Asker {
  /** The account or address. */
  whose: string;
  network?: string;
}

/** "{salt}.{hash}". The work is done beside the event loop: other people's requests don't wait for it. */
export async function hashPassword(password: string, asker: Asker): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${(await digest(password, salt, asker)).toString('base64url')}`;
}

/**
 * Milliseconds. Browsers give up then, and people try again: where a whole office signs in on a slow machine, it would only
 * look at what nobody waits for any more, and nobody got in.
 */
const PATIENCE = 30_000;

export async function isPasswordOf(stored: string, password: string, asker: Asker): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split('.').map((part) => Buffer.from(part, 'base64url'));
  const given = await digest(password, salt as Buffer, asker, PATIENCE);
  return given.length === hash.length && timingSafeEqual(given, hash as Buffer);
}

/** Of the four threads that also read all files: many sign-ups at once must leave some of them free. */
const MOST_AT_ONCE = 2;
const working = new Set<string>();
/**
 * Many of one account keep nobody else from signing in. Each takes long, and anybody may try some for each colleague: so the
 * first of an account comes before all further ones.
 */
const line = new FairLine<{ whose: string; start(): void }>(1);

function startNext(): void {
  while (working.size < MOST_AT_ONCE) {
    const next = line.next(({ whose }) => !working.has(whose));
    if (!next) return;
    working.add(next.whose);
    next.start();
  }
}

/**
 * Letters. Phones and browsers may write the same sign in two ways. To put thousands of accents on one letter into their order
 * takes seconds, and nobody types as many.
 */
const MOST_TYPED = 1000;

async function digest(
  password: string,
  salt: Buffer,
  { whose, network = '' }: Asker,
  patience = Number.POSITIVE_INFINITY,
): Promise<Buffer> {
  const end = performance.now() + patience;
  await new Promise<void>((start) => {
    line.add(askerIn(network, whose), { whose, start });
    startNext();
  });
  try {
    if (performance.now() > end) throw new Refusal(429, 'Too many sign in at once. Please try again');
    return await promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)(
      password.length > MOST_TYPED ? password : password.normalize('NFKC'),
      salt,
      32,
      options,
    );
  } finally {
    working.delete(whose);
    startNext();
  }
}
