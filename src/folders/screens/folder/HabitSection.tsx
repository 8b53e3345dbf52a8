import { FolderHabits } from '@/habits/components/list/FolderHabits';
import type { RoutineRecord } from '@/habits/records';
import { Ntrans } from '@/translations/Ntrans';
import type { FolderPage, FolderPageProps } from './folderPage';
import { MOST_IN_TILE } from './TaskSection';
import { EmptyTile } from './Tile';

const habitsOf = ({ folder, view, guestContents }: FolderPage) => ({
  folder,
  canAdd: view.isMember && !view.isClosed,
  given: guestContents?.routines.items as RoutineRecord[] | undefined,
});

export const AllHabits = ({ page }: FolderPageProps) => <FolderHabits {...habitsOf(page)} />;

/** The first few. */
export const SomeHabits = ({ page }: FolderPageProps) => (
  <FolderHabits
    {...habitsOf(page)}
    most={MOST_IN_TILE}
    empty={<EmptyTile text={Ntrans.getT(Ntrans.getAll().nothing_here)} />}
  />
);
