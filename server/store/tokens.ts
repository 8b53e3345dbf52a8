import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Database } from './database';

export type Claims = Record<string, unknown>;

/** Signs and reads ID tokens. The key is drawn once for each data folder, so restarts log nobody out. */
export interface TokenSigner {
  sign(claims: Claims): string;
  /** Null if the signature is not ours; the time is the caller's to check. */
  read(token: string): Claims | null;
}

const HEADER = encode({ alg: 'HS256', typ: 'JWT' });

export function openTokenSigner({ sql }: Database): TokenSigner {
  sql.exec('CREATE TABLE IF NOT EXISTS signing_key (id INTEGER PRIMARY KEY CHECK (id = 1), value TEXT NOT NULL)');
  sql.prepare('INSERT OR IGNORE INTO signing_key VALUES (1, ?)').run(randomBytes(32).toString('base64url'));
  const { value } = sql.prepare('SELECT value FROM signing_key').get() as { value: string };
  const key = Buffer.from(value, 'base64url');
  const signatureOf = (content: string) => createHmac('sha256', key).update(content).digest();

  return {
    sign(claims) {
      const content = `${HEADER}.${encode(claims)}`;
      return `${content}.${signatureOf(content).toString('base64url')}`;
    },
    read(token) {
      const [header, claims = '', signature = '', ...rest] = token.split('.');
      if (header !== HEADER || rest.length) return null;
      const given = Buffer.from(signature, 'base64url');
      const right = signatureOf(`${header}.${claims}`);
      if (given.length !== right.length || !timingSafeEqual(given, right)) return null;
      return JSON.parse(Buffer.from(claims, 'base64url').toString('utf8'));
    },
  };
}

/** A secret that fits into an address, and what is stored of it. */
export function drawSecret(): { secret: string; digest: string } {
  const secret = randomBytes(32).toString('base64url');
  return { secret, digest: digestOf(secret) };
}

export const digestOf = (secret: string): string => createHash('sha256').update(secret).digest('base64url');

function encode(value: Claims): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}
