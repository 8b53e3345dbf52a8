/** Of the backend itself, and what many wait for. */
export const NOBODYS = '';

/**
 * Networks take turns, and what one of them asks for waits in its order. Anybody may sign up hundreds of times, and
 * would else be served a hundred times before anybody else.
 */
export class FairLine<Item> {
  /** Whose turn comes next stands first. */
  private readonly networks = new Map<string, Item[]>();

  get isEmpty(): boolean {
    return !this.networks.size;
  }

  add(network: string, item: Item): void {
    const waiting = this.networks.get(network);
    if (waiting) waiting.push(item);
    else this.networks.set(network, [item]);
  }

  /** Takes out what comes next. */
  next(mayGoOn = (_network: string) => true): Item | undefined {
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
