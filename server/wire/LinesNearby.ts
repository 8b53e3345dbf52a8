import { groupsOf } from '@/data/rules/lists';

/**
 * However many accounts they have: whenever something changes, everybody waits until all who follow it have been noted. A large
 * company has fewer pages open.
 */
const MOST = 5000;

interface Line {
  /** Who has signed in there. */
  readonly person?: string;
  end(): void;
}

/** By what those in each network hear of news. */
export class LinesNearby<T extends Line> {
  private readonly all = new Map<string, Set<T>>();

  /** Where there are too many, the first half goes of whoever has most: who else is in their network keep theirs. */
  add(network: string, line: T): void {
    const nearby = this.all.get(network) ?? new Set();
    if (nearby.size >= MOST) {
      const people = [...groupsOf(nearby, ({ person = '' }) => person).values()];
      const [most = []] = people.sort((one, other) => other.length - one.length);
      for (const each of most.slice(0, Math.ceil(most.length / 2))) {
        nearby.delete(each);
        each.end();
      }
    }
    this.all.set(network, nearby.add(line));
  }

  remove(network: string, line: T): void {
    const nearby = this.all.get(network);
    nearby?.delete(line);
    if (!nearby?.size) this.all.delete(network);
  }
}
