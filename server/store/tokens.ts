import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Database } from './database';

export type Claims = Record<string, unknown>;

/** Signs and reads ID tokens. The key is drawn once for each data folder, so restarts log nobody out. */
export interface TokenSigner {
  sign(claims: Claims): string;
  /** Null if the signature is not ours; the time is the caller's to check. */
  read(token: string): Claims | null;
}

/** Letters, of ten thousand tokens: far more people than use one machine at a time. With long addresses they take several times as much. */
const MOST_LETTERS = 10_000_000;

const HEADER = encode({ alg: 'HS256', typ: 'JWT' });

export function openTokenSigner({ sql }: Database): TokenSigner {
  sql.exec('CREATE TABLE IF NOT EXISTS signing_key (id INTEGER PRIMARY KEY CHECK (id = 1), value TEXT NOT NULL)');
  sql.prepare('INSERT OR IGNORE INTO signing_key VALUES (1, ?)').run(randomBytes(32).toString('base64url'));
  const { value } = sql.prepare('SELECT value FROM signing_key').get() as { value: string };
  const key = Buffer.from(value, 'base64url');
  /** Streams ask again with each thing that they tell. */
  const known = new Map<string, Claims>();
  let letters = 0;
  const signatureOf = (content: string) => createHmac('sha256', key).update(content).digest('base64url');

  return {
    sign(claims) {
      const content = `${HEADER}.${encode(claims)}`;
      return `${content}.${signatureOf(content)}`;
    },
    read(token) {
      const earlier = known.get(token);
      if (earlier) return earlier;
      const [header, claims = '', signature = '', ...rest] = token.split('.', 4);
      if (header !== HEADER || rest.length) return null;
      // As texts: whatever else stands there would make endless ones of one token, and each is kept.
      const given = Buffer.from(signature);
      const right = Buffer.from(signatureOf(`${header}.${claims}`));
      if (given.length !== right.length || !timingSafeEqual(given, right)) return null;
      if (letters > MOST_LETTERS) {
        known.clear();
        letters = 0;
      }
      letters += token.length;
      known.set(token, JSON.parse(Buffer.from(claims, 'base64url').toString('utf8')));
      return known.get(token) ?? null;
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
