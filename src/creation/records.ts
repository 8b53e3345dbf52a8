import type { Day, Milliseconds } from '@/agenda/records';
import type { AccessLevel, BOARD_TYPE, BoardImageRecord, GoalRecord } from '@/folders/records';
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

/** project_templates/{id}, which the backend draws from the folder that it was saved from without naming it. */
export interface ProjectTemplateRecord {
  id: string;
  /** The folder as JSON text. */
  goal: string;
  /** Its tasks as JSON text, without ids and people. */
  tasks: string;
  totalUsed?: number;
}

/** A template as people choose it: a goal's own record, or the folder that a project was saved from. */
export type TemplateItem =
  | (GoalTemplateRecord & { boardType: typeof BOARD_TYPE.GOAL })
  | (GoalRecord & { boardType: typeof BOARD_TYPE.PROJECT; isPublished?: boolean });

/** workspaces/{id} */
export interface WorkspaceRecord {
  id: string;
  name: string;
  createdBy: string;
  dateCreated: Milliseconds;
  dateCreatedFormatted: Day;
  admins: string[];
}

/** Of the community. */
export interface GoalCategory {
  id: string;
  code?: number | string | null;
  title: string;
}

/** A goal on its way: each step of the wizard adds something and hands it on. */
export interface GoalWizardDetails {
  title?: string;
  startDate?: Date | Milliseconds | null;
  hasDeadLine?: boolean;
  date?: Date | Milliseconds | null;
  selectedCategory?: GoalCategory | null;
  isQuantifiable?: boolean;
  endGoal?: number | string | null;
  unit?: string | null;
  workspaceId?: string | null;
}

/** What people choose between. */
export type Privacy = Exclude<AccessLevel, 'DEMO'>;
