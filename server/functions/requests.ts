import type { Milliseconds } from '@/agenda/records';
import { readMoment } from '@/dates/rules/readMoment';
import type { Plain } from '../access/caller';

/** In a GET request everything is text. */
export const isTrue = (value: unknown): boolean => value === true || value === 'true';

const FURTHEST = 8.64e15;

/** A number or its text; NaN for anything else. */
export const numberIn = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && value) ? Number(value) : Number.NaN;

/** A moment told in milliseconds or as a date's text; NaN for anything else. */
export function momentIn(value: unknown): Milliseconds {
  const moment = numberIn(value);
  if (Math.abs(moment) <= FURTHEST) return moment;
  return typeof value === 'string' ? readMoment(value) : Number.NaN;
}

/** With ids "NONE", or without a person, the app only wakes a function that may have gone to sleep. */
export function isWaking({ userId, goalId, routineId }: Plain): boolean {
  return !userId || [userId, goalId, routineId].includes('NONE');
}

export const listIn = (value: unknown): Plain[] =>
  Array.isArray(value) ? value.filter((each) => each && typeof each === 'object') : [];

/** Where records belong: each letter would pass for a field, and to look at a million of them takes seconds. */
export const hasText = (...records: unknown[]): boolean => records.some((each) => typeof each === 'string');
