import { auth, firestore } from '@/data/backend';

/** Two records, the person's own first. Nobody waits for them, and a failure keeps nobody from anything. */
export async function enrollInNewsLetter(uid: string, firstName: string): Promise<void> {
  try {
    await firestore().doc(`users/${uid}`).update({ isEnrolledInNewsLetter: true });
    await firestore().doc(`contacts/${uid}`).set({ email: auth().currentUser?.email, id: uid, first_name: firstName });
  } catch {
    // They can join again from the news of the next version.
  }
}
