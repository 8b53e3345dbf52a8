import { randomInt } from 'node:crypto';
import type { Data, Reads } from './Data';
import { digestOf, drawSecret } from './tokens';

const TEN_MINUTES = 10 * 60_000;
const TRIES = 5;

/** For somebody who only wants to book a time, which has nothing to do with accounts. */
export const VISITOR = 'visitor';

/** Whose code it is: a person's, by their uid, a visitor's, or null for somebody who signs up. */
export type CodeAsker = string | null;

/** In `backend_codes`, which no client may read. */
interface CodeRecord {
  digest: string;
  askedBy: CodeAsker;
  ends: number;
  triesLeft: number;
}

/** Beside the code, so that it stays when somebody else asks for another one. */
interface ProofRecord {
  /** The person's uid, or the digest of a ticket. */
  prover: string;
  ends: number;
}

/** A visitor's code stands apart: strangers may ask for one at any time, and it opens no account. */
const pathOf = (address: string, asker: CodeAsker) =>
  `backend_codes/${digestOf(asker === VISITOR ? `${VISITOR} ${address}` : address)}`;
const proofPathOf = (address: string, asker: CodeAsker) =>
  `backend_codes/${digestOf(`proof ${asker === VISITOR ? VISITOR : ''} ${address}`)}`;
const digestFor = (address: string, code: unknown) => digestOf(`${address} ${Number(code)}`);

/** A new code for the address and the document that keeps it, to be stored together with the mail. */
export function drawCode(address: string, askedBy: CodeAsker, now: number) {
  // No zero in front: the app compares codes as numbers.
  const code = String(randomInt(100_000, 1_000_000));
  const record = {
    digest: digestFor(address, code),
    askedBy,
    ends: now + TEN_MINUTES,
    triesLeft: TRIES,
  } satisfies CodeRecord;
  return { code, path: pathOf(address, askedBy), record };
}

interface Prover {
  address: string;
  asker: CodeAsker;
  now: number;
}

const hasAccount = (asker: CodeAsker): asker is string => asker !== null && asker !== VISITOR;

interface Checked {
  isValid: boolean;
  /** Tells who typed the code from all others who know the address, where no account does. */
  ticket?: string;
}

export function checkCode(data: Data, { code, address, asker, now }: Prover & { code: unknown }): Promise<Checked> {
  return data.change(async (change) => {
    const path = pathOf(address, asker);
    const stored = (await change.read(path)) as CodeRecord | null;
    if (!stored || stored.ends <= now || stored.triesLeft < 1) return { isValid: false };
    // Who waits for their own code may type the one that somebody else has had mailed to them.
    if (stored.askedBy !== null && stored.askedBy !== asker) return { isValid: false };
    if (stored.digest !== digestFor(address, code)) {
      change.merge(path, { triesLeft: stored.triesLeft - 1 });
      return { isValid: false };
    }
    const { secret, digest } = drawSecret();
    const prover = hasAccount(asker) ? asker : digest;
    change.set(proofPathOf(address, asker), { prover, ends: now + TEN_MINUTES } satisfies ProofRecord);
    return hasAccount(asker) ? { isValid: true } : { isValid: true, ticket: secret };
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
