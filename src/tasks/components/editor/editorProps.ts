import type { GoalRecord } from '@/folders/records';
import type { NoteRecord, TaskRecord } from '../../records';

export type EditorMode = 'new' | 'view' | 'edit';

/** What lists, cards and screens say when they open the editor. */
export interface TaskEditorProps {
  kind: 'task' | 'note';
  /** None for a new one. */
  item?: TaskRecord | NoteRecord | null;
  mode: EditorMode;
  /** Where it lies, or where a new one goes first. */
  goal?: GoalRecord | null;
  /** A visitor of a shared folder: nothing can be changed. */
  isGuest?: boolean;
  /** A member of the folder. */
  canAccess?: boolean;
  onSaved?: (item: TaskRecord | NoteRecord) => void;
  onClosed?: () => void;
}
