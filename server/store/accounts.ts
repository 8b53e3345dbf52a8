import { randomUUID } from 'node:crypto';
import { Refusal } from '../Refusal';
import type { Settings } from '../settings';
import { plainAddress, writingsOf } from './address';
import type { Writer } from './Data';
import type { Database } from './database';
import { allIn } from './FairLine';
import { type Asker, hashPassword, isPasswordOf } from './passwords';
import { openSessions, type Sessions } from './sessions';

export interface Account {
  uid: string;
  email: string;
  name: string | null;
  photo: string | null;
  /** The address was proven by a code or a used reset link. */
  isVerified: boolean;
  createdAt: number;
  /** 0: nobody has signed in yet; somebody else opened the account. */
  lastLoginAt: number;
  /** Raised when all sessions end: ID tokens of an earlier round are worth nothing. */
  tokenRound: number;
}

export interface NewAccount {
  email: string;
  /** Without one the person chooses it by a reset mail. */
  password?: string;
  name?: string;
  isVerified?: boolean;
  /** From where it is opened. */
  network?: string;
  /** Who opens it for somebody else: anybody may do so all day, and what it takes of the disk is theirs. */
  asker?: string;
}

export interface Accounts {
  get(uid: string): Account | null;
  /** Trims, and takes any letter case. */
  find(email: unknown): Account | null;
  /** Null when the address has an account already, which stays as it is. */
  create(account: NewAccount): Promise<Account | null>;
  /** Takes as long where there is no such account. */
  isPassword(uid: string | undefined, password: string, asker?: Asker): Promise<boolean>;
  /**
   * Gives it as it is from then on. Null when another account has the new address, or when this one isn't any more as it
   * `was` when somebody proved something: its sessions have ended, or it has another address by now. `together`: is stored
   * with it, or refuses it. A password may wait for long until it is stored: what allows it has to be asked there.
   */
  change(
    uid: string,
    changes: AccountChanges,
    was?: { tokenRound?: number; email?: string; network?: string },
    together?: () => void,
  ): Promise<Account | null>;
  /** For what takes its time: whoever has got their account back meanwhile is alone in it. */
  writerOf(uid: string): Writer;
  /**
   * With its sessions. `together`: is stored with it, or refuses it. `next`: the uid of an account that its address has from then
   * on, for whoever reads its mails; who signs up with it is asked for a code. False: it had gone already.
   */
  remove(uid: string, together?: () => void, next?: string): Promise<boolean>;
  sessions: Sessions;
}

interface AccountChanges extends Partial<Pick<Account, 'email' | 'name' | 'photo' | 'isVerified'>> {
  /** Ends all sessions. */
  password?: string;
  /** Was opened by an invitation to the new address, and goes. */
  insteadOf?: string;
}

interface Row extends Omit<Account, 'isVerified'> {
  isVerified: number;
}

export const newUid = () => randomUUID().replaceAll('-', '').slice(0, 28);

/** No password has it. */
const NOBODYS = '.';

/** Far more than use one machine's backend at a time. */
const MOST_KNOWN = 10_000;

const FIELDS = 'uid, email, name, photo, isVerified, createdAt, lastLoginAt, tokenRound';

export function openAccounts(database: Database, settings: Settings, now: () => number): Accounts {
  const { sql } = database;
  sql.exec(`CREATE TABLE IF NOT EXISTS accounts (
    uid TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT, photo TEXT, isVerified INTEGER NOT NULL,
    createdAt INTEGER NOT NULL, lastLoginAt INTEGER NOT NULL, tokenRound INTEGER NOT NULL,
    password TEXT
  ) WITHOUT ROWID`);
  const byUid = sql.prepare(`SELECT ${FIELDS} FROM accounts WHERE uid = ?`);
  const byEmail = sql.prepare(`SELECT ${FIELDS} FROM accounts WHERE email = ?`);
  const insert = sql.prepare('INSERT INTO accounts VALUES (?, ?, ?, NULL, ?, ?, ?, 0, ?)');
  const update = sql.prepare('UPDATE accounts SET email = ?, name = ?, photo = ?, isVerified = ? WHERE uid = ?');
  const passwordOf = sql.prepare('SELECT password FROM accounts WHERE uid = ?');
  const storePassword = sql.prepare('UPDATE accounts SET password = ?, lastLoginAt = ? WHERE uid = ?');
  const storeLogin = sql.prepare('UPDATE accounts SET lastLoginAt = ? WHERE uid = ?');
  const nextRound = sql.prepare('UPDATE accounts SET tokenRound = tokenRound + 1 WHERE uid = ?');
  const remove = sql.prepare('DELETE FROM accounts WHERE uid = ?');

  const read = (row: unknown): Account | null => {
    if (!row) return null;
    const { uid, email, name, photo, isVerified, createdAt, lastLoginAt, tokenRound } = row as Row;
    return { uid, email, name, photo, isVerified: !!isVerified, createdAt, lastLoginAt, tokenRound };
  };
  /** Every call asks for its account. Each write to one goes through `write`, which forgets it. */
  const known = new Map<string, Account>();
  const get = (uid: string) => {
    const account = known.get(uid) ?? read(byUid.get(uid));
    if (known.size >= MOST_KNOWN) known.clear();
    if (account) known.set(uid, account);
    return account;
  };
  const write = <T>(uid: string, work: () => T): T => {
    const forget = () => void known.delete(uid);
    database.ifUndone(forget);
    const result = work();
    forget();
    return result;
  };
  const storedPassword = (uid: string) => (passwordOf.get(uid) as { password: string | null } | undefined)?.password;
  const find = (email: unknown) => {
    const address = plainAddress(email);
    const found = address ? writingsOf(address).map((each) => byEmail.get(each)) : [];
    return read(found.find(Boolean));
  };
  const sessions = openSessions(database, settings, now, {
    get,
    find,
    noteLogin: (uid) => write(uid, () => storeLogin.run(now(), uid)),
    endTokens: (uid) => write(uid, () => nextRound.run(uid)),
  });

  return {
    get,
    find,
    sessions,
    async create({ email, password, name = null, isVerified = false, network, asker: opener }) {
      const address = plainAddress(email);
      if (!address) throw new Error('An account needs an e-mail address');
      // All newcomers of a network stand in one line, or those who have an account there would wait for each of them.
      const asker = { whose: `newcomers ${network}`, network };
      const hash = password === undefined ? null : await hashPassword(password, asker);
      const uid = newUid();
      return database.writeSoon(
        () => {
          // Somebody else may have been faster, with the address in another writing.
          if (find(address)) return null;
          // Strangers would else fill the last room, which people need to sign in.
          database.demandRoom();
          // Whoever has chosen a password is in it from now on, also while their session waits for its turn.
          insert.run(uid, address, name, Number(isVerified), now(), hash ? now() : 0, hash);
          if (isVerified) sessions.endResets(address);
          return get(uid);
        },
        opener ?? (network && allIn(network)),
      );
    },
    async isPassword(uid, password, asker = { whose: uid ?? '' }) {
      const stored = uid === undefined ? null : storedPassword(uid);
      const isRight = await isPasswordOf(stored ?? NOBODYS, password, asker);
      // It may have been replaced while this one was looked at.
      return isRight && !!uid && !!stored && storedPassword(uid) === stored;
    },
    async change(uid, { password, insteadOf, ...changes }, was = {}, together = () => {}) {
      const hash = password === undefined ? null : await hashPassword(password, { whose: uid, network: was.network });
      const store = () => {
        const account = get(uid);
        if (!account || account.tokenRound !== (was.tokenRound ?? account.tokenRound)) return false;
        // The same change may come twice.
        if (was.email !== undefined && ![was.email, changes.email].includes(account.email)) return false;
        const { email, name, photo, isVerified } = { ...account, ...changes };
        const address = plainAddress(email);
        const other = address === account.email ? null : find(address);
        if (!address || (other && (other.uid !== insteadOf || other.lastLoginAt))) return false;
        together();
        if (other) write(other.uid, () => remove.run(other.uid));
        update.run(address, name, photo, Number(isVerified), uid);
        if (hash) {
          // An account that somebody else has opened is theirs from now on, as a new one is.
          storePassword.run(hash, now(), uid);
          sessions.endAll(uid);
        }
        if (isVerified && !(account.isVerified && account.email === address)) sessions.endResets(address);
        return true;
      };
      return database.writeSoon(() => (write(uid, store) ? get(uid) : null));
    },
    writerOf(uid) {
      const roundNow = () => get(uid)?.tokenRound;
      const round = roundNow();
      return {
        uid,
        demandSession() {
          if (roundNow() !== round) throw new Refusal(401, 'The session has ended');
        },
      };
    },
    remove(uid, together, next) {
      const store = () => {
        const account = get(uid);
        if (!account) return false;
        together?.();
        sessions.endAll(uid);
        remove.run(uid);
        if (next) insert.run(next, account.email, null, 0, now(), 0, null);
        return true;
      };
      return database.writeSoon(() => write(uid, store));
    },
  };
}
