import { isSameValue } from '@/data/rules/mergeRecord';
import type { NoteRecord } from '../records';

/** What others read below its author's name. */
const WORDS = ['text', 'details', 'imageUrl'] as const;

export const hasNewWords = (before: Partial<NoteRecord>, after: Partial<NoteRecord>): boolean =>
  WORDS.some((field) => !isSameValue(before[field], after[field]));

/** Members may change each other's notes. Their words are those of whoever has done so last. */
export const wordedBy = ({ updateByUserId, userId }: Partial<NoteRecord>): string | null =>
  updateByUserId ?? userId ?? null;
