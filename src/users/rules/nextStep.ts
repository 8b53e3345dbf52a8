type StepAfterAccount = 'allowNotifications' | 'chooseLooks';
export type NextStep = StepAfterAccount | 'language' | 'entry' | 'home';

interface Arrival {
  isSignupInProgress: boolean;
  isSignedIn: boolean;
  /** A demo account asks for a real one. */
  isExplicitSignup: boolean;
  isIphone: boolean;
}

/** Only iPhones ask whether they may send notifications; the others go on with the appearance. */
export const stepAfterAccount = (isIphone: boolean): StepAfterAccount =>
  isIphone ? 'allowNotifications' : 'chooseLooks';

/** Where somebody goes who opens the phone app, signs in or out, or steps back during sign-up. */
export function nextStep({ isSignupInProgress, isSignedIn, isExplicitSignup, isIphone }: Arrival): NextStep {
  if (isSignupInProgress && isSignedIn) return stepAfterAccount(isIphone);
  if (isExplicitSignup) return 'entry';
  return isSignedIn ? 'home' : 'language';
}
