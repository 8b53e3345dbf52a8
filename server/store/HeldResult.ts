import { roomForSent } from '../json';
import { invalid } from './DocumentError';
import { FairLine, networkOfAsker } from './FairLine';
import { waitFor } from './memory';
import { Recent } from './Recent';
import { goOnFor, restOf } from './rests';
import type { StoredDocument } from './StoredDocument';
import { letOthersIn, nextTurn, rest, SLICE, type Sliced } from './slices';
import { isBranch, ROOM_OF_BRANCH, ROOM_OF_LEAF, type TreeValue } from './treeValues';

type Result = (StoredDocument | null)[] | TreeValue | null;

/** One more than somebody has who wants to keep all others out. */
const NETWORKS = 11;

/**
 * Who holds more letters than `beyond` needs a place. So some large results can't fill the memory, nor delay small ones.
 * Whoever has found much and looks through far more, has hundreds of searches at work, or reads slowly, holds theirs for minutes. So
 * of large ones there is a place for each of `NETWORKS`, and of the others each network leaves more than twice what it has. And each person leaves
 * their colleagues more than they have.
 *
 * One change in a folder has all read there who have it open, wherever they are. So a few networks do so at a time: else
 * people who read something else would wait until hundreds are done. `subject`: what is read.
 */
class Places {
  private readonly waiting = new FairLine<{ asker: string; subject: string; goOn(): void }>();
  private readonly taken = new Map<string, number>();

  constructor(
    readonly beyond: number,
    private free: number,
    /** Networks. */
    private readonly mostInOne: number,
  ) {}

  /** Null: there is one. */
  take(asker: string, subject: string): Promise<void> | null {
    const isOpen = this.isOpenTo(asker, subject);
    if (isOpen) this.count(asker, subject, 1);
    return isOpen ? null : new Promise((goOn) => this.waiting.add(asker, { asker, subject, goOn }));
  }

  leave(asker: string, subject: string): void {
    this.count(asker, subject, -1);
    const takeNext = () => this.waiting.next((each) => this.isOpenTo(each.asker, each.subject));
    for (let next = takeNext(); next; next = takeNext()) {
      this.count(next.asker, next.subject, 1);
      setImmediate(goOnFor, next.asker, next.goOn);
    }
  }

  private isOpenTo(asker: string, subject: string): boolean {
    const network = networkOfAsker(asker);
    const isNew = !this.takenBy(`${network} in ${subject}`);
    if (subject && isNew && this.takenBy(`networks in ${subject}`) >= this.mostInOne) return false;
    const own = this.takenBy(network);
    if (!own) return this.free > 0;
    const rest = this.free - Math.max(0, NETWORKS - this.takenBy('networks'));
    return 3 * this.takenBy(`person ${asker}`) < rest - 2 * own;
  }

  private count(asker: string, subject: string, by: 1 | -1): void {
    this.free -= by;
    const network = networkOfAsker(asker);
    const there = `${network} in ${subject}`;
    const [own, ownThere] = [this.takenBy(network), this.takenBy(there)];
    for (const who of [network, `person ${asker}`, there]) this.add(who, by);
    if (!own || !this.takenBy(network)) this.add('networks', by);
    if (!ownThere || !this.takenBy(there)) this.add(`networks in ${subject}`, by);
  }

  private takenBy = (who: string) => this.taken.get(who) ?? 0;

  private add(who: string, by: 1 | -1): void {
    const taken = this.takenBy(who) + by;
    if (taken) this.taken.set(who, taken);
    else this.taken.delete(who);
  }
}

const [MANY, MUCH, HUGE] = [256 * 1024, 5_000_000, 12_000_000];
/** All together hold 300 million letters: a small machine has no room for more. */
const PLACES = [new Places(MANY, 22, 4), new Places(MUCH, NETWORKS, 2), new Places(HUGE, 3, 2)];
/** Networks that read the same at the same moment, however little that is. */
const crowds = new Places(0, Number.POSITIVE_INFINITY, 4);
/** A channel gives up clients for whom much more is waiting, and they would ask again for ever. */
const MOST_LETTERS = 50_000_000;

const MOST_SEARCHES = 10_000;
/** Letters that they have found last. */
const largeSearches = new Recent<number>(MOST_SEARCHES, () => 1);

function noteSize(name: string, letters: number): void {
  if (letters > MANY) largeSearches.set(name, letters);
  else largeSearches.delete(name);
}

/** What is held in memory for one request until it is answered. Of all large ones in this process only a few are. */
export class HeldResult {
  letters = 0;
  /** It has so many of the `PLACES`, each for what was read when it took that. */
  private readonly taken: string[] = [];
  private coming: Promise<void> | null = null;
  private isOver = false;
  private last: Promise<unknown> = Promise.resolve();
  private subject = '';
  private isInCrowd = false;

  /** `asker`: for whom. `demandWanted`: throws when that has come to an end. */
  constructor(
    readonly asker: string,
    private readonly demandWanted = () => {},
  ) {}

  /** From now on something is read that lies there: in a folder, or with a person. */
  lookAt(path: string): void {
    this.subject = path.split('/', 2).join('/');
  }

  /** Hundreds may be asked for at the same moment, and each takes some time before it lets others in. */
  find<T extends Result>(begin: () => Sliced<T>): Promise<T> {
    return this.inOrder(async () => {
      await letOthersIn(this.asker);
      return this.findNow(begin);
    });
  }

  /** For what all who have a folder open read as soon as somebody has changed it: others would wait behind each of them. */
  async findInCrowd<T extends Result>(path: string, begin: () => Sliced<T>): Promise<T> {
    this.lookAt(path);
    const { asker, subject } = this;
    if (this.mustRest) await rest(asker);
    const place = crowds.take(asker, subject) ?? Promise.resolve();
    try {
      await this.waitFor(place);
      this.isInCrowd = true;
      return await this.find(begin);
    } finally {
      this.isInCrowd = false;
      // It may have been given up before there was one.
      void place.then(() => crowds.leave(asker, subject));
    }
  }

  /** Side by side, searches of a hundred long lists would fill the memory before the first of them ends, and counts. */
  inOrder<T>(search: () => Promise<T>): Promise<T> {
    const found = this.last.then(() => {
      // One of them has found too much, or its request has been answered without the others.
      if (this.isOver) throw invalid('Nobody waits for this any more');
      return search();
    });
    // What was found would stay in memory with this, as long as a page is open.
    this.last = found.then(
      () => {},
      () => {},
    );
    return found;
  }

  /**
   * A search that grows large while there is no place begins anew later: nobody holds what they have found, and waits. `name`: by
   * which the same search is known. What it has found for others tells for how much it needs places before it begins.
   */
  async findNow<T extends Result>(begin: () => Sliced<T>, name = ''): Promise<T> {
    if (this.mustRest) await rest(this.asker);
    const expected = name && largeSearches.get(name);
    if (expected) await this.waitForRoom(this.letters + expected);
    let search = begin();
    try {
      for (let start = performance.now(); ; ) {
        this.demandWanted();
        const { done, value } = search.next();
        const letters = this.letters + (done ? lettersOf(value) : (value ?? 0));
        if (letters > MOST_LETTERS) throw tooLarge();
        const place = this.placeFor(letters);
        if (place) {
          search.return(null as T);
          await this.waitFor(place);
          search = begin();
        } else if (done) {
          if (name) noteSize(name, letters - this.letters);
          this.keepOnly(letters);
          return value;
        }
        if (!place && performance.now() - start < SLICE) continue;
        await nextTurn(this.asker);
        if (this.mustRest) await rest(this.asker);
        start = performance.now();
      }
    } finally {
      // Whoever writes keeps for it how all was when it began.
      search.return(null as T);
    }
  }

  /** Much may have been asked for before its first part took long. Who has a place goes on, as others wait for that. */
  private get mustRest(): boolean {
    return !this.taken.length && !this.isInCrowd && restOf(this.asker) > 0;
  }

  /** For what is read one by one, and kept as well. Ends when there is a place for all of it. */
  async add(letters: number): Promise<void> {
    this.demandWanted();
    this.letters += letters;
    if (this.letters > MOST_LETTERS) throw tooLarge();
    await this.waitForRoom(this.letters);
  }

  private async waitForRoom(letters: number): Promise<void> {
    for (let place = this.placeFor(letters); place; place = this.placeFor(letters)) {
      await this.waitFor(place);
      this.demandWanted();
    }
  }

  /** What somebody has sent, once there is a place for what is made of it: that may wait for minutes until it is written. */
  async parse(text: string): Promise<unknown> {
    const room = roomForSent(text);
    // All others leave the same room for their result.
    if (room > MANY) await this.add(room);
    return JSON.parse(text);
  }

  letGo(): void {
    this.isOver = true;
    this.keepOnly(0);
  }

  /** Of what was found, only the first so many letters are needed any longer. */
  keepOnly(letters: number): void {
    this.letters = letters;
    // Places are given back in the order in which they were taken, and another search waits for the next one.
    if (this.coming && !this.isOver) return;
    const needed = PLACES.filter(({ beyond }) => letters > beyond).length;
    for (const [at, subject] of this.taken.splice(needed).entries()) PLACES[needed + at]?.leave(this.asker, subject);
  }

  /** Null: it needs none, or has it now. Several searches of one request wait for the same. */
  private placeFor(letters: number): Promise<void> | null {
    const { asker, subject, taken } = this;
    for (let next = PLACES[taken.length]; next && letters > next.beyond && !this.isOver; next = PLACES[taken.length]) {
      if (this.coming) return this.coming;
      const coming = next.take(asker, subject);
      if (coming) this.coming = this.takeWhenFree(next, subject, coming);
      else taken.push(subject);
    }
    return null;
  }

  /** With what was found until now. */
  private waitFor = (place: Promise<void>) => waitFor(this.asker, (goOn) => void place.then(goOn));

  private async takeWhenFree(places: Places, subject: string, coming: Promise<void>): Promise<void> {
    await coming;
    this.coming = null;
    // What asked for it may have failed meanwhile.
    if (this.isOver) places.leave(this.asker, subject);
    else this.taken.push(subject);
  }
}

const tooLarge = () => invalid('The result is too large. Ask for it in pages.');

export function lettersOf(result: Result): number {
  if (Array.isArray(result)) return result.reduce((sum, document) => sum + (document?.letters ?? 0), 0);
  if (typeof result === 'string') return result.length;
  if (!isBranch(result)) return 0;
  return Object.values(result).reduce<number>((sum, each) => sum + lettersOf(each) + ROOM_OF_LEAF, ROOM_OF_BRANCH);
}
