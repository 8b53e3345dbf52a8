import type firebase from 'firebase/compat/app';

type Documents = firebase.firestore.Firestore;

/** Until then a page that was left may still have something to do, or be looked at again. */
const RESTS_AFTER_MS = 5000;

let documents: Documents | null = null;
let isResting = false;
let timer: ReturnType<typeof setTimeout> | undefined;

async function rest(client: Documents): Promise<void> {
  timer = undefined;
  await client.waitForPendingWrites();
  if (timer || !document.hidden) return;
  isResting = true;
  await client.disableNetwork();
}

/**
 * A browser has six connections to a host for all its tabs, and a page that listens keeps one. Those that nobody sees
 * leave theirs to the others; what they missed they hear when they are looked at again.
 */
export function restUnseen(client: Documents): void {
  documents = client;
  isResting = false;
  document.addEventListener('visibilitychange', keepLine);
  keepLine();
}

/** Also for what an unseen page reads and writes. */
export function keepLine(): void {
  const client = documents;
  if (!client) return;
  clearTimeout(timer);
  timer = undefined;
  // Both reject only when another client has taken this one's place.
  if (isResting) client.enableNetwork().catch(() => {});
  isResting = false;
  if (document.hidden) timer = setTimeout(() => void rest(client).catch(() => {}), RESTS_AFTER_MS);
}

export const isLineResting = (): boolean => isResting;
