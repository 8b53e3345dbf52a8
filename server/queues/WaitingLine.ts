import { FairLine, networkOfAsker } from '../store/FairLine';

export interface Waiting {
  path: string;
  /** Whoever caused it: a person, or one in a network (`askerIn`). */
  askedBy: string;
  receivers: number;
}

const digitsOf = (receivers: number) => String(receivers).length;

/**
 * What waits to be done or sent. Whose things have reached few people comes first, and those who reach about as many take
 * turns: a word to one person, or a code that somebody waits for, goes at once, also while hundreds write to thousands.
 * All in a network count together, as anybody may sign up hundreds of times, and take turns in it.
 */
export class WaitingLine {
  /** By the number of digits of how many receivers a network has had. In each, whose turn comes next stands first. */
  private readonly lines = new Map<number, Map<string, FairLine<Waiting>>>();
  /** Since the last time that nothing waited. */
  private readonly receivers = new Map<string, number>();

  add(waiting: Waiting): void {
    const network = networkOfAsker(waiting.askedBy);
    const before = this.receivers.get(network) ?? 0;
    const receivers = before + waiting.receivers;
    this.receivers.set(network, receivers);
    const former = this.lines.get(digitsOf(before));
    const line = former?.get(network) ?? new FairLine<Waiting>(0);
    line.add(waiting.askedBy, waiting);
    const digits = digitsOf(receivers);
    if (digits !== digitsOf(before)) former?.delete(network);
    const networks = this.lines.get(digits) ?? new Map<string, FairLine<Waiting>>();
    this.lines.set(digits, networks.set(network, line));
  }

  next(mayGoOn?: (next: Waiting) => boolean): Waiting | undefined {
    for (const digits of [...this.lines.keys()].sort((a, b) => a - b)) {
      const networks = this.lines.get(digits) ?? new Map<string, FairLine<Waiting>>();
      for (const [network, line] of networks) {
        const next = line.next(mayGoOn);
        if (!next) continue;
        networks.delete(network);
        if (!line.isEmpty) networks.set(network, line);
        return next;
      }
      if (!networks.size) this.lines.delete(digits);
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
