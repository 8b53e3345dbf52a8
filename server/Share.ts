const FREE = 256 * 1024;
const MOST_TOGETHER = 512 * 1024 * 1024;

/** Of one network. Anybody may open as many connections as they like, and small shares fill the memory as well. */
const MOST_OF_NETWORK = 512 * 1024 * 1024;
/** Of its large ones: a line has an address of each kind, and who fills both leaves room for those of all others. */
const MOST_LARGE_OF_NETWORK = MOST_TOGETHER / 3;
/** Connections themselves are limited by the system. */
const TINY = 16 * 1024;

/**
 * Milliseconds. Anybody may ask for much and read nothing of it, for days and by a few connections: whoever has had it for
 * longer gives way when others need room.
 */
const SOON = 10_000;

let together = 0;
/** Those of them that are large. */
const lasting = new Set<Share>();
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
  /** When it became large. */
  private since = 0;
  /** Others have needed its room. */
  hasGivenWay = false;

  /** `giveWay`: ends what it is kept for. */
  constructor(
    private readonly network: string,
    private readonly giveWay?: () => void,
  ) {}

  /** `size`: of all that is kept now, in bytes or letters. False: there is no room for it. */
  hold(size: number): boolean {
    const counted = Math.max(0, size - FREE);
    const more = counted - Math.max(0, this.size - FREE);
    together += more;
    add(largeOfNetworks, this.network, more);
    add(ofNetworks, this.network, size - this.size);
    this.size = size;
    if (!counted) lasting.delete(this);
    else if (!lasting.has(this)) {
      this.since = performance.now();
      lasting.add(this);
    }
    if (counted && !this.hasRoom()) this.takeRoom();
    return (!counted || this.hasRoom()) && (size <= TINY || (ofNetworks.get(this.network) ?? 0) <= MOST_OF_NETWORK);
  }

  private hasRoom(): boolean {
    return together <= MOST_TOGETHER && (largeOfNetworks.get(this.network) ?? 0) <= MOST_LARGE_OF_NETWORK;
  }

  /** The largest go first, so that open pages stay. */
  private takeRoom(): void {
    const start = performance.now() - SOON;
    if (this.since < start) return;
    const old = [...lasting].filter(({ giveWay, since }) => giveWay && since < start);
    for (const other of old.sort((a, b) => b.size - a.size)) {
      if (this.hasRoom()) return;
      if (together <= MOST_TOGETHER && other.network !== this.network) continue;
      other.hold(0);
      other.hasGivenWay = true;
      setImmediate(() => other.giveWay?.());
    }
  }
}
