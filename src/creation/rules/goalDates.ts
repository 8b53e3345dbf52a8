import type { Milliseconds } from '@/agenda/records';

/** Three months ahead. Days that the month lacks run over into the next one. */
export function defaultDeadline(now: Milliseconds): Date {
  const date = new Date(now);
  date.setMonth(date.getMonth() + 3);
  return date;
}
