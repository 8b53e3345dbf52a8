import { randomInt } from 'node:crypto';
import type { Change, Data, Reads } from './Data';
import { digestOf, drawSecret } from './tokens';

export const CODE_LIFETIME = 10 * 60_000;

/** For somebody who only wants to book a time, which has nothing to do with accounts. */
export const VISITOR = 'visitor';

/** Whose code it is: a person's, by their uid, a visitor's, or null for somebody who signs up. */
export type CodeAsker = string | null;

/** Digits. People type the usual ones at a glance, and somebody with many networks could try some in each. */
const USUAL = 6;
/** Nobody guesses such a code, so it counts however many others were tried. */
const LONG = 12;
const isLongCode = ({ code }: Pick<CodeRecord, 'code'>) => code.length === LONG;

/** No zero in front: the app compares codes as numbers. */
const drawCode = (digits: number) => String(randomInt(10 ** (digits - 1), 10 ** digits));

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
  /** The person's uid, or the digest of a ticket. */
  prover: string;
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
  /** So many were tried, or mailed there, that no usual one counts any more. */
  isLong: boolean;
  /** So many have been typed that not even the right one counts. */
  isUsedUp: boolean;
}

/** Stored together with the mail that tells it. */
export async function codeFor(change: Change, request: CodeWish, now: number): Promise<string> {
  const paths = pathsOf(request);
  const stored = (await Promise.all(paths.map((path) => change.read(path)))) as (CodeRecord | null)[];
  const isUsual = ({ askedBy }: CodeRecord) => !request.isLong && !request.isUsedUp && askedBy === request.asker;
  const isGood = (each: CodeRecord | null) => !!each && each.ends > now && (isLongCode(each) || isUsual(each));
  // Mails that come late come together, also those asked for on another device, and people type what stands in any of them.
  const code = stored.findLast(isGood)?.code ?? drawCode(request.isLong ? LONG : USUAL);
  const mailsSince = (each?: CodeRecord | null) => (each && each.ends > now && each.mails) || 0;
  for (const [at, path] of paths.entries()) {
    // A long one may be the last that is mailed there for a while, whoever has asked for it.
    const isForAll = at === 0 && isLongCode({ code }) && hasAccount(request.asker);
    const askedBy = isForAll ? null : request.asker;
    const mails = mailsSince(stored[at]) + 1;
    change.set(path, { code, askedBy, mailedAt: now, ends: now + CODE_LIFETIME, mails } satisfies CodeRecord);
  }
  return code;
}

/** For how long a mail may be on its way: many servers take none from strangers at the first time. */
const LATEST = 60 * 60_000;

/**
 * For who is mailed no more for a while: the last one is all that they have, and may have come only now. Whether they have one that
 * counts: a long one also if others have had it mailed to them.
 */
export async function renewCode(
  data: Data,
  { isLong, ...request }: Omit<CodeWish, 'isUsedUp'>,
  now: number,
): Promise<boolean> {
  const [, own] = pathsOf(request);
  let hasCode = false;
  for (const path of pathsOf(request)) {
    const code = (await data.read(path)) as CodeRecord | null;
    const isOver = Number(code?.ends) <= now;
    if (!code || (isOver && code.mailedAt <= now - LATEST)) continue;
    hasCode ||= isLongCode(code) || (path === own && !isLong);
    // Written once in a while: anybody may ask thousands of times.
    if (isOver) await data.change(async (change) => change.merge(path, { ends: now + CODE_LIFETIME }));
  }
  return hasCode;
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
  /** Else only a long one counts. */
  isUsualEnough: boolean;
  now: number;
}

/** How often somebody may try is the caller's to limit: a code that ends by wrong tries would end by those of others. */
export function checkCode(data: Data, request: CheckRequest): Promise<Checked> {
  const { code, address, asker, isForAsker, isUsualEnough, now } = request;
  // Who waits for their own code may type the one that somebody else has had mailed to them.
  const isRight = (stored: CodeRecord | null): stored is CodeRecord =>
    !!stored &&
    stored.ends > now &&
    (isUsualEnough || isLongCode(stored)) &&
    (stored.askedBy === null || stored.askedBy === asker) &&
    Number(stored.code) === Number(code);
  return data.change(async (change) => {
    const paths = pathsOf(request);
    const stored = (await Promise.all(paths.map((path) => change.read(path)))) as (CodeRecord | null)[];
    const found = stored.findLast(isRight);
    if (!found) return { isValid: false };
    const whose = isForAsker ? asker : found.askedBy;
    const place = proofPathOf(address, whose);
    const { secret, digest } = drawSecret();
    const ends = now + CODE_LIFETIME;
    const proof = (await change.read(place)) as ProofRecord | null;
    const isOpen = Number(proof?.ends) > now;
    const prover = hasAccount(whose) ? whose : digest;
    change.set(place, { prover, ends } satisfies ProofRecord);
    // Their own, and not those that others have sent there.
    const mails = (!isOpen && stored[1]?.mails) || 0;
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
