import type firebase from 'firebase/compat/app';
import type { Stop } from '@/device/types';
import type { BoardNews } from '../rules/boardNews';

export interface Replaced {
  isStored: boolean;
  /** What is stored now. */
  text: string | null;
}

/** Spares the page of a large board to read all of it. */
export interface TextChange {
  since: string | null;
  news: BoardNews;
}

export type HearText = (text: string | null, change?: TextChange) => void;

/** The drawing as it is stored: all of it is one text. */
export interface BoardText {
  follow(hear: HearText, onRefused: () => void): Stop;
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
