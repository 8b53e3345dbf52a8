import { auth, firestore } from '@/data/backend';
import { report, reported } from '@/report';
import type { AccountProblem } from '../rules/accountProblem';
import { returnPath } from '../rules/returnPath';
import { patiently, performSignup, problemIn, signIn } from './accounts';
import { proveHuman } from './emailCodes';
import { makeFirstFolder } from './firstFolder';

/** This tab shows a folder to somebody who isn't signed in. */
const GUEST_KEY = 'IS_GUEST_MODE';
const WELCOME_KEY = 'SHOW_WELCOME';

async function askBotCheck(): Promise<AccountProblem | null> {
  try {
    await proveHuman();
    return null;
  } catch (error) {
    report(error, 'proving a human');
    return 'offline';
  }
}

/** Signs in and loads the page that waited for it, else the home page. Back doesn't lead to the sign-in page again. */
export async function signInOnWeb(
  email: string,
  password: string,
  from: string | null = null,
): Promise<AccountProblem | null> {
  const problem = (await askBotCheck()) ?? (await signIn(email, password));
  if (problem) return problem;
  // The stamp must be out before this page goes; a failed one keeps nobody from their day.
  const me = firestore().doc(`users/${auth().currentUser?.uid}`);
  await patiently(me.update({ webLoginTime: Date.now() }));
  sessionStorage.removeItem(GUEST_KEY);
  const waiting = localStorage.getItem('REF');
  localStorage.removeItem('REF');
  location.replace(returnPath(waiting ?? from, location.origin) ?? '/home');
  return null;
}

/** Makes the account with a first folder, and begins anew on the home page, as its user. */
export async function registerOnWeb(email: string, password: string, name: string): Promise<AccountProblem | null> {
  const answer = await performSignup(email, password, name);
  if ('problem' in answer) return answer.problem;
  // All of it, however long it takes: the next page would know nothing of what this one hasn't sent.
  await makeFirstFolder(false);
  await firestore().waitForPendingWrites().catch(reported('sending a new account'));
  sessionStorage.removeItem(GUEST_KEY);
  sessionStorage.setItem(WELCOME_KEY, 'TRUE');
  location.replace('/home');
  return null;
}

/** With the code of a reset mail. */
export async function setNewPassword(code: string, password: string): Promise<AccountProblem | null> {
  const problem = await askBotCheck();
  if (problem) return problem;
  try {
    await auth().confirmPasswordReset(code, password);
    return null;
  } catch (error) {
    return problemIn(error);
  }
}

/** Whether this page is the first one after a registration. True once. */
export function isFirstPage(): boolean {
  const isFirst = sessionStorage.getItem(WELCOME_KEY) === 'TRUE';
  sessionStorage.removeItem(WELCOME_KEY);
  return isFirst;
}
