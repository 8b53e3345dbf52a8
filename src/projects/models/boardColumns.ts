import type { GoalRecord } from '@/folders/records';
import { showInAppAlert } from '@/kit/models/showBanner';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';
import type { BoardColumnRecord } from '../records';

type Columns = BoardColumnRecord[];

/** False: they are as before, and the person has been told. The last column can't go. */
export async function changeColumns(folder: GoalRecord, change: (columns: Columns) => Columns): Promise<boolean> {
  const before = folder.columns ?? [];
  const columns = change(before);
  if (!columns.length) return false;
  const saved = await store.edit({ kind: 'goal', opened: folder, item: { ...folder, columns }, how: 'edited' });
  const isGone = ({ id }: BoardColumnRecord) => saved?.columns?.every((column) => column.id !== id);
  if (columns.some((column) => !before.includes(column) && isGone(column))) tellColumnGone();
  return !!saved;
}

/** Somebody else has deleted what the person has renamed. */
export function tellColumnGone(): void {
  const t = Ntrans.getAll();
  void showInAppAlert(Ntrans.getT(t.changes_not_saved), Ntrans.getT(t.column_gone));
}
