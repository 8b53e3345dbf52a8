import type { Milliseconds } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { NoteRecord, TaskRecord } from '../../records';
import type { ChangeDraft, Draft } from './draft';

export interface ItemEditorProps {
  kind: 'task' | 'note';
  /** None for a new one. */
  item?: TaskRecord | NoteRecord | null;
  /** Where it lies, or where a new one goes. */
  folder: GoalRecord | null;
  /** Somebody saves before they have chosen one. */
  onFolderMissing?: () => void;
  /** Of a new task. */
  dueAt?: Milliseconds | null;
  isReadOnly?: boolean;
  /** Somebody who reads has touched a field that could be changed. */
  onEdit?: () => void;
  /** A visitor of a shared folder: nothing can be changed. */
  isGuest?: boolean;
  /** A member of the folder. */
  canAccess?: boolean;
  /** Of a project's board, where the card was made or opened. */
  columnId?: number | null;
  /** The item has been deleted or archived from here, or is closed to the person by now. */
  onGone?: () => void;
  /** Takes what was written in place of storing it, as automations do. False: the editor keeps it. */
  onCollect?: (item: Partial<TaskRecord>) => boolean | Promise<boolean>;
  onSaved?: (item: TaskRecord | NoteRecord) => void;
  /** Stays for the next task. */
  staysOpen?: boolean;
  onSaving?: (isSaving: boolean) => void;
  /** Of the item, whenever it changes. */
  onColor?: (color: string | null) => void;
}

export interface ItemEditorHandle {
  onSaveItem(): void;
  /** Something has been written or chosen that would be lost. */
  hasUnsavedWords(): boolean;
  /** They are thrown away: what still waits for a file isn't saved any more. */
  giveUp?(): void;
  /** As it is written by now. */
  title(): string;
  /** Goes on with what was begun as another kind, and tells how much of the title there is room for. */
  takeTitle(title: string): string;
}

/** What each row gets. It knows nothing of the other rows. */
export interface RowProps {
  draft: Draft;
  change: ChangeDraft;
  /** Saving waits until this upload has ended, and doesn't happen if it fails. */
  waitFor: (upload: Promise<boolean>) => void;
  isReadOnly: boolean;
  /** Somebody is about to change something, maybe out of reading. False: they may not. */
  onEdit: () => boolean;
}
