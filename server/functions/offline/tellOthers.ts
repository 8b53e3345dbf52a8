import type { Kind } from '@/data/records';
import {
  byPlace,
  folderIdIn,
  isFolderPath,
  isItemPath,
  MOST_PATHS,
  ownPlace,
  pathsOf,
  queuedChangeAt,
  type ToldChange,
} from '@/data/rules/toldChanges';
import type { GoalRecord } from '@/folders/records';
import { isPrivateTo } from '@/folders/rules/folderChoice';
import { isOrderPath } from '@/tasks/rules/manualOrder';
import type { DocumentChange } from '../../access/documents';
import type { Change } from '../../store/Data';

interface Told extends Omit<ToldChange, 'paths'> {
  uid: string;
  kind: Kind;
  changes: readonly DocumentChange[];
}

/** What the last moments have told stays: a phone that comes back does much at once, and nobody reads as fast. */
const STILL_NEWS_MS = 10_000;

let turn = 0;

/** Whoever sees it hears of it as if the person had written it in a browser. */
export async function tellOthers(change: Change, { uid, kind, changes, at, device }: Told): Promise<void> {
  const isSeen = ({ path, before, after }: DocumentChange) => {
    // Anybody may remove what isn't there, also where they are no member: as news it would keep a folder from being deleted.
    if (!before && !after) return false;
    if (kind === 'goal') return path.startsWith(ownPlace(uid)) || (isFolderPath(path) && !!after);
    return isItemPath(path) || isOrderPath(path) || kind === 'person' || kind === 'member' || kind === 'reminder';
  };
  const paths = changes.filter(isSeen).map(({ path }) => path);
  const ids = [...new Set(paths.map(folderIdIn).filter(Boolean))];
  const folders = new Map(
    await Promise.all(ids.map(async (id) => [id, (await change.read(`goals/${id}`)) as GoalRecord | null] as const)),
  );
  const isPrivate = (goalId: string) => {
    const folder = folders.get(goalId);
    return !folder || isPrivateTo(uid, folder);
  };
  for (const [place, seen] of byPlace(paths, uid, isPrivate)) {
    const document = queuedChangeAt(place, uid, turn++);
    const last = (await change.read(document)) as ToldChange | null;
    const before = last && at - last.at < STILL_NEWS_MS && last.device === device ? pathsOf(last) : [];
    // Who does things without a pause would make it longer and longer for all who hear of it.
    const told: ToldChange = { paths: [...new Set([...seen, ...before])].slice(0, MOST_PATHS), at, device };
    change.set(document, { ...told });
  }
}
