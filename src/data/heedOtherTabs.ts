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
 * The client first asks whether whom it finds is still signed in, and then keeps them once more, also when the page is left
 * meanwhile. They may have signed out in another tab by then: whoever came next would be in their account.
 */
export function heedOtherTabs(place: Persistence): Persistence {
  class Heeding extends (place as unknown as new () => Place) {
    private isAsking = true;
    private found: string | undefined;
    private hear = () => {};

    override async _get(key: string): Promise<unknown> {
      const person = await super._get(key);
      if (this.isAsking) this.found ??= uidOf(person);
      return person;
    }
    override async _set(key: string, person: unknown): Promise<void> {
      const { isAsking, found } = this;
      this.isAsking = false;
      const isGone = isAsking && !!found && found === uidOf(person) && uidOf(await super._get(key)) !== found;
      if (isGone) this.hear();
      else await super._set(key, person);
    }
    override _remove(key: string): Promise<void> {
      this.isAsking = false;
      return super._remove(key);
    }
    override _addListener(key: string, hear: () => void): void {
      this.hear = hear;
      super._addListener(key, hear);
    }
  }
  return Heeding as unknown as Persistence;
}
