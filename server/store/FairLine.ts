/** Of the backend itself, and what many wait for. */
export const NOBODYS = '';

/** For whom something waits. `person`: none for all who have no account there. */
export const askerIn = (network: string, person?: string): string => (person ? `${person}@${network}` : network);

/** For whom something is done that all of a network wait for. */
export const allIn = (network: string): string => `@${network}`;

/** What the backend does by itself goes on in any case, or for all in a network. */
export const isAskedFor = (asker: string): boolean => !asker.startsWith('@') && networkOfAsker(asker) !== NOBODYS;

export const networkOfAsker = (asker: string): string => asker.slice(asker.lastIndexOf('@') + 1);
export const personOfAsker = (asker: string): string => asker.slice(0, Math.max(0, asker.lastIndexOf('@')));

/**
 * Hundreds who open their pages at the same moment, each of which asks for some dozen things, would all wait for the last one
 * if they took turns.
 */
const ASKED_AT_ONCE = 30;
/** Milliseconds. Most steps take less, and a longer one as much as dozens of them. */
const TINY = 1;
/** Milliseconds. What takes longer counts as several: a few people may ask for dozens of such things at once. */
const ONE = 10;
/** Milliseconds, after which half of it is forgotten. */
const LATELY = 10_000;

/** Of those who ask for little. Then somebody else goes on, who would wait until nobody there asks for anything more. */
const MOST_IN_A_ROW = 10;

/** What is asked for from one network. */
class NetworkLine<Item> {
  /** Of those who have asked for little lately, as it came. */
  private first: { asker: string; item: Item }[] = [];
  private inARow = 0;
  private lastWasOther = false;
  /** Whose turn comes next stands first. */
  private readonly others = new Map<string, Item[]>();

  get isEmpty(): boolean {
    return !this.first.length && !this.others.size;
  }

  add(asker: string, item: Item, asksForMuch: boolean): void {
    const waiting = this.others.get(asker);
    if (waiting) waiting.push(item);
    else this.first.push({ asker, item });
    if (asksForMuch && !waiting) this.takeTurns(asker);
  }

  /** Whoever asks for much, as it turns out, gives way also with what came before that was known, and still comes first. */
  takeTurns(asker: string): void {
    const theirs = this.first.filter((each) => each.asker === asker).map(({ item }) => item);
    if (!theirs.length) return;
    this.first = this.first.filter((each) => each.asker !== asker);
    this.others.set(asker, theirs);
  }

  /** The last one took as long as so many. Counted as one, a single person's long ones would take most of the time. */
  countAs(many: number): void {
    this.inARow += (this.lastWasOther ? -many : many) * MOST_IN_A_ROW;
  }

  next(mayGoOn: (next: Item) => boolean): Item | undefined {
    const at = this.first.findIndex(({ item }) => mayGoOn(item));
    const other = at < 0 || this.inARow >= MOST_IN_A_ROW ? this.nextOfOthers(mayGoOn) : undefined;
    this.lastWasOther = other !== undefined;
    this.inARow = this.lastWasOther ? 0 : this.inARow + 1;
    return at < 0 || other !== undefined ? other : this.first.splice(at, 1)[0]?.item;
  }

  private nextOfOthers(mayGoOn: (next: Item) => boolean): Item | undefined {
    for (const [asker, waiting] of this.others) {
      const [next] = waiting;
      if (next === undefined || !mayGoOn(next)) continue;
      waiting.shift();
      this.others.delete(asker);
      if (waiting.length) this.others.set(asker, waiting);
      return next;
    }
    return undefined;
  }
}

/**
 * Networks take turns, and so do people in each of them who ask for much. Anybody may sign up hundreds of times, and would
 * else be served a hundred times before anybody else.
 */
export class FairLine<Item> {
  /** Whose turn comes next stands first. */
  private readonly networks = new Map<string, NetworkLine<Item>>();
  private readonly asked = new Map<string, number>();
  /** Until when networks whose last turn was long let others pass, for as long as it took. */
  private readonly resting = new Map<string, number>();
  private since = 0;

  /** Whoever has asked for more lately takes turns. */
  constructor(private readonly atOnce = ASKED_AT_ONCE) {}

  get isEmpty(): boolean {
    return !this.networks.size;
  }

  /** Somebody in their network waits. */
  hasOthersOf(asker: string): boolean {
    return this.networks.has(networkOfAsker(asker));
  }

  add(asker: string, item: Item): void {
    const network = networkOfAsker(asker);
    const line = this.networks.get(network) ?? new NetworkLine<Item>();
    this.networks.set(network, line);
    line.add(asker, item, this.countLately(asker, 1) > this.atOnce);
  }

  /** How long something took that was asked for. */
  note(asker: string, milliseconds: number): void {
    if (milliseconds < TINY) return;
    // Turn by turn, a company with hundreds of tiny things would wait for a long one before each of them.
    this.resting.set(networkOfAsker(asker), performance.now() + milliseconds);
    if (milliseconds < ONE) return;
    if (this.countLately(asker, milliseconds / ONE) <= this.atOnce) return;
    const line = this.networks.get(networkOfAsker(asker));
    line?.takeTurns(asker);
    line?.countAs(milliseconds / ONE);
  }

  /** Takes out what comes next. */
  next(mayGoOn = (_next: Item) => true): Item | undefined {
    const now = performance.now();
    const rests = (network: string) => (this.resting.get(network) ?? 0) > now;
    return this.nextOf((network) => !rests(network), mayGoOn) ?? this.nextOf(rests, mayGoOn);
  }

  private nextOf(isWanted: (network: string) => boolean, mayGoOn: (next: Item) => boolean): Item | undefined {
    for (const [network, line] of this.networks) {
      if (!isWanted(network)) continue;
      const next = line.next(mayGoOn);
      if (next === undefined) continue;
      this.networks.delete(network);
      if (!line.isEmpty) this.networks.set(network, line);
      return next;
    }
    return undefined;
  }

  private countLately(asker: string, more: number): number {
    const now = performance.now();
    if (now - this.since > LATELY) {
      this.since = now;
      for (const [each, count] of this.asked)
        if (count > 1) this.asked.set(each, count / 2);
        else this.asked.delete(each);
      for (const [network, until] of this.resting) if (until < now) this.resting.delete(network);
    }
    const count = (this.asked.get(asker) ?? 0) + more;
    this.asked.set(asker, count);
    return count;
  }
}
