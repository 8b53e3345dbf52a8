import moment from 'moment';
import type { Milliseconds } from '@/agenda/records';
import { newReminderForm, type ReminderForm, type ReminderInterval } from '@/agenda/rules/folderReminder';
import { localDay } from '@/dates/rules/days';
import type { BoardImageRecord, GoalRecord } from '@/folders/records';
import { deadlineOn } from '@/folders/rules/deadline';
import type { RoutineRecord } from '@/habits/records';
import type { NoteRecord, TaskRecord } from '@/tasks/records';
import type { FolderReminderDraftItem, GoalTemplateRecord } from '../records';

const DEFAULT_MONTHS = 3;

/** What somebody answered to "how long". */
export function monthsOf(answer: string | number | null | undefined): number {
  const months = Number(answer);
  return months > 0 && Number.isFinite(months) ? months : DEFAULT_MONTHS;
}

export interface FolderContent {
  images: BoardImageRecord[];
  tasks: TaskRecord[];
  notes: NoteRecord[];
  routines: RoutineRecord[];
}

export type NewGoalTemplate = Omit<GoalTemplateRecord, 'id' | 'userId' | 'dateCreated' | 'isPublished'>;

const titlesOf = (items: readonly { title?: string | null; text?: string | null }[]): string[] =>
  items.map(({ title, text }) => title || text || '').filter(Boolean);

/**
 * Who made it comes with it when it is read. Everybody reads templates, and whoever knows the id of a folder that is shared by link
 * opens it.
 */
function withoutPeople<T extends object>(item: T): T {
  const { user: _, goal: __, goalId: ___, ...own } = item as T & { user?: unknown; goal?: unknown; goalId?: string };
  return own as T;
}

/** The goal with what is in it, for others to begin from. */
export function templateOf(
  folder: GoalRecord,
  { images, tasks, notes, routines }: FolderContent,
  { duration, bgColors }: Required<Pick<NewGoalTemplate, 'duration' | 'bgColors'>>,
): NewGoalTemplate {
  return {
    title: folder.title ?? '',
    description: folder.description ?? '',
    imageUrl: folder.fixedGoalBackground ?? null,
    duration,
    images: images.map(withoutPeople),
    tasks: titlesOf(tasks),
    notes: titlesOf(notes),
    routines: routines.map((routine) => ({ routine: withoutPeople(routine), reminders: [] })),
    reminders: [],
    bgColors,
    milestones: folder.milestones ?? [],
    labelsArray: folder.labelsArray ?? [],
    isQuantifiable: folder.isQuantifiable ?? false,
    endGoal: folder.endGoal ?? null,
    unit: folder.unit ?? null,
  };
}

/** What a goal that begins from the template has of its own. */
export function goalFromTemplate(template: GoalTemplateRecord, now: Milliseconds): Partial<GoalRecord> {
  const { description } = template;
  return {
    title: template.title || 'GOAL',
    ...(description && { description }),
    access_level: 'PRIVATE',
    hasDeadLine: true,
    deadLineDate: deadlineOn(localDay(moment(now).add(monthsOf(template.duration), 'months').valueOf())),
    bgColors: template.bgColors ?? [],
    milestones: template.milestones ?? [],
    labelsArray: template.labelsArray ?? [],
    isQuantifiable: template.isQuantifiable ?? false,
    endGoal: template.endGoal || null,
    unit: template.unit || null,
    isFromTemplate: true,
    isChildGoal: false,
    categoryId: null,
    categoryCode: null,
    categoryNameForSearch: '',
    currentProgress: 0,
    lastProgress: 0,
  };
}

/** A template's reminder as the person would have set it up. */
export function reminderFormOf(reminder: FolderReminderDraftItem, now: Milliseconds): ReminderForm {
  const form = newReminderForm(now);
  const time = moment(reminder.reminderStartTime ?? now);
  if (reminder.selectedHour !== undefined) {
    time
      .hour(Number(reminder.selectedHour))
      .minute(Number(reminder.selectedMinute ?? 0))
      .startOf('minute');
  }
  return {
    text: reminder.reminderText,
    isRecurrent: reminder.isRecurrent ?? false,
    interval: (reminder.reminderInterval as ReminderInterval | undefined) ?? form.interval,
    hours: reminder.hourlyCoefficient ?? form.hours,
    time: time.valueOf(),
    weekday: Number(reminder.currentSelectedWeekDay ?? form.weekday),
    monthDay: Number(reminder.currentSelectedMonthDay ?? form.monthDay),
  };
}
