import { countFirst } from '@/data/rules/lists';
import { beginningOf } from './beginnings';
import { placesOf } from './listenerPlaces';
import { emptyWeight, StoredDocument } from './StoredDocument';
import { TextsOnDisk } from './TextsOnDisk';

/** By the weights of documents. All searches that go on keep no more of earlier states together. */
const MOST_IN_MEMORY = 32 * 1024 * 1024;
/**
 * What comes when half of that is taken lies on the disk. Else somebody who changes a few large documents all the time,
 * with requests of a few bytes, would have everybody's longer searches begin anew for ever.
 */
const MOST_ON_DISK = 256 * 1024 * 1024;
/** Short documents that are looked at until others come in between. */
const PORTION = 100;

interface Earlier {
  /** In memory. */
  weight: number;
  /** Wherever it lies. */
  size: number;
  read(): StoredDocument | null;
  letGo?(): void;
}

/** Not beside what reads from the disk: functions that are made together hold all that one of them needs. */
const inMemory = ({ unread, weight }: StoredDocument): Earlier => ({ weight, size: weight, read: () => unread });

/** As a copy, or all of a long text would stay with it. */
const signOf = ({ path, fields }: StoredDocument, by: string): StoredDocument =>
  new StoredDocument(path, '', 0, 0, null, fields[by] ? { [by]: structuredClone(beginningOf(fields[by])) } : {});

/** What the documents of a place were before each change, since the oldest search began that goes on there. */
class EarlierStates {
  readonly moments = new Set<Moment>();
  /** In their order, by their numbers. */
  readonly changes = new Map<number, { path: string; before: Earlier }>();
  /** The numbers of each document's changes. */
  private readonly numbers = new Map<string, number[]>();
  next = 0;
  weight = 0;
  size = 0;
  private latestBegin = 0;

  begin(): number {
    this.latestBegin = this.next;
    return this.next;
  }

  note(path: string, keep: () => Earlier): void {
    const numbers = this.numbers.get(path);
    // Whoever began since then would have seen that change.
    if ((numbers?.at(-1) ?? -1) >= this.latestBegin) return;
    if (numbers) numbers.push(this.next);
    else this.numbers.set(path, [this.next]);
    const before = keep();
    this.changes.set(this.next, { path, before });
    this.next += 1;
    this.weight += before.weight;
    this.size += before.size;
  }

  firstSince(begin: number, path: string): number | undefined {
    const numbers = this.numbers.get(path);
    return numbers?.[countBefore(begin, numbers)];
  }

  /** Those that nobody asks for any more. */
  forgetBefore(begin: number): void {
    const paths = new Set<string>();
    for (const [number, { path, before }] of this.changes) {
      if (number >= begin) break;
      this.changes.delete(number);
      this.weight -= before.weight;
      this.size -= before.size;
      before.letGo?.();
      paths.add(path);
    }
    for (const path of paths) {
      const numbers = this.numbers.get(path) ?? [];
      numbers.splice(0, countBefore(begin, numbers));
      if (!numbers.length) this.numbers.delete(path);
    }
  }
}

/** Somebody may have changed one document a hundred thousand times, and it is asked for each of these. */
const countBefore = (begin: number, numbers: number[]): number => countFirst(numbers, (number) => number < begin);

/** How all documents of a place were when a search began, whatever is written while it lets others in between. */
export class Moment {
  /** The number of the first change since then. */
  began: number;
  /** Too much was written meanwhile to keep it: the search has to begin anew. */
  isLost = false;

  constructor(
    private readonly states: EarlierStates,
    readonly end: () => void,
  ) {
    this.began = states.begin();
  }

  beginAnew(): void {
    this.began = this.states.begin();
  }

  /** Of all that was written since then at this place. */
  changedPaths(): string[] {
    const paths: string[] = [];
    for (let number = this.began; number < this.states.next; number++) {
      const changed = this.states.changes.get(number);
      if (changed) paths.push(changed.path);
    }
    return paths;
  }

  isChanged(path: string): boolean {
    return this.states.firstSince(this.began, path) !== undefined;
  }

  /** Null: it wasn't there. Undefined: it is as it was. */
  get(path: string): StoredDocument | null | undefined {
    const number = this.states.firstSince(this.began, path);
    return number === undefined ? undefined : this.states.changes.get(number)?.before.read();
  }

  /**
   * `documents` are read bit by bit as they are now, by `compare`. They come as they were, in the same order. Null: others may
   * come in between. Somebody may have changed a hundred of the longest meanwhile, and dozens of searches would each read all
   * of these at once, and keep them. So only what `compare` looks at, the field `by`, is kept until it is their turn.
   */
  *restore(
    documents: Iterable<StoredDocument>,
    compare: (a: StoredDocument, b: StoredDocument) => number,
    isWanted: (document: StoredDocument) => boolean,
    by = '',
  ): Iterable<StoredDocument | null> {
    const { states, began } = this;
    /** They are to come between the others. */
    const changed: { sign: StoredDocument; before: Earlier }[] = [];
    let noted = began;
    let last: StoredDocument | undefined;
    const isToCome = (document: StoredDocument) => isWanted(document) && !(last && compare(document, last) <= 0);
    function* noteChanges(): Iterable<null> {
      if (noted === states.next) return;
      for (; noted < states.next; noted++) {
        const noticed = states.changes.get(noted);
        if (!noticed || states.firstSince(began, noticed.path) !== noted) continue;
        const before = noticed.before.read();
        if (before && isToCome(before)) changed.push({ sign: signOf(before, by), before: noticed.before });
        if (before?.isLong || noted % PORTION === 0) yield null;
      }
      changed.sort((a, b) => compare(a.sign, b.sign));
    }
    function* changedUntil(document?: StoredDocument): Iterable<StoredDocument | null> {
      for (;;) {
        yield* noteChanges();
        const [next] = changed;
        if (!next || (document && compare(next.sign, document) > 0)) return;
        changed.shift();
        last = next.sign;
        yield next.before.read();
      }
    }
    for (const document of documents) {
      yield* changedUntil(document);
      if (!this.isChanged(document.path)) {
        last = document;
        yield document;
      } else if (document.isLong) yield null;
    }
    yield* changedUntil();
  }
}

/** Of all searches that go on. Those at one place have their memory in common, and hear of nothing elsewhere. */
export class Moments {
  private readonly places = new Map<string, EarlierStates>();
  private weight = 0;
  private readonly texts: TextsOnDisk;

  constructor(folder: string) {
    this.texts = new TextsOnDisk(folder);
  }

  begin(place: string): Moment {
    const states = this.places.get(place) ?? new EarlierStates();
    this.places.set(place, states);
    const moment: Moment = new Moment(states, () => this.end(place, states, moment));
    states.moments.add(moment);
    return moment;
  }

  noteChange(path: string, before: StoredDocument | null): void {
    if (!this.places.size) return;
    for (const place of placesOf(path)) {
      const states = this.places.get(place);
      if (states) this.count(states, () => states.note(path, () => this.keep(path, before)));
    }
    if (this.weight > MOST_IN_MEMORY || this.texts.size > MOST_ON_DISK) this.letGoOfLargest();
  }

  private keep(path: string, before: StoredDocument | null): Earlier {
    const empty = emptyWeight(path);
    if (!before) return { weight: empty, size: empty, read: () => null };
    const { text, weight, created, updated, writer } = before;
    if (this.weight < MOST_IN_MEMORY / 2 || weight < 2 * empty) return inMemory(before);
    try {
      const { read, letGo } = this.texts.keep(text);
      return {
        weight: empty,
        size: weight,
        read: () => new StoredDocument(path, read(), created, updated, writer),
        letGo,
      };
    } catch {
      // The disk may be full. Whoever writes must not fail because of that.
      return inMemory(before);
    }
  }

  private end(place: string, states: EarlierStates, moment: Moment): void {
    states.moments.delete(moment);
    const begins = [...states.moments].map(({ began }) => began);
    this.count(states, () => states.forgetBefore(Math.min(states.next, ...begins)));
    if (!states.moments.size && this.places.get(place) === states) this.places.delete(place);
  }

  private letGoOfLargest(): void {
    const [largest] = [...this.places].sort(([, a], [, b]) => b.size - a.size);
    if (!largest) return;
    const [place, states] = largest;
    this.places.delete(place);
    for (const moment of states.moments) moment.isLost = true;
    this.count(states, () => states.forgetBefore(states.next));
  }

  private count(states: EarlierStates, change: () => void): void {
    const { weight } = states;
    change();
    this.weight += states.weight - weight;
  }
}
