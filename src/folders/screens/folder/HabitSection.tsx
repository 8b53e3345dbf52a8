import { FolderHabits } from '@/habits/components/list/FolderHabits';
import { Ntrans } from '@/translations/Ntrans';
import type { FolderPageProps } from './folderPage';
import { MOST_IN_TILE } from './TaskSection';
import { EmptyTile } from './Tile';

export const AllHabits = ({ page: { folder, view } }: FolderPageProps) => (
  <FolderHabits folder={folder} canAdd={view.isMember} />
);

/** The first few. */
export const SomeHabits = ({ page: { folder, view } }: FolderPageProps) => (
  <FolderHabits
    folder={folder}
    canAdd={view.isMember}
    most={MOST_IN_TILE}
    empty={<EmptyTile text={Ntrans.getT(Ntrans.getAll().nothing_here)} />}
  />
);
