import { randomUUID } from 'node:crypto';
import type { Settings } from '../settings';
import type { Account } from './accounts';
import type { Writer } from './Data';
import type { Database } from './database';
import { digestOf, drawSecret, openTokenSigner } from './tokens';

const MINUTE = 60_000;
const TOKEN_SECONDS = 3600;

/** Good once: "session" opens one in another window, "reset" chooses a new password. */
export const TICKET_LIFETIME = { session: 5 * MINUTE, reset: 60 * MINUTE };

/**
 * Of an account. All end together with its password, while everybody waits: whoever has signed in again and again for some weeks
 * would have a million. Each whiteboard that somebody opens on a phone begins one.
 */
const MOST_SESSIONS = 5000;

export type TicketKind = keyof typeof TICKET_LIFETIME;

export interface Session {
  uid: string;
  idToken: string;
  refreshToken: string;
  seconds: number;
}

export type Proven = Pick<Account, 'uid' | 'tokenRound'>;

export interface SignedIn {
  account: Account;
  /** Milliseconds of the last time that the person proved who they are. */
  since: number;
}

export interface Sessions {
  /**
   * `account`: as it was when the person proved who they are. Null if its sessions were ended since, as by its owner's
   * new password. `since`: go on with an earlier sign-in; without it this is a new one.
   */
  begin(account: Proven, since?: number, asker?: string): Promise<Session | null>;
  /** The refresh token stays the same: tabs share it and may use it at once. */
  refresh(refreshToken: string): Session | null;
  /** Null for a false, ended or revoked ID token. */
  check(idToken: string | undefined): SignedIn | null;
  /** Within the write that gives the reason for it. */
  endAll(uid: string): void;
  /** Only its digest is stored. `by`: who asks for it by a session. */
  createTicket(
    kind: TicketKind,
    account: Pick<Account, 'uid' | 'email'>,
    by?: Pick<Writer, 'demandSession'> & { asker: string },
  ): Promise<string>;
  /**
   * Tells an ended ticket from one that never was, or was used. Who reads the mails of an address gets its account, also if
   * that isn't the one any more that it was then.
   */
  readTicket(kind: TicketKind, ticket: string): { account: Account } | 'ended' | null;
  /**
   * Within the write for which it is good, with all others that were mailed to the same address. False if somebody was faster,
   * or if the address has another account by now.
   */
  takeTicket(kind: TicketKind, ticket: string, uid: string): boolean;
  /** Within the write by which the address is proven: until then anybody may have read one. */
  endResets(address: string): void;
  /** For the device on which somebody has just signed in. */
  markDevice(uid: string): string;
  /**
   * Which device it is, if the person has signed in there with today's password. Whoever knew an earlier one, as by
   * signing up with somebody else's address, may have hundreds of marks, and would guess as often with each.
   */
  markedDevice(uid: string, mark: string | undefined): string | null;
}

/** What sessions need of the accounts. */
interface SessionAccounts {
  get(uid: string): Account | null;
  find(email: string): Account | null;
  noteLogin(uid: string): void;
  /** ID tokens of before are worth nothing from here on. */
  endTokens(uid: string): void;
}

export function openSessions(
  database: Database,
  { project }: Settings,
  now: () => number,
  accounts: SessionAccounts,
): Sessions {
  const { sql } = database;
  sql.exec(`
    CREATE TABLE IF NOT EXISTS refresh_tokens (digest TEXT PRIMARY KEY, uid TEXT NOT NULL, since INTEGER NOT NULL) WITHOUT ROWID;
    DROP INDEX IF EXISTS refresh_tokens_uid;
    CREATE INDEX IF NOT EXISTS refresh_tokens_age ON refresh_tokens (uid, since);
    CREATE TABLE IF NOT EXISTS tickets (
      digest TEXT PRIMARY KEY, kind TEXT NOT NULL, uid TEXT NOT NULL, email TEXT NOT NULL, ends INTEGER NOT NULL
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS tickets_uid ON tickets (uid);
    CREATE INDEX IF NOT EXISTS tickets_email ON tickets (email);
    CREATE INDEX IF NOT EXISTS tickets_ends ON tickets (ends);`);
  const signer = openTokenSigner(database);
  const storeRefresh = sql.prepare('INSERT INTO refresh_tokens VALUES (?, ?, ?)');
  const findRefresh = sql.prepare('SELECT uid, since FROM refresh_tokens WHERE digest = ?');
  const dropRefresh = sql.prepare('DELETE FROM refresh_tokens WHERE uid = ?');
  // A few at a time, also where an earlier version has left very many. Pages that a phone has opened are the first to go.
  const dropOldest = sql.prepare(`
    DELETE FROM refresh_tokens WHERE digest IN
      (SELECT digest FROM refresh_tokens WHERE uid = ?1 ORDER BY since
       LIMIT max(0, min(100, (SELECT count(*) + 1 FROM refresh_tokens WHERE uid = ?1) - ${MOST_SESSIONS})))`);
  const storeTicket = sql.prepare('INSERT INTO tickets VALUES (?, ?, ?, ?, ?)');
  const findTicket = sql.prepare('SELECT uid, email, ends FROM tickets WHERE digest = ? AND kind = ?');
  const dropTicket = sql.prepare('DELETE FROM tickets WHERE digest = ?');
  const dropSessions = sql.prepare("DELETE FROM tickets WHERE uid = ? AND kind = 'session'");
  const dropResets = sql.prepare("DELETE FROM tickets WHERE email = ? AND kind = 'reset'");
  // Strangers may have left very many, and all wait for a write.
  const dropOldTickets = sql.prepare(
    'DELETE FROM tickets WHERE digest IN (SELECT digest FROM tickets WHERE ends < ? ORDER BY ends LIMIT 100)',
  );

  /**
   * Without the name, which the client asks for: whoever had signed up with somebody's address may have left a long one, and many
   * a proxy takes no header of 8 kB.
   */
  const idTokenOf = ({ uid, email, isVerified, tokenRound }: Account, since: number) => {
    const seconds = Math.floor(now() / 1000);
    return signer.sign({
      iss: `https://securetoken.google.com/${project}`,
      aud: project,
      sub: uid,
      user_id: uid,
      iat: seconds,
      exp: seconds + TOKEN_SECONDS,
      auth_time: Math.floor(since / 1000),
      email,
      email_verified: isVerified,
      round: tokenRound,
      firebase: { sign_in_provider: 'password', identities: { email: [email] } },
    });
  };

  const findOpened = (kind: TicketKind, ticket: string) => {
    const stored = findTicket.get(digestOf(ticket), kind) as { uid: string; email: string; ends: number } | undefined;
    const account = stored && (kind === 'reset' ? accounts.find(stored.email) : accounts.get(stored.uid));
    return stored && account?.email === stored.email ? { account, ends: stored.ends } : null;
  };

  return {
    begin({ uid, tokenRound }, since, asker) {
      return database.writeSoon(() => {
        const account = accounts.get(uid);
        if (account?.tokenRound !== tokenRound) return null;
        if (since === undefined) accounts.noteLogin(uid);
        const { secret, digest } = drawSecret();
        const start = since ?? now();
        dropOldest.run(uid);
        storeRefresh.run(digest, uid, start);
        return { uid, idToken: idTokenOf(account, start), refreshToken: secret, seconds: TOKEN_SECONDS };
      }, asker);
    },
    refresh(refreshToken) {
      const stored = findRefresh.get(digestOf(refreshToken)) as { uid: string; since: number } | undefined;
      const account = stored && accounts.get(stored.uid);
      if (!account) return null;
      return { uid: account.uid, idToken: idTokenOf(account, stored.since), refreshToken, seconds: TOKEN_SECONDS };
    },
    check(idToken) {
      const claims = idToken ? signer.read(idToken) : null;
      if (!claims || Number(claims.exp) * 1000 <= now()) return null;
      const account = accounts.get(String(claims.sub));
      if (!account || account.tokenRound !== claims.round) return null;
      return { account, since: Number(claims.auth_time) * 1000 };
    },
    endAll(uid) {
      database.write(() => {
        accounts.endTokens(uid);
        dropRefresh.run(uid);
        dropSessions.run(uid);
        const account = accounts.get(uid);
        // Or whoever has signed up with somebody's address would end the mails by which its owner gets it back.
        if (account?.isVerified) dropResets.run(account.email);
      });
    },
    async createTicket(kind, { uid, email }, by) {
      const { secret, digest } = drawSecret();
      await database.writeSoon(() => {
        by?.demandSession();
        // Kept a day longer, so that a late click is told "too late" and not "unknown".
        dropOldTickets.run(now() - 24 * 60 * MINUTE);
        storeTicket.run(digest, kind, uid, email, now() + TICKET_LIFETIME[kind]);
      }, by?.asker);
      return secret;
    },
    readTicket(kind, ticket) {
      const found = findOpened(kind, ticket);
      return found && (found.ends > now() ? { account: found.account } : 'ended');
    },
    takeTicket(kind, ticket, uid) {
      // Who came in time may have waited for their turn since.
      const account = findOpened(kind, ticket)?.account;
      if (account?.uid !== uid) return false;
      if (kind === 'session') dropTicket.run(digestOf(ticket));
      else dropResets.run(account.email);
      return true;
    },
    endResets: (address) => void dropResets.run(address),
    markDevice: (uid) => signer.sign({ device: randomUUID(), of: uid, round: accounts.get(uid)?.tokenRound }),
    markedDevice(uid, mark) {
      const claims = mark ? signer.read(mark) : null;
      // Earlier versions named no round.
      const isOfNow = (claims?.round ?? 0) === accounts.get(uid)?.tokenRound;
      return claims?.of === uid && isOfNow ? String(claims.device) : null;
    },
  };
}
