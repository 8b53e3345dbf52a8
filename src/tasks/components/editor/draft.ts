import moment from 'moment';
import {
  CALENDAR_EVENT_FREQUENCY,
  type DurationItem,
  type FrequencyItem,
  type Milliseconds,
  WEEK_DAYS,
  type WeekDay,
} from '@/agenda/records';
import { changedFields } from '@/data/rules/mergeRecord';
import { dayText, localDay, localMinutes, localMoment } from '@/dates/rules/days';
import type { GoalRecord } from '@/folders/records';
import { isChanged } from '@/forms/rules/isChanged';
import type { FileAttachmentItem } from '@/media/records';
import type {
  LabelRecord,
  NoteRecord,
  SubTaskRecord,
  TaskDependencyRecord,
  TaskPriorityItem,
  TaskRecord,
} from '../../records';
import { dueAt, dueAtMoment, dueMoment, dueTimeOf } from '../../rules/dueTime';
import { alertedUsersOf } from '../../rules/reminderTimes';

type Kind = 'task' | 'note';

/** What stands in the editor. */
export interface Draft {
  text: string;
  details: string;

  hasDueDate: boolean;
  /** Without a due date it is where the picker starts; of a repeating task only the time of day counts. */
  dueDate: Milliseconds;
  duration: DurationItem | null;
  alertedUsers: string[];
  isRecurrent: boolean;
  selectedFrequency: FrequencyItem;
  interval: number;
  chosenDays: WeekDay[];
  requiredDaysOfMonth: number[];

  cover: string | null;
  categoryId: string | null;
  chosenTaskPriority: TaskPriorityItem | null;
  labelsArray: LabelRecord[];
  /** Of a project; null for its first one. */
  columnId: number | null;
  subTasks: SubTaskRecord[];
  filesArray: FileAttachmentItem[];
  dependenciesArray: TaskDependencyRecord[];
  usersArray: string[];
  itemCustomValuesObject: Record<string, string>;
}

export type ChangeDraft = (change: Partial<Draft>) => void;

const DAILY = CALENDAR_EVENT_FREQUENCY[0] as FrequencyItem;

interface Beginning {
  now: Milliseconds;
  userId: string;
  /** Missing: no due date. */
  dueAt?: Milliseconds | null;
  duration: DurationItem | null;
  text?: string;
}

export const newDraft = ({ now, userId, dueAt, duration, text = '' }: Beginning): Draft => ({
  text,
  details: '',
  hasDueDate: !!dueAt,
  dueDate: dueAt ?? now,
  duration,
  alertedUsers: [],
  isRecurrent: false,
  selectedFrequency: DAILY,
  interval: 1,
  chosenDays: [...WEEK_DAYS],
  requiredDaysOfMonth: [new Date(now).getDate()],
  cover: null,
  categoryId: null,
  chosenTaskPriority: null,
  labelsArray: [],
  columnId: null,
  subTasks: [],
  filesArray: [],
  dependenciesArray: [],
  usersArray: [userId],
  itemCustomValuesObject: {},
});

/** A repeating task is stored with a date far ahead: only its time of day means something. */
function dueDateOf(item: TaskRecord | NoteRecord, now: Milliseconds): Milliseconds {
  if (!item.isRecurrent) return (item.hasDueDate && dueMoment(item)) || now;
  const { minutes } = dueTimeOf(item);
  if (minutes === null) return now;
  const today = localDay(now);
  const due = localMoment(today, minutes);
  // The clocks are put forward over it today.
  return localMinutes(due) === minutes ? due : localMoment(today + 1, minutes);
}

export function draftOf(item: TaskRecord | NoteRecord, { now, userId }: Pick<Beginning, 'now' | 'userId'>): Draft {
  const task = item as TaskRecord;
  const frequency = CALENDAR_EVENT_FREQUENCY.find(({ id }) => id === task.recurrenceInterval);
  const picture = task.imageUrl && !task.filesArray?.length;
  return {
    text: task.text ?? '',
    details: task.body || task.details || '',
    hasDueDate: !!task.hasDueDate,
    dueDate: dueDateOf(task, now),
    duration: task.duration ?? null,
    alertedUsers: alertedUsersOf(task),
    isRecurrent: !!task.isRecurrent,
    // The days go by the interval. The other may be what somebody else had chosen at the same time.
    selectedFrequency: frequency ?? task.selectedFrequency ?? DAILY,
    interval: task.interval ?? 1,
    chosenDays: task.chosenDays ?? [...WEEK_DAYS],
    requiredDaysOfMonth: task.requiredDaysOfMonth ?? [],
    cover: task.cover ?? null,
    categoryId: task.categoryId ?? null,
    chosenTaskPriority: task.chosenTaskPriority ?? null,
    labelsArray: task.labelsArray ?? [],
    columnId: task.columnId ?? null,
    subTasks: task.subTasks ?? [],
    // Notes keep nothing but the address of their picture.
    filesArray: picture ? [{ uri: task.imageUrl ?? '', name: '', type: '', isImage: true }] : (task.filesArray ?? []),
    dependenciesArray: task.dependenciesArray ?? [],
    usersArray: task.usersArray ?? [userId],
    itemCustomValuesObject: task.itemCustomValuesObject ?? {},
  };
}

export function changeDraft(draft: Draft, change: Partial<Draft>): Draft {
  const next = { ...draft, ...change };
  if (change.selectedFrequency?.id === 'DAILY') Object.assign(next, { interval: 1, chosenDays: [...WEEK_DAYS] });
  if (change.usersArray) next.usersArray = [...new Set(change.usersArray)];
  if (change.dependenciesArray) {
    const ids = change.dependenciesArray.map(({ taskId }) => taskId);
    next.dependenciesArray = change.dependenciesArray.filter(({ taskId }, at) => ids.indexOf(taskId) === at);
  }
  return next;
}

export const isSameButWords = (before: Draft, after: Draft): boolean =>
  (Object.keys(after) as (keyof Draft)[]).every(
    (name) => name === 'text' || name === 'details' || before[name] === after[name],
  );

/** A note is its text alone: the details of what was begun as a task follow its title there, and come back from there. */
export function wordsAs(kind: Kind, { text, details }: Draft): Pick<Draft, 'text' | 'details'> {
  if (kind === 'note') return { text: details.trim() ? `${text}\n${details}` : text, details: '' };
  const [title = '', ...more] = text.split('\n');
  return { text: title, details: [...more, ...(details ? [details] : [])].join('\n') };
}

/** What it is called as another kind. */
export const titleOf = ({ text }: Pick<Draft, 'text'>): string => text.split('\n')[0] ?? '';

export const withTitle = ({ text }: Draft, title: string): string => [title, ...text.split('\n').slice(1)].join('\n');

/** Without what another folder alone knows; null if there is nothing of it. */
export function withoutFolder(draft: Draft, userId: string): Partial<Draft> | null {
  const { labelsArray, usersArray, alertedUsers, itemCustomValuesObject: values } = draft;
  const isOther = (id: string) => id !== userId;
  const isBound = labelsArray.length || Object.keys(values).length || [...usersArray, ...alertedUsers].some(isOther);
  if (!isBound) return null;
  const own = { usersArray: [userId], alertedUsers: alertedUsers.filter((id) => !isOther(id)) };
  return { ...own, labelsArray: [], itemCustomValuesObject: {}, columnId: null };
}

/** What a saved task leaves to the next one: colour, priority, people, rhythm and time stay. */
export const FOR_NEXT_TASK: Partial<Draft> = {
  text: '',
  details: '',
  hasDueDate: true,
  alertedUsers: [],
  labelsArray: [],
  subTasks: [],
  filesArray: [],
  dependenciesArray: [],
};

interface Saving {
  kind: Kind;
  now: Milliseconds;
  folder: Pick<GoalRecord, 'columns'> | null;
  /** The item being edited, as it was opened. */
  stored?: TaskRecord | NoteRecord | null;
}

/** How far ahead a repeating task is stored. */
const YEARS_AHEAD = 5;

/** An edit that leaves date and time alone leaves all three fields alone. */
function dueToStore({ isRecurrent, hasDueDate, dueDate }: Draft, { stored, now }: Pick<Saving, 'stored' | 'now'>) {
  const isSameKind =
    !!stored && !!stored.isRecurrent === isRecurrent && (isRecurrent || !!stored.hasDueDate === hasDueDate);
  const before = isSameKind ? dueDateOf(stored, now) : Number.NaN;
  const isSame = isRecurrent ? localMinutes(before) === localMinutes(dueDate) : !hasDueDate || before === dueDate;
  if (isSameKind && isSame) {
    const { dueDate = null, time = null, dueDateTimestamp = null } = stored;
    return { dueDate, time, dueDateTimestamp };
  }
  if (isRecurrent) return dueAt(localDay(moment(dueDate).add(YEARS_AHEAD, 'years').valueOf()), localMinutes(dueDate));
  if (hasDueDate) return dueAtMoment(dueDate);
  return { dueDate: dayText(localDay(dueDate)), time: null, dueDateTimestamp: null };
}

const NO_DUE = { dueDate: null, time: null, dueDateTimestamp: null };

/** Somebody who makes a note of a task leaves behind what notes don't show. */
const WITHOUT_TASK_ROWS: Partial<Draft> = {
  chosenTaskPriority: null,
  labelsArray: [],
  subTasks: [],
  dependenciesArray: [],
  itemCustomValuesObject: {},
  alertedUsers: [],
};

/** What somebody has changed in the editor; `first` is the draft as it was opened. */
export function changesFrom(draft: Draft, { first, ...saving }: Saving & { first: Draft }): Partial<TaskRecord> {
  return changedFields(itemFrom(first, saving), itemFrom(draft, saving));
}

/** Something would be lost with the draft: a new word, date, person or file, but no blanks. */
export function hasNews(draft: Draft, { first, ...saving }: Saving & { first: Draft }): boolean {
  return isChanged(itemFrom(first, saving), itemFrom(draft, saving));
}

/** The item as its model takes it. */
export function itemFrom(written: Draft, { kind, now, folder, stored }: Saving): Partial<TaskRecord> {
  const draft = kind === 'note' && !stored ? { ...written, ...WITHOUT_TASK_ROWS } : written;
  const { text, details, hasDueDate, isRecurrent, duration, filesArray, selectedFrequency, ...rest } = draft;
  const isTask = kind === 'task';
  const column = folder?.columns?.find(({ id }) => id === draft.columnId) ?? folder?.columns?.[0];
  const picture = filesArray.find(({ isImage, isVideo }) => isImage || isVideo);
  return {
    ...rest,
    text,
    title: text,
    details: details || null,
    dateCreated: stored?.dateCreated ?? now,
    isCompleted: false,
    isPlaceholder: stored?.isPlaceholder ?? false,

    isAlertMe: draft.alertedUsers.length > 0,
    hasDueDate: isTask && hasDueDate,
    ...(isTask ? dueToStore(draft, { stored, now }) : NO_DUE),
    duration,
    durationInMinutes: duration && Number(duration.hours ?? 0) * 60 + Number(duration.minutes ?? 0),

    isRecurrent: isTask && isRecurrent,
    // Its own date says nothing of the day that the person sees.
    ...(isTask && isRecurrent && { countedFrom: dayText(localDay(draft.dueDate)) }),
    requiredDays: draft.requiredDaysOfMonth,
    selectedFrequency,
    frequency: selectedFrequency.value,
    recurrenceInterval: selectedFrequency.id,

    chosenTaskStatus: column ? { ...column, tasks: null } : null,
    columnId: column?.id ?? null,
    filesArray,
    ...(filesArray.length > 0 && { thumbnail: null }),
    ...((picture || stored?.imageUrl) && { imageUrl: picture?.uri ?? null }),
  };
}
