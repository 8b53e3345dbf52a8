import { FairLine } from '../store/FairLine';

export interface Waiting {
  path: string;
  /** Whoever caused it: a person, or the network of somebody without an account. */
  askedBy: string;
  receivers: number;
}

/**
 * What waits to be done or sent. Whose things have reached few people comes first, and those who reach about as many take
 * turns: a word to one person, or a code that somebody waits for, goes at once, also while hundreds write to thousands.
 */
export class WaitingLine {
  /** By the number of digits of how many receivers somebody has had. */
  private readonly lines = new Map<number, FairLine<Waiting>>();
  /** Since the last time that nothing waited. */
  private readonly receivers = new Map<string, number>();

  add(waiting: Waiting): void {
    const { askedBy } = waiting;
    const receivers = (this.receivers.get(askedBy) ?? 0) + waiting.receivers;
    this.receivers.set(askedBy, receivers);
    const digits = String(receivers).length;
    const line = this.lines.get(digits) ?? new FairLine<Waiting>();
    this.lines.set(digits, line);
    line.add(askedBy, waiting);
  }

  next(mayGoOn?: (next: Waiting) => boolean): Waiting | undefined {
    for (const digits of [...this.lines.keys()].sort((a, b) => a - b)) {
      const line = this.lines.get(digits);
      const next = line?.next(mayGoOn);
      if (line?.isEmpty) this.lines.delete(digits);
      if (next) return next;
    }
    if (!this.lines.size) this.receivers.clear();
    return undefined;
  }

  /** The next ones, for so many receivers or a few more. */
  take(receivers: number): Waiting[] {
    const taken: Waiting[] = [];
    for (let left = receivers; left > 0; ) {
      const next = this.next();
      if (!next) break;
      taken.push(next);
      left -= next.receivers;
    }
    return taken;
  }
}
