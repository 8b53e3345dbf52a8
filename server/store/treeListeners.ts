import { groupsOf } from '@/data/rules/lists';
import { networkOfAsker } from './FairLine';
import { Places } from './Places';
import { nowServed } from './rests';
import type { Sliced } from './slices';
import { tellInTurn } from './tellInTurn';
import { newBranch, placesTo, type TreeValue, valueAt } from './treeValues';

export interface TreeWrite {
  /** "/a/b"; the root is "". */
  path: string;
  value: TreeValue | null;
}

/** The new value at a path; or, as a merge, those of several paths below it, by their paths from there. */
export interface TreeChange extends TreeWrite {
  isMerge?: boolean;
}

type Tell = (change: TreeChange) => void;
interface Listener {
  path: string;
  tell: Tell;
  /** How many had begun to listen before. */
  order: number;
}

/** Milliseconds. */
const MOST_OF_TELLING = 10;

/** Nobody listens to more than what lies there: a folder's whiteboard, or what is said of its items. */
const roomOf = ({ path }: TreeWrite): string => path.split('/', 3).join('/');

/** Finds the listeners of a write without looking at the others. */
export class TreeListeners {
  private readonly at = new Places<Listener>();
  private readonly atOrBelow = new Places<Listener>();
  private count = 0;
  /** What is still to be told in each room. */
  private readonly behind = new Map<string, Sliced<void>[]>();

  add(path: string, tell: Tell): () => void {
    const listener = { path, tell, order: this.count++ };
    this.at.add(path, listener);
    for (const place of placesTo(path)) this.atOrBelow.add(place, listener);
    return () => {
      this.at.remove(path, listener);
      for (const place of placesTo(path)) this.atOrBelow.remove(place, listener);
    };
  }

  /** `withParts`: those that have changed something below their path. Nobody else hears of it there. */
  tell(writes: TreeWrite[], withParts: ReadonlySet<TreeWrite>): void {
    for (const _ of this.tellEach(writes, withParts, this.count));
  }

  /**
   * As `tell`, but others come in between where that takes long: thousands of pages may each listen to a hundred places that one tiny
   * request changes. What changes next in the same room waits behind it.
   */
  tellSoon(writes: TreeWrite[], withParts: ReadonlySet<TreeWrite>): void {
    const end = performance.now() + MOST_OF_TELLING;
    for (const [room, some] of groupsOf(writes, roomOf)) {
      const telling = this.tellEach(some, withParts, this.count);
      const waiting = this.behind.get(room);
      if (waiting) waiting.push(telling);
      else if (!isDoneBy(end, telling)) this.tellBehind(room, [telling]);
    }
  }

  /** Ends when all have been told of what has changed there until now. */
  async whenTold(writes: TreeWrite[]): Promise<void> {
    if (!this.behind.size) return;
    for (const room of groupsOf(writes, roomOf).keys()) {
      const waiting = this.behind.get(room);
      if (waiting) await new Promise<void>((done) => waiting.push(reach(done)));
    }
  }

  private tellBehind(room: string, waiting: Sliced<void>[]): void {
    const { behind } = this;
    behind.set(room, waiting);
    function* tellAll(): Sliced<void> {
      for (let [next] = waiting; next; [next] = waiting) {
        try {
          yield* next;
        } catch (error) {
          console.error('Telling of changes failed:', error);
        }
        waiting.shift();
      }
      behind.delete(room);
    }
    // With a turn for each room whoever writes in hundreds would keep all others from their news.
    tellInTurn(networkOfAsker(nowServed()), tellAll());
  }

  /** `before`: who has begun to listen since then has read it. */
  private *tellEach(writes: TreeWrite[], withParts: ReadonlySet<TreeWrite>, before: number): Sliced<void> {
    // All who listen to one place get the very same change, which is then written out once. One request may write to a
    // thousand places below it, and nobody goes through these for each of thousands of listeners.
    const above = new Map<string, TreeWrite[]>();
    for (const write of writes) {
      for (const place of placesTo(write.path).slice(0, -1)) {
        const own = above.get(place);
        if (own) own.push(write);
        else if (this.at.has(place)) above.set(place, [write]);
      }
      const here = withParts.has(write) ? this.atOrBelow : this.at;
      const changes = new Map<string, TreeChange>();
      for (const { path, tell, order } of here.at(write.path)) {
        yield;
        if (order >= before) continue;
        const change = changes.get(path) ?? changeAt(path, [write]);
        changes.set(path, change);
        tell(change);
      }
    }
    for (const [place, own] of above) {
      const change = changeAt(place, own);
      for (const { tell, order } of this.at.at(place)) {
        yield;
        if (order < before) tell(change);
      }
    }
  }
}

function isDoneBy(end: number, work: Sliced<void>): boolean {
  while (!work.next().done) if (performance.now() > end) return false;
  return true;
}

function* reach(done: () => void): Sliced<void> {
  done();
  yield;
}

function changeAt(path: string, writes: TreeWrite[]): TreeChange {
  const [first] = writes;
  if (writes.length === 1 && first) {
    if (first.path.length >= path.length) return first;
    return { path, value: valueAt(first.value, path.slice(first.path.length + 1).split('/')) };
  }
  const value: Record<string, unknown> = newBranch();
  for (const write of writes) value[write.path.slice(path.length + 1)] = write.value;
  return { path, value: value as TreeValue, isMerge: true };
}
