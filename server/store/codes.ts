import { randomInt } from 'node:crypto';
import type { Change, Data, Reads } from './Data';
import { digestOf, drawSecret } from './tokens';

export const CODE_LIFETIME = 10 * 60_000;

/** For somebody who only wants to book a time, which has nothing to do with accounts. */
export const VISITOR = 'visitor';

/** Whose code it is: a person's, by their uid, a visitor's, or null for somebody who signs up. */
export type CodeAsker = string | null;

/** In `backend_codes`, which no client may read. */
interface CodeRecord {
  code: string;
  askedBy: CodeAsker;
  /** The last time. */
  mailedAt: number;
  ends: number;
  /** Of those that came within its time: how many since one was typed. */
  mails?: number;
}

/** Beside the code, so that it stays when somebody else asks for another one. */
interface ProofRecord {
  /** The person's uid, the digest of a ticket, or nobody's yet, who has to type another code. */
  prover: string | null;
  /** The first of two that have to be typed. It isn't the second as well, though other networks may still have it. */
  typed?: string;
  ends: number;
}

export interface CodeRequest {
  address: string;
  asker: CodeAsker;
  /** From where it was asked for. */
  network: string;
}

/**
 * The newest code for the address, whoever has asked for it, and the caller's own, which nobody else can replace. A
 * visitor's stands apart: strangers may ask for one at any time, and it opens no account.
 */
const pathsOf = ({ address, asker, network }: CodeRequest) => {
  const place = asker === VISITOR ? `${VISITOR} ${address}` : address;
  return [place, `${place} ${hasAccount(asker) ? asker : network}`].map((each) => `backend_codes/${digestOf(each)}`);
};
const proofPathOf = (address: string, asker: CodeAsker) =>
  `backend_codes/${digestOf(`proof ${asker === VISITOR ? VISITOR : ''} ${address}`)}`;

export interface CodeWish extends CodeRequest {
  /** So many have been typed that not even the right one counts. */
  isUsedUp: boolean;
}

/** Stored together with the mail that tells it. */
export async function codeFor(change: Change, request: CodeWish, now: number): Promise<string> {
  const paths = pathsOf(request);
  const stored = (await Promise.all(paths.map((path) => change.read(path)))) as (CodeRecord | null)[];
  const isGood = (each: CodeRecord | null) => !!each?.code && each.askedBy === request.asker && each.ends > now;
  // Mails that come late come together, also those asked for on another device, and people type what stands in any of them.
  const last = request.isUsedUp ? null : stored.findLast(isGood);
  // No zero in front: the app compares codes as numbers.
  const code = last?.code ?? String(randomInt(100_000, 1_000_000));
  const record = { code, askedBy: request.asker, mailedAt: now, ends: now + CODE_LIFETIME } satisfies CodeRecord;
  const mailsSince = (each?: CodeRecord | null) => (each && each.ends > now && each.mails) || 0;
  for (const [at, path] of paths.entries()) change.set(path, { ...record, mails: mailsSince(stored[at]) + 1 });
  return code;
}

/** For how long a mail may be on its way: many servers take none from strangers at the first time. */
const LATEST = 60 * 60_000;

/**
 * For who is mailed no more for a while: the last one is all that they have, and may have come only now. Whether they were mailed
 * one themself.
 */
export async function renewCode(data: Data, request: CodeRequest, now: number): Promise<boolean> {
  let counts = false;
  for (const path of pathsOf(request)) {
    const code = (await data.read(path)) as CodeRecord | null;
    const isOver = Number(code?.ends) <= now;
    counts = !!code && (!isOver || code.mailedAt > now - LATEST);
    // Written once in a while: anybody may ask thousands of times.
    if (counts && isOver) await data.change(async (change) => change.merge(path, { ends: now + CODE_LIFETIME }));
  }
  return counts;
}

interface Prover {
  address: string;
  asker: CodeAsker;
  now: number;
}

const hasAccount = (asker: CodeAsker): asker is string => asker !== null && asker !== VISITOR;

interface Checked {
  isValid: boolean;
  /** How many mails the person has asked for until they typed it; none if they type it again. */
  mails?: number;
  /** Tells who typed the code from all others who know the address, where no account does. */
  ticket?: string;
}

export async function hasCode(data: Reads, request: CodeRequest, now: number): Promise<boolean> {
  const stored = await Promise.all(pathsOf(request).map((path) => data.read(path)));
  return stored.some((code) => Number(code?.ends) > now);
}

interface CheckRequest extends CodeRequest {
  code: unknown;
  /** Earlier apps don't say what a code is for. It is for whom it was asked for, then, and not for who is signed in. */
  isForAsker: boolean;
  /** Else a right one is answered like a wrong one, and opens the way for the next: nobody guesses two. */
  isOneEnough: boolean;
  now: number;
}

/** How often somebody may try is the caller's to limit: a code that ends by wrong tries would end by those of others. */
export function checkCode(data: Data, request: CheckRequest): Promise<Checked> {
  const { code, address, asker, isForAsker, isOneEnough, now } = request;
  // Who waits for their own code may type the one that somebody else has had mailed to them.
  const isRight = (stored: CodeRecord | null): stored is CodeRecord =>
    !!stored &&
    stored.ends > now &&
    (stored.askedBy === null || stored.askedBy === asker) &&
    Number(stored.code) === Number(code);
  return data.change(async (change) => {
    const paths = pathsOf(request);
    const stored = (await Promise.all(paths.map((path) => change.read(path)))) as (CodeRecord | null)[];
    const found = stored.find(isRight);
    if (!found) return { isValid: false };
    const whose = isForAsker ? asker : found.askedBy;
    const place = proofPathOf(address, whose);
    const { secret, digest } = drawSecret();
    const ends = now + CODE_LIFETIME;
    const proof = (await change.read(place)) as ProofRecord | null;
    const isOpen = Number(proof?.ends) > now;
    if (!isOneEnough && (!isOpen || proof?.typed === found.code)) {
      for (const path of paths) change.remove(path);
      change.set(place, { prover: null, typed: found.code, ends } satisfies ProofRecord);
      return { isValid: false };
    }
    const prover = hasAccount(whose) ? whose : digest;
    change.set(place, { prover, ends } satisfies ProofRecord);
    const isFirst = !isOpen || !proof?.prover;
    // Their own, and not those that others have sent there.
    const mails = (isFirst && stored[1]?.mails) || 0;
    if (mails) change.merge(paths[1] as string, { mails: 0 });
    return hasAccount(whose) ? { isValid: true, mails } : { isValid: true, mails, ticket: secret };
  });
}

/** Whether this very person has lately typed a code that was mailed to the address. */
export async function isProven(
  data: Reads,
  { address, asker, ticket, now }: Prover & { ticket?: unknown },
): Promise<boolean> {
  const proof = (await data.read(proofPathOf(address, asker))) as ProofRecord | null;
  if (!proof || proof.ends <= now) return false;
  return proof.prover === (hasAccount(asker) ? asker : digestOf(String(ticket)));
}
