import { randomInt } from 'node:crypto';
import type { Data, Reads } from './Data';
import { digestOf } from './tokens';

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
  provenUntil: number;
}

/** A visitor's code stands apart: strangers may ask for one at any time, and it opens no account. */
const pathOf = (address: string, asker: CodeAsker) =>
  `backend_codes/${digestOf(asker === VISITOR ? `${VISITOR} ${address}` : address)}`;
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
    provenUntil: 0,
  } satisfies CodeRecord;
  return { code, path: pathOf(address, askedBy), record };
}

interface Answer {
  address: string;
  code: unknown;
  asker: CodeAsker;
  now: number;
}

export function checkCode(data: Data, { address, code, asker, now }: Answer): Promise<boolean> {
  return data.change(async (change) => {
    const path = pathOf(address, asker);
    const stored = (await change.read(path)) as CodeRecord | null;
    if (!stored || stored.ends <= now || stored.triesLeft < 1) return false;
    // Who waits for their own code may type the one that somebody else has had mailed to them.
    if (stored.askedBy !== null && stored.askedBy !== asker) return false;
    const isRight = stored.digest === digestFor(address, code);
    if (!isRight) change.merge(path, { triesLeft: stored.triesLeft - 1 });
    else if (!stored.provenUntil) change.merge(path, { provenUntil: now + TEN_MINUTES });
    return isRight;
  });
}

/** Whether a code for an account with the address was checked lately. With `uid`: one that this person asked for. */
export async function isProven(data: Reads, address: string, now: number, uid?: string): Promise<boolean> {
  const stored = (await data.read(pathOf(address, uid ?? null))) as CodeRecord | null;
  return !!stored && stored.provenUntil > now && (uid === undefined || stored.askedBy === uid);
}
