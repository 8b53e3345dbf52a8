import type { StoredDocument } from './StoredDocument';
import { doneBy, inSlices, nextTurn, type Sliced } from './slices';

type Result = (StoredDocument | null)[] | null;

/** Nobody has to wait for a place with less. */
const FREE = { letters: 256 * 1024, milliseconds: 10 };
/** They share one processor: more of them at once would end no sooner, and only take more memory. */
const MOST_AT_ONCE = 3;

let held = 0;
const waiting: (() => void)[] = [];

/** What an answer holds in memory until it is sent. Of all large ones in this process only a few are held at once. */
export class HeldResult {
  private hasPlace = false;

  /** A search that turns out to be large while there is no place begins anew later: nobody holds anything and waits. */
  async find<T extends Result>(begin: () => Sliced<T>): Promise<T> {
    const found = this.findNow(begin());
    if (found && 'result' in found) return found.result;
    if (!found) {
      await new Promise<void>((goOn) => waiting.push(goOn));
      this.hasPlace = true;
    }
    await nextTurn();
    return inSlices(found?.search ?? begin());
  }

  letGo(): void {
    if (!this.hasPlace) return;
    this.hasPlace = false;
    const next = waiting.shift();
    if (next) next();
    else held -= 1;
  }

  private findNow<T extends Result>(search: Sliced<T>): { result: T } | { search: Sliced<T> } | null {
    const done = doneBy(performance.now() + FREE.milliseconds, search);
    if (done && (this.hasPlace || lettersOf(done.result) <= FREE.letters)) return done;
    if (!this.hasPlace && held === MOST_AT_ONCE) {
      search.return(null as T);
      return null;
    }
    if (!this.hasPlace) held += 1;
    this.hasPlace = true;
    return done ?? { search };
  }
}

const lettersOf = (result: Result) => result?.reduce((sum, document) => sum + (document?.text.length ?? 0), 0) ?? 0;
