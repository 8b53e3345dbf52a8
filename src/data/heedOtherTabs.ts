import type { Persistence } from 'firebase/auth';

/** What the client asks of the place where it keeps the person. The package's types don't have it. */
interface Place {
  _get(key: string): Promise<unknown>;
  _set(key: string, person: unknown): Promise<void>;
  _remove(key: string): Promise<void>;
  _addListener(key: string, hear: () => void): void;
}

const uidOf = (person: unknown) => (person as { uid?: string } | null)?.uid;

/**
 * The client keeps its person again whenever it has asked for them, as when the page opens and about once an hour. They may have
 * signed out in another tab by then, of which a page that "Back" shows as it was left has heard nothing: whoever is at the
 * browser now would be in their account.
 */
export function heedOtherTabs(place: Persistence): Persistence {
  class Heeding extends (place as unknown as new () => Place) {
    /** Whom the client takes for signed in. */
    private known: string | undefined;
    private hear = () => {};

    override async _get(key: string): Promise<unknown> {
      const person = await super._get(key);
      this.known ??= uidOf(person);
      return person;
    }
    override async _set(key: string, person: unknown): Promise<void> {
      const uid = uidOf(person);
      const isGone = !!uid && uid === this.known && uidOf(await super._get(key)) !== uid;
      // Not awaited: the client goes on only after this one has ended.
      if (isGone) return void this.hear();
      await super._set(key, person);
      this.known = uid;
    }
    /** Also when the backend has ended their session: whoever has signed in since stays signed in. */
    override async _remove(key: string): Promise<void> {
      const kept = uidOf(await super._get(key));
      const isOthers = !!kept && kept !== this.known;
      this.known = undefined;
      if (!isOthers) await super._remove(key);
    }
    override _addListener(key: string, hear: () => void): void {
      this.hear = hear;
      super._addListener(key, hear);
    }
  }
  return Heeding as unknown as Persistence;
}
