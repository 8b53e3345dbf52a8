import { Recent } from '../store/Recent';
import type { StoredDocument } from '../store/StoredDocument';

/** Letters. So much goes out at once, */
const AT_ONCE = 2_000_000;
/** and so much in each second after that. */
const IN_A_SECOND = 200_000;
/** What is no longer goes out until there is twice as much, so that it doesn't wait for the long ones. */
const SHORT = 10_000;
/**
 * What each costs that goes out by itself: by hundreds of the shortest each second, such as a member's notes of what they have changed,
 * phones would stand still. Those that have waited come together, which is much less work.
 */
const ALONE = 10_000;
/** Documents of which a client has heard last. */
const MOST_KNOWN = 300;
/** Letters of memory that each document takes that waits. */
const WAITING = 150;

export interface WaitingNews {
  path: string;
  version: number;
  letters: number;
  targetIds: Set<number>;
}

/**
 * What a client hears of again. Anybody can change a long record a hundred times a second by tiny requests, and each
 * state of it would go to all who have it before them. Where that is much, it waits, and goes out as it stands then.
 */
export class RepeatedNews {
  private readonly known = new Recent<true>(MOST_KNOWN, () => 1);
  /**
   * Whose turn it was stands at the end when it comes again. Apart, so that where the first has no room the others need no look:
   * there may be thousands.
   */
  private readonly short = new Map<string, WaitingNews>();
  private readonly long = new Map<string, WaitingNews>();
  private gone = 0;
  private countedAt = 0;

  constructor(private readonly line: { readonly isFull: boolean }) {}

  get isEmpty(): boolean {
    return !this.size;
  }

  /** Of memory, in letters. */
  get size(): number {
    return WAITING * (this.short.size + this.long.size);
  }

  /** False: it waits. */
  mayGo({ path, updated, letters }: StoredDocument, targetIds: number[]): boolean {
    if (!this.known.get(path)) {
      this.known.set(path, true);
      return true;
    }
    const isShort = letters <= SHORT;
    const there = this.find(path);
    if ((isShort || this.isEmpty) && !there && this.takeRoom(letters, ALONE)) return true;
    // Not made anew each time: clients choose the numbers, and may choose them so that all belong in one place of the set.
    const ids = there?.targetIds ?? new Set();
    for (const id of targetIds) ids.add(id);
    (isShort ? this.long : this.short).delete(path);
    (isShort ? this.short : this.long).set(path, { path, version: updated, letters, targetIds: ids });
    return false;
  }

  /** For these targets it has gone out, or they no longer hear of it. */
  forget(path: string, targetIds: number[]): void {
    const there = this.find(path);
    for (const id of targetIds) there?.targetIds.delete(id);
    if (there?.targetIds.size) return;
    this.short.delete(path);
    this.long.delete(path);
  }

  /** Some can go out. */
  get isReady(): boolean {
    return this.hasRoom(this.short.size ? SHORT : AT_ONCE);
  }

  /** Those whose turn has come. Each is sent before the next one is asked for, which may find the line full. */
  *takeReady(): Iterable<WaitingNews> {
    for (const some of [this.short, this.long])
      for (const news of some.values()) {
        if (!this.takeRoom(news.letters)) break;
        some.delete(news.path);
        yield news;
      }
  }

  private find(path: string): WaitingNews | undefined {
    return this.short.get(path) ?? this.long.get(path);
  }

  private takeRoom(letters: number, least = 0): boolean {
    const hasRoom = this.hasRoom(letters);
    if (hasRoom) this.gone += Math.max(letters, least);
    return hasRoom;
  }

  private hasRoom(letters: number): boolean {
    const now = performance.now();
    this.gone = Math.max(0, this.gone - ((now - this.countedAt) * IN_A_SECOND) / 1000);
    this.countedAt = now;
    const most = letters > SHORT ? AT_ONCE : 2 * AT_ONCE;
    return !this.line.isFull && this.gone < most;
  }
}
