import type { Caller, Find, Look } from './caller';
import { sharedFolders } from './people';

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
  look: Look;
  find: Find;
  /** What is drawn on a folder's whiteboard, as text. */
  drawing: (folderId: string) => string;
}

/**
 * Names with a random part can't be guessed: whoever knows one was shown it, on a public board for instance. Older
 * ones are made of the moment and the uploader, so only those are told who work where the object lies.
 */
export function mayReadObjectData(caller: Caller, { name, uploader, look, find, drawing }: StoredName): boolean {
  if (uuid.test(name)) return true;
  if (!caller || !uploader || caller.uid === uploader || !guessable.test(name)) return !!caller;
  const isNamedIn = (id: string) =>
    drawing(id).includes(name) ||
    ['task', 'diary', 'images'].some((items) => JSON.stringify(find(`goals/${id}/${items}`)).includes(name));
  // Who pinned it to a vision board may have left the folder since. Of tasks and notes anybody can say who wrote them.
  const isPinnedIn = (id: string) =>
    find(`goals/${id}/images`, 'userId', uploader).some((picture) => JSON.stringify(picture).includes(name));
  return (
    sharedFolders(look, find, caller.uid, uploader).some(isNamedIn) ||
    sharedFolders(look, find, caller.uid, caller.uid).some(isPinnedIn)
  );
}
