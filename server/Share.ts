const FREE = 256 * 1024;
const MOST_TOGETHER = 512 * 1024 * 1024;

/** Of one network. Anybody may open as many connections as they like, and small shares fill the memory as well. */
const MOST_OF_NETWORK = 512 * 1024 * 1024;
/** Of its large ones: a line has an address of each kind, and who fills both leaves room for those of all others. */
const MOST_LARGE_OF_NETWORK = MOST_TOGETHER / 3;
/** Connections themselves are limited by the system. */
const TINY = 16 * 1024;

let together = 0;
const ofNetworks = new Map<string, number>();
const largeOfNetworks = new Map<string, number>();

/** Answers with the new sum. */
function add(sums: Map<string, number>, network: string, size: number): number {
  const sum = (sums.get(network) ?? 0) + size;
  if (sum) sums.set(network, sum);
  else sums.delete(network);
  return sum;
}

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
    const more = counted - Math.max(0, this.size - FREE);
    together += more;
    const large = add(largeOfNetworks, this.network, more);
    const ofNetwork = add(ofNetworks, this.network, size - this.size);
    this.size = size;
    const hasRoom = together <= MOST_TOGETHER && large <= MOST_LARGE_OF_NETWORK;
    return (!counted || hasRoom) && (size <= TINY || ofNetwork <= MOST_OF_NETWORK);
  }
}
