import type { ScreenNavigation } from '@/navigation/go';
import type { GoalRecord } from '../../records';
import type { FolderView } from '../../rules/folderView';
import type { SectionName } from '../../rules/sectionOf';
import type { OpenFolder } from './useFolder';

/** What each part of an open folder's page gets. */
export interface FolderPage extends Omit<OpenFolder, 'folder' | 'state'> {
  folder: GoalRecord;
  view: FolderView;
  /** Looks in from the browser without being a member: nothing is offered that they can't do. */
  isGuest: boolean;
  navigation: ScreenNavigation;
  /** What members alone may do; others are told to join. */
  asMember: (action: () => void) => () => void;
  openSection: (section: SectionName) => void;
  onMore: () => void;
  onInvite: () => void;
  onAddPictures: () => void;
  onEdit: () => void;
  onJoin: () => void;
  /** Back to where one came from. */
  leave: () => void;
}

export interface FolderPageProps {
  page: FolderPage;
}
