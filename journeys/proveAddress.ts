import { auth } from '@/data/backend';
import { UserModel } from '@/users/models/UserModel';
import type { TestBackend } from './backend';
import { mailedCode } from './people';

/** Whoever is signed in types the code that they were mailed. */
export async function proveAddress(backend: TestBackend): Promise<void> {
  const email = auth().currentUser?.email ?? '';
  await UserModel.sendVerificationCode(email, 'PROVE_EMAIL');
  await UserModel.checkVerificationCode(email, await mailedCode(backend, email), 'PROVE_EMAIL');
  await auth().currentUser?.reload();
  await auth().currentUser?.getIdToken(true);
}
