import type { Plain } from '../access/caller';

/** In a GET request everything is text. */
export const isTrue = (value: unknown): boolean => value === true || value === 'true';

/** With ids "NONE", or without a person, the app only wakes a function that may have gone to sleep. */
export function isWaking({ userId, goalId, routineId }: Plain): boolean {
  return !userId || [userId, goalId, routineId].includes('NONE');
}

export const listIn = (value: unknown): Plain[] =>
  Array.isArray(value) ? value.filter((each) => each && typeof each === 'object') : [];
