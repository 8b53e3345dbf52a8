/** Letters of a long record. */
const LONG = 10_000;
/** Of what is read together. A slow line takes a second for it. */
const AT_ONCE = 1_000_000;
/** Of the shortest, or they would be more than the backend reads at once. */
const LEAST = 1000;

/**
 * One member may change the largest records without end, and all others would load them as often. For the long ones nobody waits:
 * they are read more rarely, as hundreds may have the folder open.
 */
const PACES = {
  short: { lettersInOneMs: 1000, longestPause: 1000 },
  long: { lettersInOneMs: 200, longestPause: 10_000 },
};

/** `among`: how many were named together. */
type Told = readonly [path: string, among: number];

/**
 * How much a page reads at a time of what others have changed. Two members can fill a folder with tasks of two million letters, and
 * name all of them again and again: read together with these, whatever somebody else does there would be shown a minute later.
 */
export class ReadingOrder {
  /** Letters of each. */
  private readonly long = new Map<string, number>();
  /** Of any other, as far as the last ones tell. */
  private usual = AT_ONCE / 20;

  isLong(path: string): boolean {
    return this.long.has(path);
  }

  /**
   * What people do by hand is one thing or two, and comes first: somebody may have named hundreds of which nobody knows yet how long
   * they are.
   */
  next(told: readonly Told[]): Told[] {
    const next: Told[] = [];
    let letters = 0;
    for (const each of [...told].sort(([, a], [, b]) => a - b)) {
      letters += this.long.get(each[0]) ?? this.usual;
      if (next.length && letters > AT_ONCE) break;
      next.push(each);
    }
    return next;
  }

  /** Milliseconds. */
  pauseAfter(letters: number, { isLong }: { isLong: boolean }): number {
    const { lettersInOneMs, longestPause } = PACES[isLong ? 'long' : 'short'];
    return Math.min(letters / lettersInOneMs, longestPause);
  }

  note(path: string, record: object | null): void {
    const letters = JSON.stringify(record).length;
    if (!this.long.has(path)) this.usual = Math.max(letters, this.usual / 2, LEAST);
    if (letters > LONG) this.long.set(path, letters);
    else this.long.delete(path);
  }

  /** Together the backend refuses them. */
  noteTooMuch(paths: Iterable<string>): void {
    this.usual = AT_ONCE;
    for (const path of paths) if (this.long.has(path)) this.long.set(path, AT_ONCE);
  }
}
