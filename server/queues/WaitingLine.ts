import { FairLine } from '../store/FairLine';

export interface Waiting {
  path: string;
  /** Whoever caused it: a person, or the network of somebody without an account. */
  askedBy: string;
  receivers: number;
}

/**
 * What waits to be sent. Senders take turns, and who has nothing here yet comes before all who have: a code that somebody
 * waits for goes at once, also while others have thousands of mails sent.
 */
export class WaitingLine {
  private readonly newcomers = new FairLine<Waiting>();
  private readonly others = new FairLine<Waiting>();
  private readonly counts = new Map<string, number>();

  add(waiting: Waiting): void {
    const count = this.counts.get(waiting.askedBy) ?? 0;
    (count ? this.others : this.newcomers).add(waiting.askedBy, waiting);
    this.counts.set(waiting.askedBy, count + 1);
  }

  /** The next ones, for so many receivers or a few more. */
  take(receivers: number): Waiting[] {
    const taken: Waiting[] = [];
    for (let left = receivers; left > 0; ) {
      const next = this.newcomers.next() ?? this.others.next();
      if (!next) break;
      const count = (this.counts.get(next.askedBy) ?? 0) - 1;
      if (count > 0) this.counts.set(next.askedBy, count);
      else this.counts.delete(next.askedBy);
      taken.push(next);
      left -= next.receivers;
    }
    return taken;
  }
}
