import type { Caller } from './caller';

const uuid = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/i;

/** `uploader` is who stored an object under that name already. */
export function mayUpload(caller: Caller, name: string, uploader: string | null): boolean {
  return caller !== null && /^[\w-]{1,200}$/.test(name) && (uploader === null || uploader === caller.uid);
}

/** Names with a random part can't be guessed: whoever knows one was shown it, on a public board for instance. */
export function mayReadObjectData(caller: Caller, name: string): boolean {
  return caller !== null || uuid.test(name);
}
