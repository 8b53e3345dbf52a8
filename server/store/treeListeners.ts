import { Places } from './Places';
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
}

/** Finds the listeners of a write without looking at the others. */
export class TreeListeners {
  private readonly at = new Places<Listener>();
  private readonly atOrBelow = new Places<Listener>();

  add(path: string, tell: Tell): () => void {
    const listener = { path, tell };
    this.at.add(path, listener);
    for (const place of placesTo(path)) this.atOrBelow.add(place, listener);
    return () => {
      this.at.remove(path, listener);
      for (const place of placesTo(path)) this.atOrBelow.remove(place, listener);
    };
  }

  /** `withParts`: those that have changed something below their path. Nobody else hears of it there. */
  tell(writes: TreeWrite[], withParts: ReadonlySet<TreeWrite>): void {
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
      for (const { path, tell } of here.at(write.path)) {
        const change = changes.get(path) ?? changeAt(path, [write]);
        changes.set(path, change);
        tell(change);
      }
    }
    for (const [place, own] of above) {
      const change = changeAt(place, own);
      for (const { tell } of this.at.at(place)) tell(change);
    }
  }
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
