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

/**
 * If it gives back a promise it hears nothing more until that has ended, and then only what is stored by now. Before the
 * answer to a save of its own it hears all the same what was stored before.
 */
export type HearText = (text: string | null, change?: TextChange) => unknown;

/** The drawing as it is stored: all of it is one text. */
export interface BoardText {
  follow(hear: HearText, onRefused: () => void): Stop;
  /** Only if nobody has stored anything else since. */
  replace(known: string | null, next: string): Promise<Replaced>;
}

export function boardTextAt(place: firebase.database.Reference): BoardText {
  let latest: LatestText | undefined;
  return {
    follow(hear, onRefused) {
      const following = new LatestText(hear);
      latest = following;
      const heard = place.on('value', (value) => following.take(value.val()), onRefused);
      return () => {
        place.off('value', heard);
        following.forget();
      };
    },
    async replace(known, next) {
      const change = (stored: string | null) => (stored === known ? next : undefined);
      // Not applied locally: the page shows it already, and a refused save would come back as somebody's change.
      const { committed, snapshot } = await place.transaction(change, undefined, false);
      // Heard later, what stood there before would pass for an answer to this, and bring back what it has deleted.
      latest?.tellNow();
      return { isStored: committed, text: snapshot?.val() ?? null };
    },
  };
}

/** Somebody may change a large board without end: whoever hears of it hears the rest when they are done with the last. */
class LatestText {
  private text: string | null = null;
  private told: string | null | undefined;
  private isNew = false;
  private isHeard = true;

  constructor(private readonly hear: HearText) {}

  take(text: string | null): void {
    this.text = text;
    this.isNew = true;
    if (this.isHeard) void this.tellInTurn();
  }

  tellNow(): unknown {
    if (!this.isNew) return undefined;
    this.isNew = false;
    this.told = this.text;
    return this.hear(this.text);
  }

  forget(): void {
    this.isNew = false;
  }

  private async tellInTurn(): Promise<void> {
    this.isHeard = false;
    // Somebody has put all back: that is no answer to a save which has begun since.
    try {
      while (this.isNew && this.text !== this.told) await this.tellNow();
    } finally {
      this.isHeard = true;
    }
  }
}
