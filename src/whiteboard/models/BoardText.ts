import type firebase from 'firebase/compat/app';
import type { Stop } from '@/device/types';

export interface Replaced {
  isStored: boolean;
  /** What is stored now. */
  text: string | null;
}

/** The drawing as it is stored: all of it is one text. */
export interface BoardText {
  follow(hear: (text: string | null) => void, onRefused: () => void): Stop;
  /** Only if nobody has stored anything else since. */
  replace(known: string | null, next: string): Promise<Replaced>;
}

export const boardTextAt = (place: firebase.database.Reference): BoardText => ({
  follow(hear, onRefused) {
    const heard = place.on('value', (value) => hear(value.val()), onRefused);
    return () => place.off('value', heard);
  },
  async replace(known, next) {
    const change = (stored: string | null) => (stored === known ? next : undefined);
    // Not applied locally: the page shows it already, and a refused save would come back as somebody's change.
    const { committed, snapshot } = await place.transaction(change, undefined, false);
    return { isStored: committed, text: snapshot?.val() ?? null };
  },
});
