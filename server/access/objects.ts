import type { Caller } from './caller';

/**
 * Foretold by a moment and a person, as within a second there are only a thousand, or by any other id of the same phone: of
 * what the engines of phones draw, one tells all that follow.
 */
const guessable = /(^|_)(\d{13}_[A-Za-z0-9]+|[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12})$/i;
/** Its name also says how long it lasts. */
const video = /\d__\d+__\d+__[0-9a-f-]{36}$/i;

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
 * Records hold addresses with a token, which open a file for everybody. But of a video they hold only that of its still
 * picture: whoever was shown this asks for the video by its name, on a public board also signed out.
 */
export async function mayReadObjectData(caller: Caller, { name, uploader, isShownTo }: StoredName): Promise<boolean> {
  // Also who has the address of what is gone hears that.
  if (video.test(name) || uploader === null) return true;
  if (!caller || !uploader || caller.uid === uploader || !guessable.test(name)) return !!caller;
  return isShownTo(caller.uid);
}
