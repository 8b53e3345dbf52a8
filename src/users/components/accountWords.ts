import { Ntrans } from '@/translations/Ntrans';
import { type AccountProblem, accountProblem } from '../rules/accountProblem';

/** What a person reads when an account could not be made or opened. */
export function accountWords(problem: AccountProblem): string {
  const t = Ntrans.getAll();
  const words = {
    taken: t.email_is_taken_desc,
    invited: t.invited_create_account,
    badEmail: t.pls_enter_valid_email,
    weakPassword: t.password_must_be_char,
    // Which of the two is wrong is nobody's business.
    noAccount: t.invalid_credentials,
    wrongPassword: t.invalid_credentials,
    offline: t.norim_not_reached,
    tooOften: t.too_many_attempts,
    full: t.server_is_full,
    other: t.error_occurred_try_again,
  } satisfies Record<AccountProblem, string>;
  return Ntrans.getT(words[problem]);
}

/** When no code or link was mailed. */
export const unsentWords = (problem: AccountProblem): string =>
  problem === 'tooOften' ? Ntrans.getT(Ntrans.getAll().no_more_mails) : accountWords(problem);

export const noCodeWords = (error: unknown): string =>
  unsentWords(accountProblem(error) === 'tooOften' ? 'tooOften' : 'offline');
