import { Places } from '../store/Places';
import type { TreeChange } from '../store/treeListeners';

export interface News {
  /** `round`: news replace none of an earlier one. */
  listened: { path: string; round: number };
  change: TreeChange;
}

interface Turn<Told extends News> {
  order: number;
  news?: Told;
  /** Where newer ones look for what they replace. */
  groups: string[];
  /** All before it are told. */
  onReached?: () => void;
}

interface Options<Told extends News> {
  /** Milliseconds. So long all wait after the last ones, but not while the client waits for them. */
  pause: number;
  /** Takes the next news, which may be gone by then, once the client can hear of more. */
  tellNext(take: () => Told | undefined): Promise<void>;
  noteReplaced(news: Told): void;
  fail(error: unknown): void;
}

/** What is near to the parts of a pointer. Where more has changed, or at more places at once, nothing earlier is replaced. */
const MOST_NEAR = 50;
const MOST_PLACES = 10;

/**
 * What a client is still to hear of, in order. Whiteboards change, and pointers move there, more quickly than a slow line takes
 * it: who is behind hears next how each place stands then, when they would have heard of its first change.
 */
export class UntoldNews<Told extends News> {
  private readonly turns = new Set<Turn<Told>>();
  private readonly near = new Places<Turn<Told>>();
  private count = 0;
  private rounds = 0;
  private asking = 0;
  private isTelling = false;
  private toldAt = Number.NEGATIVE_INFINITY;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly options: Options<Told>) {}

  add(news: Told): void {
    const { listened, change } = news;
    const places = placesOf(change);
    const isMuch = places.length > MOST_PLACES;
    const near = isMuch ? [] : this.findNear(listened, places);
    if (isMuch || !listened.round || near.length > MOST_NEAR) listened.round = ++this.rounds;
    const turn = (near.length <= MOST_NEAR && this.takeOver(near, places)) || { order: ++this.count, groups: [] };
    turn.news = news;
    turn.groups = isMuch ? [] : [`${listened.round}`, `${listened.round} ${partOf(listened.path, places)}`];
    for (const group of turn.groups) this.near.add(group, turn);
    this.turns.add(turn);
    this.begin();
  }

  get size(): number {
    return this.turns.size;
  }

  /** The client waits for them. */
  get isAsked(): boolean {
    return this.asking > 0;
  }

  /** Ends when the client has heard of all that has changed until now. */
  async whenTold(): Promise<void> {
    if (!this.turns.size) return;
    this.asking++;
    await new Promise<void>((onReached) => {
      this.turns.add({ order: ++this.count, groups: [], onReached });
      this.begin();
    });
    this.asking--;
  }

  /** Nobody is told any of it. */
  clear(): void {
    clearTimeout(this.timer);
    for (const turn of this.turns) this.end(turn);
  }

  private findNear({ path, round }: News['listened'], places: string[]): Turn<Told>[] {
    const part = partOf(path, places);
    const groups = part ? [`${round} `, `${round} ${part}`] : [`${round}`];
    return groups.flatMap((group) => [...this.near.at(group)]);
  }

  /** Ends what is written over. Its first turn is free, unless something that is told later has changed a part as well. */
  private takeOver(near: Turn<Told>[], places: string[]): Turn<Told> | undefined {
    let free: Turn<Told> | undefined;
    let isOpen = true;
    for (const turn of near.sort((one, other) => other.order - one.order)) {
      const older = turn.news ? placesOf(turn.news.change) : [];
      if (older.every((place) => places.some((newer) => isIn(place, newer)))) {
        if (turn.news) this.options.noteReplaced(turn.news);
        this.forget(turn);
        const ended = isOpen ? free : turn;
        if (ended) this.turns.delete(ended);
        if (isOpen) free = turn;
      } else if (older.some((place) => places.some((newer) => isIn(place, newer) || isIn(newer, place)))) {
        isOpen = false;
      }
    }
    return free;
  }

  private forget(turn: Turn<Told>): void {
    for (const group of turn.groups) this.near.remove(group, turn);
  }

  private end(turn: Turn<Told>): Told | undefined {
    const { news } = turn;
    // Whoever has to rest may keep the turn for minutes.
    turn.news = undefined;
    this.turns.delete(turn);
    this.forget(turn);
    turn.onReached?.();
    return news;
  }

  private begin(): void {
    if (this.isTelling || !this.turns.size) return;
    const { pause, fail } = this.options;
    const left = this.asking ? 0 : this.toldAt + pause - performance.now();
    clearTimeout(this.timer);
    if (left > 0) this.timer = setTimeout(() => this.tellAll().catch(fail), left);
    else this.tellAll().catch(fail);
  }

  private async tellAll(): Promise<void> {
    this.isTelling = true;
    const last = this.count;
    for (const turn of this.turns) {
      if (turn.order > last) break;
      await this.options.tellNext(() => (this.turns.has(turn) ? this.end(turn) : undefined));
    }
    this.isTelling = false;
    this.toldAt = performance.now();
    this.begin();
  }
}

const known = new WeakMap<TreeChange, string[]>();

/** All who listen to one place get the same. */
function placesOf(change: TreeChange): string[] {
  const { path, value, isMerge } = change;
  const places = known.get(change) ?? (isMerge ? Object.keys(value ?? {}).map((key) => `${path}/${key}`) : [path]);
  known.set(change, places);
  return places;
}

const isIn = (place: string, other: string): boolean =>
  place.startsWith(other) && (place.length === other.length || place[other.length] === '/');

/** The one below `path` in which all of them lie. Empty: they change more. */
function partOf(path: string, places: string[]): string {
  const [first = '', ...more] = places.map((place) => place.slice(path.length + 1).split('/', 1)[0]);
  return more.every((part) => part === first) ? first : '';
}
