import { DAY } from '@/dates/rules/days';
import { isTalk } from '../gathering';
import type { Sliced } from '../store/slices';
import type { Tree } from '../store/tree';
import type { TreeChange } from '../store/treeListeners';
import { isBranch, keysOf, newBranch, type TreeBranch, type TreeValue } from '../store/treeValues';

/** What clients call it when they ask for the last entries by their names, which are moments. */
export interface LatestQuery {
  l: number;
  vf: 'r';
  i: '.key';
}

/** Whoever reads on in a long history asks for twice as many each time, and gets these in the end. */
const MOST = 10_000;

/**
 * What apps show of each, beside its moment; early ones read the day from there. An entry may hold as much else as anybody puts
 * there, such as all words of a note before and after each change.
 */
const SHOWN = ['text', 'userId', 'dateCreatedFormatted'] as const;

/** The only query that is answered, and only where people talk or leave notes of what they did. */
export function isLatestQuery(path: string, query: object): query is LatestQuery {
  const { l, vf, i, ...more } = query as Partial<LatestQuery>;
  const isKnown = vf === 'r' && i === '.key' && !Object.keys(more).length;
  return isKnown && Number.isInteger(l) && Number(l) > 0 && isTalk(keysOf(path));
}

export const allLatest = (path: string): LatestQuery | undefined =>
  isTalk(keysOf(path)) ? { l: MOST, vf: 'r', i: '.key' } : undefined;

/** Until one of those moments is there, an entry from years to come would stand above all others. */
const lastMoment = (now: number) => `${now + DAY}`;

const withMoment = (key: string, entry: TreeBranch): TreeBranch => ({
  ...Object.fromEntries(SHOWN.flatMap((field) => (entry[field] === undefined ? [] : [[field, entry[field]]]))),
  dateCreated: Number.parseInt(key, 10) || 0,
});

/** What is said of any change that has no name. */
const UNNAMED = 'Modified';

/** `isTold`: whether the reader may know what was said of this task. */
export function* readLatest(
  tree: Tree,
  path: string,
  { l }: LatestQuery,
  { now, isTold }: { now: number; isTold(taskId: TreeValue): boolean },
): Sliced<TreeValue | null> {
  const fields = [...SHOWN, 'taskId'];
  const found = yield* tree.readLast(path, { most: Math.min(l, MOST), until: lastMoment(now), fields });
  for (const key in found) {
    const entry = found[key] as TreeBranch;
    const { taskId } = entry;
    found[key] = withMoment(key, taskId === undefined || isTold(taskId) ? entry : { ...entry, text: UNNAMED });
    yield;
  }
  return found;
}

/** Thousands may listen, and all of them get the very same change. */
const latest = new WeakMap<TreeChange, TreeChange | null>();

/** The same of what has changed there. Null: nothing that is shown. */
export function latestOf(path: string, change: TreeChange, now: number): TreeChange | null {
  const known = latest.get(change);
  const seen = known === undefined ? latestIn(path, change, now) : known;
  latest.set(change, seen);
  return seen;
}

function latestIn(path: string, change: TreeChange, now: number): TreeChange | null {
  if (change.path === path && change.value === null) return { path, value: null };
  const isAll = change.path === path && isBranch(change.value);
  const entries = isAll ? Object.entries(change.value ?? {}) : [[change.path.slice(path.length + 1), change.value]];
  const value = newBranch();
  for (const [key, entry] of entries as [string, TreeValue | null][])
    if (key <= lastMoment(now)) value[key] = (isBranch(entry) ? withMoment(key, entry) : null) as TreeValue;
  return Object.keys(value).length ? { path, value, isMerge: true } : null;
}
