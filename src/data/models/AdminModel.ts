import type { RoutineTemplateRecord } from '@/habits/records';
import { store } from '@/store/store';
import { firestore, signedInUser } from '../backend';

async function readList<T>(document: string, field: string): Promise<T[]> {
  return (await firestore().doc(`ADMIN/${document}`).get()).get(field) || [];
}

/** What the operators maintain. All reject when it can't be read. */
export class AdminModel {
  static getGoalTemplates = () => readList<string>('GOAL_TEMPLATES', 'goalTemplates');
  static getRoutineTemplates = () => readList<RoutineTemplateRecord>('ROUTINE_TEMPLATES', 'routineTemplates');
  static getTemplateAdmins = () => readList<string>('TEMPLATES_ADMINS', 'emails');

  /** None while offline: there the list of the app itself serves. */
  static async getRoutineIcons(): Promise<readonly string[]> {
    return store.isOffline ? [] : readList('ROUTINE_ICONS', 'icons');
  }

  /** By the account as the backend has checked it: anybody can write any address into their own record. */
  static async amITemplateAdmin(): Promise<boolean> {
    const account = await signedInUser();
    if (!account) return false;
    const [{ claims }, user, emails] = await Promise.all([
      account.getIdTokenResult(),
      firestore().doc(`users/${account.uid}`).get(),
      AdminModel.getTemplateAdmins(),
    ]);
    return user.get('isAdmin') === true || (claims.email_verified === true && emails.includes(claims.email));
  }
}
