import type { Caller } from './caller';

/** A moment and a person: within a second there are only a thousand. */
const guessable = /(^|_)\d{13}_[A-Za-z0-9]+$/;
const uuid = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/i;

/** `uploader` is who stored an object under that name already. */
export function mayUpload(caller: Caller, name: string, uploader: string | null): boolean {
  return caller !== null && /^[\w-]{1,200}$/.test(name) && (uploader === null || uploader === caller.uid);
}

export interface StoredName {
  name: string;
  uploader: string | null;
  /** Whether its address stands where the person works. */
  isShownTo: (uid: string) => Promise<boolean>;
}

/**
 * Names with a random part can't be guessed: whoever knows one was shown it, on a public board for instance. Older
 * ones are made of the moment and the uploader, so only those are told who work where the object lies.
 */
export async function mayReadObjectData(caller: Caller, { name, uploader, isShownTo }: StoredName): Promise<boolean> {
  if (uuid.test(name)) return true;
  if (!caller || !uploader || caller.uid === uploader || !guessable.test(name)) return !!caller;
  return isShownTo(caller.uid);
}
