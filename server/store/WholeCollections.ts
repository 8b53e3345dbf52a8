import { getHeapStatistics } from 'node:v8';
import { KeptOrders } from './KeptOrders';
import { nextPortion } from './nextPortion';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';
import type { Sliced } from './slices';

/** Every document of a collection. */
export class WholeCollection {
  readonly documents = new Map<string, StoredDocument>();
  readonly orders = new KeptOrders(this);
  weight = EMPTY;
  private known: readonly StoredDocument[] | undefined;

  /** As they stand now. Each search keeps it while others write, and all members of a folder may search there at once. */
  get all(): readonly StoredDocument[] {
    this.known ??= [...this.documents.values()];
    return this.known;
  }

  set(id: string, document: StoredDocument | null): void {
    this.known = undefined;
    const former = this.documents.get(id);
    this.weight += (document?.weight ?? 0) - (former?.weight ?? 0);
    if (document) this.documents.set(id, document);
    else this.documents.delete(id);
    this.orders.noteChange(id, (former ?? document)?.weight ?? 0);
  }
}

const EMPTY = 500;
const MEGABYTE = 1024 * 1024;
/** Of a small machine's memory they take little: what is made of their texts takes six times as much. */
const ROOM = getHeapStatistics().heap_size_limit / 16;
/** By the weights of their documents. */
const MOST_IN_MEMORY = Math.min(120 * MEGABYTE, Math.max(24 * MEGABYTE, ROOM));
/** A board of ten thousand cards has that much. */
const BOARD = 20 * MEGABYTE;
/**
 * Anybody who has its link may fill a folder with twice as much. If that were read and taken apart anew for each of its members,
 * a few dozen who open their apps would wait until these give up.
 */
const MOST_OF_ONE = Math.max(BOARD, MOST_IN_MEMORY / 2);

/** The collections that were searched last, in memory as long as there is room. */
export class WholeCollections {
  /** Null: too large for it. */
  private readonly kept = new Recent<WholeCollection | null>(MOST_IN_MEMORY, (whole) => whole?.weight ?? EMPTY);
  /** Those that aren't whole yet, and up to which id they have been read. */
  private readonly reading = new Map<string, { whole: WholeCollection; last: string; size: number }>();
  /** How many searches go on there. */
  private readonly readers = new Map<string, number>();

  /** `readBehind`: some documents behind an id, none at the end. */
  constructor(private readonly readBehind: (place: string, last: string, most: number) => StoredDocument[]) {}

  /** Undefined: it has to be read first. */
  get(place: string): WholeCollection | null | undefined {
    return this.kept.get(place);
  }

  /** Null: it is too large. All who ask for the same one read it together. */
  *read(place: string): Sliced<WholeCollection | null> {
    this.countReader(place, 1);
    try {
      return yield* this.readOn(place);
    } finally {
      this.countReader(place, -1);
    }
  }

  /** What all have given up who asked for it would stay for ever, and somebody has thousands of large collections. */
  private countReader(place: string, by: 1 | -1): void {
    const readers = (this.readers.get(place) ?? 0) + by;
    this.readers.set(place, readers);
    if (readers) return;
    this.readers.delete(place);
    this.reading.delete(place);
  }

  private *readOn(place: string): Sliced<WholeCollection | null> {
    for (;;) {
      const known = this.kept.get(place);
      if (known !== undefined) return known;
      const { whole, last, size } = this.reading.get(place) ?? {
        whole: new WholeCollection(),
        last: '',
        size: nextPortion(),
      };
      const some = this.readBehind(place, last, size);
      for (const document of some) whole.set(document.id, document);
      if (!some.length || whole.weight > MOST_OF_ONE) {
        this.reading.delete(place);
        this.keep(place, whole);
      } else {
        this.reading.set(place, { whole, last: some.at(-1)?.id ?? last, size: nextPortion(size) });
        // Whoever has dozens of large ones searched at once, for next to nothing, would fill the memory. All who read this one hold
        // it together: if each waited for a place of their own, colleagues would read it one after the other, each anew.
        yield Math.min(whole.weight, BOARD) / (this.readers.get(place) ?? 1);
      }
    }
  }

  /** False: the collection isn't in memory. */
  remember(place: string, id: string, document: StoredDocument | null): boolean {
    this.reading.get(place)?.whole.set(id, document);
    const whole = this.kept.get(place);
    if (!whole) return false;
    whole.set(id, document);
    this.keep(place, whole);
    return true;
  }

  private keep(place: string, whole: WholeCollection): void {
    this.kept.set(place, whole.weight > MOST_OF_ONE ? null : whole);
  }
}
