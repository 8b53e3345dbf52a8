import type { Kind } from '@/data/records';
import { type FolderChange, folderIdIn, isItemPath, placeOfChange } from '@/data/rules/folderChanges';
import type { GoalRecord } from '@/folders/records';
import { isPrivateTo } from '@/folders/rules/folderChoice';
import type { DocumentChange } from '../../access/documents';
import type { Change } from '../../store/Data';

interface Told extends Omit<FolderChange, 'paths'> {
  uid: string;
  kind: Kind;
  changes: readonly DocumentChange[];
}

/** Whoever has the folder open hears of it as if the person had written it in a browser. */
export async function tellOthers(change: Change, { uid, kind, changes, at, device }: Told): Promise<void> {
  const isSeen = ({ path, after }: DocumentChange) =>
    kind === 'goal' ? !!after && path.split('/').length === 2 && path.startsWith('goals/') : isItemPath(path);
  const paths = changes.filter(isSeen).map(({ path }) => path);
  const goalId = folderIdIn(paths[0] ?? '');
  const folder = goalId ? ((await change.read(`goals/${goalId}`)) as GoalRecord | null) : null;
  if (!folder || isPrivateTo(uid, folder)) return;
  const told: FolderChange = { paths, at, device };
  change.set(placeOfChange(goalId, uid, at), { ...told });
}
