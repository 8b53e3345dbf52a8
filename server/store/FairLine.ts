interface Waiting {
  network: string;
  goOn(): void;
}

/**
 * Networks take turns, and those of one wait behind each other. Anybody may sign up hundreds of times, and would else be
 * served a hundred times before anybody else.
 */
export class FairLine {
  /** Whose turn comes next stands first. */
  private readonly networks = new Map<string, Waiting[]>();

  get isEmpty(): boolean {
    return !this.networks.size;
  }

  add(network: string, goOn: () => void): void {
    const waiting = this.networks.get(network) ?? [];
    this.networks.set(network, waiting);
    waiting.push({ network, goOn });
  }

  /** Takes out whoever goes on now. */
  next(mayGoOn = (_network: string) => true): Waiting | undefined {
    for (const [network, waiting] of this.networks) {
      if (!mayGoOn(network)) continue;
      this.networks.delete(network);
      const next = waiting.shift();
      if (waiting.length) this.networks.set(network, waiting);
      return next;
    }
    return undefined;
  }
}
