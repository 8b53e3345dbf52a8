import { isServerFull } from '@/data/rules/refusals';

/** Why an account could not be made or opened, as far as a person can do something about it. */
export type AccountProblem =
  | 'taken'
  /** Somebody has invited this address: with a mailed code they may choose a password. */
  | 'invited'
  | 'badEmail'
  | 'weakPassword'
  | 'wrongPassword'
  | 'noAccount'
  | 'offline'
  | 'tooOften'
  | 'full'
  | 'other';

const PROBLEMS: Record<string, AccountProblem> = {
  'auth/email-already-in-use': 'taken',
  'auth/invited-prove-address': 'invited',
  'auth/invalid-email': 'badEmail',
  'auth/missing-email': 'badEmail',
  'auth/weak-password': 'weakPassword',
  'auth/wrong-password': 'wrongPassword',
  'auth/user-not-found': 'noAccount',
  'auth/invalid-credential': 'wrongPassword',
  'auth/missing-password': 'wrongPassword',
  'auth/network-request-failed': 'offline',
  'auth/too-many-requests': 'tooOften',
  'functions/resource-exhausted': 'tooOften',
};

export function accountProblem(error: unknown): AccountProblem {
  const { code = '', status } = (error ?? {}) as { code?: string; status?: number };
  if (status === 429) return 'tooOften';
  return isServerFull(error) ? 'full' : (PROBLEMS[code] ?? 'other');
}

/** What the backend says where no more codes are mailed for a while, to who was mailed one. */
export const LAST_CODE_COUNTS = 'Too many of these. The last code still counts';

/**
 * For the code that people are about to type. The last one may only be late: the form for it opens all the same, and says so to
 * whoever asks there for another one. Rejects for who was mailed none: all in one network may have used up what goes out.
 */
export const orLastCode = (sending: Promise<unknown>): Promise<unknown> =>
  sending.catch((error) => {
    if (!String((error as Error).message).includes(LAST_CODE_COUNTS)) throw error;
  });
