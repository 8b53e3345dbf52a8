import { firebaseConfig } from './firebaseConfig';

const HOSTED_STORAGE = 'https://firebasestorage.googleapis.com';

/** Whether the picture or file behind an address lies in our own storage, and so stays there for good. */
export function isOwnAddress(url: string): boolean {
  const { backend = HOSTED_STORAGE, storageBucket } = firebaseConfig(false);
  return url.startsWith(`${backend}/v0/b/${storageBucket}/o/`);
}
