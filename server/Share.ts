import { getHeapStatistics } from 'node:v8';
import { networkOfAsker } from './store/FairLine';

/** Letters. Each takes two bytes at most, so that this is half of the memory that this process has on a small machine. */
const MOST = Math.min(512 * 1024 * 1024, getHeapStatistics().heap_size_limit / 4);
/** So much stays once somebody had to give way, or the next piece of each message would make others do so again. */
const ENOUGH = MOST - MOST / 16;
/** For a short request there is always room. A channel takes more, or anybody could open them without end. */
const SHORT = 8 * 1024;
/** An open page takes less, as long as it has read what it asked for. */
const PAGE = 64 * 1024;
/** Milliseconds. Also on a slow line what somebody asks for has mostly arrived by then. */
const SOON = 30_000;
/** Milliseconds until it is worth while to look again among thousands that have little. */
const PAUSE = 200;
/** Where thousands come at once, nobody would ever be done if each of them took the room of who came before. */
const MUCH_LESS = 0.8;
/** So much of it nobody needs by themself: who has more keeps no colleague waiting. */
const MOST_OF_ONE = MOST / 8;

interface Network {
  size: number;
  /** Of each person there. Those who haven't signed in count as one. */
  readonly people: Map<string, number>;
  /** Who has had theirs for longest stands first. */
  readonly shares: Set<Share>;
  /** When nothing was found there last that nobody waits for. */
  lookedAt: number;
}

/** What is kept for everybody. */
class Room {
  readonly networks = new Map<string, Network>();
  together = 0;
}

const inProcess = new Room();
/**
 * Of files that wait for their reader the system keeps most, and players ask again for what they lose. Hundreds of colleagues may
 * open a page with a film: what they write meanwhile must find room.
 */
export const ofFiles = new Room();

/** Whoever can do with less should, before somebody has to give way. */
export const isRoomScarce = (): boolean => inProcess.together > MOST / 2;

/**
 * What this process must keep for one connection: a message that isn't whole yet, or an answer that nobody reads.
 * Anybody may open many, and leave them so for days. Once there is no room for all of it, the network that has most gives
 * way, and in it who has most, so that the others are served however much some of them take.
 */
export class Share {
  size = 0;
  private since = 0;
  /** Others have needed its room. */
  hasGivenWay = false;

  /** `giveWay`: ends what it is kept for. */
  constructor(
    private asker: string,
    private readonly giveWay?: () => void,
    private readonly room = inProcess,
  ) {}

  /** Who has signed in on the connection since. */
  belongTo(asker: string): void {
    const { size } = this;
    this.note(0);
    this.asker = asker;
    this.note(size);
  }

  private get network(): string {
    return networkOfAsker(this.asker);
  }

  /** `size`: of all that is kept now, in letters or bytes. False: there is no room for it. */
  hold(size: number): boolean {
    const isLess = size < this.size;
    this.note(size);
    return isLess || this.room.together <= MOST || this.findRoom() || size <= SHORT;
  }

  private note(size: number): void {
    const more = size - this.size;
    if (!more) return;
    const { networks } = this.room;
    const network = networks.get(this.network) ?? { size: 0, people: new Map(), shares: new Set(), lookedAt: 0 };
    if (!this.size) {
      this.since = performance.now();
      network.shares.add(this);
      networks.set(this.network, network);
    }
    this.size = size;
    network.size += more;
    this.room.together += more;
    const own = (network.people.get(this.asker) ?? 0) + more;
    if (own) network.people.set(this.asker, own);
    else network.people.delete(this.asker);
    if (size) return;
    network.shares.delete(this);
    if (!network.shares.size) networks.delete(this.network);
  }

  private findRoom(): boolean {
    const { room } = this;
    while (room.together > MOST) {
      const most = [...room.networks.values()].reduce((one, other) => (other.size > one.size ? other : one));
      const own = room.networks.get(this.network);
      const hasMuchLess = (own?.size ?? 0) < MUCH_LESS * most.size;
      const some = hasMuchLess ? [...most.shares] : (own === most && this.ofGreediest(most)) || this.leftIn(most);
      if (!some.length) return false;
      // The largest go first, so that open pages stay.
      for (const share of some.sort((a, b) => b.size - a.size)) {
        if (room.together <= ENOUGH) break;
        share.note(0);
        share.hasGivenWay = true;
        setImmediate(() => share.giveWay?.());
      }
    }
    return true;
  }

  /** Null: nobody there has far too much, or this one has as much. */
  private ofGreediest({ people, shares }: Network): Share[] | null {
    const [greediest, most] = [...people].reduce((one, other) => (other[1] > one[1] ? other : one));
    const isTooMuch = most > MOST_OF_ONE && (people.get(this.asker) ?? 0) < MUCH_LESS * most;
    return isTooMuch ? [...shares].filter(({ asker }) => asker === greediest) : null;
  }

  /** What nobody seems to wait for any more. */
  private leftIn(network: Network): Share[] {
    const now = performance.now();
    const left: Share[] = [];
    if (now - network.lookedAt < PAUSE) return left;
    for (const share of network.shares) {
      if (share.since > now - SOON) break;
      if (share !== this && share.size > PAGE) left.push(share);
    }
    if (!left.length) network.lookedAt = now;
    return left;
  }
}
