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
    const touched = new Map<Listener, TreeWrite[]>();
    for (const write of writes) {
      const above = placesTo(write.path).slice(0, -1);
      const here = withParts.has(write) ? this.atOrBelow : this.at;
      for (const listeners of [...above.map((place) => this.at.at(place)), here.at(write.path)])
        for (const listener of listeners) {
          const own = touched.get(listener);
          if (own) own.push(write);
          else touched.set(listener, [write]);
        }
    }
    // All who listen to one place get the very same change, which is then written out once.
    const changes = new Map<string, TreeChange>();
    for (const [{ path, tell }, own] of touched) {
      const change = changes.get(path) ?? changeAt(path, own);
      changes.set(path, change);
      tell(change);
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
