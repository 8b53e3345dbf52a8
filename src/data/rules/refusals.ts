import { KINDS, type OfflineJobItem } from '../records';
import { valuesIn } from './lists';

const ANSWERS = ['gone', 'not-allowed', 'invalid', 'file', 'used', 'full', 'too-many'] as const;

/** What a backend says of a change that it won't store, however often it is asked. "unsaved": it was never told. */
export type Answer = (typeof ANSWERS)[number] | 'unsaved';

/** The same, as far as a person can understand it. */
export type Reason =
  'gone' | 'folderGone' | 'notMember' | 'notAllowed' | 'invalid' | 'file' | 'used' | 'full' | 'tooMany' | 'unsaved';

/** A change that nobody will store any more. */
export interface Refusal extends OfflineJobItem {
  userId: string;
  reason: Reason;
  /** What it was about, and the folder's title, as far as this device knows them. */
  name: string;
  folder: string;
}

/** What the backend says when a person has so much in a folder that nobody could open it with more. */
export const FOLDER_FULL = 'There is no room left in this folder';

/** Of changes that one makes in a day, or an hour. */
export const TOO_MANY = 'Too many of these. Please try again later.';

/** The backend has heard the change, and there is no use in asking again; null for any other failure. */
export function answerIn(error: unknown): Answer | null {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  if (message?.includes(FOLDER_FULL)) return 'full';
  if (message?.includes(TOO_MANY)) return 'too-many';
  if (code === 'not-found') return 'gone';
  if (code === 'invalid-argument') return 'invalid';
  if (code === 'permission-denied') return 'not-allowed';
  return ANSWERS.find((answer) => answer === code) ?? null;
}

/** Something else has gone that the change needs. */
export class RefusedBecause extends Error {
  constructor(
    message: string,
    /** In the person's words. */
    readonly reason: string,
  ) {
    super(message);
  }
}

export const reasonIn = (error: unknown): string | undefined =>
  error instanceof RefusedBecause ? error.reason : undefined;

/** The storage has seen a file and won't take it, however often it is sent: too large, or against its rules. */
export const isFileRefused = (error: unknown): boolean =>
  [400, 403, 413].includes((error as { status?: number } | null)?.status ?? 0);

/** What the backend says when its disk is full. Of an answer, the clients hand on little else than its words. */
export const NO_ROOM = 'This server has no room left';

/** Nothing more can be stored until somebody makes room. */
export const isServerFull = (error: unknown): boolean => {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  return code === 'storage/quota-exceeded' || !!message?.includes(NO_ROOM);
};

const TROUBLE = ['unavailable', 'deadline-exceeded', 'internal', 'unknown', 'resource-exhausted', 'unauthenticated'];

/** The backend wasn't there to answer, was in trouble, or didn't know who asked. All of this may pass. */
export const isTrouble = (error: unknown): boolean =>
  isServerFull(error) || TROUBLE.includes((error as { code?: string } | null)?.code ?? '');

interface Written {
  text?: string;
  title?: string;
  details?: string | null;
  description?: string | null;
  subTasks?: ({ text?: string } | null)[];
  /** Of a habit's day. */
  note?: string;
  itemCustomValuesObject?: Record<string, unknown> | null;
}

/** What stands in a project's own fields, but for numbers, days and people. Not all languages have spaces. */
export const fieldWords = ({ itemCustomValuesObject }: Pick<Written, 'itemCustomValuesObject'>): unknown[] =>
  valuesIn(itemCustomValuesObject).filter((value) => /[^\w.,-]/.test(String(value)));

/** All that somebody has written in a record, to be read and copied. */
export function wordsOf(record: object | null | undefined): string {
  const written = (record ?? {}) as Written;
  const { text, title, details, description, subTasks, note } = written;
  const steps = (subTasks ?? []).map((step) => step?.text && `- ${step.text}`);
  return [text || title, details || description, ...fieldWords(written), ...steps, note].filter(Boolean).join('\n');
}

/** Ticks, moves and removals leave nothing behind that could be kept. */
export const hasNewWords = ({ item, opened, movedFrom, isDelete }: OfflineJobItem): boolean =>
  !isDelete && !!wordsOf(item) && wordsOf(item) !== wordsOf(opened ?? movedFrom);

/** What can be made anew elsewhere; the rest can be copied. */
export const isKeepable = (refusal: Refusal): boolean =>
  hasNewWords(refusal) && (refusal.type === KINDS.task.jobType || refusal.type === KINDS.note.jobType);
