import { invalid } from './DocumentError';
import type { StoredDocument } from './StoredDocument';
import { nextTurn, SLICE, type Sliced } from './slices';

type Result = (StoredDocument | null)[] | null;

/** Who holds more letters than this needs a place. So some large results can't fill the memory, nor delay small ones. */
const PLACES = [
  { beyond: 256 * 1024, free: 30, waiting: [] as (() => void)[] },
  { beyond: 5_000_000, free: 3, waiting: [] as (() => void)[] },
];
/** A channel gives up clients for whom much more is waiting, and they would ask again for ever. */
const MOST_LETTERS = 50_000_000;

/** What is held in memory for one request until it is answered. Of all large ones in this process only a few are. */
export class HeldResult {
  private letters = 0;
  /** So many of the `PLACES` it has. */
  private taken = 0;
  private coming: Promise<void> | null = null;
  private isOver = false;

  /** A search that grows large while there is no place begins anew later: nobody holds what they have found, and waits. */
  async find<T extends Result>(begin: () => Sliced<T>): Promise<T> {
    let search = begin();
    for (let start = performance.now(); ; ) {
      const { done, value } = search.next();
      const letters = this.letters + (done ? lettersOf(value) : (value ?? 0));
      if (letters > MOST_LETTERS) throw invalid('The result is too large. Ask for it in pages.');
      const place = this.placeFor(letters);
      if (place) {
        search.return(null as T);
        await place;
        search = begin();
      } else if (done) {
        this.letters = letters;
        return value;
      }
      if (!place && performance.now() - start < SLICE) continue;
      await nextTurn();
      start = performance.now();
    }
  }

  letGo(): void {
    this.isOver = true;
    for (const place of PLACES.slice(0, this.taken)) pass(place);
    this.taken = 0;
  }

  /** Null: it needs none, or has it now. Several searches of one request wait for the same. */
  private placeFor(letters: number): Promise<void> | null {
    for (let place = PLACES[this.taken]; place && letters > place.beyond && !this.isOver; place = PLACES[this.taken]) {
      if (this.coming) return this.coming;
      if (place.free) {
        place.free -= 1;
        this.taken += 1;
      } else this.coming = this.waitFor(place);
    }
    return null;
  }

  private async waitFor(place: (typeof PLACES)[number]): Promise<void> {
    await new Promise<void>((goOn) => place.waiting.push(goOn));
    this.coming = null;
    // What asked for it may have failed meanwhile.
    if (this.isOver) pass(place);
    else this.taken += 1;
  }
}

function pass(place: (typeof PLACES)[number]): void {
  const next = place.waiting.shift();
  if (next) next();
  else place.free += 1;
}

const lettersOf = (result: Result) => result?.reduce((sum, document) => sum + (document?.text.length ?? 0), 0) ?? 0;
