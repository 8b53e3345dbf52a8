import type { Day, Milliseconds } from '@/agenda/records';
import type { BoardImageRecord } from '@/folders/records';
import type { RoutineDraftItem } from '@/habits/records';
import type { LabelRecord } from '@/tasks/records';

/** goal_templates/{id} */
export interface GoalTemplateRecord {
  id: string;
  title: string;
  description?: string;
  imageUrl?: string | null;
  /** Months, maybe as text. */
  duration: number | string;
  images?: Partial<BoardImageRecord>[];
  tasks?: string[];
  notes?: string[];
  routines?: RoutineDraftItem[];
  reminders?: FolderReminderDraftItem[];
  bgColors?: string[];
  milestones?: string[];
  labelsArray?: LabelRecord[];
  isQuantifiable?: boolean | null;
  endGoal?: number | null;
  unit?: string | null;
  dateCreated?: Milliseconds;
  userId?: string;
  isPublished?: boolean;
}

export interface FolderReminderDraftItem {
  reminderText: string;
  isRecurrent?: boolean;
  reminderInterval?: string;
  reminderStartTime?: Milliseconds;
  hourlyCoefficient?: number;
  selectedHour?: number | string;
  selectedMinute?: number | string;
  currentSelectedWeekDay?: number;
  currentSelectedMonthDay?: number;
}

/** project_templates/{the folder it was saved from} */
export interface ProjectTemplateRecord {
  id: string;
  /** The folder as JSON text. */
  goal: string;
  /** Its tasks as JSON text, without ids and people. */
  tasks: string;
  totalUsed?: number;
}

/** workspaces/{id} */
export interface WorkspaceRecord {
  id: string;
  name: string;
  createdBy: string;
  dateCreated: Milliseconds;
  dateCreatedFormatted: Day;
  admins: string[];
}
