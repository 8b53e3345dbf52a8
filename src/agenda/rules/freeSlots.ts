import { minutesOfTime, twoDigits } from '@/dates/rules/times';
import type { EmptySlot, Milliseconds } from '../records';

const FIRST_HOUR = 7;
const LAST_HOUR = 23;
const DAY = 24 * 60;
const DEFAULT_LENGTH = 60;

interface BusyItem {
  time?: string | null;
  durationInMinutes?: number | null;
  allDay?: boolean;
  isAllDay?: boolean;
}

export interface BusyRow {
  date?: unknown;
  timestamp?: Milliseconds;
  data?: readonly BusyItem[];
}

/**
 * The free time of a day from 7:00 to 23:59, hour by hour. A stretch shorter than `requiredMinutes` is
 * given when the free hours that follow make up for it.
 */
export function findEmptySlots(rows: readonly BusyRow[], requiredMinutes: number, timeZone?: string): EmptySlot[] {
  const busy = new Uint8Array(DAY);
  const touched = new Set<number>();
  for (const row of rows) {
    const hour = hourOfRow(row, timeZone);
    if (hour !== null) touched.add(hour);
    for (const item of row.data ?? []) {
      const start = item.allDay || item.isAllDay ? null : minutesOfTime(item.time);
      if (start === null) continue;
      const end = Math.min(DAY, start + Math.ceil(item.durationInMinutes || DEFAULT_LENGTH));
      busy.fill(1, start, end);
      for (let each = Math.floor(start / 60); each * 60 < end; each++) touched.add(each);
    }
  }

  const slots: EmptySlot[] = [];
  for (let hour = FIRST_HOUR; hour <= LAST_HOUR; hour++) {
    if (!touched.has(hour)) slots.push({ time: `${hour}:00`, hour, duration: 60, showToUser: true, allHourOpen: true });
    else if (requiredMinutes > 0) slots.push(...freeRuns(busy, hour));
  }
  return slots.filter((_, index) => isLongEnough(slots, index, requiredMinutes));
}

/** The row of untimed items has no hour. */
function hourOfRow({ date, timestamp, data = [] }: BusyRow, timeZone?: string): number | null {
  if (typeof timestamp !== 'number') return null;
  if (timeZone) {
    const hour = new Intl.DateTimeFormat('en-US', { timeZone, hour: '2-digit', hourCycle: 'h23' }).format(timestamp);
    return Number(hour);
  }
  // The hour as it was written down: whoever reads it may live by another clock.
  const written = typeof date === 'string' ? / (\d{2}):\d{2}:\d{2} GMT/.exec(date)?.[1] : undefined;
  if (written) return Number(written);
  const start = data.map((item) => minutesOfTime(item.time)).find((minutes) => minutes !== null);
  return start === undefined || start === null ? null : Math.floor(start / 60);
}

function freeRuns(busy: Uint8Array, hour: number): EmptySlot[] {
  const runs: EmptySlot[] = [];
  for (let minute = 0; minute < 60; minute++) {
    if (busy[hour * 60 + minute]) continue;
    const start = minute;
    while (minute < 60 && !busy[hour * 60 + minute]) minute++;
    const time = `${twoDigits(hour)}:${twoDigits(start)}`;
    runs.push({ time, hour, duration: minute - start, showToUser: true });
  }
  return runs;
}

/** Counts on into the next hours, past the first of them only while they are wholly free. */
function isLongEnough(slots: readonly EmptySlot[], index: number, requiredMinutes: number): boolean {
  let total = 0;
  for (let at = index; at < slots.length; at++) {
    const slot = slots[at];
    if (!slot || (at > index && slot.hour !== (slots[at - 1]?.hour ?? 0) + 1)) return false;
    total += slot.duration;
    if (total >= requiredMinutes) return true;
    if (at > index && slot.duration < 60) return false;
  }
  return false;
}
