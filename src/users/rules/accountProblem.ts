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

/**
 * For the code that people are about to type. Where no more mails go out for a while that of the last one still counts, and it may
 * only be late: the form for it opens all the same, and says so to whoever asks there for another one.
 */
export const orLastCode = (sending: Promise<unknown>): Promise<unknown> =>
  sending.catch((error) => {
    if (accountProblem(error) !== 'tooOften') throw error;
  });
