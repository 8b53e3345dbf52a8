import { Ntrans } from '@/translations/Ntrans';
import type { AccountProblem } from '../rules/accountProblem';

/** What a person reads when an account could not be made or opened. */
export function accountWords(problem: AccountProblem): string {
  const t = Ntrans.getAll();
  switch (problem) {
    case 'taken':
      return 'There is already an account for this email address. Log in, or use "Forgot password?" to regain access.';
    case 'badEmail':
      return Ntrans.getT(t.pls_enter_valid_email);
    case 'weakPassword':
      return Ntrans.getT(t.password_must_be_char);
    // Which of the two is wrong is nobody's business.
    case 'noAccount':
    case 'wrongPassword':
      return Ntrans.getT(t.invalid_credentials);
    case 'offline':
      return "Norim can't be reached. Check your connection and try again.";
    case 'tooOften':
      return 'Too many attempts. Wait a few minutes, then try again.';
    default:
      return Ntrans.getT(t.error_occurred_try_again);
  }
}
