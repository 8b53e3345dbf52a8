import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';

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

function digest(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((done, fail) => {
    scrypt(password.normalize('NFKC'), salt, 32, options, (error, hash) => (error ? fail(error) : done(hash)));
  });
}
