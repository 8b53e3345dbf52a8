const FREE = 256 * 1024;
const MOST_TOGETHER = 512 * 1024 * 1024;

/** Of one network. Anybody may open as many connections as they like, and small shares fill the memory as well. */
const MOST_OF_NETWORK = 512 * 1024 * 1024;
/** Connections themselves are limited by the system. */
const TINY = 16 * 1024;

let together = 0;
const ofNetworks = new Map<string, number>();

/**
 * What this process must keep for one connection: a message that isn't whole yet, or an answer that nobody reads.
 * Anybody may open many connections, so there is a limit to all of it together. Small shares don't count there: those
 * who send a lot can't keep the others from being served.
 */
export class Share {
  private size = 0;

  constructor(private readonly network: string) {}

  /** `size`: of all that is kept now, in bytes or letters. False: there is no room for it. */
  hold(size: number): boolean {
    const counted = Math.max(0, size - FREE);
    together += counted - Math.max(0, this.size - FREE);
    const ofNetwork = (ofNetworks.get(this.network) ?? 0) + size - this.size;
    if (ofNetwork) ofNetworks.set(this.network, ofNetwork);
    else ofNetworks.delete(this.network);
    this.size = size;
    return (!counted || together <= MOST_TOGETHER) && (size <= TINY || ofNetwork <= MOST_OF_NETWORK);
  }
}
