import { groupsOf } from '@/data/rules/lists';

/**
 * However many accounts they have: whenever something changes, everybody waits until all who follow it have been noted. Most large
 * companies have fewer pages open.
 */
const MANY = 5000;
/**
 * Of one person. Whose line ends comes back at once: where thousands of colleagues have one each, they would end each other's
 * without end.
 */
const MOST_IN_SIGHT = 20;

interface Line {
  /** Who has signed in there. */
  readonly person?: string;
  end(): void;
}

/** By what those in each network hear of news. */
export class LinesNearby<T extends Line> {
  private readonly all = new Map<string, Set<T>>();

  /** Where there are too many, the first half goes of whoever has most, and has dozens: who else is in their network keep theirs. */
  add(network: string, line: T): void {
    const nearby = this.all.get(network) ?? new Set();
    // To look through so many takes milliseconds, and nobody has dozens more until then.
    if (nearby.size >= MANY && nearby.size % MOST_IN_SIGHT === 0) {
      const people = [...groupsOf(nearby, ({ person = '' }) => person).values()];
      const [most = []] = people.sort((one, other) => other.length - one.length);
      const tooMany = most.length > MOST_IN_SIGHT ? most.slice(0, Math.ceil(most.length / 2)) : [];
      for (const each of tooMany) {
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
